/*
 * Computes flat outlines as plain lists of points, edits them and cuts them into triangles. Shapes
 * that depend on Detail first scale their counts through Segs and then place the points themselves
 * or pass the counts to the static functions, which use them unchanged. Direction carries meaning:
 * EdgeNormal, and with it Normals, Offset and Inset, takes the right-hand side of an edge as
 * outside, and EarClip accepts only corners that turn left. An outline that runs clockwise has to
 * be reversed before it gets there, and Clockwise tells which way one runs. Detail is the only
 * state; results are new lists.
 */
#include "Apps/Inventory/Items/Outline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>

using Engine::Vec2;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
// Twice the signed area of the triangle between a and b: positive when b lies counter-clockwise of
// a. Clockwise and EarClip rest on this sign.
float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
float Length(Vec2 v) { return std::sqrt(Dot(v, v)); }
Vec2 OnCircle(Vec2 centre, float r, float angle) {
    return {centre.x + r * std::cos(angle), centre.y + r * std::sin(angle)};
}

// The neighbours of a point in a closed outline.
Vec2 Before(const Points& o, size_t i) { return o[(i + o.size() - 1) % o.size()]; }
Vec2 After(const Points& o, size_t i) { return o[(i + 1) % o.size()]; }

// To the right of the way from a to b, which is outwards when the outline runs counter-clockwise.
Vec2 EdgeNormal(Vec2 a, Vec2 b) { return O::Nrm({b.y - a.y, a.x - b.x}); }

void Append(Points& to, const Points& more) { to.insert(to.end(), more.begin(), more.end()); }

}  // namespace

// Halves round to the even number in the default rounding mode: at Detail 0.5 a count of 5 becomes
// 2.5 and then 2. The lower bound keeps a shape recognisable at low detail.
int O::Segs(int n, int atLeast) const { return std::max(int(std::nearbyint(Detail * float(n))), atLeast); }

Vec2 O::Nrm(Vec2 v) {
    const float length = Length(v);
    // A vector too short to have a direction comes back as it is, which avoids a division by zero
    // where two points coincide.
    return length > 1e-12f ? v * (1 / length) : v;
}

// std::pow gives NaN for a negative base with a fractional exponent, so the sign is taken off
// first and put back: Sp(-0.25, 0.5) is -0.5.
float O::Sp(float v, float e) { return v >= 0 ? std::pow(v, e) : -std::pow(-v, e); }

// --- Shapes ---

Points O::RoundRect(float w, float h, float r, int seg) const { return RRect(0, 0, w, h, r, Segs(seg, 2)); }

Points O::Super(float a, float b, float e, int n) const {
    Points points(size_t(Segs(n, 8)));
    for (size_t i = 0; i < points.size(); i++) {
        const float t = 2 * Pi * float(i) / float(points.size());
        // At 45 degrees cosine is 0.707. With e 2 it stays so; with e 4 the exponent is 0.5 and
        // the point moves out to 0.841, towards the corner of the box.
        points[i] = {a * Sp(std::cos(t), 2 / e), b * Sp(std::sin(t), 2 / e)};
    }
    return points;
}

// A Catmull-Rom curve through the widths. The heights must strictly rise, as t divides by their
// difference, and there must be one width for each. Beyond either end the last width holds.
float O::Cr(const std::vector<float>& ys, const std::vector<float>& ws, float y) {
    const size_t last = ys.size() - 1;
    if (y <= ys[0]) return ws[0];
    if (y >= ys[last]) return ws[last];
    size_t i = 0;
    while (i + 2 <= last && ys[i + 1] < y) i++;
    // At the ends the missing neighbour is replaced by the end point itself. The curve meets the
    // given widths but may pass them in between: halfway through 0.128, 0.15, 0.15, 0.125 it gives
    // 0.1529.
    const float p0 = ws[i > 0 ? i - 1 : 0], p1 = ws[i], p2 = ws[i + 1], p3 = ws[std::min(i + 2, last)];
    const float t = (y - ys[i]) / (ys[i + 1] - ys[i]);
    return 0.5f * (2 * p1 + (p2 - p0) * t + (2 * p0 - 5 * p1 + 4 * p2 - p3) * t * t +
                   (3 * p1 - p0 - 3 * p2 + p3) * t * t * t);
}

