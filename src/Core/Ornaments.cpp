// Pieces that several pictures share, painted onto a canvas that is given.
#include <numbers>

#include "Core/Art.h"

using Engine::Clamp01;
using Engine::Color;
using Engine::Lerp;
using Engine::White;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
float Radians(float degrees) { return degrees * Pi / 180; }

}  // namespace

// Turns each point back by ang, in degrees, and measures it against a level box at the origin with
// half length hl and half thickness ht. The colour runs from near c1 at the long edges to c0 in
// the middle, like a lit cylinder.
void Art::RotBox(Painter& p, float cx, float cy, float hl, float ht, float ang, float round, Color c0,
                 Color c1) {
    float ca = std::cos(Radians(ang)), sa = std::sin(Radians(ang));
    auto along = [=](float x, float y) { return (x - cx) * ca + (y - cy) * sa; };
    auto across = [=](float x, float y) { return (y - cy) * ca - (x - cx) * sa; };
    auto bar = [=](float x, float y) {
        return Painter::SdBox(along(x, y), across(x, y), 0, 0, hl, ht, round);
    };
    auto cylinder = [=](float x, float y) {
        float t = Clamp01(across(x, y) / (2 * ht) + 0.5f);
        return Lerp(c1, c0, std::sin(0.85f * Pi * t + 0.2f));
    };
    // Half the size of the level rectangle around the turned bar, with 2 pixels to spare: at 90
    // degrees ex is ht + 2 and ey is hl + 2.
    float ex = std::abs(ca * hl) + std::abs(sa * ht) + 2, ey = std::abs(sa * hl) + std::abs(ca * ht) + 2;
    p.Fill(bar, cylinder, cx - ex, cy - ey, cx + ex, cy + ey);
}

// At ang = 0 the head lies level and the handle hangs straight down. Lengths scale with k, but dx
// and dy are plain pixels. The handle starts 10 units from the middle and is painted first, so the
// head, 19 to each side, covers its upper end.
void Art::Gavel(Painter& p, float cx, float cy, float k, float ang, Color gold) {
    float s = std::sin(Radians(ang)), c = std::cos(Radians(ang));
    // A bar of the handle, `down` from the head's middle; a bar of the head, `aside` from it.
    auto handle = [&](float down, float dx, float dy, float hl, float ht, float round, Color c0, Color c1) {
        RotBox(p, cx + down * k * s + dx, cy - down * k * c + dy, hl * k, ht * k, ang - 90, round * k, c0,
               c1);
    };
    auto head = [&](float aside, float dx, float dy, float hl, float ht, float round, Color c0, Color c1) {
        RotBox(p, cx + aside * k * c + dx, cy + aside * k * s + dy, hl * k, ht * k, ang, round * k, c0, c1);
    };
    Color shade{0, 0, 0, 0.25f}, headShade{0, 0, 0, 0.3f};

    handle(51, 3, -3, 41, 6.5f, 6, shade, shade);
    handle(51, 0, 0, 41, 6.5f, 6, H("#E3A464"), H("#6B3416"));
    float fx = cx + 92 * k * s, fy = cy - 92 * k * c;
    p.Circle(fx, fy, 9 * k, H("#8A4A1C"));
    p.Circle(fx - 2 * k, fy + 2 * k, 5 * k, H("#C27A3A"));
    handle(22, 0, 0, 4, 8.5f, 2, gold, H("#9A6B0E"));

    head(0, 3, -4, 36, 19, 8, headShade, headShade);
    head(0, 0, 0, 36, 19, 8, H("#D08A4A"), H("#5A2A0E"));
    for (float o : {-24.0f, 24.0f}) head(o, 0, 0, 4.5f, 20, 2, gold, H("#8A5A06"));
    for (float o : {-37.0f, 37.0f}) head(o, 0, 0, 3, 17, 3, H("#E3A464"), H("#7A3A12"));
    float mx = cx - 9 * k * s, my = cy + 9 * k * c, lx = 14 * k * c, ly = 14 * k * s;
    p.Line(mx - lx, my - ly, mx + lx, my + ly, 3 * k, White.WithAlpha(0.35f));
}

void Art::Carbon(Painter& p) {
    auto weave = [](float x, float y) {
        // Squares of 4 pixels alternate: the point (5, 1) gives 1 + 0, which is odd, so dark.
        bool light = (int(x / 4) + int(y / 4)) % 2 == 0;
        return light ? Color{1, 1, 1, 0.012f} : Color{0, 0, 0, 0.025f};
    };
    p.Fill([](float x, float y) { return Painter::SdBox(x, y, 96, 96, 95, 95, 43); }, weave, 0, 0, 192, 192);
}

void Art::Ridge(Painter& p, float cx, float cy, float rx, float ry, float t, Color c,
                const std::vector<float>& gaps, float gapW) {
    auto line = [&](float x, float y) {
        float u = (x - cx) / rx, v = (y - cy) / ry;
        // Scaling by the smaller radius is exact for a circle. On an ellipse with rx 40 and ry 20,
        // a point 4 beyond the side counts as only 2 away, so the line is thicker there.
        float d = std::min(rx, ry) * std::abs(std::sqrt(u * u + v * v) - 1) - t / 2;
        if (d >= 0.5f) return d;  // not painted, with or without a gap
        float angle = std::atan2(v, u) * 180 / Pi;
        for (float gap : gaps) {
            // remainder takes the shorter way round: 350 against -10 degrees gives 0. A gap
            // reaches gapW degrees to each side.
            float off = std::abs(std::remainder(gap - angle, 360.0f));
            if (off < gapW) d = std::max(d, 0.6f * (gapW - off));
        }
        return d;
    };
    p.Fill(line, c, cx - rx - t, cy - ry - t, cx + rx + t, cy + ry + t);
}

void Art::Sparkle(Painter& p, float x, float y, float r, Color c) {
    float in = 0.28f * r;
    p.Poly({{x, y + r}, {x + in, y}, {x, y - r}, {x - in, y}}, c);
    p.Poly({{x - r, y}, {x, y + in}, {x + r, y}, {x, y - in}}, c);
}

void Art::Wedge(Painter& p, float cx, float cy, float r0, float r1, float a0, float a1, Color c) {
    // 11 points run along r1 and 11 come back along r0. Filling from both ends makes neighbours of
    // the two arcs' last points, 10 and 11, so the outline does not cross itself.
    std::vector<Engine::Vec2> points(22);
    for (size_t i = 0; i <= 10; i++) {
        float a = Radians(a0 + (a1 - a0) * float(i) / 10), dx = std::cos(a), dy = std::sin(a);
        points[i] = {cx + r1 * dx, cy + r1 * dy};
        points[21 - i] = {cx + r0 * dx, cy + r0 * dy};
    }
    p.Poly(points, c);
}
