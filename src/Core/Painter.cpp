/*
 * Stores the canvas, turns it into bytes, textures and sprites, and holds the distance formulas
 * for boxes, segments and polygons. Touched turns the box of a shape into a range of pixels inside
 * the canvas, so loops over that range can index Px without further checks. ToSprite builds on
 * ToTexture and that on ToPixels, which leaves the canvas as it is.
 */
#include "Core/Painter.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <numbers>

#include "Engine/Random.h"

using Engine::Clamp01;

namespace {

// floor(from) - 2 or ceil(to) + 2 inside 0..size, also for boxes beyond every integer.
int32_t Inside(float edge, int32_t size) {
    // Written as a negation so that not-a-number gives 0 too. The cast comes only after both
    // comparisons, because converting a float beyond the integer range is undefined.
    if (!(edge > 0)) return 0;
    return edge < float(size) ? int32_t(edge) : size;
}

}  // namespace

Painter::Painter(int32_t w, int32_t h)
    : W(std::max(w, 0)), H(std::max(h, 0)), Px(size_t(W) * size_t(H), Engine::Clear) {}

void Painter::Clear(Color c) { std::fill(Px.begin(), Px.end(), c); }

Painter::Area Painter::Touched(float x0, float y0, float x1, float y1) const {
    // Without this a left edge that is not a number would become 0 in Inside and widen the box to
    // the canvas edge.
    if (std::isnan(x0) || std::isnan(y0) || std::isnan(x1) || std::isnan(y1)) return {0, 0, 0, 0};
    // A box from 10.2 to 20.7 gives 8 to 23, that is columns 8 to 22.
    return {Inside(std::floor(x0) - 2, W), Inside(std::floor(y0) - 2, H), Inside(std::ceil(x1) + 2, W),
            Inside(std::ceil(y1) + 2, H)};
}

void Painter::Noise(float amount, int32_t seed) {
    Engine::Random random(seed);
    for (Color& c : Px) {
        // One sample serves all three channels, so the grain is grey: 0.75 with an amount of 0.1
        // adds 0.025 to each.
        float grey = (float(random.Sample()) - 0.5f) * amount;
        c = {Clamp01(c.r + grey), Clamp01(c.g + grey), Clamp01(c.b + grey), c.a};
    }
}

Engine::Pixels Painter::ToPixels() const {
    Engine::Pixels out{W, H, std::vector<uint8_t>(Px.size() * 4)};
    uint8_t* to = out.rgba.data();
    for (const Color& c : Px) {  // four channels at once, without a branch; not-a-number gives 0
        using Channels [[gnu::vector_size(16)]] = float;
        using Bytes [[gnu::vector_size(16)]] = int32_t;
        // The cast needs Color to be exactly four floats in the order r, g, b, a. Adding 0.5 makes
        // the later cut round: 0.5 gives 127.5, then 128.
        Channels v = std::bit_cast<Channels>(c) * 255 + 0.5f;
        // This limit must come first: a comparison with not-a-number is false, so it becomes 0
        // here, but would become 255 in the next line.
        v = v > 0 ? v : 0;
        v = v < 255 ? v : 255;
        auto bytes = __builtin_convertvector(v, Bytes);
        for (int i = 0; i < 4; i++) *to++ = uint8_t(bytes[i]);
    }
    return out;
}

Engine::Texture::Options Painter::TextureOptions(bool mip) {
    return {.mipmaps = mip, .bias = mip ? -0.35f : 0.0f};  // a little sharper than usual
}

Engine::TexturePtr Painter::ToTexture(bool mip) const {
    return Engine::Texture::Create(ToPixels(), TextureOptions(mip));
}

Engine::SpritePtr Painter::ToSprite(Engine::Edges border, bool mip) const {
    return Engine::Sprite::Create(ToTexture(mip), border);
}

void Painter::Bounds(const std::vector<Point>& v, float& x0, float& y0, float& x1, float& y1) {
    // Starting from the far ends lets the first point set all four; an empty list leaves the box
    // inside out.
    x0 = y0 = std::numeric_limits<float>::max();
    x1 = y1 = -std::numeric_limits<float>::max();
    for (Point p : v) {
        x0 = std::min(x0, p.x), y0 = std::min(y0, p.y);
        x1 = std::max(x1, p.x), y1 = std::max(y1, p.y);
    }
}

std::vector<Engine::Vec2> Painter::StarPoints(float cx, float cy, float outer, float inner) {
    std::vector<Point> points;
    for (int i = 0; i < 10; i++) {
        double angle = (90 + 36 * i) * std::numbers::pi / 180;
        float r = i % 2 ? inner : outer;
        points.push_back({cx + r * float(std::cos(angle)), cy + r * float(std::sin(angle))});
    }
    return points;
}

float Painter::SdBox(float x, float y, float cx, float cy, float hw, float hh, float r) {
    // A corner radius larger than a half side would turn the box inside out. With hw 10, hh 5 and
    // r 2, a point 13 to the right of the centre has qx 5 and qy -3, which gives 5 - 2 = 3.
    r = std::min({r, hw, hh});
    float qx = std::abs(x - cx) - hw + r, qy = std::abs(y - cy) - hh + r;
    return std::min(std::max(qx, qy), 0.0f) + std::sqrt(Sq(std::max(qx, 0.0f)) + Sq(std::max(qy, 0.0f))) - r;
}

float Painter::SdSeg(float x, float y, float ax, float ay, float bx, float by, float r) {
    float ex = bx - ax, ey = by - ay;
    // The lower limit avoids 0 / 0 when both ends coincide; the distance is then that to the point
    // a.
    float along = Clamp01(((x - ax) * ex + (y - ay) * ey) / std::max(ex * ex + ey * ey, 0.0001f));
    return std::sqrt(Sq(x - ax - ex * along) + Sq(y - ay - ey * along)) - r;
}

// The nearest edge gives the distance; every edge crossed by a ray from the point turns the side.
float Painter::SdPoly(float x, float y, const std::vector<Point>& v) {
    if (v.empty()) return std::numeric_limits<float>::infinity();
    float nearest = Sq(x - v[0].x) + Sq(y - v[0].y);
    float side = 1;
    for (size_t i = 0, j = v.size() - 1; i < v.size(); j = i++) {
        float ex = v[j].x - v[i].x, ey = v[j].y - v[i].y, wx = x - v[i].x, wy = y - v[i].y;
        float along = Clamp01((wx * ex + wy * ey) / std::max(ex * ex + ey * ey, 0.0001f));
        nearest = std::min(nearest, Sq(wx - ex * along) + Sq(wy - ey * along));
        // The ray runs towards +x. Each edge includes its lower end and excludes its upper one, so
        // a corner at the height of the point is not counted twice where one edge follows the
        // other upwards.
        bool from = y >= v[i].y, to = y<v[j].y, left = ex * wy> ey * wx;
        if (from == to && to == left) side = -side;
    }
    return side * std::sqrt(nearest);
}
