/*
 * Turns control points into smooth polylines, paints such lines, and blends one Painter's pixels
 * into another. Curve asks Slope for the direction at both ends of each stretch and returns points
 * that Stroke and HeightAt can take. PaintReflection and Over index pixels as x + y * W, with row
 * 0 at the bottom.
 */
#include "drawing.h"

// How a line that goes through a, b and c passes b, for the stretch from b to c. Near points count more than
// far ones, so that a short stretch between two long ones makes no loop.
static Point Slope(Point a, Point b, Point c) {
    auto distance = [](Point v) { return std::sqrt(std::hypot(v.x, v.y)); };
    float before = distance(b - a), after = distance(c - b);
    if (before == 0) return c - b;  // a corner, or the line's end
    // With even spacing this is (c - a) / 2. For points at 0, 4 and 5 on a line the roots are 2
    // and 1, and the slope is 2 - 1.67 + 1 = 1.33 instead of 2.5.
    return (b - a) * (after / before) - (c - a) * (after / (before + after)) + (c - b);
}

Points Curve(const Points& through) {
    constexpr int steps = 8;
    Points curve;
    for (size_t i = 0; i + 1 < through.size(); i++) {
        Point a = through[i ? i - 1 : 0], b = through[i], c = through[i + 1];
        Point d = through[std::min(i + 2, through.size() - 1)];
        // A doubled point has no stretch of its own; the stretches beside it see two equal points,
        // and Slope makes the corner.
        if (b == c) continue;
        Point way = c - b, out = Slope(a, b, c), in = Slope(d, c, b) * -1;
        for (int k = 0; k < steps; k++) {
            float t = float(k) / steps;
            curve.push_back(b + out * t + (way * 3 - out * 2 - in) * (t * t) +
                            (out + in - way * 2) * (t * t * t));
        }
    }
    // Each stretch leaves out its end point, so the last one is added here; through must not be
    // empty.
    curve.push_back(through.back());
    return curve;
}

float HeightAt(const Points& line, float x) {
    for (size_t i = 1; i < line.size(); i++)
        if (x <= line[i].x) {
            Point a = line[i - 1], b = line[i];
            return Engine::Lerp(a.y, b.y, (x - a.x) / (b.x - a.x));
        }
    return line.back().y;
}

void Stroke(Painter& p, const Points& line, float thick, Color c) {
    float x0, y0, x1, y1;
    Painter::Bounds(line, x0, y0, x1, y1);
    auto distance = [&](float x, float y) {
        float nearest = 1e9f;
        for (size_t i = 1; i < line.size(); i++)
            nearest = std::min(nearest,
                               Painter::SdSeg(x, y, line[i - 1].x, line[i - 1].y, line[i].x, line[i].y, 0));
        return nearest - thick / 2;
    };
    p.Fill(distance, c, x0 - thick, y0 - thick, x1 + thick, y1 + thick);
}

void PaintReflection(Painter& p, const Painter& what, float ground, float strength) {
    auto size = float(p.H);
    for (int32_t y = 0; y < int32_t(ground); y++) {
        float depth = (ground - float(y)) / size;
        int32_t from = int32_t(2 * ground) - y, spread = 1 + int32_t(depth * 0.075f * size);
        // The margin keeps the averaging window inside the row. The window grows with depth: for
        // ground 96, spread is 1 just below the line and 8 at row 0.
        for (int32_t x = spread; x < p.W - spread; x++) {
            Color sum{0, 0, 0, 0};
            for (int32_t i = x - spread; i <= x + spread; i++) {
                Color c = what.Px[size_t(i + from * p.W)];
                // Weighting by alpha keeps transparent pixels from darkening the average.
                sum = {sum.r + c.r * c.a, sum.g + c.g * c.a, sum.b + c.b * c.a, sum.a + c.a};
            }
            if (sum.a <= 0) continue;
            Color mirrored = Plus(H("#080405"), {sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 1}, 0.4f);
            p.Blend(x + y * p.W, mirrored, strength * std::exp(-12 * depth) * sum.a / float(2 * spread + 1));
        }
    }
}

void Over(Painter& p, const Painter& layer, int32_t x, int32_t y) {
    for (int32_t row = 0; row < layer.H; row++)
        for (int32_t column = 0; column < layer.W; column++) {
            const int32_t px = x + column, py = y + row;
            if (px < 0 || py < 0 || px >= p.W || py >= p.H) continue;
            const Color c = layer.Px[size_t(column + row * layer.W)];
            p.Blend(px + py * p.W, c, c.a);
        }
}