// Goes round once, counter-clockwise: bottom end from left to right, right side up, top end from
// right to left, left side down. That makes 2 * (m + c) points; counts of 22 and 8 at full detail
// give 60.
Points O::Profile(const Body& body) const {
    const int m = Segs(body.n, 6), c = Segs(body.cseg, 3);
    const float y0 = body.ys.front(), y1 = body.ys.back(), w0 = body.ws.front(), w1 = body.ws.back();
    const auto side = [&](int i) {
        const float y = y0 + (y1 - y0) * float(i) / float(m);
        return Vec2{Cr(body.ys, body.ws, y), y};
    };
    Points points;
    for (int i = 0; i <= c; i++) {
        const float a = Pi + Pi * float(i) / float(c);
        points.push_back({w0 * std::cos(a), y0 + body.capB * std::sin(a)});
    }
    // Starts at 1 and stops before m because the two ends already hold those points; doubled ones
    // would have edges without a direction.
    for (int i = 1; i < m; i++) points.push_back(side(i));
    for (int i = 0; i <= c; i++) {
        const float a = Pi * float(i) / float(c);
        points.push_back({w1 * std::cos(a), y1 + body.capT * std::sin(a)});
    }
    for (int i = m - 1; i > 0; i--) points.push_back(side(i) * Vec2{-1, 1});
    return points;
}

Points O::RoundPoly(const Points& corners, float fillet, int seg) const {
    const int s = Segs(seg, 2);
    Points points;
    for (size_t i = 0; i < corners.size(); i++) {
        const Vec2 p = corners[i], toPrev = Before(corners, i) - p, toNext = After(corners, i) - p;
        const Vec2 a = Nrm(toPrev), b = Nrm(toNext);
        // Half the angle between the two edges. The clamp keeps rounding errors out of acos and
        // the tangent away from zero and infinity on folded or straight corners.
        const float half = std::acos(std::clamp(Dot(a, b), -0.999f, 0.999f)) / 2;
        // Two roundings on one edge must not meet.
        const float d = std::min(fillet / std::tan(half), 0.45f * std::min(Length(toPrev), Length(toNext)));
        // Worked back from d, which may have been cut short, so the arc still touches both edges.
        // In a square corner the tangent is 1, so radius and distance are equal.
        const float r = d * std::tan(half);
        const Vec2 centre = p + Nrm(a + b) * (r / std::sin(half));
        const auto angleOf = [&](Vec2 tangent) {
            return std::atan2(tangent.y - centre.y, tangent.x - centre.x);
        };
        const float from = angleOf(p + a * d);
        // The shorter way round, as atan2 jumps at 180 degrees: from 170 to -100 the plain
        // difference is -270, and the remainder makes it 90. At an inward corner of a
        // counter-clockwise outline the sweep is negative.
        const float sweep = std::remainder(angleOf(p + b * d) - from, 2 * Pi);
        for (int j = 0; j <= s; j++)
            points.push_back(OnCircle(centre, r, from + sweep * float(j) / float(s)));
    }
    return points;
}

// Both ends are included, and a1 below a0 runs clockwise, as the shackles in IconPaths do. n must
// be at least 1, since it divides.
Points O::Arc(float cx, float cy, float r, float a0, float a1, int n) {
    Points points;
    for (int i = 0; i <= n; i++)
        points.push_back(OnCircle({cx, cy}, r, (a0 + (a1 - a0) * float(i) / float(n)) * Pi / 180));
    return points;
}

Points O::Ring(float cx, float cy, float r, int n) { return Ellipse(cx, cy, r, r, n); }

Points O::Ellipse(float cx, float cy, float rx, float ry, int n) {
    Points points;
    // Stops before the full turn: the closing edge leads back to the first point, which must not
    // be there twice.
    for (int i = 0; i < n; i++) {
        const float t = 2 * Pi * float(i) / float(n);
        points.push_back({cx + rx * std::cos(t), cy + ry * std::sin(t)});
    }
    return points;
}

