// Luck, games, crime and the winter feast.
#include "Core/AppIcons/Designs.h"
#include "Core/Icons.h"
#include "Engine/Random.h"

// A fingerprint crossed by a scan line.
void AppIcons::Crime(Painter& p, Color glyph) {
    p.SoftBlob(96, 92, 84, H("#FF1F4B", 0.22f));
    // The fixed seed gives the same gaps at every painting, so the fingerprint doesn't change
    // between runs.
    Engine::Random random(5);
    for (int j = 0; j < 8; j++) {
        std::vector<float> gaps;
        for (int i = 0; i < (j < 2 ? 1 : 2); i++) gaps.push_back(float(random.Sample() * 360));
        // The innermost ridge gets a set gap, but its random number has already been drawn.
        // Skipping that draw would shift the gaps of all the ridges after it.
        if (j == 0) gaps[0] = 250;
        Art::Ridge(p, 98, 96, 6 + 6.6f * float(j), 9 + 8.6f * float(j), 4.4f,
                   glyph.WithAlpha(1 - 0.04f * float(j)), gaps, j < 3 ? 26 : 12);
    }
    // Opacity runs from 0 at y = 40 to 1 at y = 10, in nearly the colour of the background's lower
    // end. Painted over the ridges, it lets the print sink into the dark.
    auto fade = [](float, float y) { return Color{0.012f, 0.004f, 0.006f, Engine::Clamp01((40 - y) / 30)}; };
    p.Fill(Frame, fade, 0, 0, 192, 60);
    p.SoftBlob(96, 118, 40, H("#FF6A85", 0.25f));
    p.Box(96, 118, 74, 1.6f, 1, White.WithAlpha(0.85f));
}

// A football.
void AppIcons::Bet(Painter& p, Color glyph) {
    Color dark = H("#0F1A12");
    p.Circle(96, 96, 54, White);
    std::vector<Point> patch;
    // The corners start at 90°, so the patch points up; the seams below use the same angles and
    // therefore leave from its corners.
    for (int i = 0; i < 5; i++) patch.push_back(Polar(96, 96, 20, 90 + 72 * float(i)));
    p.Poly(patch, dark, 2);
    for (int i = 0; i < 5; i++) Spoke(p, 96, 96, 22, 50, 90 + 72 * float(i), 5, dark);
    p.Ring(96, 96, 54, 5, glyph);
}

// A wheel of chance with a rim of lights.
void AppIcons::Divazida(Painter& p, Color glyph) {
    p.SoftBlob(96, 92, 86, H("#FF8A3D", 0.28f));
    constexpr std::string_view sectors[] = {"#F97316", "#FBBF24", "#EF4444", "#FB923C", "#F59E0B", "#DC2626"};
    for (int j = 0; j < 12; j++) {
        // Sector 0 spans 75° to 105°, centred at the top under the pointer, and the next ones
        // follow clockwise. It has a colour of its own; the others repeat the six colours by j %
        // 6.
        float from = 75 - 30 * float(j);
        Art::Wedge(p, 96, 88, 34, 62, from, from + 30, H(j ? sectors[j % 6] : "#FFE08A"));
    }
    // The angles 105, 75, 45 and so on are the borders of the sectors; the lights on the rim use
    // them too.
    for (int k = 0; k < 12; k++) Spoke(p, 96, 88, 34, 62, 105 - 30 * float(k), 1.6f, H("#2A1208", 0.6f));
    p.Ring(96, 88, 64, 5, glyph);
    p.Ring(96, 88, 67, 1.5f, H("#7A4A06", 0.9f));
    for (int k = 0; k < 12; k++) {
        Point light = Polar(96, 88, 64, 105 - 30 * float(k));
        p.Circle(light.x, light.y, 2.4f, H("#FFF3C4"));
    }
    p.CircleGrad(96, 88, 33, H("#3A1E10"), H("#140805"));
    // The ring is 3 wide about radius 33 and so covers the seam between the hub and the sectors,
    // which begin at 34.
    p.Ring(96, 88, 33, 3, glyph);
    Icons::Draw(p, Ic::Up, 70, 62, 52.0f / 96, glyph, 12);
    p.Poly({{84, 170}, {108, 170}, {96, 146}}, Black.WithAlpha(0.35f), 3);
    p.PolyGrad({{84, 172}, {108, 172}, {96, 148}}, H("#FFF3C4"), glyph, 3);
    p.Circle(96, 166, 3.5f, H("#7A4A06"));
}

// A mandarin in the snow.
void AppIcons::Mandarin(Painter& p, Color) {
    struct Dot {
        float x, y, r;
    };
    // The first entry names Dot so that the type of the list can be deduced; the bare braces after
    // it rely on that.
    for (Dot d :
         {Dot{34, 154, 3}, {158, 162, 2.5f}, {150, 42, 3}, {28, 52, 2}, {168, 96, 2}, {60, 170, 1.8f}})
        p.Circle(d.x, d.y, d.r, White.WithAlpha(0.55f));
    p.Ellipse(98, 32, 50, 8, Black.WithAlpha(0.25f));
    p.CircleGrad(96, 84, 53, H("#FFB547"), H("#D9520B"));
    p.SoftBlob(76, 106, 18, White.WithAlpha(0.35f));
    for (Point pore : {Point{78, 92}, {110, 104}, {118, 72}, {84, 62}, {100, 86}})
        p.Circle(pore.x, pore.y, 2.1f, {0.76f, 0.25f, 0.05f, 0.35f});

    // The stem starts at y = 134, inside the fruit, whose top is at 84 + 53 = 137, so no gap
    // shows.
    p.Line(96, 134, 99, 148, 5, H("#5B3A1A"));
    p.Poly({{99, 146}, {116, 160}, {138, 162}, {147, 154}, {132, 145}, {112, 141}}, H("#2FB36A"), 3);
    p.Line(101, 146, 143, 154, 2, H("#1B7A45"));
    p.Poly({{96, 144}, {82, 156}, {64, 158}, {56, 150}, {70, 142}, {86, 140}}, H("#3CC777"), 3);

    Color snow = White.WithAlpha(0.9f);
    // Four strokes cross at (150, 59) and make a snowflake with eight arms.
    p.Line(150, 50, 150, 68, 2.4f, snow);
    p.Line(141, 59, 159, 59, 2.4f, snow);
    p.Line(144, 53, 156, 65, 2.4f, snow);
    p.Line(156, 53, 144, 65, 2.4f, snow);
}
