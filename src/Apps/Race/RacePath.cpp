/*
 * Turns a few corner points per track into a dense line with running lengths, and paints the map
 * from that same line. As the cars are placed through At and OnMap, they run on the painted road.
 * Of samples all six tracks once, on first use, and hands out references that stay valid. Map
 * clamps the number and has PaintMap draw the picture in layers. The corner table comes first in
 * all of this: its index is the track number, and a change there moves both the road and the cars.
 */
#include "Apps/Race/RacePath.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Random.h"
#include "Game/Race/Tracks.h"

using namespace Engine;

namespace {

// Two corners make a straight strip from the first to the second; more than two make a closed
// circuit.
struct Drawn {
    std::vector<Vec2> corners;  // in the order in which they are driven
    std::string_view ground;
};
// The size of six is repeated in the array within Of, and City and Ice below are indices into this
// table.
const std::array<Drawn, 6>& DrawnTracks() {
    static const std::array<Drawn, 6> tracks{{
        {{{0.06f, 0.5f}, {0.94f, 0.5f}}, "#1C1611"},
        {{{0.15f, 0.22f},
          {0.5f, 0.18f},
          {0.86f, 0.22f},
          {0.93f, 0.4f},
          {0.78f, 0.55f},
          {0.55f, 0.5f},
          {0.46f, 0.68f},
          {0.74f, 0.78f},
          {0.6f, 0.9f},
          {0.22f, 0.86f},
          {0.09f, 0.6f}},
         "#0C1A15"},
        {{{0.1f, 0.14f},
          {0.88f, 0.12f},
          {0.9f, 0.3f},
          {0.32f, 0.36f},
          {0.28f, 0.5f},
          {0.86f, 0.56f},
          {0.84f, 0.74f},
          {0.34f, 0.76f},
          {0.3f, 0.9f},
          {0.08f, 0.8f},
          {0.06f, 0.4f}},
         "#111A0F"},
        {{{0.1f, 0.12f},
          {0.6f, 0.12f},
          {0.62f, 0.36f},
          {0.9f, 0.38f},
          {0.9f, 0.88f},
          {0.42f, 0.88f},
          {0.4f, 0.6f},
          {0.1f, 0.58f}},
         "#0F0D1C"},
        {{{0.12f, 0.32f},
          {0.48f, 0.12f},
          {0.88f, 0.2f},
          {0.9f, 0.48f},
          {0.68f, 0.58f},
          {0.86f, 0.84f},
          {0.46f, 0.9f},
          {0.3f, 0.66f},
          {0.08f, 0.62f}},
         "#0A161B"},
        {{{0.14f, 0.5f}, {0.28f, 0.2f}, {0.72f, 0.2f}, {0.86f, 0.5f}, {0.72f, 0.8f}, {0.28f, 0.8f}},
         "#2A3644"},
    }};
    return tracks;
}
constexpr int32_t City = 3, Ice = 5;

// Numbers out of range become the nearest known track, so that the lookups cannot leave the
// arrays.
int32_t Known(int32_t track) { return std::clamp(track, 0, int32_t(DrawnTracks().size()) - 1); }
float Length(Vec2 v) { return std::hypot(v.x, v.y); }
// A vector without length comes back unchanged, which avoids a division by zero where two samples
// coincide.
Vec2 Unit(Vec2 v) {
    const float length = Length(v);
    return length > 0 ? v * (1 / length) : v;
}

// A smooth curve through all corners, 24 samples from each to the next.
RacePath Circuit(const std::vector<Vec2>& corners) {
    constexpr int steps = 24;
    RacePath path;
    path.closed = true;
    const size_t n = corners.size();
    for (size_t i = 0; i < n; i++) {
        // The indices wrap around the circuit. With six corners and i = 0 they are 5, 0, 1 and 2.
        // Adding n before subtracting 1 keeps the unsigned index from running below zero.
        const Vec2 p0 = corners[(i + n - 1) % n], p1 = corners[i], p2 = corners[(i + 1) % n],
                   p3 = corners[(i + 2) % n];
        for (int j = 0; j < steps; j++) {
            // A Catmull-Rom curve: at s = 0 the formula gives exactly p1, and towards s = 1 it
            // approaches p2. As s stops short of 1, the next corner supplies that point and no
            // sample appears twice.
            const float s = float(j) / steps;
            path.pts.push_back((p1 * 2 + (p2 - p0) * s + (p0 * 2 - p1 * 5 + p2 * 4 - p3) * (s * s) +
                                (p1 * 3 - p0 - p2 * 3 + p3) * (s * s * s)) *
                               0.5f);
        }
    }
    // The first sample is repeated at the end, so that the length of the lap includes the last
    // piece back to the start. Six corners give 6 · 24 + 1 = 145 samples.
    path.pts.push_back(path.pts.front());
    return path;
}

// Both ends are included: 61 samples for 60 equal steps.
RacePath Strip(Vec2 from, Vec2 to) {
    RacePath path;
    for (int i = 0; i <= 60; i++) path.pts.push_back(from + (to - from) * (float(i) / 60));
    return path;
}

// Fills len in step with pts: len[i] is the way driven up to pts[i], and the last entry is the
// whole length. At relies on both having the same size. The track must already be clamped.
RacePath Sampled(int32_t track) {
    const auto& corners = DrawnTracks()[size_t(track)].corners;
    RacePath path = corners.size() > 2 ? Circuit(corners) : Strip(corners[0], corners[1]);
    path.len.push_back(0);
    for (size_t i = 1; i < path.pts.size(); i++)
        path.len.push_back(path.len.back() + Length(path.pts[i] - path.pts[i - 1]));
    return path;
}

// --- The picture ---

// Places and sizes are those of a map of 360 × 270; it is painted finer than that.
struct MapPen {
    Painter& p;
    float k;
    void Box(Vec2 at, Vec2 half, float radius, Color c) {
        p.Box(at.x * k, at.y * k, half.x * k, half.y * k, radius * k, c);
    }
    void Circle(Vec2 at, float r, Color c) { p.Circle(at.x * k, at.y * k, r * k, c); }
    void Blob(Vec2 at, float r, Color c) { p.SoftBlob(at.x * k, at.y * k, r * k, c); }
    void Line(Vec2 from, Vec2 to, float width, Color c) {
        p.Line(from.x * k, from.y * k, to.x * k, to.y * k, width * k, c);
    }
};

// The seed depends on the track alone, so a track looks the same each time it is painted. All
// places and sizes come from one sequence: an additional draw anywhere shifts everything painted
// after it.
void Scenery(MapPen pen, int32_t track) {
    Random random(track * 31 + 7);
    const auto r = [&] { return float(random.Sample()); };
    const auto place = [&] {
        const float x = r() * RacePath::MapW;
        return Vec2{x, r() * RacePath::MapH};
    };
    const int count = track == City ? 26 : track == Ice ? 40 : 30;
    for (int i = 0; i < count; i++) {
        const Vec2 at = place();
        if (track == City) {  // a house with a light in it
            const float w = r() * 10 + 6, h = r() * 10 + 6;
            pen.Box(at, {w, h}, 2, Black.WithAlpha(0.25f));
            pen.Circle(at + Vec2{3, 3}, 1.4f, {1, 0.85f, 0.4f, 0.5f});
        } else if (track == Ice) {
            pen.Circle(at, r() * 2 + 1, White.WithAlpha(0.5f));
        } else {
            pen.Blob(at, r() * 18 + 10, Black.WithAlpha(0.18f));
        }
    }
    for (int i = 0; i < 14; i++) {
        const Vec2 at = place();
        pen.Blob(at, 26, {1, 0.9f, 0.7f, 0.035f});
    }
}

// Three passes over the same line, from wide to narrow. The asphalt of 16.5 covers the white of 19
// except for 1.25 on either side, which remains as the edge.
void Road(MapPen pen, const std::vector<Vec2>& way, bool ice) {
    const auto line = [&](float width, Color color, auto drawn) {
        for (size_t j = 1; j < way.size(); j++)
            if (drawn(j)) pen.Line(way[j - 1], way[j], width, color);
    };
    const auto all = [](size_t) { return true; };
    line(19, White.WithAlpha(0.55f), all);
    line(16.5f, Painter::Hex(ice ? "#5E7183" : "#1B1E23"), all);
    // Three segments drawn, three left out: j = 3, 4, 5 are painted, 6, 7, 8 are not.
    line(1, White.WithAlpha(0.16f), [](size_t j) { return j / 3 % 2 == 1; });
}

// Red and white on the outer side of each bend
void Kerbs(MapPen pen, const std::vector<Vec2>& way) {
    // The direction in which sample i is reached; i must be at least 1.
    const auto along = [&](size_t i) { return Unit(way[i] - way[i - 1]); };
    const size_t last = way.size() - 1;
    for (size_t i = 6; i < last; i += 18) {
        const Vec2 in = along(i), out = along(i + 1);
        // The cross product of two successive directions: positive in a left turn, with y up. From
        // {1, 0} to {0.98, 0.2} it is 0.2, so side becomes -1 and the kerb goes to the right,
        // which is the outer side. Below 0.02 the road counts as straight.
        const float bend = in.x * out.y - in.y * out.x;
        if (std::abs(bend) < 0.02f) continue;
        const float side = bend > 0 ? -1 : 1;
        for (size_t k = 0; k < 7; k++) {
            // Seven dots centred on sample i: for i = 6 these are samples 3 to 9. As i starts at
            // 6, the subtraction cannot wrap, and the clamp keeps the last group within the line.
            // The 9.5 is half the width of the road with its edges.
            const size_t m = std::clamp<size_t>(i + k - 3, 1, last);
            const Vec2 t = along(m), at = way[m] + Vec2{-t.y, t.x} * (9.5f * side);
            pen.Circle(at, 1.7f, k % 2 ? Painter::Hex("#DC2626") : White.WithAlpha(0.95f));
        }
    }
}

// A chequered band, two squares deep
void Band(MapPen pen, Vec2 from, Vec2 across, Vec2 along) {
    for (int i = -4; i < 4; i++)
        for (int c = 0; c < 2; c++) {
            // The added 1.3 centres the eight squares on the line: they lie from -9.1 to 9.1 and
            // reach just beyond the road. For negative i the remainder can be -1, which counts as
            // black just like 1.
            const Vec2 at = from + across * (2.6f * float(i) + 1.3f) + along * (2.6f * float(c));
            pen.Box(at, {1.3f, 1.3f}, 0, (i + c) % 2 ? Black : White);
        }
}

}  // namespace

