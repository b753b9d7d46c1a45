// The shapes of the painter, fast: a distance grows by at most one pixel from a pixel to the next, so one
// look at the middle of a tile tells whether the tile lies outside, inside or on the edge, and only the tiles
// on the edge are measured pixel by pixel. Distances are worked out eight at a time, in loops the compiler
// turns into vector code.
#include <algorithm>
#include <numbers>

#include "Core/Painter.h"

using Engine::Clamp01;
using Color = Engine::Color;
using Point = Engine::Vec2;

namespace {

constexpr int32_t Lanes = 8;   // pixels at a time, and the side of a tile
// From the middle to the centre of a corner pixel it is 3.5 pixels each way, or 4.95 along the
// diagonal. A larger tile needs a larger Reach.
constexpr float Reach = 5.0f;  // from a tile's middle to the centres of its corner pixels, and a little
// The width of eight tiles, whose middles one call of Measure takes together.
constexpr int32_t Strip = Lanes * Lanes;

// What a shape is filled with: one colour, a vertical gradient, or a hole.
struct Ink {
    Color top, bottom;
    float y0 = 0, y1 = 0;  // the heights of bottom and top
    bool cut = false;

    // Not explicit on purpose: the shapes hand over a plain Color where an Ink is expected.
    Ink(Color c) : top(c), bottom(c) {}
    Ink(Color top, Color bottom, float y0, float y1) : top(top), bottom(bottom), y0(y0), y1(y1) {}
    static Ink Hole() {
        Ink ink(Engine::Clear);
        ink.cut = true;
        return ink;
    }
    // With a single colour both heights are 0, and the test avoids 0 / 0. From y0 10 to y1 30, the
    // height 15 lies a quarter of the way from bottom to top.
    Color At(float y) const { return Engine::Lerp(bottom, top, y1 == y0 ? 0 : (y - y0) / (y1 - y0)); }
};

// Distances of eight points in a row, `step` apart.
template <class Sdf>
void Measure(const Sdf& sdf, float x, float step, float y, float* out) {
    // The count is fixed and nothing leaves the loop early, which is what lets it become vector
    // code. `out` must have room for all eight, even if fewer are drawn.
    for (int32_t i = 0; i < Lanes; i++) out[i] = sdf(x + float(i) * step, y);
}

// c with the opacities a over n pixels.
void Over(Color* px, int32_t n, Color c, const float* a) {
    for (int32_t i = 0; i < n; i++)
        if (a[i] > 0) px[i] = Painter::Mix(px[i], c, a[i]);
}

void Apply(Color* px, int32_t n, Color c, const float* cover, bool cut) {
    if (cut) {
        // A hole lowers only the alpha and keeps the colour: a cover of 0.25 turns an alpha of 0.8
        // into 0.6.
        for (int32_t i = 0; i < n; i++) px[i].a *= 1 - cover[i];
        return;
    }
    float a[Lanes];
    // Runs over all eight whatever n is, so `cover` must hold eight values; n limits only the
    // pixels written and may not exceed Lanes.
    for (int32_t i = 0; i < Lanes; i++) a[i] = cover[i] * c.a;
    Over(px, n, c, a);
}

void ApplyWhole(Color* px, int32_t n, Color c, bool cut) {
    static constexpr float full[Lanes] = {1, 1, 1, 1, 1, 1, 1, 1};
    // With full cover and an opaque colour Mix would return c itself, so the pixels are simply
    // overwritten.
    if (c.a >= 1 && !cut)
        std::fill(px, px + n, c);
    else
        Apply(px, n, c, full, cut);
}

template <class Sdf>
void FillTile(Painter& p, const Sdf& sdf, const Ink& ink, int32_t x, int32_t y, int32_t w, int32_t h,
              float soft, bool whole) {
    for (int32_t row = y; row < y + h; row++) {
        float py = float(row) + 0.5f;
        // No check here: the tile must lie inside the canvas, which FillShape ensures by cutting w
        // and h at the ends of the area.
        Color* px = &p.Px[size_t(row) * size_t(p.W) + size_t(x)];
        // Gradients are vertical, so one colour serves the whole row.
        Color c = ink.At(py);
        if (whole) {
            ApplyWhole(px, w, c, ink.cut);
            continue;
        }
        float cover[Lanes];
        Measure(sdf, float(x) + 0.5f, 1, py, cover);
        // The edge itself gets one half, and the cover falls from 1 to 0 over `soft` pixels around
        // it. With a soft of 4, a distance of 1 gives 0.25.
        for (float& d : cover) d = Clamp01(0.5f - d / soft);
        Apply(px, w, c, cover, ink.cut);
    }
}

template <class Sdf>
void FillShape(Painter& p, const Sdf& sdf, const Ink& ink, Painter::Area area, float soft = 1) {
    // Goes through the area in rows of tiles, eight tiles at a time. The test of the middles holds
    // only for distances that change by at most one per pixel; a shape whose distance grows faster
    // would lose tiles or get them filled whole.
    for (int32_t y = area.y0; y < area.y1; y += Lanes)
        for (int32_t strip = area.x0; strip < area.x1; strip += Strip) {
            float middle[Lanes];
            // Pixel centres in a tile run from 0.5 to 7.5, so its middle is at 4. Tiles beyond the
            // area are measured too and dropped in the loop below.
            Measure(sdf, float(strip) + Lanes / 2, Lanes, float(y) + Lanes / 2, middle);
            for (int32_t i = 0; i < Lanes; i++) {
                int32_t x = strip + i * Lanes;
                if (x >= area.x1) break;
                // With a soft of 1, a middle at 5.5 or more is skipped and one below -5.5 is
                // filled whole. The negation also skips a distance that is not a number.
                if (!(middle[i] - Reach < soft / 2)) continue;
                FillTile(p, sdf, ink, x, y, std::min(Lanes, area.x1 - x), std::min(Lanes, area.y1 - y), soft,
                         middle[i] + Reach < -soft / 2);
            }
        }
}

struct CircleSdf {
    float cx, cy, r;
    float operator()(float x, float y) const { return Painter::SdCircle(x, y, cx, cy, r); }
};

// The same formula as Painter::SdBox, but the radius is limited once in the constructor and not
// again for every point.
struct BoxSdf {
    float cx, cy, hw, hh, r;
    BoxSdf(float cx, float cy, float hw, float hh, float r)
        : cx(cx), cy(cy), hw(hw), hh(hh), r(std::min({r, hw, hh})) {}
    float operator()(float x, float y) const {
        float qx = std::abs(x - cx) - hw + r, qy = std::abs(y - cy) - hh + r;
        float ox = std::max(qx, 0.0f), oy = std::max(qy, 0.0f);
        return std::min(std::max(qx, qy), 0.0f) + std::sqrt(ox * ox + oy * oy) - r;
    }
};

// The band of width t along the edge of another shape.
template <class Sdf>
struct Band {
    Sdf edge;
    float t;
    // Half the width lies on each side of the edge: with t 4, points up to 2 pixels inside or
    // outside belong to the band.
    float operator()(float x, float y) const { return std::abs(edge(x, y)) - t / 2; }
};

// What lies outside another shape.
template <class Sdf>
struct Around {
    Sdf inner;
    // The edge stays where it was, so a hole cut with this keeps the soft rim of the inner shape.
    float operator()(float x, float y) const { return -inner(x, y); }
};

struct SegSdf {
    float ax, ay, ex, ey, length, r;
    // Members are set in the order of their declaration, and `length`, which is the squared
    // length, is worked out from ex and ey; they must stay declared before it. Its lower limit
    // turns a segment without length into a dot of radius r.
    SegSdf(float ax, float ay, float bx, float by, float r)
        : ax(ax), ay(ay), ex(bx - ax), ey(by - ay), length(std::max(ex * ex + ey * ey, 0.0001f)), r(r) {}
    float operator()(float x, float y) const {
        float wx = x - ax, wy = y - ay, along = (wx * ex + wy * ey) / length;
        // Points beyond an end are measured to that end, which gives the round caps.
        along = Clamp01(along);
        wx -= ex * along, wy -= ey * along;
        return std::sqrt(wx * wx + wy * wy) - r;
    }
};

struct EllipseSdf {
    float cx, cy, rx, ry;
    float operator()(float x, float y) const {
        float u = (x - cx) / rx, v = (y - cy) / ry;
        // The smaller radius keeps the distance from growing by more than one per pixel, as
        // FillShape requires. It is too short along the longer axis: with rx 20 and ry 10, a point
        // 2 pixels beyond the right end has u 1.1 and counts as 1 away.
        return std::min(rx, ry) * (std::sqrt(u * u + v * v) - 1);
    }
};

// Which points face the arc is told by the sides of its two end rays, without an angle for each pixel.
struct ArcSdf {
    float cx, cy, r, t;
    Point from, to;  // directions of the ends
    bool full, wide;

