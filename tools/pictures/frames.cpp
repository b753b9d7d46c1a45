// Frames around the avatars of players: 512 × 512 with a round hole. They are seen at 60 points and less, so each
// is one ring and a few large shapes, lit from above.
#include "Game/Player/Frames.h"

#include <functional>

#include "drawing.h"
#include "pictures.h"

namespace {

using Engine::Black;
using Engine::Clear;

constexpr float Mid = 256, Pi = 3.14159265f;

Color H(std::string_view hex, float alpha) { return Painter::Hex(hex).WithAlpha(alpha); }
using ::H;

// Angles in degrees from the right, counter-clockwise; 90 is the top.
Point Polar(float degrees, float r) {
    const float a = degrees * Pi / 180;
    return {Mid + r * std::cos(a), Mid + r * std::sin(a)};
}
// A shape that stands on the ring: x along it, y outwards.
Points On(const Points& shape, float degrees, float r) {
    const float a = degrees * Pi / 180;
    // The second vector is the first turned clockwise: at 90 degrees x runs right and y up, at 270
    // x runs left and y down, so a shape at the bottom is turned half round. With r = 200 at the
    // top, (10, 20) lands on (266, 476).
    const Point out{std::cos(a), std::sin(a)}, along{out.y, -out.x};
    Points turned;
    for (auto v : shape) turned.push_back(Polar(degrees, r) + along * v.x + out * v.y);
    return turned;
}

// One design in the making. The helpers paint on p in call order, later shapes covering earlier
// ones, and the designs measure their radii from in, so a drawing moves outwards when the avatar
// is larger.
struct Frame {
    Painter p{512, 512};
    float in;  // where the avatar ends

