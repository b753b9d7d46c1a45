// The painted wallpapers: soft lights, ribbons or ripples in the colours of the table.
#include <numbers>

#include "Core/Walls.h"
#include "Engine/Random.h"

using Engine::Clamp01;
using Engine::Color;
using Engine::Lerp;
using Engine::Random;
using Engine::White;

namespace {

enum Style { Lights, Ribbons, Ripples };

struct Wall {
    Style style;
    std::string_view top, bottom;
    // An empty view stands for a missing colour and is left out of the scene. Every wall has at
    // least three, so the painters may use 0 to 2 freely.
    std::array<std::string_view, 4> colors;  // the last may be missing
};

// In the order of their names.
constexpr Wall Walls[] = {
    {Lights, "#0B0A1F", "#03030A", {"#6D28D9", "#2563EB", "#4338CA", "#DB2777"}},
    {Lights, "#03110F", "#020607", {"#0EA5A4", "#10B981", "#1D4ED8", "#22D3EE"}},
    {Lights, "#13060A", "#050203", {"#E11D48", "#F97316", "#7C2D12", "#BE185D"}},
    {Lights, "#17181C", "#07080A", {"#475569", "#1E3A8A", "#334155"}},
    {Ribbons, "#031427", "#01060E", {"#0A84FF", "#64D2FF", "#1E3A8A", "#22D3EE"}},
    {Ribbons, "#1F1006", "#070302", {"#FF9F0A", "#FFD60A", "#C2410C", "#FB923C"}},
    {Lights, "#0A0414", "#020106", {"#FF2D95", "#00E5FF", "#7C3AED", "#FF375F"}},
    {Lights, "#04120A", "#010603", {"#30D158", "#166534", "#84CC16", "#0F766E"}},
    {Ribbons, "#020C10", "#010305", {"#30D158", "#BF5AF2", "#22D3EE", "#5E5CE6"}},
    {Ribbons, "#1A0503", "#060101", {"#FF453A", "#FF9F0A", "#7F1D1D", "#FF375F"}},
    {Lights, "#110A1C", "#05030A", {"#BF5AF2", "#FF6FB5", "#5E5CE6", "#C4B5FD"}},
    {Ribbons, "#03140F", "#010604", {"#63E6BE", "#0EA5A4", "#30D158", "#A7F3D0"}},
    {Ripples, "#120D04", "#030201", {"#FFD60A", "#B8860B", "#FFE08A", "#7C5A00"}},
    {Ripples, "#05061A", "#010106", {"#5E5CE6", "#0A84FF", "#BF5AF2", "#64D2FF"}},
    {Lights, "#1A0710", "#060204", {"#FF6FB5", "#FFB3D1", "#BE185D", "#F9A8D4"}},
    {Ribbons, "#07101F", "#020409", {"#0A84FF", "#FF9F0A", "#5E5CE6", "#FF375F"}},
};
// A row of the table, counted from 0: the second of the Ripples.
constexpr int32_t Starry = 13;
// The names also hold the brand picture at the front and the waves at the end, so row 4 has index
// 5.
static_assert(std::size(Walls) + 2 == Art::WallCount);

// The canvas of one wallpaper. `scale` is 1 for a picture 360 pixels wide.
struct Scene {
    Painter& p;
    std::vector<Color> colors;
    Random random;
    // Worked out from p in the order of declaration: p must stay above w, and w above scale.
    float w = float(p.W), h = float(p.H), scale = w / 360;