    ArcSdf(float cx, float cy, float r, float t, float a0, float a1) : cx(cx), cy(cy), r(r), t(t) {
        // Brings the span into 0 to 360, so an arc may pass through 0: from 300 to 30 the span is
        // -270 and the turn 90. The clamp catches rounding.
        float span = a1 - a0, turn = std::clamp(span - 360 * std::floor(span / 360), 0.0f, 360.0f);
        // Asked of the span, because a full circle leaves a turn of 0.
        full = span >= 360;
        wide = turn > 180;
        from = Direction(a0), to = Direction(a0 + turn);
    }
    static Point Direction(float degrees) {
        double a = degrees * std::numbers::pi / 180;
        return {float(std::cos(a)), float(std::sin(a))};
    }
    float ToEnd(float x, float y, Point end) const {
        return std::sqrt(Painter::Sq(x - r * end.x) + Painter::Sq(y - r * end.y));
    }
    float operator()(float x, float y) const {
        x -= cx, y -= cy;
        // Each cross product tells whether the point lies within the half turn after the start or
        // before the end. Up to 180 degrees both must hold, beyond that one is enough: for an arc
        // from 0 to 270, a point at 200 fails the first and passes the second.
        bool after = from.x * y - from.y * x >= 0, before = x * to.y - y * to.x >= 0;
        bool facing = full || (wide ? after || before : after && before);
        float band = std::abs(std::sqrt(x * x + y * y) - r);
        // Points that do not face the arc are measured to the nearer end of its centre line, which
        // rounds the ends.
        return (facing ? band : std::min(ToEnd(x, y, from), ToEnd(x, y, to))) - t / 2;
    }
};

// It has no call operator: FillTile and FillShape reach the Measure overload below through the
// type of their argument, although it is declared after them.
struct PolySdf {
    struct Edge {
        // perLength is 1 over the squared length, kept so that the inner loop needs no division.
        float x, y, ex, ey, perLength;
    };
    std::vector<Edge> edges;
    float round;