const RacePath& RacePath::Of(int32_t track) {
    static const auto paths = [] {
        std::array<RacePath, 6> all;
        for (int32_t i = 0; i < int32_t(all.size()); i++) all[size_t(i)] = Sampled(i);
        return all;
    }();
    return paths[size_t(Known(track))];
}

Vec2 RacePath::At(float laps) const {
    // On a circuit only the fraction counts: 2.25 laps is a quarter of the way round, and 3 laps
    // is the start again. On a strip the value stops at 0 and 1.
    const float part = Clamp01(closed ? laps - std::floor(laps) : laps), way = len.back() * part;
    // Finds the first sample at or beyond the way, and at least 1 so that there is one before it.
    // With lengths 0, 1, 3 and a way of 2, next is 2 and the place lies halfway between samples 1
    // and 2. Measuring by length gives an even speed although the samples are unevenly spaced.
    const auto next =
        std::clamp<size_t>(size_t(std::ranges::lower_bound(len, way) - len.begin()), 1, len.size() - 1);
    const float from = len[next - 1], step = len[next] - from;
    return pts[next - 1] + (pts[next] - pts[next - 1]) * (step > 0 ? Clamp01((way - from) / step) : 0);
}

// Leaves a margin of 18 on all sides, as 324 + 36 = 360 and 234 + 36 = 270, and turns y over: 0 in
// the track's data becomes 252, near the top.
Vec2 RacePath::OnMap(Vec2 place) { return {18 + 324 * place.x, 18 + 234 * (1 - place.y)}; }

