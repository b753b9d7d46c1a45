/*
 * Checks Painter's drawing methods against a slow but plain reference: Painter::Fill, given a
 * distance function and a colour for each shape, must paint the same picture as the shape's own
 * method. Random shapes on a random ground go through both, and Difference measures how far the
 * results lie apart. Further tests pin single pixels at edges, the reading of colour texts, the
 * behaviour with infinite, NaN or huge numbers, the repeatability of grain and the rounding to
 * bytes.
 */
#include "Core/Painter.h"

#include <gtest/gtest.h>

#include <limits>
#include <numbers>

#include "Engine/Random.h"

using Engine::Color;
using Engine::White;
using Point = Engine::Vec2;

namespace {

constexpr float Inf = std::numeric_limits<float>::infinity();
constexpr float Nan = std::numeric_limits<float>::quiet_NaN();

Color At(const Painter& p, int x, int y) { return p.Px[size_t(x + y * p.W)]; }

// The largest difference of any channel, in 255ths. Colours count only where they can be seen.
float Difference(const Painter& a, const Painter& b) {
    // Colour differences are weighted by the alpha of `a`: 0.2 of red at alpha 0.01 counts as
    // 0.51, below one level. A difference that is not finite becomes Inf, because std::max would
    // drop a NaN and let it pass unseen.
    float most = 0;
    for (size_t i = 0; i < a.Px.size(); i++) {
        Color u = a.Px[i], v = b.Px[i];
        for (float d : {u.a - v.a, (u.r - v.r) * u.a, (u.g - v.g) * u.a, (u.b - v.b) * u.a})
            most = std::max(most, std::isfinite(d) ? std::abs(d) * 255 : Inf);
    }
    return most;
}

// The distance to an arc by the angle of each point.
float SdArc(float x, float y, float cx, float cy, float r, float t, float a0, float a1) {
    constexpr float degrees = 180 / std::numbers::pi_v<float>;
    // Brings an angle into one turn: -30 becomes 330. The clamp catches rounding at both ends.
    auto turned = [](float a) { return std::clamp(a - 360 * std::floor(a / 360), 0.0f, 360.0f); };
    // A point lies beside the arc if the turn from a0 to it is no longer than the arc. From -30 to
    // 60 the arc is 90 long: a point at 0 is 30 along it, one at 90 is 120 along and measures to
    // the nearer end, which makes the caps round. Full circles are asked for first, as `turned`
    // makes 0 of 360.
    if (a1 - a0 >= 360 || turned(std::atan2(y - cy, x - cx) * degrees - a0) <= turned(a1 - a0))
        return std::abs(Painter::SdCircle(x, y, cx, cy, r)) - t / 2;
    auto toEnd = [&](float a) {
        return std::hypot(x - cx - r * std::cos(a / degrees), y - cy - r * std::sin(a / degrees));
    };
    return std::min(toEnd(a0), toEnd(a1)) - t / 2;
}

}  // namespace