    PolySdf(const std::vector<Point>& v, float round) : round(round) {
        // j trails i by one and starts at the last corner, so the first edge closes the polygon.
        for (size_t i = 0, j = v.size() - 1; i < v.size(); j = i++) {
            float ex = v[j].x - v[i].x, ey = v[j].y - v[i].y;
            edges.push_back({v[i].x, v[i].y, ex, ey, 1 / std::max(ex * ex + ey * ey, 0.0001f)});
        }
    }
};

// Painter::SdPoly, edge by edge for all eight points: whether an edge crosses their row is asked only once.
void Measure(const PolySdf& sdf, float x, float step, float y, float* out) {
    float px[Lanes], nearest[Lanes], side[Lanes];
    for (int32_t i = 0; i < Lanes; i++) px[i] = x + float(i) * step, nearest[i] = 3e38f, side[i] = 1;
    for (const PolySdf::Edge& e : sdf.edges) {
        float wy = y - e.y;
        for (int32_t i = 0; i < Lanes; i++) {
            float wx = px[i] - e.x, along = (wx * e.ex + wy * e.ey) * e.perLength;
            along = Clamp01(along);
            float dx = wx - e.ex * along, dy = wy - e.ey * along, d = dx * dx + dy * dy;
            nearest[i] = std::min(nearest[i], d);
        }
        bool above = y >= e.y;
        // The edge crosses the row only if both comparisons agree; otherwise no point changes
        // sides.
        if (above != (y < e.y + e.ey)) continue;
        // Upward and downward edges need opposite answers from the comparison below. Multiplying
        // by 1 or -1 instead of branching keeps the loop fit for vector code.
        float turn = above ? -1.0f : 1.0f;
        for (int32_t i = 0; i < Lanes; i++) side[i] *= e.ex * wy > e.ey * (px[i] - e.x) ? turn : -turn;
    }
    // Taking `round` off moves the edge outwards by that much and rounds the corners.
    for (int32_t i = 0; i < Lanes; i++) out[i] = side[i] * std::sqrt(nearest[i]) - sdf.round;
}

void FillPoly(Painter& p, const std::vector<Point>& v, Ink ink, float round, bool gradient = false) {
    // Bounds would give an inside-out box for no points.
    if (v.empty()) return;
    float x0, y0, x1, y1;
    Painter::Bounds(v, x0, y0, x1, y1);
    // The gradient spans the corners alone, without the margin of `round`. The ink is taken by
    // value so that its heights can be set here.
    if (gradient) ink.y0 = y0, ink.y1 = y1;
    FillShape(p, PolySdf(v, round), ink, p.Touched(x0 - round, y0 - round, x1 + round, y1 + round));
}

void FillSeg(Painter& p, float ax, float ay, float bx, float by, float thick, const Ink& ink) {
    float r = thick / 2;
    // The ends may come in either order, hence min and max; half the thickness on each side makes
    // room for the caps.
    FillShape(
        p, SegSdf(ax, ay, bx, by, r), ink,
        p.Touched(std::min(ax, bx) - r, std::min(ay, by) - r, std::max(ax, bx) + r, std::max(ay, by) + r));
}

}  // namespace

void Painter::Circle(float cx, float cy, float r, Color c, float soft) {
    FillShape(*this, CircleSdf{cx, cy, r}, c, Touched(cx - r, cy - r, cx + r, cy + r), soft);
}

void Painter::CircleGrad(float cx, float cy, float r, Color top, Color bottom) {
    FillShape(*this, CircleSdf{cx, cy, r}, Ink(top, bottom, cy - r, cy + r),
              Touched(cx - r, cy - r, cx + r, cy + r));
}