// Four quarter arcs, whose gaps become the straight sides, so 4 * (n + 1) points. r may be at most
// half the shorter side, or the centres of the arcs change places.
Points O::RRect(float cx, float cy, float w, float h, float r, int n) {
    const float x = w / 2 - r, y = h / 2 - r;
    Points points = Arc(cx + x, cy + y, r, 0, 90, n);
    Append(points, Arc(cx - x, cy + y, r, 90, 180, n));
    Append(points, Arc(cx - x, cy - y, r, 180, 270, n));
    Append(points, Arc(cx + x, cy - y, r, 270, 360, n));
    return points;
}

Points O::Wave(float x, float top, float length, float width, float wave, int n) {
    Points points;
    for (int i = 0; i <= n; i++) {
        const float u = float(i) / float(n);
        // The factor in brackets moves between 0.2 and 1, so the swings differ in width along the
        // cut.
        const float swing = width * 0.13f * wave * (0.6f + 0.4f * std::sin(7 * u));
        // The line starts 0.03 below the top and ends 0.045 short of the full length.
        points.push_back({x + std::sin(3.2f * Pi * u) * swing, top - 0.03f - (length - 0.075f) * u});
    }
    return points;
}

// --- Editing ---

Points O::Moved(Points outline, float x, float y) {
    for (Vec2& p : outline) p = p + Vec2{x, y};
    return outline;
}

// The sum of the two edge directions points along the bisector. An edge of no length adds nothing,
// so a doubled point takes the normal of its other edge.
Points O::Normals(const Points& outline) {
    Points normals(outline.size());
    for (size_t i = 0; i < outline.size(); i++)
        normals[i] =
            Nrm(EdgeNormal(Before(outline, i), outline[i]) + EdgeNormal(outline[i], After(outline, i)));
    return normals;
}

// The normals must belong to this very outline, index by index. Number and order of points stay
// the same, so old and new can be joined point to point; a negative d shrinks.
Points O::Offset(const Points& outline, const Points& normals, float d) {
    Points moved = outline;
    for (size_t i = 0; i < outline.size(); i++) {
        // So the edges keep their distance; a sharp corner goes twice as far at most.
        const float k = Dot(EdgeNormal(Before(outline, i), outline[i]), normals[i]);
        // In a square corner k is 0.707, so the point moves 1.414 * d and both edges move by
        // exactly d.
        moved[i] = outline[i] + normals[i] * (d / std::max(k, 0.5f));
    }
    return moved;
}

Points O::Inset(const Points& outline, float x, float y, float d) {
    const Points moved = Moved(outline, x, y);
    return Offset(moved, Normals(moved), d);
}

bool O::Clockwise(const Points& outline) {
    float area = 0;
    // The sum is twice the area, positive when counter-clockwise: a unit square gives 2. An
    // outline without area counts as not clockwise.
    for (size_t i = 0; i < outline.size(); i++) area += Cross(outline[i], After(outline, i));
    return area < 0;
}