TEST(Painter, EveryShapeEqualsItsFormulaPixelByPixel) {
    // The fixed seed makes a failing round come back the same in the next run.
    Engine::Random random(7);
    auto in = [&](float from, float to) { return random.Range(from, to); };
    for (int round = 0; round < 60; round++) {
        Painter ground(150, 110);
        // Alpha is random too, so that blending onto a half transparent ground is compared as
        // well.
        for (Color& c : ground.Px) c = {in(0, 1), in(0, 1), in(0, 1), in(0, 1)};
        float x = in(-20, 170), y = in(-20, 130), a = in(1, 90), b = in(1, 60), r = in(0, 40),
              t = in(0.5f, 20);
        // Every third round has an edge of random width. `to` may be less than `from`: a span of
        // -50 is then drawn as one of 310.
        float soft = round % 3 ? 1 : in(0.5f, 15), from = in(-400, 400), to = from + in(-50, 400);
        Color c{in(0, 1), in(0, 1), in(0, 1), round % 4 ? in(0, 1) : 1}, top{0.1f, 0.9f, 0.3f, 0.6f};
        std::vector<Point> points;
        // Three to nine corners in random order, so the outline may cross itself.
        for (int i = 3 + round % 7; i > 0; i--) points.push_back({in(-10, 160), in(-10, 120)});
        float x0, y0, x1, y1;
        Painter::Bounds(points, x0, y0, x1, y1);

        // Gives `c` at the bottom and `top` at bottom + height. For a box with y = 50 and b = 20
        // it runs from 30 to 70 and is half mixed at 50.
        auto slope = [&](float bottom, float height) {
            return [=](float, float py) { return Engine::Lerp(c, top, (py - bottom) / height); };
        };
        // Both ways start from copies of one ground, and may differ by less than half of a 255th.
        // With `cut` the reference takes alpha away instead of painting.
        auto same = [&](const char* shape, auto fast, auto sdf, auto shade, Engine::Edges e, float edge = 1,
                        bool cut = false) {
            Painter one = ground, other = ground;
            fast(one);
            other.Fill(sdf, shade, e.left, e.bottom, e.right, e.top, edge, cut);
            EXPECT_LT(Difference(one, other), 0.5f) << shape << " in round " << round;
        };
        using P = Painter;
        auto circle = [=](float px, float py) { return P::SdCircle(px, py, x, y, a); };
        // The absolute distance turns a disc into a band around its rim: a = 30 and t = 10 cover
        // the radii 25 to 35.
        auto ring = [=](float px, float py) { return std::abs(P::SdCircle(px, py, x, y, a)) - t / 2; };
        auto box = [=](float px, float py) { return P::SdBox(px, py, x, y, a, b, r); };
        auto outline = [=](float px, float py) { return std::abs(P::SdBox(px, py, x, y, a, b, r)) - t / 2; };
        // Here a and b are the other end of the line, not half sizes.
        auto line = [=](float px, float py) { return P::SdSeg(px, py, x, y, a, b, t / 2); };
        auto arc = [=](float px, float py) { return SdArc(px, py, x, y, a, t, from, to); };
        auto poly = [&](float px, float py) { return P::SdPoly(px, py, points) - r / 4; };
        // Not the true distance but a scaled one: with half axes 20 and 5, a point 6 above the
        // middle gets (6/5 - 1) * 5 = 1.
        auto ellipse = [=](float px, float py) {
            return std::min(a, b) * (std::sqrt(P::Sq((px - x) / a) + P::Sq((py - y) / b)) - 1);
        };
        // A smooth fall from the middle to the radius: halfway s is 0.5 and the factor 0.25 * 2 =
        // 0.5.
        auto glow = [=](float px, float py) {
            float s = Engine::Clamp01(1 - P::SdCircle(px, py, x, y, 0) / a);
            return c.WithAlpha(c.a * s * s * (3 - 2 * s));
        };
        // The order is left, right, top, bottom, with top the larger y.
        Engine::Edges around{x - a, x + a, y + a, y - a}, inBox{x - a, x + a, y + b, y - b};
        Engine::Edges wide{x - a - t, x + a + t, y + a + t, y - a - t},
            inPoly{x0 - r, x1 + r, y1 + r, y0 - r};
        Engine::Edges whole{0, 150, 110, 0};

        same("circle", [&](P& p) { p.Circle(x, y, a, c, soft); }, circle, c, around, soft);
        same(
            "disc with a gradient", [&](P& p) { p.CircleGrad(x, y, a, top, c); }, circle, slope(y - a, 2 * a),
            around);
        same("round hole", [&](P& p) { p.CutCircle(x, y, a); }, circle, c, around, 1, true);
        same("ring", [&](P& p) { p.Ring(x, y, a, t, c); }, ring, c, wide);
        same("box", [&](P& p) { p.Box(x, y, a, b, r, c, soft); }, box, c, inBox, soft);
        same(
            "box with a gradient", [&](P& p) { p.BoxGrad(x, y, a, b, r, top, c); }, box, slope(y - b, 2 * b),
            inBox);
        same("box hole", [&](P& p) { p.CutBox(x, y, a, b, r); }, box, c, inBox, 1, true);
        same("outline", [&](P& p) { p.BoxOutline(x, y, a, b, r, t, c); }, outline, c, whole);
        same("line", [&](P& p) { p.Line(x, y, a, b, t, c); }, line, c, whole);
        same("cut line", [&](P& p) { p.CutLine(x, y, a, b, t); }, line, c, whole, 1, true);
        same("arc", [&](P& p) { p.Arc(x, y, a, t, from, to, c); }, arc, c, wide);
        same("polygon", [&](P& p) { p.Poly(points, c, r / 4); }, poly, c, inPoly);
        same(
            "polygon with a gradient", [&](P& p) { p.PolyGrad(points, top, c, r / 4); }, poly,
            slope(y0, y1 - y0), inPoly);
        same("ellipse", [&](P& p) { p.Ellipse(x, y, a, b, c, soft); }, ellipse, c, inBox, soft);
        // The distance is 0 everywhere, which counts as half covered, so the glow peaks at half
        // the alpha of `c`.
        same("glow", [&](P& p) { p.SoftBlob(x, y, a, c); }, [](float, float) { return 0.0f; }, glow, around);
        // The box distance is negated to cut all that lies outside.
        same(
            "frame", [&](P& p) { p.KeepBox(x, y, a, b, r); },
            [=](float px, float py) { return -box(px, py); }, c, whole, 1, true);
    }
}