void Painter::CutCircle(float cx, float cy, float r) {
    FillShape(*this, CircleSdf{cx, cy, r}, Ink::Hole(), Touched(cx - r, cy - r, cx + r, cy + r));
}

void Painter::Ring(float cx, float cy, float r, float t, Color c) {
    FillShape(*this, Band<CircleSdf>{{cx, cy, r}, t}, c,
              Touched(cx - r - t, cy - r - t, cx + r + t, cy + r + t));
}

void Painter::Box(float cx, float cy, float hw, float hh, float r, Color c, float soft) {
    FillShape(*this, BoxSdf(cx, cy, hw, hh, r), c, Touched(cx - hw, cy - hh, cx + hw, cy + hh), soft);
}

void Painter::BoxGrad(float cx, float cy, float hw, float hh, float r, Color top, Color bottom) {
    FillShape(*this, BoxSdf(cx, cy, hw, hh, r), Ink(top, bottom, cy - hh, cy + hh),
              Touched(cx - hw, cy - hh, cx + hw, cy + hh));
}

void Painter::CutBox(float cx, float cy, float hw, float hh, float r) {
    FillShape(*this, BoxSdf(cx, cy, hw, hh, r), Ink::Hole(), Touched(cx - hw, cy - hh, cx + hw, cy + hh));
}

void Painter::BoxOutline(float cx, float cy, float hw, float hh, float r, float t, Color c) {
    FillShape(*this, Band<BoxSdf>{{cx, cy, hw, hh, r}, t}, c,
              Touched(cx - hw - t, cy - hh - t, cx + hw + t, cy + hh + t));
}

void Painter::KeepBox(float cx, float cy, float hw, float hh, float r) {
    // The whole canvas is the area, since everything outside the box has to go, however far away.
    FillShape(*this, Around<BoxSdf>{{cx, cy, hw, hh, r}}, Ink::Hole(), {0, 0, W, H});
}

void Painter::Line(float ax, float ay, float bx, float by, float thick, Color c) {
    FillSeg(*this, ax, ay, bx, by, thick, c);
}

void Painter::CutLine(float ax, float ay, float bx, float by, float thick) {
    FillSeg(*this, ax, ay, bx, by, thick, Ink::Hole());
}

void Painter::PolyLine(const std::vector<Point>& pts, float thick, Color c) {
    // The round caps of neighbouring lines fill the joints; fewer than two points draw nothing.
    for (size_t i = 1; i < pts.size(); i++) Line(pts[i - 1].x, pts[i - 1].y, pts[i].x, pts[i].y, thick, c);
}

void Painter::Poly(const std::vector<Point>& v, Color c, float round) { FillPoly(*this, v, c, round); }

void Painter::PolyGrad(const std::vector<Point>& v, Color top, Color bottom, float round) {
    // The heights 0 and 0 do not count: `true` makes FillPoly take them from the corners.
    FillPoly(*this, v, Ink(top, bottom, 0, 0), round, true);
}

void Painter::CutPoly(const std::vector<Point>& v, float round) { FillPoly(*this, v, Ink::Hole(), round); }

void Painter::Arc(float cx, float cy, float r, float thick, float a0, float a1, Color c) {
    FillShape(*this, ArcSdf(cx, cy, r, thick, a0, a1), c,
              Touched(cx - r - thick, cy - r - thick, cx + r + thick, cy + r + thick));
}

void Painter::Ellipse(float cx, float cy, float rx, float ry, Color c, float soft) {
    FillShape(*this, EllipseSdf{cx, cy, rx, ry}, c, Touched(cx - rx, cy - ry, cx + rx, cy + ry), soft);
}

void Painter::SoftBlob(float cx, float cy, float r, Color c) {
    // Goes row by row without tiles, since the opacity changes all the way from the centre to r
    // and no part is uniform.
    Area area = Touched(cx - r, cy - r, cx + r, cy + r);
    for (int32_t y = area.y0; y < area.y1; y++)
        for (int32_t x = area.x0; x < area.x1; x += Lanes) {
            float a[Lanes];
            // With a radius of 0 the distance is that to the centre.
            Measure(CircleSdf{cx, cy, 0}, float(x) + 0.5f, 1, float(y) + 0.5f, a);
            for (float& d : a) {
                // Falls from 1 at the centre to 0 at r, and the curve below flattens both ends.
                // Halfway s is 0.5, the curve gives 0.5 and the opacity is a quarter of c's alpha.
                float s = Clamp01(1 - d / r);
                d = 0.5f * c.a * s * s * (3 - 2 * s);
            }
            Over(&Px[size_t(y) * size_t(W) + size_t(x)], std::min(Lanes, area.x1 - x), c, a);
        }
}