    // A round rod of two colours: bright where it faces the light
    void Rod(float r, float thick, Color light, Color dark) {
        p.Fill([=](float x, float y) { return std::abs(std::hypot(x - Mid, y - Mid) - r) - thick / 2; },
               [=](float x, float y) {
                   // This side runs from -1 at the inner edge to 1 at the outer. At the top the
                   // outer edge is fully lit and the inner one gets 0.18; at the bottom the inner
                   // edge gets 0.82 and the outer 0, so the ring looks round.
                   const float from = std::hypot(x - Mid, y - Mid), side = (from - r) / (thick / 2);
                   const float up = (y - Mid) / std::max(from, 1.0f);
                   const float lit = Clamp01(0.5f + 0.5f * side * up + 0.18f * up);
                   return Lerp(dark, light, lit);
               },
               0, 0, 512, 512);
    }
    void Shape(const Points& shape, float degrees, float r, Color top, Color bottom, float round = 2) {
        const auto turned = On(shape, degrees, r);
        Points shadow = turned;
        // The shadow drops straight down the picture, not along the ring, so the light comes from
        // above at every angle.
        for (auto& v : shadow) v = v + Point{0, -5};
        p.Poly(shadow, Black.WithAlpha(0.3f), round + 1);
        p.PolyGrad(turned, top, bottom, round);
    }
    // Calls draw at even steps counter-clockwise, from the top unless first says otherwise: a
    // count of 6 gives 90, 150, 210 and so on.
    void Around(int count, const std::function<void(float degrees)>& draw, float first = 90) {
        for (int i = 0; i < count; i++) draw(first + 360 * float(i) / float(count));
    }
    void Ball(float degrees, float r, float size, Color light, Color dark) {
        const Point at = Polar(degrees, r);
        p.Circle(at.x, at.y - 4, size + 1, Black.WithAlpha(0.3f), 5);
        p.CircleGrad(at.x, at.y, size, light, dark);
        p.Circle(at.x - size * 0.3f, at.y + size * 0.35f, size * 0.25f, White.WithAlpha(0.6f), 3);
    }
    void Gem(float degrees, float r, float size, Color c) {
        const Points cut{{-size, 0}, {0, size * 1.25f}, {size, 0}, {0, -size * 1.25f}};
        Shape(cut, degrees, r, Lerp(c, White, 0.55f), Times(c, 0.55f));
        const Points face{{-size * 0.5f, 0}, {0, size * 0.62f}, {size * 0.5f, 0}, {0, -size * 0.62f}};
        p.Poly(On(face, degrees, r), Lerp(c, White, 0.75f).WithAlpha(0.55f));
    }
    void Star(float degrees, float r, float size, Color top, Color bottom) {
        // Stars take only their place from the angle and stay upright, unlike what goes through
        // On.
        const Point at = Polar(degrees, r);
        auto star = Painter::StarPoints(at.x, at.y - 4, size + 2, size * 0.48f);
        p.Poly(star, Black.WithAlpha(0.35f), 2);
        p.PolyGrad(Painter::StarPoints(at.x, at.y, size, size * 0.45f), top, bottom, 2);
    }
    void Leaf(float degrees, float r, float length, float lean, Color light, Color dark) {
        // The tip moves along the ring by lean * length and the sides by 0.3 of that: length 50
        // and lean 0.7 put the tip 35 aside.
        const float w = length * 0.3f, l = lean * length;
        Shape(
            {{0, -length * 0.2f}, {-w + l * 0.3f, length * 0.3f}, {l, length}, {w + l * 0.3f, length * 0.3f}},
            degrees, r, light, dark, 3);
        const Point a = On({{0, -length * 0.1f}}, degrees, r)[0],
                    b = On({{l * 0.8f, length * 0.8f}}, degrees, r)[0];
        p.Line(a.x, a.y, b.x, b.y, 2.5f, Times(dark, 0.8f).WithAlpha(0.7f));
    }
    // Leaves from the bottom up on both sides
    void Wreath(float r, float length, int count, Color light, Color dark) {
        // Painted from the highest pair down, so lower leaves lie over higher ones. The highest
        // stands 136 degrees from the bottom, which leaves 44 free on each side of the top. The
        // sign of side makes both halves lean upwards. The count must be at least 2, or the step
        // divides by zero.
        for (int i = count - 1; i >= 0; i--)
            for (float side : {-1.0f, 1.0f})
                Leaf(270 + side * (18 + 118 * float(i) / float(count - 1)), r, length, side * -0.7f, light,
                     dark);
    }
    void Coin(float degrees, float r, float size) {
        Ball(degrees, r, size, H("#FFE9A0"), H("#B7791F"));
        const Point at = Polar(degrees, r);
        p.Ring(at.x, at.y, size * 0.68f, size * 0.12f, H("#8A5A12", 0.8f));
        // The stroke and the bow are placed from the coin's middle without On, so the sign stays
        // upright on every coin.
        p.Line(at.x - size * 0.1f, at.y - size * 0.4f, at.x - size * 0.1f, at.y + size * 0.38f, size * 0.16f,
               H("#7A4B0C"));
        p.Arc(at.x + size * 0.02f, at.y + size * 0.16f, size * 0.22f, size * 0.14f, -95, 95, H("#7A4B0C"));
    }
    void Crown(float r, float size, Color light, Color dark) {
        Shape({{-size, 0},
               {-size * 1.15f, size * 1.1f},
               {-size * 0.5f, size * 0.6f},
               {0, size * 1.45f},
               {size * 0.5f, size * 0.6f},
               {size * 1.15f, size * 1.1f},
               {size, 0}},
              90, r, light, dark, 4);
        for (float x : {-1.15f, 0.0f, 1.15f}) {
            const Point at = On({{x * size, size * (x == 0 ? 1.5f : 1.15f)}}, 90, r)[0];
            p.CircleGrad(at.x, at.y, size * 0.17f, White, light);
        }
        const Point gem = On({{0, size * 0.36f}}, 90, r)[0];
        p.CircleGrad(gem.x, gem.y, size * 0.17f, H("#FF8A9A"), H("#B4122F"));
    }
    // Black fields between the two radii
    void Checks(float from, float to, int rows, int around) {
        p.Fill(
            [=](float x, float y) {
                return std::abs(std::hypot(x - Mid, y - Mid) - (from + to) / 2) - (to - from) / 2;
            },
            [=](float x, float y) {
                // Adding 1 keeps the turn between 0.5 and 1.5; with negative values int() would
                // round towards zero and make one field twice as wide.
                const float r = std::hypot(x - Mid, y - Mid), a = std::atan2(y - Mid, x - Mid) / (2 * Pi) + 1;
                // Row and sector number together make a chessboard. The value around should be
                // even: an odd one would split a field at the left, where the angle jumps by a
                // full turn.
                const int cell = int((r - from) / (to - from) * float(rows)) + int(a * float(around));
                return cell % 2 ? H("#0B0D12") : Clear;
            },
            0, 0, 512, 512);
    }
    void Glowing(float r, float thick, Color c) {
        p.Ring(Mid, Mid, r, thick * 4, c.WithAlpha(0.16f));
        p.Ring(Mid, Mid, r, thick * 2.2f, c.WithAlpha(0.35f));
        p.Ring(Mid, Mid, r, thick, Lerp(c, White, 0.55f));
    }
};

const Color Gold = H("#FFE08A"), GoldLow = H("#8A5A12"), Steel = H("#F1F5F9"), SteelLow = H("#475569");

// clang-format off
void Kremlin(Frame& f) {
    // The notched battlements go before the rod, whose outer edge at in + 37 hides their feet at
    // in + 30.
    f.Around(18, [&](float a) { f.Shape({{-12, 0}, {-12, 34}, {0, 20}, {12, 34}, {12, 0}}, a, f.in + 30, H("#F0645A"), H("#7F1512")); });
    f.Rod(f.in + 18, 38, H("#F0645A"), H("#6E0F0F"));
    f.Around(24, [&](float a) { f.p.Line(Polar(a, f.in + 8).x, Polar(a, f.in + 8).y, Polar(a, f.in + 28).x, Polar(a, f.in + 28).y, 2.5f, H("#FBD5CF", 0.45f)); });
    // The tower stacks outwards from in: walls from 4 to 50, roof from 50 to 112, and the star
    // centred at 110 over the tip.
    f.Shape({{-36, 0}, {-36, 46}, {36, 46}, {36, 0}}, 90, f.in + 4, H("#F0645A"), H("#8E1A16"));
    f.Shape({{-28, 0}, {0, 62}, {28, 0}}, 90, f.in + 50, H("#5FD39A"), H("#14603C"));
    f.Star(90, f.in + 110, 24, H("#FFD2C9"), H("#E01B24"));
}
void Capital(Frame& f) {
    f.Rod(f.in + 30, 62, H("#4ADE80"), H("#0B4A25"));
    f.p.Ring(Mid, Mid, f.in + 30, 5, H("#D9F99D", 0.6f));
    f.Around(6, [&](float a) { f.Coin(a, f.in + 54, 34); });
}
void Racer(Frame& f) {
    f.Rod(f.in + 34, 70, Steel, SteelLow);
    // Two rows of 23 and sectors of 12 degrees; the clear fields let the steel rod below show
    // through. The two thin rods that follow frame it.
    f.Checks(f.in + 12, f.in + 58, 2, 30);
    f.Rod(f.in + 5, 12, Steel, SteelLow);
    f.Rod(f.in + 66, 12, H("#FF6B6B"), H("#8E0E14"));
    f.Star(90, f.in + 66, 34, H("#FFE08A"), H("#D97706"));
}
void Police(Frame& f) {
    f.Rod(f.in + 30, 62, H("#DCEBFF"), H("#5B7FB5"));
    // Twelve arcs of 15 degrees with gaps of 15, through which the pale rod shows.
    for (int i = 0; i < 12; i++) f.p.Arc(Mid, Mid, f.in + 30, 34, 30.0f * float(i), 30.0f * float(i) + 15, H("#1D4ED8"));
    f.Shape({{-62, 0}, {-56, 34}, {-6, 40}, {-6, 0}}, 90, f.in + 50, H("#FF8A8A"), H("#C01010"), 4);
    f.Shape({{62, 0}, {56, 34}, {6, 40}, {6, 0}}, 90, f.in + 50, H("#8AB8FF"), H("#1040D0"), 4);
    f.Shape({{-34, 30}, {34, 30}, {30, -20}, {0, -46}, {-30, -20}}, 270, f.in + 44, H("#1E3A8A"), H("#93C5FD"), 4);
    f.Star(270, f.in + 40, 20, Gold, H("#D97706"));
}
void NewYear(Frame& f) {
    // Neighbouring leaves lean opposite ways. They come before the rod, which hides their lower
    // ends.
    for (int i = 0; i < 30; i++) f.Leaf(12.0f * float(i), f.in + 14, 74, i % 2 ? 0.35f : -0.35f, H("#3FAF6C"), H("#0C4A2B"));
    f.Rod(f.in + 14, 30, H("#4FBF7B"), H("#0C4A2B"));
    const Color balls[] = {H("#FF5A6E"), H("#FFD54A"), H("#60A5FA")};
    // Balls stand at 10, 50, 90 degrees and so on; 270 falls between two of them and is left for
    // the bow.
    for (int i = 0; i < 9; i++) f.Ball(40.0f * float(i) + 10, f.in + 34, 19, Lerp(balls[i % 3], White, 0.4f), Times(balls[i % 3], 0.5f));
    f.Star(90, f.in + 78, 40, H("#FFF3B0"), H("#F59E0B"));
    for (float side : {-1.0f, 1.0f}) f.Shape({{0, 0}, {side * 54, 30}, {side * 60, -22}}, 270, f.in + 34, H("#A30F22"), H("#FF5A6E"), 8);
    f.Ball(270, f.in + 34, 15, H("#FF8A98"), H("#A30F22"));
}
void Resort(Frame& f) {
    f.Around(16, [&](float a) { f.Shape({{-10, 0}, {0, 34}, {10, 0}}, a, f.in + 52, H("#FFE08A"), H("#F97316"), 3); });
    f.Rod(f.in + 30, 58, H("#FFD98A"), H("#C2570C"));
    // Half rings from 198 to 342 degrees, not turned with the frame, so each one arches upwards
    // like a wave.
    for (int i = 0; i < 9; i++) f.p.Arc(Polar(198 + 18 * float(i), f.in + 34).x, Polar(198 + 18 * float(i), f.in + 34).y, 22, 12, 0, 180, i % 2 ? H("#38BDF8") : H("#0284C7"));
    for (float lean : {-1.5f, -0.9f, 0.9f, 1.5f}) f.Leaf(90, f.in + 44, 70, lean, H("#4ADE80"), H("#14672F"));
    f.Ball(90, f.in + 44, 13, H("#B9855A"), H("#5B3518"));
}
void City(Frame& f) {
    const float heights[] = {50, 82, 64, 96, 58, 76, 44, 88, 60, 70};
    for (int i = 0; i < 30; i++) {
        // Three rounds of the ten heights. Around the bottom, where the sine is -0.2 or less,
        // houses shrink to 62%, so 50 becomes 31.
        const float a = 12.0f * float(i), h = heights[i % 10] * (std::sin(a * Pi / 180) > -0.2f ? 1 : 0.62f);
        f.Shape({{-13, 0}, {-13, h}, {13, h}, {13, 0}}, a, f.in + 18, H("#AFC3DC"), H("#2A3A52"), 1);
        // Window rows stop 8 below the roof: a height of 50 holds one row at 28, 96 holds four up
        // to 76, and 31 holds none.
        for (float y = 28; y < h - 8; y += 16)
            for (float x : {-5.0f, 5.0f}) { const Point w = On({{x, y}}, a, f.in + 18)[0]; f.p.Box(w.x, w.y, 2.6f, 3.2f, 1, H("#FFE7A3", 0.9f)); }
    }
    f.Rod(f.in + 14, 30, H("#DCE6F2"), H("#334155"));
}
void Drift(Frame& f) {
    for (int i = 0; i < 14; i++) { const Point at = Polar(200 + 13 * float(i), f.in + 52 + 12 * std::sin(float(i) * 2.1f)); f.p.SoftBlob(at.x, at.y, 52, H("#F0ABFC", 0.8f)); }
    f.Rod(f.in + 32, 64, H("#4A4A55"), H("#0C0C10"));
    f.Around(30, [&](float a) { f.p.Poly(On({{-8, 0}, {2, 24}, {9, 24}, {-1, 0}}, a, f.in + 38), H("#0A0A0D")); });
    f.Glowing(f.in + 10, 7, H("#E838F5"));
    // Each arc lies 12 farther out, is 24 degrees shorter and 0.2 fainter: 20 to 120, 34 to 110,
    // 48 to 100.
    for (int i = 0; i < 3; i++) f.p.Arc(Mid, Mid, f.in + 78 + 12 * float(i), 7, 20 + 14 * float(i), 120 - 10 * float(i), H("#E879F9", 0.9f - 0.2f * float(i)));
}
void Safari(Frame& f) {
    f.Rod(f.in + 32, 66, H("#F2C98A"), H("#8A5A28"));
    f.Around(15, [&](float a) { const Point at = Polar(a + (int(a) % 2 ? 5 : 0), f.in + 20 + float(int(a * 7) % 28)); f.p.Ring(at.x, at.y, 11, 8, H("#3B2412")); f.p.Circle(at.x, at.y, 6, H("#B97A3C")); }, 84);
    for (int i = 0; i < 5; i++) for (float side : {-1.0f, 1.0f}) f.Leaf(270 + side * (8 + 16 * float(i)), f.in + 38, 58, side * -0.5f, H("#A3C46A"), H("#3F5A1E"));
    f.Ball(270, f.in + 44, 18, H("#FFE9C4"), H("#B97A3C"));
}
void Luxury(Frame& f) {
    f.Rod(f.in + 28, 54, Gold, GoldLow);
    // A thinner dark rod on the same radius leaves 14 of gold on each side and makes a groove for
    // the gems.
    f.Rod(f.in + 28, 26, H("#2A2418"), H("#0B0A08"));
    f.Around(12, [&](float a) { f.Gem(a, f.in + 28, 12, H("#BFE6FF")); });
    f.Gem(90, f.in + 62, 34, H("#8FD3FF"));
    for (float a : {0.0f, 180.0f, 270.0f}) f.Gem(a, f.in + 54, 20, H("#FFE08A"));
}
void Neon(Frame& f) {
    f.Glowing(f.in + 14, 10, H("#A855F7"));
    f.Glowing(f.in + 52, 8, H("#22D3EE"));
    f.Around(8, [&](float a) { f.p.PolyLine(On({{-18, 0}, {0, 22}, {18, 0}}, a, f.in + 72), 15, H("#F472B6", 0.3f)); f.p.PolyLine(On({{-18, 0}, {0, 22}, {18, 0}}, a, f.in + 72), 7, H("#FFD3EC")); });
}
void Mechanic(Frame& f) {
    f.Around(12, [&](float a) { f.Shape({{-20, 0}, {-15, 34}, {15, 34}, {20, 0}}, a, f.in + 44, Steel, SteelLow, 3); });
    f.Rod(f.in + 30, 60, Steel, SteelLow);
    f.Around(6, [&](float a) { f.Ball(a, f.in + 30, 14, H("#FF8A8A"), H("#8E0E14")); }, 60);
    for (float side : {-1.0f, 1.0f}) {
        const Point a = Polar(270 + side * 24, f.in + 92), b = Polar(270 - side * 24, f.in + 6);
        f.p.Line(a.x, a.y - 4, b.x, b.y - 4, 20, Black.WithAlpha(0.35f)); f.p.Line(a.x, a.y, b.x, b.y, 16, H("#E2E8F0"));
        // The dark disc, shifted outwards and down, bites an open jaw out of the head.
        f.p.CircleGrad(a.x, a.y, 22, H("#F8FAFC"), H("#94A3B8")); f.p.Circle(a.x + side * 6, a.y - 10, 10, H("#334155"));
    }
}
void Mansion(Frame& f) {
    f.Rod(f.in + 20, 40, H("#FBF3DC"), H("#A88B4A"));
    f.Wreath(f.in + 36, 56, 9, H("#FFE9A8"), H("#9A6B16"));
    f.Shape({{-66, 0}, {-58, 14}, {0, 58}, {58, 14}, {66, 0}}, 90, f.in + 36, H("#FFF7E0"), H("#C9A24A"), 3);
    for (float x : {-42.0f, -14.0f, 14.0f, 42.0f}) f.Shape({{x - 7, -30}, {x - 7, 2}, {x + 7, 2}, {x + 7, -30}}, 90, f.in + 34, H("#FFFDF5"), H("#CDB274"), 1);
}
void Fuel(Frame& f) {
    f.Rod(f.in + 32, 64, H("#5BE38E"), H("#0B5A2B"));
    f.p.Ring(Mid, Mid, f.in + 32, 16, White.WithAlpha(0.92f));
    f.Shape({{0, 92}, {-34, 34}, {-30, 6}, {0, -8}, {30, 6}, {34, 34}}, 90, f.in + 22, H("#FFE08A"), H("#EA7A0C"), 6);
    f.p.Circle(Polar(90, f.in + 44).x - 9, Polar(90, f.in + 44).y + 2, 8, White.WithAlpha(0.75f), 3);
    // At 270 degrees On turns the outline half round, so the narrow end at x = 58 points left and
    // positive y goes down.
    f.Shape({{-52, -14}, {-52, 26}, {26, 26}, {58, 8}, {58, -8}, {26, -6}, {20, -14}}, 270, f.in + 40, H("#1F2937"), H("#94A3B8"), 4);
}
void Autumn(Frame& f) {
    const Color reds[] = {H("#FDBA4D"), H("#F97316"), H("#DC2626"), H("#B45309")};
    f.Rod(f.in + 16, 30, H("#C98A4B"), H("#5B3212"));
    // Four colours and three sizes, 30, 38 and 46, run in different cycles, so a pair comes back
    // only after 12 leaves.
    for (int i = 0; i < 26; i++) {
        const float a = 360.0f * float(i) / 26; const Color c = reds[i % 4]; const float s = 30 + 8 * float(i % 3);
        f.Shape({{0, -10}, {-s * 0.5f, 8}, {-s, s * 0.6f}, {-s * 0.42f, s * 0.7f}, {0, s * 1.6f}, {s * 0.42f, s * 0.7f}, {s, s * 0.6f}, {s * 0.5f, 8}}, a, f.in + 22, Lerp(c, White, 0.3f), Times(c, 0.6f), 2);
    }
}
void Ice(Frame& f) {
    for (int i = 0; i < 24; i++) {
        const float h = 44 + 46 * std::abs(std::sin(float(i) * 2.3f));
        f.Shape({{-16, 0}, {-5, h}, {3, h * 0.86f}, {16, 0}}, 15.0f * float(i), f.in + 18, H("#F4FCFF"), H("#2C8FC7"), 1);
        f.p.Poly(On({{-9, 2}, {-4, h * 0.85f}, {0, 2}}, 15.0f * float(i), f.in + 18), White.WithAlpha(0.5f));
    }
    f.Rod(f.in + 16, 34, H("#F0FBFF"), H("#3B9CD1"));
}
void Street(Frame& f) {
    f.Rod(f.in + 28, 56, H("#FF8AC6"), H("#8A1257"));
    const Color sprays[] = {H("#22D3EE"), H("#FACC15"), H("#A3E635")};
    // Radius and colour both go by i % 3, so each colour keeps its own distance from the middle.
    // The line runs straight down the picture at every angle, like dripping paint.
    for (int i = 0; i < 12; i++) { const Point at = Polar(30.0f * float(i) + 15, f.in + 22 + 20 * float(i % 3)); f.p.Circle(at.x, at.y, 15 + 5 * float(i % 2), sprays[i % 3]); f.p.Line(at.x, at.y, at.x, at.y - 34, 6, sprays[i % 3]); }
    // The same closed line is drawn twice, 17 wide in dark and then 10 in yellow, which leaves a
    // dark edge of 3.5 on both sides.
    f.p.PolyLine(On({{-48, 0}, {-54, 50}, {-24, 22}, {0, 62}, {24, 22}, {54, 50}, {48, 0}, {-48, 0}}, 90, f.in + 46), 17, H("#1A0613"));
    f.p.PolyLine(On({{-48, 0}, {-54, 50}, {-24, 22}, {0, 62}, {24, 22}, {54, 50}, {48, 0}, {-48, 0}}, 90, f.in + 46), 10, H("#FDE047"));
}
void Millionaire(Frame& f) {
    f.Rod(f.in + 24, 46, Gold, GoldLow);
    // Integer division of i pairs the coins, one to each side of the bottom, 10, 25 and up to 115
    // degrees away. The 65 degrees left on each side of the top are for the crown.
    for (int i = 0; i < 16; i++) f.Coin(270 + (i % 2 ? 1.0f : -1.0f) * (10 + 15 * float(i / 2)), f.in + 46 + 12 * float(i % 3), 30);
    f.Crown(f.in + 34, 46, H("#FFF0B8"), H("#C9820E"));
}
void Tricolour(Frame& f) {
    f.Rod(f.in + 68, 24, H("#FF7A7A"), H("#9B1016"));
    f.Rod(f.in + 41, 28, H("#6FA8FF"), H("#12318F"));
    f.Rod(f.in + 13, 28, White, H("#A9B4C4"));
    f.Star(90, f.in + 52, 40, Gold, H("#C9820E"));
    for (float side : {-1.0f, 1.0f}) f.Shape({{0, 14}, {side * 56, 26}, {side * 42, 0}, {side * 56, -26}, {0, -14}}, 270, f.in + 42, H("#12318F"), H("#DCE8FF"), 3);
}
void VipFrame(Frame& f) {
    f.Rod(f.in + 20, 38, H("#FFF0B8"), GoldLow);
    f.Rod(f.in + 20, 14, H("#3A2A08"), H("#120C02"));
    f.Wreath(f.in + 36, 52, 10, H("#FFE9A0"), H("#B7791F"));
    f.Crown(f.in + 26, 52, H("#FFF3C4"), H("#D18B10"));
    f.Gem(270, f.in + 40, 20, H("#FF5A6E"));
}
// clang-format on

// The staff: a ring in the colour of the rank, a shield with a star, and a chevron for each step.
void RankFrame(Frame& f, int32_t rank, Color c) {
    const bool chief = rank == 6;
    f.Rod(f.in + 26, 50, Lerp(c, White, 0.45f), Times(c, 0.3f));
    f.Rod(f.in + 4, 9, chief ? Gold : Steel, chief ? GoldLow : SteelLow);
    f.Rod(f.in + 50, 9, chief ? Gold : Steel, chief ? GoldLow : SteelLow);
    // One chevron per rank on each side, the first 34 degrees off the bottom and the next ones
    // every 17. At rank 6 the last is at 119, which leaves 61 degrees to the shield's middle.
    for (int32_t i = 0; i < rank; i++)
        for (float side : {-1.0f, 1.0f})
            f.Shape({{-13, -14}, {0, -4}, {13, -14}, {13, 2}, {0, 13}, {-13, 2}},
                    270 + side * (34 + 17 * float(i)), f.in + 27, chief ? Gold : White,
                    chief ? GoldLow : Steel, 1);
    f.Shape({{-46, 44}, {0, 56}, {46, 44}, {40, -12}, {0, -46}, {-40, -12}}, 90, f.in + 34,
            Lerp(c, White, 0.35f), Times(c, 0.45f), 5);
    f.Star(90, f.in + 40, 30, chief ? H("#FFF3C4") : White, chief ? H("#D18B10") : H("#CBD5E1"));
    if (rank >= 4) f.Wreath(f.in + 44, 38, 6, chief ? H("#FFE9A0") : Steel, chief ? H("#B7791F") : SteelLow);
}

Painter Painted(const Frames::Def& def, const std::function<void(Frame&)>& paint) {
    // With def.k at 2 this is 138.24, which leaves 117.76 to the picture's edge for the design.
    Frame frame{.in = Mid * 1.08f / def.k};
    paint(frame);
    // Cut after painting, because rods and shapes may reach inside the hole.
    frame.p.CutCircle(Mid, Mid, frame.in - 2);  // it laps over the avatar's edge
    // A member is not moved out by itself on return; without std::move the picture would be
    // copied.
    return std::move(frame.p);
}

}  // namespace

