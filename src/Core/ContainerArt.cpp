/*
 * Paints shipping containers pixel by pixel: the whole box from the side, a door leaf, the frame
 * with the room behind it, and a seal. Box, Door, Frame and Seal turn their arguments into a key;
 * Kept looks it up in Art's cache and, on a miss, has PictureOf turn the key back into a Painting.
 * Walls and doors are worked out in u and v from 0 to 1, with v pointing up, shaded by Rib and
 * then aged by Weather, whose noise depends only on place and seed, so a picture comes out the
 * same each time.
 */
#include "Core/ContainerArt.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Random.h"

using namespace Engine;

namespace {

float Frac(float x) { return x - std::floor(x); }

// Eases from 0 at the first bound to 1 at the second, flat at both ends and constant beyond. The
// bounds must differ.
float Smooth(float from, float to, float x) {
    const float t = Clamp01((x - from) / (to - from));
    return t * t * (3 - 2 * t);
}

Color Times(Color c, float k) { return {c.r * k, c.g * k, c.b * k, c.a}; }
Color Grey(float r, float g, float b, float k = 1) { return {r * k, g * k, b * k, 1}; }

// Chance -------------------------------------------------------------------------------------------------

float Hash(int32_t x, int32_t y, int32_t seed) {
    // Unsigned arithmetic wraps, for negative coordinates too, so a place and seed give the same
    // number on each call.
    uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(seed) * 1442695041u;
    h = (h ^ (h >> 13)) * 1274126177u;
    // The mix fits in 24 bits, so dividing by 16777215 gives 0 to 1, both included.
    return static_cast<float>((h >> 16) ^ (h & 0xFFFFFF)) / 16777215;
}

float Noise(float x, float y, int32_t seed) {
    const auto xi = static_cast<int32_t>(std::floor(x)), yi = static_cast<int32_t>(std::floor(y));
    const float fx = Smooth(0, 1, Frac(x)), fy = Smooth(0, 1, Frac(y));
    // Blends the hashes of the four whole-numbered corners around the place; the eased weights
    // keep the grid lines from showing as creases.
    return Lerp(Lerp(Hash(xi, yi, seed), Hash(xi + 1, yi, seed), fx),
                Lerp(Hash(xi, yi + 1, seed), Hash(xi + 1, yi + 1, seed), fx), fy);
}

float Clouds(float x, float y, int32_t seed) {
    float sum = 0, share = 0.5f;
    // Four layers, each about twice as fine and half as strong as the one before. The shares 0.5,
    // 0.25, 0.125 and 0.0625 add up to 0.9375, so the sum stays below 1, which matters when
    // choosing thresholds for it.
    for (int32_t octave = 0; octave < 4; octave++, share /= 2, x *= 2.03f, y *= 2.03f)
        sum += share * Noise(x, y, seed + 17 * octave);
    return sum;
}

// Surfaces -----------------------------------------------------------------------------------------------

// How bright a wall's rib is, from its lit flank over the crest to the shaded one
float Rib(float phase, float lit, float shade) {
    // The three weights fade into one another, and what they leave goes to the valley, at 0.86.
    // Phase 0.1 gives lit, 0.33 gives 1, 0.56 gives shade and 0.8 the valley.
    const float a = Smooth(0, 0.06f, phase) * (1 - Smooth(0.14f, 0.2f, phase)),
                b = Smooth(0.14f, 0.2f, phase) * (1 - Smooth(0.46f, 0.52f, phase)),
                c = Smooth(0.46f, 0.52f, phase) * (1 - Smooth(0.6f, 0.66f, phase));
    return a * lit + b + c * shade + (1 - a - b - c) * 0.86f;
}

// Years at sea: blotches, grime below, streaks and patches of rust
Color Weather(int32_t seed, Color c, float u, float v, float amount) {
    c = Times(c, 1 - 0.18f * amount * Smooth(0.45f, 0.85f, Clouds(9 * u, 4 * v, seed)));
    const auto stain = [&](Color with, float share) { c = Lerp(c, with, Clamp01(share)); };
    // Grows steeply towards the bottom: for amount 1 the share is 0.45 at v 0, but only 0.056
    // halfway up. The max is for places slightly above a face, which its soft edge asks for.
    stain({0.2f, 0.17f, 0.13f, 1}, std::pow(std::max(0.0f, 1 - v), 3.0f) * 0.45f * amount);
    // The second Noise has a fixed height, so it picks whole columns; the first, stretched along
    // v, breaks them up into streaks.
    stain({0.45f, 0.22f, 0.1f, 1}, (0.5f * Noise(70 * u, 6 * v, seed + 4) + 0.5f) *
                                       Smooth(0.72f, 0.92f, Noise(70 * u, 0.5f, seed + 3)) *
                                       Smooth(0.15f, 0.95f, v) * 0.32f * amount);
    stain({0.36f, 0.176f, 0.08f, 1}, Smooth(0.74f, 0.86f, Clouds(30 * u, 22 * v, seed + 9)) * 0.55f * amount);
    return Times(c, 0.96f + 0.08f * Noise(400 * u, 260 * v, seed + 21));
}

void Put(Painter& p, int32_t x, int32_t y, Color c, float cover) {
    // Loops may run past the canvas. x needs its own test, or a pixel too far right would land in
    // the next row.
    if (cover > 0 && x >= 0 && y >= 0 && x < p.W && y < p.H) p.Blend(x + y * p.W, c, cover);
}

// On the ground: it fades out far beyond its edge.
void Shadow(Painter& p, Vec2 at, Vec2 half, float alpha, float soft) {
    const float narrow = std::min(half.x, half.y);
    const auto away = [=](float x, float y) {
        return (std::hypot((x - at.x) / half.x, (y - at.y) / half.y) - 1) * narrow;
    };
    // At this reach the distance from away is just soft / 2. For halves of 440 and 26 with soft 28
    // the factor is 1 + 28 / 52, about 1.54, so the long axis reaches about 677.
    const Vec2 reach = half * (1 + soft / (2 * narrow));
    p.Fill(away, Black.WithAlpha(alpha), at.x - reach.x, at.y - reach.y, at.x + reach.x, at.y + reach.y,
           soft);
}

// For each pixel: its middle
template <class F>
void EachPixel(Painter& p, F paint) {
    for (int32_t y = 0; y < p.H; y++)
        for (int32_t x = 0; x < p.W; x++) paint(x, y, float(x) + 0.5f, float(y) + 0.5f);
}

// The container from the side ----------------------------------------------------------------------------

struct Container {
    Color paint;
    int32_t seed;
    bool open;