TEST(Painter, EdgesAndMixing) {
    Painter p(40, 40);
    // Pixel 20 has its middle at 20.5, so the circle is centred on a pixel and whole steps give
    // whole distances.
    p.Circle(20.5f, 20.5f, 10, White);
    EXPECT_EQ(At(p, 29, 20), White);                   // 9 pixels from the middle
    EXPECT_EQ(At(p, 30, 20), (Color{1, 1, 1, 0.5f}));  // on the edge: half covered, the colour not darkened
    EXPECT_EQ(At(p, 31, 20), Engine::Clear);

    p.CutCircle(20.5f, 20.5f, 4);
    EXPECT_EQ(At(p, 20, 20), (Color{1, 1, 1, 0}));  // only alpha goes

    Painter glow(21, 21);
    glow.SoftBlob(10.5f, 10.5f, 9, {1, 0, 0, 1});
    EXPECT_EQ(At(glow, 10, 10), (Color{1, 0, 0, 0.5f}));

    Painter soft(80, 40);  // a wide edge ends with the box and its two pixels
    // Row 26 lies 6.5 above the middle and 1.5 outside by the ellipse's measure. Row 27 is 2.5
    // outside, still within so wide an edge, but beyond 25 + 2, where painting stops.
    soft.Ellipse(40, 20, 20, 5, White, 14);
    EXPECT_GT(At(soft, 40, 26).a, 0);
    EXPECT_EQ(At(soft, 40, 27).a, 0);
}

TEST(Painter, ColoursOfText) {
    struct {
        const char* text;
        Color color;
    } cases[] = {
        {"#FFF", White},
        {"FFF", White},
        {"#0A84FF", {10 / 255.0f, 132 / 255.0f, 1, 1}},
        {"0a84ff", {10 / 255.0f, 132 / 255.0f, 1, 1}},
        {"FF000080", {1, 0, 0, 128 / 255.0f}},
        {" 84FF ", {0, 132 / 255.0f, 1, 1}},
    };
    // Spaces count towards the length: " 84FF " has six characters and reads as 0084FF, while the
    // four of "FFFF" are refused. What is refused gives magenta.
    for (auto& c : cases) EXPECT_EQ(Painter::Hex(c.text), c.color) << c.text;
    for (const char* text :
         {"", "#", "FFFF", "12345", "GGGGGG", "0x1234", "-12345", "      ", "123456789", "##FFF", "Ж"})
        EXPECT_EQ(Painter::Hex(text), (Color{1, 0, 1, 1})) << text;
}

TEST(Painter, StrangeNumbersPaintNothingStrange) {
    // 3e9 is finite but too large for a 32-bit int, so a careless conversion of bounds to pixels
    // would show.
    const float strange[] = {Nan, Inf, -Inf, 1e30f, -1e30f, 3e9f, 0, -5};
    Painter p(30, 20);
    p.Clear({0.5f, 0.5f, 0.5f, 1});
    auto disc = [](float x, float y) { return Painter::SdCircle(x, y, 15, 10, 5); };
    for (float a : strange)
        for (float b : strange) {
            p.Fill(disc, White, a, b, b, a);
            // Here the distance itself is strange, and the width of the edge too.
            p.Fill([=](float, float) { return a; }, White, 0, 0, 30, 20, b);
            p.Circle(a, b, 5, White);
            p.Circle(10, 10, a, White, b);
            p.Box(a, 5, b, 5, 2, White);
            p.Ring(10, 10, a, b, White);
            p.Line(a, b, 5, 5, 2, White);
            p.Line(5, 5, 9, 9, a, White);
            p.Poly({{a, b}, {5, 5}, {9, 1}}, White, 1);
            p.Arc(10, 10, 5, 2, a, b, White);
            p.Ellipse(10, 10, a, b, White);
            p.SoftBlob(a, 10, b, White);
        }
    p.Poly({}, White);
    p.PolyGrad({}, White, White);
    p.PolyLine({{3, 3}}, 2, White);
    // One sum serves for four channels: an infinity or NaN in any of them keeps it from being
    // finite.
    for (Color c : p.Px) ASSERT_TRUE(std::isfinite(c.r + c.g + c.b + c.a));

    // A negative size gives a canvas without pixels, and drawing on it must do no harm.
    EXPECT_EQ(Painter(-4, 10).Px.size(), 0u);
    Painter(-4, 10).Circle(0, 0, 5, White);
}

TEST(Painter, GrainRepeatsAndBytesAreRounded) {
    Painter a(16, 16), b(16, 16);
    a.Clear({0.5f, 0.5f, 0.5f, 0.25f});
    b.Clear({0.5f, 0.5f, 0.5f, 0.25f});
    a.Noise(0.2f, 5);
    b.Noise(0.2f, 5);
    EXPECT_EQ(a.Px, b.Px);
    EXPECT_NE(a.Px[0], a.Px[1]);
    EXPECT_EQ(a.Px[0].a, 0.25f);

    Painter p(2, 1);
    // 0.5 * 255 = 127.5 rounds up to 128, 1.7 is held at 255, and both -3 and NaN become 0.
    p.Px[0] = {0.5f, 1.7f, -3, Nan};
    EXPECT_EQ(p.ToPixels().rgba, (std::vector<uint8_t>{128, 255, 0, 0, 0, 0, 0, 0}));
}