void RacePath::PaintMap(Painter& p, int32_t track) {
    track = Known(track);
    const Color ground = Painter::Hex(DrawnTracks()[size_t(track)].ground);
    // Map asks for a picture 1080 wide, so k is 3 there. The pen scales all that is given in map
    // units; the ground below is given in pixels and scales only its radius.
    const MapPen pen{p, float(p.W) / MapW};
    const float w = float(p.W) / 2, h = float(p.H) / 2;
    p.BoxGrad(w, h, w, h, 22 * pen.k, ground, Lerp(ground, Black, 0.35f));
    Scenery(pen, track);
    const RacePath& path = Of(track);
    std::vector<Vec2> way;
    for (Vec2 point : path.pts) way.push_back(OnMap(point));
    Road(pen, way, track == Ice);
    if (path.closed) Kerbs(pen, way);
    p.Noise(0.018f, track + 3);
    // The direction is taken between two points already on the map, because OnMap turns y over and
    // stretches x and y differently. The band is painted after the noise, so its squares stay
    // plain.
    const Vec2 start = OnMap(path.At(0)), along = Unit(OnMap(path.At(0.006f)) - start);
    Band(pen, start, {-along.y, along.x}, along);
    // A strip also needs a line at its end. The one strip in the table runs level from left to
    // right, so fixed axes suffice; the second row of squares lies back towards the start.
    if (!path.closed) Band(pen, OnMap(path.At(1)), {0, 1}, {-1, 0});
}

SpritePtr RacePath::Map(int32_t track) {
    // Clamped before the name is made, so that an unknown number shares the name and picture of
    // the track it falls back to.
    track = Known(track);
    constexpr int32_t fine = 3;
    return Art::Painted("race track " + std::to_string(track), fine * int32_t(MapW), fine * int32_t(MapH),
                        [track](Painter& p) { PaintMap(p, track); });
}