    Color Roof(float u, float v) const {
        const bool border = u < 0.02f || u > 0.98f || v < 0.06f || v > 0.94f;
        const float rib = Frac(46 * u) < 0.12f ? 0.9f : 1.12f;
        return Weather(seed + 7, Times(paint, border ? 0.82f : rib * (1.08f - 0.18f * Clamp01(v))), u, v,
                       0.9f);
    }

    Color Side(float u, float v) const {
        // Both rails are settled before the corner posts, so they run the full length of the side.
        if (v < 0.05f) return Weather(seed, Times(paint, 0.55f * (v > 0.04f ? 1.1f : 0.75f)), u, v, 1.3f);
        if (v > 0.955f) return Weather(seed, Times(paint, v > 0.9865f ? 1.18f : 0.78f), u, v, 0.8f);
        const float k = 0.8f + 0.27f * Clamp01(v);
        if (u < 0.018f || u > 0.982f) return Weather(seed, Times(paint, 0.74f * k), u, v, 1.1f);
        const float phase = Frac(34 * u);
        const float sheen =
            Smooth(0.55f, 1, v) * Smooth(0.2f, 0.3f, phase) * (1 - Smooth(0.4f, 0.46f, phase)) * 0.08f;
        const Color wall =
            Lerp(Times(paint, k * Rib(phase, 1.16f, 0.64f)), {0.85f, 0.9f, 1, 1}, Clamp01(sheen));
        return Weather(seed, Times(wall, 1 - 0.25f * Smooth(0.9f, 0.955f, v)), u, v, 1);
    }

