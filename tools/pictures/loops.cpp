// Short loops that players send each other: the game's own cars on a road, and the signs of their trade. Each
// frame is a picture of its own at the time t, from 0 to 1; the last one leads back to the first.
#include <map>

#include "drawing.h"
#include "pictures.h"

namespace {

using Engine::Black;

constexpr int W = 240, High = 160, Side = 4;  // of a frame, and frames in a row and a column
constexpr float Pi = 3.14159265f, Ground = 34;

// A whole number of turns gives the same value at t = 0 and t = 1, which a loop needs to close
// without a jump.
float Wave(float t, float turns = 1) { return std::sin(2 * Pi * turns * t); }
float Part(float v) { return v - std::floor(v); }

void Fade(Painter& p, std::string_view top, std::string_view bottom) {
    p.BoxGrad(W / 2, High / 2, W / 2 + 4, High / 2 + 4, 0, Painter::Hex(top), Painter::Hex(bottom));
}

// Towers far away, a kerb, and stripes that the car leaves behind. `passed` is a whole number after a loop.
void Street(Painter& p, float passed) {
    // All towers are alike and 34 apart, so when Part falls from nearly 1 back to 0, each one
    // takes the place of its neighbour and no jump shows. The spare ones beyond both borders keep
    // the row from ending inside the frame.
    for (int i = -1; i < 9; i++) {
        const float x = 34 * (float(i) - Part(passed)) + 17, high = 36;
        p.Box(x, Ground + high / 2 + 14, 12, high / 2 + 14, 2, Painter::Hex("#17263D"));
        for (int floor = 0; floor < 3; floor++)
            p.Box(x - 4 + 8 * float(floor % 2), Ground + 22 + 11 * float(floor), 2, 3, 1,
                  Painter::Hex("#F6C667").WithAlpha(0.55f));
    }
    p.Box(W / 2, Ground / 2, W / 2 + 4, Ground / 2 + 2, 0, Painter::Hex("#20262F"));
    p.Line(-4, Ground + 2, W + 4, Ground + 2, 3, Painter::Hex("#58626F"));
    for (int i = -1; i < 6; i++) {
        // Stripes go 120 pixels for each 1 of `passed` and towers only 34, which makes the towers
        // look far away. As stripes count double, a whole `passed` brings them back to their
        // places as well.
        const float x = 60 * (float(i) - Part(passed * 2));
        p.Line(x, 12, x + 28, 12, 4, Painter::Hex("#E8ECF2").WithAlpha(0.8f));
    }
}

// A car is painted once for each body and paint, then reused by all frames. The reference stays
// good because a map doesn't move its entries when it grows. The map has no lock, so the loops
// have to be painted on one thread, as they are while PaintLoops is a single job.
const Painter& Car(int32_t body, std::string_view paint) {
    static std::map<std::pair<int32_t, std::string>, Painter> cars;
    const std::pair key{body, std::string(paint)};
    if (auto known = cars.find(key); known != cars.end()) return known->second;
    return cars.emplace(key, PaintVehicle(body, Painter::Hex(paint), 208, 117)).first->second;
}
void Stand(Painter& p, int32_t body, std::string_view paint, float x, float up) {
    // x is the middle of the car: half of its 208 pixels is taken off, so 120 puts the left edge
    // at 16. Positions are rounded because the picture is laid down on whole pixels.
    Over(p, Car(body, paint), int32_t(std::lround(x)) - 104, int32_t(std::lround(up)) + 4);
}

void Smoke(Painter& p, float x, float y, float t, int puffs, Color color) {
    for (int i = 0; i < puffs; i++) {
        // The puffs share one path at even distances: five of them at t = 0 have the ages 0, 0.2,
        // 0.4, 0.6 and 0.8. Alpha falls to nothing as the age nears 1, so a puff is gone before it
        // starts again.
        const float age = Part(t + float(i) / float(puffs));
        p.SoftBlob(x - 70 * age, y + 26 * age, 12 + 30 * age, color.WithAlpha(0.9f * (1 - age)));
    }
}

void Note(Painter& p, float x, float y, float turned) {  // of money
    const float c = 15 * std::cos(turned), s = 15 * std::sin(turned);
    // The wider dark line goes first and is left as a rim around the bright one. `turned` is in
    // radians, and the note turns about its middle.
    p.Line(x - c, y - s, x + c, y + s, 17, Painter::Hex("#15803D"));
    p.Line(x - c, y - s, x + c, y + s, 13, Painter::Hex("#4ADE80"));
    p.Circle(x, y, 4, Painter::Hex("#14532D"));
}

void Curve(Painter& p, float t, bool up) {
    Fade(p, "#12202E", "#0B1420");
    for (int i = 1; i < 5; i++)
        p.Line(16, 30.0f * float(i), W - 16, 30.0f * float(i), 1, White.WithAlpha(0.12f));
    const Color color = Painter::Hex(up ? "#22C55E" : "#EF4444");
    const float steps[] = {0, 0.12f, 0.07f, 0.3f, 0.24f, 0.52f, 0.46f, 0.74f, 1};
    Points line;
    // The curve is complete at t = 1 / 1.35, about 0.74, and then stands still. At t = 0.5, seen
    // is 5.4: points 0 to 5 are there, and the tip is 40% of the way from 0.52 to 0.46, at 0.496.
    const float seen = std::min(1.0f, t * 1.35f) * 8;
    for (int i = 0; float(i) <= seen; i++)
        line.push_back({20 + 25.0f * float(i), 28 + 104 * (up ? steps[i] : 1 - steps[i])});
    const int last = int(seen);
    // At 8 the last point is already in the line, and steps[last + 1] would read past the end of
    // the array.
    if (last < 8) {
        const float k = seen - float(last), from = steps[last], to = steps[last + 1],
                    at = from + (to - from) * k;
        line.push_back({20 + 25 * seen, 28 + 104 * (up ? at : 1 - at)});
    }
    if (line.size() > 1) Stroke(p, line, 6, color);
    p.SoftBlob(line.back().x, line.back().y, 20, color);
    p.Circle(line.back().x, line.back().y, 7, White);
}

// The loops ------------------------------------------------------------------------------------------------

void Drive(Painter& p, float t) {
    Fade(p, "#14203A", "#3B4C7A");
    Street(p, 2 * t);
    Stand(p, 0, "#2F7BF6", W / 2, 1.5f * Wave(t, 4));
    p.SoftBlob(W - 10, 50, 44, Painter::Hex("#FFE9A8").WithAlpha(0.7f));
}
void Burnout(Painter& p, float t) {
    Fade(p, "#3A1D2B", "#C2603B");
    Street(p, 0);
    // Smoke behind the car and again in front of it puts the car inside the cloud. The other count
    // of puffs and the shift of 0.07 keep the two layers from moving as one.
    Smoke(p, 66, 30, t, 7, Painter::Hex("#E9EDF3"));
    Stand(p, 2, "#D7263D", W / 2 + 10 + 2 * Wave(t, 8), std::abs(Wave(t, 8)));
    Smoke(p, 60, 22, t + 0.07f, 5, Painter::Hex("#FFFFFF"));
}
void Cash(Painter& p, float t) {
    Fade(p, "#0F2A1E", "#1E5B3C");
    Stand(p, 3, "#F2B632", W / 2, 0);
    for (int i = 0; i < 12; i++) {
        // 5 and 12 have no common factor, so the notes take each of the twelve starts once, but
        // neighbours are far apart: 0, 5, 10, 3 and so on. They fall from 16 above the frame to 16
        // below it, where the jump back is out of sight.
        const float fallen = Part(t + float(i * 5 % 12) / 12);
        Note(p, 14 + 19.5f * float(i) + 6 * Wave(t + float(i) / 5), High + 16 - (High + 32) * fallen,
             0.5f * Wave(t + float(i) / 3));
    }
}
void Wash(Painter& p, float t) {
    Fade(p, "#0E3A56", "#2C8FB8");
    Stand(p, 1, "#F4F6FA", W / 2, 0);
    for (int i = 0; i < 26; i++) {
        // The same trick as in Cash: 7 and 26 have no common factor, so the bubbles start at 26
        // different heights. They fade to nothing at the top, which hides their return to the
        // bottom.
        const float x = 24 + float(i * 37 % 196), risen = Part(t + float(i * 7 % 26) / 26),
                    r = 5 + float(i % 4) * 2.5f;
        const float y = 24 + 118 * risen;
        p.Circle(x, y, r, White.WithAlpha(0.35f * (1 - risen)));
        p.Ring(x, y, r, 1.5f, White.WithAlpha(0.9f * (1 - risen)));
        p.Circle(x - r / 3, y + r / 3, r / 4, White.WithAlpha(1 - risen));
    }
}
void Lights(Painter& p, float t) {
    Fade(p, "#1A2233", "#3A4A66");
    p.Box(W / 2, High / 2, 34, 72, 18, Painter::Hex("#0B0E14"));
    // Of the 16 frames, 0 to 6 show red, 7 to 9 yellow and 10 to 15 green. Lamp 0 is the top one.
    const int lit = t < 0.4f ? 0 : t < 0.6f ? 1 : 2;
    const char* colors[] = {"#FF453A", "#FFC83A", "#30D158"};
    for (int i = 0; i < 3; i++) {
        const float y = High / 2 + 44 - 44.0f * float(i);
        const Color c = Painter::Hex(colors[i]);
        if (i == lit) p.SoftBlob(W / 2, y, 60, c);
        p.Circle(W / 2, y, 18, i == lit ? c : Times(c, 0.22f));
        p.SoftBlob(W / 2 - 5, y + 6, 8, White.WithAlpha(i == lit ? 0.8f : 0.2f));
    }
}
void Gauge(Painter& p, float t) {
    Fade(p, "#0C1018", "#1B2536");
    // Both halves meet at 1 when t is 0.7, and the value is 0 at both ends, so the needle is back
    // at rest when the loop restarts.
    const float x = W / 2, y = 62, filled = t < 0.7f ? Smooth(0, 0.7f, t) : 1 - Smooth(0.7f, 1, t);
    p.Arc(x, y, 74, 9, -20, 200, White.WithAlpha(0.14f));
    // The dial spans 220 degrees, from 200 at the left down to -20 at the right; half full is 90,
    // straight up. The 0.1 keeps the two ends of the arc apart when nothing is filled.
    p.Arc(x, y, 74, 9, 200 - 220 * filled - 0.1f, 200,
          Lerp(Painter::Hex("#30D158"), Painter::Hex("#FF3B30"), filled));
    for (int i = 0; i < 9; i++) {
        const float a = (200 - 27.5f * float(i)) * Pi / 180;
        p.Line(x + 58 * std::cos(a), y + 58 * std::sin(a), x + 64 * std::cos(a), y + 64 * std::sin(a), 3,
               White.WithAlpha(0.7f));
    }
    const float shiver = filled > 0.95f ? 2 * Wave(t, 9) : 0, a = (200 - 220 * filled + shiver) * Pi / 180;
    p.Line(x, y, x + 54 * std::cos(a), y + 54 * std::sin(a), 5, Painter::Hex("#FF453A"));
    p.Circle(x, y, 11, Painter::Hex("#E8ECF2"));
}
void Finish(Painter& p, float t) {
    Fade(p, "#23568F", "#8CC4F0");
    p.Line(30, -4, 30, 150, 7, Painter::Hex("#5A6473"));
    for (int column = 0; column < 9; column++)
        for (int row = 0; row < 6; row++) {
            // The swing grows with the column: none at the pole, up to 7 pixels at the far edge.
            // Light runs with the same phase, so the shading travels along with the folds. Boxes
            // are slightly larger than their 20 by 16 grid, which leaves no gaps between them.
            const float x = 44 + 20.0f * float(column),
                        wave = 7 * std::sin(2 * Pi * (t - float(column) / 8)) * float(column) / 8;
            const float light = 1 - 0.22f * std::cos(2 * Pi * (t - float(column) / 8));
            p.Box(x, 136 - 16.0f * float(row) + wave, 10.4f, 8.4f, 0,
                  Times((column + row) % 2 ? Painter::Hex("#14171D") : Painter::Hex("#D9DEE6"), light));
        }
}
void Up(Painter& p, float t) { Curve(p, t, true); }
void Down(Painter& p, float t) { Curve(p, t, false); }
void Heart(Painter& p, float t) {
    Fade(p, "#4A0D2B", "#A81F4C");
    // Two beats, the second 60% as strong. Each size and distance below is multiplied by k, so the
    // parts of the heart stay joined as it swells.
    const float k = 1 + 0.14f * (Bump(t, 0.2f, 0.07f) + 0.6f * Bump(t, 0.45f, 0.07f));
    p.SoftBlob(W / 2, High / 2, 110 * k, Painter::Hex("#FF6B8F").WithAlpha(0.6f));
    const float x = W / 2, y = High / 2 + 10, r = 27 * k;
    const Color c = Painter::Hex("#FF2D55");
    p.Circle(x - 22 * k, y + 8 * k, r, c);
    p.Circle(x + 22 * k, y + 8 * k, r, c);
    p.Poly({{x - 44 * k, y - 4 * k}, {x + 44 * k, y - 4 * k}, {x, y - 52 * k}}, c, 4 * k);
    p.Box(x, y + 4 * k, 24 * k, 12 * k, 0, c);
    p.SoftBlob(x - 24 * k, y + 18 * k, 15 * k, White.WithAlpha(0.9f));
}
void Jump(Painter& p, float t) {
    Fade(p, "#FF8A3D", "#FFD27A");
    p.Circle(186, 112, 22, Painter::Hex("#FFF3C4"));
    for (int i = 0; i < 5; i++)
        p.Poly({{-40 + 70.0f * float(i), Ground},
                {10 + 70.0f * float(i), Ground + 34 + 9.0f * float(i % 2)},
                {60 + 70.0f * float(i), Ground}},
               Painter::Hex("#B3502B"), 0);
    p.Box(W / 2, Ground / 2, W / 2 + 4, Ground / 2 + 1, 0, Painter::Hex("#6B3320"));
    // The car is in the air from 0.15 to 0.85 and highest, at 46, when t is 0.5. Outside that time
    // the height is 0, and the dust below is drawn only near the ground.
    const float height = 46 * std::max(0.0f, std::sin(Pi * (t - 0.15f) / 0.7f)) * (t > 0.15f && t < 0.85f);
    for (int i = 0; i < 6; i++) {
        const float x = 44 * (float(i) - Part(3 * t));
        p.Line(x, 12, x + 16, 12, 3, Painter::Hex("#8F4A30"));
    }
    if (height < 6) Smoke(p, 60, 22, 2 * t, 5, Painter::Hex("#E9B98C"));
    Stand(p, 5, "#1FA35B", W / 2, height);
}
void Police(Painter& p, float t) {
    Fade(p, "#0A0F1E", "#1C2440");
    Street(p, 2 * t);
    // Four changes in a loop make two red frames, then two blue ones. Red shines from the left and
    // blue from the right.
    const bool red = Part(t * 4) < 0.5f;
    Stand(p, 0, "#F4F6FA", W / 2, Wave(t, 4));
    const Color c = Painter::Hex(red ? "#FF2D2D" : "#2D6BFF");
    p.SoftBlob(red ? 0 : W, High / 2, 150, c.WithAlpha(0.75f));
    p.Box(W / 2 + (red ? -7 : 7), 81 + Wave(t, 4), 6, 4, 2, c);
    p.SoftBlob(W / 2 + (red ? -7 : 7), 83, 34, c);
}

struct Loop {
    const char* id;
    void (*draw)(Painter& p, float t);
};
// A loop added here gets its sheet without further changes; the id becomes the name of the file.
constexpr Loop Loops[] = {{"drive", Drive},   {"burnout", Burnout}, {"cash", Cash},     {"wash", Wash},
                          {"lights", Lights}, {"gauge", Gauge},     {"finish", Finish}, {"up", Up},
                          {"down", Down},     {"heart", Heart},     {"jump", Jump},     {"police", Police}};

}  // namespace

std::vector<std::pair<std::string, Painter>> PaintLoops() {
    std::vector<std::pair<std::string, Painter>> sheets;
    for (const Loop& loop : Loops) {
        Painter sheet(W * Side, High * Side);
        for (int frame = 0; frame < Side * Side; frame++) {
            Painter p(W, High);
            // t ends at 15/16: a frame at 1 would repeat the first and make the loop halt for a
            // moment.
            loop.draw(p, float(frame) / (Side * Side));
            // y grows upwards, so the row is turned round to put frame 0 at the top left. Frame 5
            // is in column 1 of the second row and goes to 240, 320.
            Over(sheet, p, frame % Side * W, (Side - 1 - frame / Side) * High);
        }
        sheets.emplace_back(loop.id, std::move(sheet));
    }
    return sheets;
}