// Cuts off one corner at a time and returns three indices into `outline` for each triangle, n - 2
// triangles for n points. Fewer than three points give none.
std::vector<int> O::EarClip(const Points& outline) {
    constexpr int mostEars = 10000;
    constexpr float slack = 1e-12f;
    std::vector<int> triangles, left(outline.size());
    std::iota(left.begin(), left.end(), 0);
    if (left.size() < 3) return triangles;

    const auto corner = [&](size_t i) {  // the point there between its neighbours
        const size_t n = left.size();
        return std::array{left[(i + n - 1) % n], left[i], left[(i + 1) % n]};
    };
    const auto isEar = [&](size_t i) {
        const auto [a, b, c] = corner(i);
        const Vec2 A = outline[size_t(a)], B = outline[size_t(b)], C = outline[size_t(c)];
        // Corners that bend inwards or lie on a straight line are no ears. In a clockwise outline
        // the outer corners fail here too.
        if (Cross(B - A, C - A) <= slack) return false;
        return std::none_of(left.begin(), left.end(), [&, a = a, b = b, c = c](int k) {
            if (k == a || k == b || k == c) return false;
            const Vec2 p = outline[size_t(k)];
            // Points on the rim of the triangle count as inside and stop the ear, with the slack
            // absorbing rounding errors.
            return Cross(B - A, p - A) >= -slack && Cross(C - B, p - B) >= -slack &&
                   Cross(A - C, p - C) >= -slack;
        });
    };
    for (int ears = 0; left.size() > 3; ears++) {
        // Reached only with more than 10003 points; the triangles so far are returned without the
        // rest.
        if (ears == mostEars) return triangles;
        size_t i = 0;
        while (i < left.size() && !isEar(i)) i++;
        if (i == left.size()) break;
        const auto ear = corner(i);
        triangles.insert(triangles.end(), ear.begin(), ear.end());
        // The neighbours now meet, so the search starts afresh: a corner that was no ear may have
        // become one.
        left.erase(left.begin() + std::ptrdiff_t(i));
    }
    // The last triangle, or a fan over what has no ears.
    for (size_t k = 1; k + 1 < left.size(); k++)
        triangles.insert(triangles.end(), {left[0], left[k], left[k + 1]});
    return triangles;
}

// --- What is printed on buttons, in a box of about ±0.5 ---

std::vector<O::Stroke> O::IconPaths(std::string_view name) {
    // Its top is at -0.16 + 0.23 = 0.07, the height at which the shackles below start.
    const Points lockBody = RRect(0, -0.16f, 0.62f, 0.46f, 0.08f, 3);
    if (name == "lock") {
        Points shackle{{-0.2f, 0.07f}};
        Append(shackle, Arc(0, 0.2f, 0.2f, 180, 0, 8));
        shackle.push_back({0.2f, 0.07f});
        return {{lockBody, true}, {shackle, false}};
    }
    if (name == "unlock") {
        Points shackle{{-0.2f, 0.07f}, {-0.2f, 0.3f}};
        Append(shackle, Arc(0, 0.3f, 0.2f, 180, 0, 8));
        // The shackle is raised by 0.1, and this leg ends at 0.22, 0.15 above the body, so the
        // lock looks open.
        shackle.push_back({0.2f, 0.22f});
        return {{lockBody, true}, {shackle, false}};
    }
    if (name == "trunk") {
        const Points car{{-0.46f, -0.16f}, {-0.46f, 0},    {-0.3f, 0.04f}, {-0.14f, 0.2f},
                         {0.12f, 0.2f},    {0.22f, 0.06f}, {0.46f, 0.03f}, {0.46f, -0.16f}};
        return {{car, true},
                {{{0.22f, 0.06f}, {0.47f, 0.33f}}, false},
                {Ring(-0.26f, -0.2f, 0.08f, 8), true},
                {Ring(0.26f, -0.2f, 0.08f, 8), true}};
    }
    // The arc covers 290 degrees and leaves a gap from 55 to 125, through which the upright stroke
    // passes.
    if (name == "start")
        return {{Arc(0, -0.04f, 0.3f, 125, 415, 14), false}, {{{0, 0.36f}, {0, 0.02f}}, false}};
    if (name == "light") {
        std::vector<Stroke> strokes{{Ring(0, 0, 0.14f, 10), true}};
        for (int i = 0; i < 8; i++) {
            const float a = float(i) * Pi / 4;
            strokes.push_back({{OnCircle({}, 0.26f, a), OnCircle({}, 0.4f, a)}, false});
        }
        return strokes;
    }
    if (name == "horn")
        return {{{{-0.3f, -0.12f},
                  {-0.3f, 0.12f},
                  {-0.1f, 0.12f},
                  {0.22f, 0.32f},
                  {0.22f, -0.32f},
                  {-0.1f, -0.12f}},
                 true}};
    // An unknown or empty name gives no strokes.
    return {};
}