    Color End(float u, float v) const {
        const bool post = u < 0.07f || u > 0.93f;
        if (post || v > 0.92f || v < 0.075f) {
            const bool casting = post && ((v > 0.85f && v < 0.93f) || v < 0.1f);
            return Weather(seed + 2,
                           Times(paint, v > 0.97f ? 0.77f
                                        : casting ? 0.434f * 0.7f
                                                  : 0.434f),
                           u, v, 1.2f);
        }
        // Stretches the opening between posts and rails back to 0 to 1, so Doors and Inside
        // needn't know the frame's sizes.
        const float du = (u - 0.07f) / 0.86f, dv = (v - 0.075f) / 0.845f;
        return open ? Inside(du, dv) : Weather(seed + 2, Doors(du, dv), u, v, 1);
    }

    Color Doors(float du, float dv) const {
        // The ribs lie across, as their phase comes from dv. What follows is laid over them in
        // order: gap, rods, brackets, handles, label.
        Color c = Times(paint, Rib(Frac(7 * dv), 1.12f, 0.7f) * 0.7f * (0.85f + 0.2f * Clamp01(dv)));
        if (std::abs(du - 0.5f) < 0.006f) c = Times(c, 0.35f);
        for (const float rod : {0.17f, 0.36f, 0.64f, 0.83f}) {
            const float off = std::abs(du - rod);
            if (off < 0.014f) {
                const float round = std::sqrt(1 - (off / 0.014f) * (off / 0.014f));
                c = Grey(0.62f, 0.63f, 0.65f, round * 0.75f * (du < rod ? 1.1f : 0.8f) + 0.45f);
            }
            const bool bracket = std::abs(dv - 0.1f) < 0.025f || std::abs(dv - 0.9f) < 0.025f;
            if (off < 0.03f && bracket) c = Times(paint, 0.4f);
            // Handles point away from the middle gap: the rod at 0.36 has its handle from 0.27 to
            // 0.36, the one at 0.64 from there to 0.73.
            const float from = rod < 0.5f ? rod - 0.09f : rod;
            if (std::abs(dv - 0.46f) < 0.016f && du > from && du < from + 0.09f)
                c = Grey(0.55f, 0.56f, 0.58f);
        }
        const bool label = du > 0.12f && du < 0.3f && dv > 0.7f && dv < 0.78f;
        return label ? Grey(0.72f, 0.7f, 0.64f) : c;
    }

    static Color Room(float du, float dv) {
        if (du >= 0.36f && du <= 0.64f && dv >= 0.3f && dv <= 0.62f) return Grey(0.2f, 0.17f, 0.14f);
        // Each is 0 at the opening and 1 at the back wall, and the smallest is the surface seen.
        // At du 0.5 and dv 0.15 they are 0.5, 1.39 and 2.24, so the floor shows.
        const float floor = dv / 0.3f, wall = std::min(du, 1 - du) / 0.36f, ceiling = (1 - dv) / 0.38f;
        const float nearest = std::min({floor, wall, ceiling});
        if (nearest == floor) {
            // The floor narrows from the full width to the back wall's 0.28, so dividing by 1 -
            // 0.72f * f draws the eight planks together.
            const float f = Clamp01(floor), plank = Frac(8 * (du - 0.36f * f) / (1 - 0.72f * f));
            return Grey(0.36f, 0.22f, 0.12f, (plank < 0.06f ? 0.45f : 0.9f) * (0.55f + 0.45f * f));
        }
        if (nearest == ceiling) return Grey(0.12f, 0.11f, 0.1f, 0.5f + 0.4f * Clamp01(ceiling));
        const float m = Clamp01(nearest);
        return Grey(0.17f, 0.16f, 0.15f, Rib(Frac(5 * m), 1.15f, 0.6f) * (0.45f + 0.5f * m));
    }