std::vector<std::pair<std::string, Painter>> PaintFrames() {
    // Matched to Frames::All by position alone: a design added, removed or moved here needs the
    // same change there, and All must not be longer than this list of 19.
    constexpr void (*designs[])(Frame&) = {Kremlin, Capital, Racer,  Police,      NewYear,  Resort,  City,
                                           Drift,   Safari,  Luxury, Neon,        Mechanic, Mansion, Fuel,
                                           Autumn,  Ice,     Street, Millionaire, Tricolour};
    std::vector<std::pair<std::string, Painter>> all;
    for (size_t i = 0; i < Frames::All.size(); i++)
        all.emplace_back(Frames::All[i].id, Painted(Frames::All[i], designs[i]));
    all.emplace_back(Frames::Vip.id, Painted(Frames::Vip, VipFrame));
    for (int32_t rank = 1; rank <= 6; rank++) {
        const auto& def = Frames::Ranks[size_t(rank - 1)];
        all.emplace_back(def.id, Painted(def, [&](Frame& f) { RankFrame(f, rank, H(def.glow)); }));
    }
    return all;
}

// The VIP card: dark metal with gold, and empty fields for a name and a date.
Painter PaintVipCard() {
    constexpr int32_t w = 1002, h = 612;
    Painter p(w, h);
    p.BoxGrad(w / 2, h / 2, w / 2, h / 2, 54, H("#3A3222"), H("#0B0906"));
    // The slanted lines start far left of the card so that the pattern also fills its upper left
    // corner.
    for (int i = -14; i < 30; i++)
        p.Line(float(i) * 60, 0, float(i) * 60 + 420, h, 1.6f, H("#F4C542", 0.07f));
    p.SoftBlob(820, 520, 420, H("#F4C542", 0.5f));
    p.SoftBlob(120, 40, 300, H("#C98A0C", 0.35f));
    p.BoxOutline(w / 2, h / 2, w / 2 - 12, h / 2 - 12, 46, 5, H("#F4DFA4", 0.85f));
    p.BoxOutline(w / 2, h / 2, w / 2 - 24, h / 2 - 24, 38, 1.6f, H("#F4C542", 0.5f));

    // The crown, the chip and three strokes for the letters
    const float cx = 806, cy = 250;
    p.Circle(cx, cy, 108, H("#F4C542", 0.1f));
    p.Ring(cx, cy, 108, 4, H("#F4DFA4", 0.6f));
    p.PolyGrad({{cx - 62, cy - 44},
                {cx - 74, cy + 34},
                {cx - 30, cy + 2},
                {cx, cy + 58},
                {cx + 30, cy + 2},
                {cx + 74, cy + 34},
                {cx + 62, cy - 44}},
               H("#FFF3C4"), H("#B7791F"), 5);
    p.BoxGrad(178, 430, 58, 42, 12, H("#FFE9A0"), H("#B7791F"));
    p.BoxOutline(178, 430, 26, 20, 6, 3, H("#7A4B0C", 0.7f));
    for (float x : {-42.0f, 42.0f}) p.Line(178 + x, 400, 178 + x, 460, 3, H("#7A4B0C", 0.5f));
    const Color letters = H("#F4DFA4");
    p.PolyLine({{330, 476}, {358, 386}, {386, 476}}, 17, letters);
    p.Line(424, 476, 424, 386, 17, letters);
    p.Line(470, 476, 470, 386, 17, letters);
    // The bow spans 24 to each side of 452, so its ends meet the two short lines at 428 and 476.
    p.Arc(486, 452, 24, 17, -90, 90, letters);
    p.Line(470, 476, 488, 476, 17, letters);
    p.Line(470, 428, 488, 428, 17, letters);

    // Fields: name and date stand where the game writes them
    auto field = [&](float x0, float x1, float y0, float y1) {
        // Heights come as parts of the card measured from its top, so they are flipped here. The
        // first field gets its middle at (1 - 0.5393) * 612, about 282, and each side is 8 pixels
        // wider than asked.
        p.Box((x0 + x1) / 2 * w, (1 - (y0 + y1) / 2) * h, (x1 - x0) / 2 * w + 8, (y1 - y0) / 2 * h + 8, 10,
              Black.WithAlpha(0.35f));
    };
    field(0.1188f, 0.5221f, 0.5085f, 0.5701f);
    field(0.3442f, 0.513f, 0.6444f, 0.6953f);
    // Comes last, with the same box and radius as the metal, because the blobs and slanted lines
    // reach over the rounded corners.
    p.KeepBox(w / 2, h / 2, w / 2, h / 2, 54);
    return p;
}