    // Each call moves the generator on, so the order of calls decides the picture.
    float Chance() { return float(random.Sample()); }
    Color* Row(int32_t y) { return &p.Px[size_t(y) * size_t(p.W)]; }
};

void PaintLights(Scene& s) {
    // One place for each of the four colours that a wall can have.
    constexpr Painter::Point places[] = {{0.15f, 0.90f}, {0.85f, 0.72f}, {0.40f, 0.20f}, {0.90f, 0.15f}};
    for (size_t i = 0; i < s.colors.size(); i++)
        s.p.SoftBlob(places[i].x * s.w, places[i].y * s.h, (0.62f + 0.25f * s.Chance()) * s.w,
                     s.colors[i].WithAlpha(0.9f));
}

// A band that rises to the right and sways; its middle is the same for a whole column.
void PaintRibbon(Scene& s, size_t i) {
    // The ribbons get thinner: half is 0.15, 0.12 and 0.09 of the height for i = 0, 1 and 2.
    float k = float(i), phase = 6 * s.Chance(), half = (0.09f + 0.03f * (2 - k)) * s.h;
    std::vector<float> middle(size_t(s.p.W));
    std::vector<Color> colors(size_t(s.p.W));
    for (size_t x = 0; x < middle.size(); x++) {
        // Divided by the scale, so that a thumbnail shows as many waves as the large picture.
        float sway = std::sin(phase + (0.006f + 0.002f * k) * float(x) / s.scale);
        middle[x] =
            (float(x) - s.w / 2) * 0.35f + (0.25f + 0.22f * k) * s.h + (0.06f + 0.03f * k) * s.h * sway;
        colors[x] = Lerp(s.colors[i % s.colors.size()], s.colors[(i + 1) % s.colors.size()], float(x) / s.w);
    }
    for (int32_t y = 0; y < s.p.H; y++) {
        Color* px = s.Row(y);
        for (size_t x = 0; x < middle.size(); x++) {
            // 0 in the middle and 1 at the edge, where the weight below reaches zero; halfway it
            // is 0.85 * 0.5^2.2, about 0.19.
            float away = std::abs(float(y) - middle[x]) / half;
            if (away < 1) px[x] = Lerp(px[x], colors[x], 0.85f * std::pow(1 - away, 2.2f));
        }
    }
}

void PaintRibbons(Scene& s) {
    for (size_t i = 0; i < 3; i++) PaintRibbon(s, i);
    s.p.SoftBlob(0.8f * s.w, 0.85f * s.h, 0.7f * s.w, s.colors[0].WithAlpha(0.45f));
}

void PaintRipples(Scene& s) {
    float cx = s.w / 2, cy = 0.62f * s.h;
    for (int32_t y = 0; y < s.p.H; y++) {
        Color* px = s.Row(y);
        for (int32_t x = 0; x < s.p.W; x++) {
            float r = Painter::SdCircle(float(x), float(y), cx, cy, 0), fade = Clamp01(1 - r / (0.65f * s.h));
            // Past 0.65 of the height the light has faded out.
            if (fade <= 0) continue;
            // Goes from 1 to 0 and back every 114 pixels of a picture 360 wide.
            float wave = 0.5f * std::cos(0.055f * r / s.scale) + 0.5f;
            px[x] = Lerp(px[x], Lerp(s.colors[0], s.colors[1], r / (0.5f * s.h)), fade * fade * wave * 0.55f);
        }
    }
    s.p.SoftBlob(cx, cy, 0.35f * s.w, s.colors[2].WithAlpha(0.55f));
}

void PaintStars(Scene& s) {
    for (int i = 0; i < 90; i++) {
        // Places are fractions of the size, so every size gets the same sky.
        float x = s.Chance() * s.w, y = s.Chance() * s.h;
        // A thumbnail 96 wide has a scale of 0.27; the floor of 0.5 keeps its stars from shrinking
        // that far.
        float r = (0.6f + 1.1f * s.Chance()) * std::max(s.scale, 0.5f);
        s.p.Circle(x, y, r, White.WithAlpha(0.35f + 0.5f * s.Chance()));
    }
}

// A faint band of light from corner to corner.
void PaintSheen(Scene& s) {
    auto light = [&](float x, float y) {
        // Distance from a slanted line through the point at half the width and 0.62 of the height;
        // at scale 1 the light is gone about 110 pixels away from it.
        float away = std::abs(0.55f * (x - 0.5f * s.w) + 0.85f * (y - 0.62f * s.h)) / (110 * s.scale);
        return White.WithAlpha(0.045f * Painter::Sq(Clamp01(1 - away)));
    };
    s.p.Fill([](float, float) { return 0.0f; }, light, 0, 0, s.w, s.h);
}

void PaintWall(Painter& p, int32_t row) {
    const Wall& wall = Walls[Art::Wrapped(row, std::size(Walls))];
    // Seeded by the row, so a wall looks the same each time. The unsigned product wraps where a
    // signed one would overflow.
    Scene s{p, {}, Random(int32_t(uint32_t(row) * 977 + 3))};
    for (std::string_view color : wall.colors)
        if (!color.empty()) s.colors.push_back(Art::H(color));

    Color top = Art::H(wall.top), bottom = Art::H(wall.bottom);
    // Row 0 gets the bottom colour: y counts upwards.
    for (int32_t y = 0; y < p.H; y++) std::fill_n(s.Row(y), p.W, Lerp(bottom, top, float(y) / s.h));
    if (wall.style == Lights) PaintLights(s);
    if (wall.style == Ribbons) PaintRibbons(s);
    if (wall.style == Ripples) PaintRipples(s);
    if (row % int32_t(std::size(Walls)) == Starry) PaintStars(s);
    PaintSheen(s);
    p.Noise(0.005f, int32_t(uint32_t(row) * 13 + 1));
}

}  // namespace

Painting Art::WallPicture(int32_t row, int32_t w) {
    // 360 wide gives 780 high, and 96 gives 208.
    auto h = int32_t(std::nearbyint(780 * (float(w) / 360)));
    // The row is copied, because the painting runs after this returns.
    return {w, h, [=](Painter& p) { PaintWall(p, row); }};
}