    static Color Inside(float du, float dv) {
        const float away = std::sqrt(Painter::Sq(du - 0.5f) + 1.4f * Painter::Sq(dv - 0.42f));
        const float glow = Clamp01(1 - 2 * away);
        const Color lit = Lerp(Room(du, dv), {1, 0.8f, 0.5f, 1}, Clamp01(0.55f * glow * glow));
        return Times(lit, 0.5f + 0.5f * Smooth(0, 0.1f, std::min({du, 1 - du, dv, 1 - dv})));
    }
};

// Corners of the picture: the side runs from x 22 to 640, the end with the doors from there to 868.
void PaintBox(Painter& p, int32_t origin, bool open) {
    const Container box{ContainerArt::Paint[size_t(origin)], 31 * origin + 5, open};
    Shadow(p, {450, 52}, {440, 26}, 0.55f, 28);
    Shadow(p, {450, 48}, {400, 10}, 0.55f, 8);

    // A face between a lower and an upper edge. `near` and `far` are its heights at both ends, by which the
    // places on it draw together in the distance.
    const auto face = [&](int32_t px, int32_t py, float x, float y, float from, float to, Vec2 lower,
                          Vec2 upper, float edge, auto color) {
        const float t = (x - from) / (to - from), at = Clamp01(t);
        const float low = Lerp(lower.x, lower.y, at), high = Lerp(upper.x, upper.y, at);
        if (y < low - 1 || y > high + 1) return;
        const float first = upper.x - lower.x, last = upper.y - lower.y;
        // Height stands for nearness. The long side is 204 high on the left and 230 on the right,
        // so halfway along the picture u is 115 / (115 + 102) = 0.53: the nearer part takes more
        // room.
        const float u = last * t / (last * t + first * (1 - t)), v = (y - low) / (high - low);
        Put(p, px, py, color(u, v, at), Clamp01(y - low + 0.5f) * Clamp01(high - y + 0.5f) * edge);
    };
    const Vec2 a{22, 300}, b{640, 296}, along = b - a, across = Vec2{868, 312} - b;
    const float length = std::hypot(along.x, along.y), depth = std::hypot(across.x, across.y);
    EachPixel(p, [&](int32_t px, int32_t py, float x, float y) {
        if (y > 294) {
            const Vec2 from = Vec2{x, y} - a;
            // Solves from = u * along + v * across by cross products; along (618, -4) and across
            // (228, 16) make an area of 10800.
            const float area = along.x * across.y - along.y * across.x;
            const float u = (from.x * across.y - from.y * across.x) / area,
                        v = (along.x * from.y - along.y * from.x) / area;
            if (u > -0.01f && u < 1.01f && v > -0.05f && v < 1.05f) {
                const float cover =
                    Clamp01(length * std::min(u, 1 - u) + 0.5f) * Clamp01(depth * std::min(v, 1 - v) + 0.5f);
                Put(p, px, py, box.Roof(u, v), cover);
                // A fully covered roof pixel is done. Those on the roof's edge go on, so that a
                // wall can fill what the roof leaves open.
                if (cover >= 0.999f) return;
            }
        }
        if (x >= 21 && x <= 640)
            face(px, py, x, y, 22, 640, {96, 66}, {300, 296}, Clamp01(x - 21.5f),
                 [&](float u, float v, float t) { return Times(box.Side(u, v), 0.86f + 0.14f * t); });
        else if (x > 639.5f && x <= 869)
            face(px, py, x, y, 640, 868, {66, 100}, {296, 312}, Clamp01(868.5f - x),
                 [&](float u, float v, float) { return box.End(u, v); });
    });
    // Last, since the faces would cover them: light along the near corner and the roof's two front
    // edges.
    p.Line(640, 70, 640, 292, 1.5f, White.WithAlpha(0.18f));
    p.Line(28, 300, 640, 296, 1.4f, White.WithAlpha(0.22f));
    p.Line(640, 296, 864, 312, 1.2f, White.WithAlpha(0.14f));
}

// A door leaf --------------------------------------------------------------------------------------------

void PaintRod(Painter& p, int32_t seed, float x, float side) {
    const Color dark = Grey(0.22f, 0.22f, 0.23f);
    for (int32_t row = 18; row <= 381; row++)
        for (int32_t j = -6; j <= 6; j++) {
            // Divided by 6.5 rather than 6, the outermost columns stay at 0.92, so they keep some
            // cover: 1.2 - 0.92 = 0.28.
            const float d = float(j) / 6.5f;
            const float w = std::sqrt(std::max(0.0f, 1 - d * d)) * 0.8f * (j < 0 ? 1.1f : 0.85f) + 0.4f;
            Put(p, int32_t(x) + j, row,
                Weather(seed + 5, Grey(0.64f, 0.65f, 0.67f, w), x / 200, float(row) / 400, 0.6f),
                Clamp01(1.2f - std::abs(d)));
        }
    // After the rod, which these are to cover. The heights pair off around the middle of the leaf,
    // 200.
    for (const float y : {22.0f, 378.0f, 108.0f, 292.0f}) {
        p.Box(x, y, 13, 7, 2, dark);
        p.Box(x, y + 2, 11, 3, 1, Grey(0.35f, 0.35f, 0.36f));
    }
    p.Box(x, 188, 10, 14, 3, dark);
    p.Line(x, 188, x + 34 * side, 178, 7, Grey(0.448f, 0.455f, 0.469f));
    p.Line(x, 189, x + 34 * side, 179, 3, Grey(0.736f, 0.748f, 0.771f));
    p.Box(x + 36 * side, 178, 6, 9, 2, dark);
}

void PaintDoor(Painter& p, int32_t origin, bool right) {
    const Color paint = ContainerArt::Paint[size_t(origin)];
    // Gives the two leaves of a container different stains; for origin 1 the seeds are 16 and 20.
    const int32_t seed = 13 * origin + (right ? 4 : 0) + 3;
    EachPixel(p, [&](int32_t px, int32_t py, float x, float y) {
        const float u = x / 200, v = y / 400, edge = std::min({x, 200 - x, y, 400 - y});
        // Here edge is in pixels: a dark rim of 2, a frame up to 7, ribs inside.
        const float k = edge < 2   ? 0.45f
                        : edge < 7 ? 0.82f
                                   : Rib(Frac(7 * v), 1.14f, 0.66f) * (0.82f + 0.24f * Clamp01(v));
        const bool seam = right ? u < 0.025f : u > 0.975f;
        // Replaces the pixel outright and leaves the leaf opaque, so rods and hinges have to come
        // later.
        p.Px[size_t(px + py * p.W)] =
            Weather(seed, seam ? Grey(0.08f, 0.08f, 0.08f) : Times(paint, k), u, v, 0.9f).WithAlpha(1);
    });
    // Mirrored for the right leaf: rods at 68 and 140 on the left one, at 132 and 60 on the right.
    // Handles point away from the seam.
    for (const float u : {0.34f, 0.7f})
        PaintRod(p, seed, std::nearbyint(200 * (right ? 1 - u : u)), right ? 1 : -1);
    for (const float y : {50.0f, 150.0f, 250.0f, 350.0f}) {
        const float x = right ? 191 : 9;
        p.Box(x, y, 7, 16, 2, Grey(0.18f, 0.18f, 0.19f));
        p.Box(x, y, 3, 14, 1, Grey(0.4f, 0.4f, 0.41f));
    }
    if (right) return;
    p.Box(100, 332, 42, 20, 2, Grey(0.25f, 0.25f, 0.26f));
    p.Box(100, 332, 39, 17, 2, Grey(0.75f, 0.73f, 0.67f));
    for (int32_t i = 0; i < 5; i++) {
        const float y = 342 - 5 * float(i);
        p.Line(68, y, i % 2 ? 118 : 130, y, 1.2f, Grey(0.3f, 0.3f, 0.3f).WithAlpha(0.8f));
    }
}

// The frame from behind, and the room in it --------------------------------------------------------------

Color RoomAt(float x, float y, int32_t origin) {
    if (y >= 120 && y <= 228 && x >= 118 && x <= 222)
        return Grey(0.16f, 0.15f, 0.14f, 0.7f + 0.3f * Rib(Frac(9 * (x - 118) / 104), 1.1f, 0.7f));
    const float floor = (y - 26) / 94, ceiling = (326 - y) / 98, left = (x - 14) / 104,
                right = (326 - x) / 104;
    const float nearest = std::min({left, right, floor, ceiling});
    if (nearest == floor) {
        // Nine planks over a width that shrinks from 312 in front to the back wall's 104, while f
        // moves the left end from 14 to 118.
        const float f = Clamp01(floor), plank = 9 * (x - 14 - 104 * f) / (312 - 208 * f);
        const float wood = Frac(plank) < 0.05f ? 0.45f : 0.85f + 0.2f * Noise(plank, 30 * f, 5 * origin + 41);
        return Grey(0.36f, 0.22f, 0.12f, wood * (1 - 0.65f * f));
    }
    if (nearest == ceiling) return Grey(0.13f, 0.12f, 0.11f, 0.8f - 0.4f * Clamp01(ceiling));
    return Grey(0.19f, 0.18f, 0.17f,
                Rib(Frac(6 * nearest), 1.15f, 0.6f) * (0.95f - 0.55f * std::min(nearest, 1.0f)));
}

void PaintFrame(Painter& p, int32_t origin) {
    const Color paint = ContainerArt::Paint[size_t(origin)];
    Shadow(p, {170, 10}, {175, 12}, 0.6f, 14);
    EachPixel(p, [&](int32_t px, int32_t py, float x, float y) {
        // Beyond the frame just the shadow stays, on transparent ground.
        if (py < 4 || py > 337 || px < 2 || px > 337) return;
        Color& pixel = p.Px[size_t(px + py * p.W)];
        if (x >= 14 && x <= 326 && y >= 26 && y <= 326) {
            const float a = (x - 14) / 312, b = (y - 26) / 300;
            const float edge = std::min({a, 1 - a, b, 1 - b});
            pixel = Times(RoomAt(x, y, origin), 0.55f + 0.45f * Smooth(0, 0.08f, edge)).WithAlpha(1);
            return;
        }
        Color c = Times(paint, 0.7f);
        if ((x < 26 || x > 314) && (y < 30 || y > 314)) {
            // Distance from the middle of the casting's hole, in its half sizes of 6 and 4: a
            // squared sum below 1 lies inside the ellipse.
            const float hx = (x - (x < 170 ? 14 : 326)) / 6, hy = (y - (y < 170 ? 16 : 327)) / 4;
            c = hx * hx + hy * hy < 1 ? Grey(0.03f, 0.03f, 0.03f) : Times(c, 0.55f);
        }
        pixel = Weather(5 * origin + 1, c, x / 340, y / 340, 1.2f).WithAlpha(1);
    });
}

void PaintSeal(Painter& p) {
    for (int32_t row = 40; row <= 139; row++)
        for (int32_t j = -6; j <= 6; j++) {
            const float d = float(j) / 6.5f;
            const float w = std::sqrt(std::max(0.0f, 1 - d * d)) * 0.85f * (j < 0 ? 1.1f : 0.8f) + 0.35f;
            Put(p, 48 + j, row, Grey(0.7f, 0.71f, 0.73f, w), 1);
        }
    p.Circle(48, 142, 14, Grey(0.32f, 0.32f, 0.34f));
    p.Circle(46, 144, 9, Grey(0.55f, 0.55f, 0.57f));
    // Painted after the pin, whose lower rows, 40 to 61, it hides.
    for (int32_t row = 6; row <= 61; row++)
        for (int32_t column = 22; column <= 73; column++) {
            const float x = float(column) + 0.5f, y = float(row) + 0.5f, a = (x - 48) / 26;
            const float w = std::sqrt(std::max(0.0f, 1 - a * a)) * 0.75f * (a < 0 ? 1.1f : 0.85f) + 0.45f;
            const float shine = Clamp01(0.35f * std::exp(-Painter::Sq(6 * (a + 0.4f))));
            const float edge = std::min({x - 22, 74 - x, y - 6, 62 - y});
            Put(p, column, row, Lerp(Grey(0.85f, 0.12f, 0.1f, w), White, shine), Clamp01(edge + 0.5f));
        }
    p.Box(48, 30, 18, 12, 2, Grey(0.95f, 0.95f, 0.93f));
    // A fixed seed gives the same bars each time. A bar is width + 1 thick and the step starts
    // from width + 2, which leaves a gap before the next one.
    Random bars(5);
    for (int32_t x = 33; x < 63;) {
        const int32_t width = bars.Next(3);
        p.Line(float(x), 22, float(x), 36, float(width + 1), Grey(0.08f, 0.08f, 0.08f));
        x += width + 2 + bars.Next(2);
    }
}

SpritePtr Kept(const std::string& key) {
    // The prefix keeps these keys apart from others in the shared cache. The Painting is taken
    // without a test, so the key must be one of Keys().
    return Art::Cached("container " + key, [&] { return ContainerArt::PictureOf(key)->ToSprite(); });
}
std::string Flag(bool on) { return on ? "True" : "False"; }
// Clamped before it becomes part of a key: 7 gives the pictures of 3.
std::string Origin(int32_t origin) { return std::to_string(std::clamp(origin, 0, 3)); }

}  // namespace

namespace ContainerArt {

SpritePtr Box(int32_t origin, bool open) { return Kept("box" + Origin(origin) + Flag(open)); }
SpritePtr Door(int32_t origin, bool right) { return Kept("door" + Origin(origin) + Flag(right)); }
SpritePtr Frame(int32_t origin) { return Kept("frame" + Origin(origin)); }
SpritePtr Seal() { return Kept("seal"); }

std::vector<std::string> Keys() {
    std::vector<std::string> keys{"seal"};
    for (int32_t origin = 0; origin < 4; origin++) {
        for (auto* kind : {"box", "door"})
            for (bool flag : {false, true}) keys.push_back(kind + Origin(origin) + Flag(flag));
        keys.push_back("frame" + Origin(origin));
    }
    return keys;
}

std::optional<Painting> PictureOf(std::string_view key) {
    // Anything not listed ends here, so from now on a key has a known kind and, except for the
    // seal, an origin digit from 0 to 3.
    if (!std::ranges::count(Keys(), key)) return {};
    if (key == "seal") return Painting{96, 160, PaintSeal};
    const bool flag = key.ends_with("True");
    // No kind contains a digit, so the first one found is the origin: door3False gives 3.
    const auto origin = static_cast<int32_t>(key[key.find_first_of("0123")] - '0');
    if (key.starts_with("box")) return Painting{900, 420, [=](Painter& p) { PaintBox(p, origin, flag); }};
    if (key.starts_with("door")) return Painting{200, 400, [=](Painter& p) { PaintDoor(p, origin, flag); }};
    return Painting{340, 340, [=](Painter& p) { PaintFrame(p, origin); }};
}

}  // namespace ContainerArt
