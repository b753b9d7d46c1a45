// Painter: a canvas of floating-point pixels on which every picture of the game is drawn in code.
//
//     Painter p(192, 192);
//     p.BoxGrad(96, 96, 90, 90, 40, Painter::Hex("#FFB547"), Painter::Hex("#D9620B"));
//     p.Circle(96, 96, 30, Engine::White);
//     SpritePtr sprite = p.ToSprite();
//
// Pixel coordinates, origin at the bottom left, y up; angles in degrees, counter-clockwise from +x. A shape
// is a signed distance (negative inside, in pixels). Colours are straight alpha. Painting works on any
// thread; only ToTexture and ToSprite need the main one.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string_view>
#include <type_traits>
#include <vector>

#include "Engine/Texture.h"
#include "Engine/Types.h"

class Painter {
  public:
    using Color = Engine::Color;
    using Point = Engine::Vec2;

    Painter(int32_t w, int32_t h);  // transparent; a negative size counts as 0

    int32_t W, H;
    std::vector<Color> Px;  // row after row, the lowest first

    void Clear(Color c);

    // The shape `sdf(x, y)` in a colour or in the colours `color(x, y)`, inside the box and 2 pixels around
    // it; its edge is `soft` pixels wide. With `cut` it lowers the alpha instead, and the colour is not read.
    template <class Sdf, class Shade>
    void Fill(const Sdf& sdf, const Shade& color, float x0, float y0, float x1, float y1, float soft = 1,
              bool cut = false);
    template <class Sdf>
    void FillAll(const Sdf& sdf, Color c, float soft = 1) {
        Fill(sdf, c, 0, 0, float(W), float(H), soft);
    }
    // c with the opacity a (its own alpha is not read) over another colour, or over pixel i.
    static Color Mix(Color under, Color c, float a);
    void Blend(int32_t i, Color c, float a) { Px[size_t(i)] = Mix(Px[size_t(i)], c, a); }

    void Circle(float cx, float cy, float r, Color c, float soft = 1);
    void CircleGrad(float cx, float cy, float r, Color top, Color bottom);
    void CutCircle(float cx, float cy, float r);
    void Ring(float cx, float cy, float r, float t, Color c);  // the band of width t is centred on r
    void Box(float cx, float cy, float hw, float hh, float r, Color c, float soft = 1);  // half sizes
    void BoxGrad(float cx, float cy, float hw, float hh, float r, Color top, Color bottom);
    void CutBox(float cx, float cy, float hw, float hh, float r);
    void BoxOutline(float cx, float cy, float hw, float hh, float r, float t, Color c);  // as Ring
    void KeepBox(float cx, float cy, float hw, float hh, float r);            // erases what lies outside
    void Line(float ax, float ay, float bx, float by, float thick, Color c);  // with round caps
    void CutLine(float ax, float ay, float bx, float by, float thick);
    void PolyLine(const std::vector<Point>& pts, float thick, Color c);  // open
    void Poly(const std::vector<Point>& v, Color c, float round = 0);    // grown by `round`
    void PolyGrad(const std::vector<Point>& v, Color top, Color bottom, float round = 0);
    void CutPoly(const std::vector<Point>& v, float round = 0);
    void Arc(float cx, float cy, float r, float thick, float a0, float a1, Color c);  // from a0 up to a1
    void Ellipse(float cx, float cy, float rx, float ry, Color c, float soft = 1);
    void SoftBlob(float cx, float cy, float r, Color c);  // a glow; half of c's alpha at its centre
    void Noise(float amount, int32_t seed);

    Engine::Pixels ToPixels() const;  // 8 bits a channel; any thread
    Engine::TexturePtr ToTexture(bool mip = true) const;
    Engine::SpritePtr ToSprite(Engine::Edges border = {}, bool mip = true) const;
    static Engine::Texture::Options TextureOptions(bool mip);

    // "#" (optional) and 3, 6 or 8 hexadecimal digits; blanks may replace the outer ones. Anything else gives magenta.
    static constexpr Color Hex(std::string_view text);
    static void Bounds(const std::vector<Point>& v, float& x0, float& y0, float& x1, float& y1);
    static std::vector<Point> StarPoints(float cx, float cy, float outer,
                                         float inner);  // five points, one up
    static float Sq(float v) { return v * v; }
    static float SdCircle(float x, float y, float cx, float cy, float r);
    static float SdBox(float x, float y, float cx, float cy, float hw, float hh, float r);
    static float SdSeg(float x, float y, float ax, float ay, float bx, float by, float r);
    static float SdPoly(float x, float y, const std::vector<Point>& v);

    // The pixels that a shape in this box may touch: columns x0 to x1 and rows y0 to y1, the ends excluded.
    struct Area {
        int32_t x0, y0, x1, y1;
    };
    Area Touched(float x0, float y0, float x1, float y1) const;
};

inline Engine::Color Painter::Mix(Color under, Color c, float a) {
    float b = (1 - a) * under.a, alpha = a + b;
    if (alpha <= 0.0001f) return Engine::Clear;
    a /= alpha, b /= alpha;
    return {c.r * a + under.r * b, c.g * a + under.g * b, c.b * a + under.b * b, alpha};
}

constexpr Engine::Color Painter::Hex(std::string_view text) {
    constexpr Color unreadable{1, 0, 1, 1};
    if (text.starts_with('#')) text.remove_prefix(1);
    const size_t length = text.size();
    if (length != 3 && length != 6 && length != 8) return unreadable;
    constexpr std::string_view blanks = " \t\n\v\f\r";
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(blanks) + 1);
    if (text.empty()) return unreadable;

    uint32_t bits = 0;
    for (char c : text) {
        const char lower = c >= 'A' && c <= 'F' ? char(c + 'a' - 'A') : c;
        const bool digit = c >= '0' && c <= '9';
        if (!digit && (lower < 'a' || lower > 'f')) return unreadable;
        const auto value = uint32_t(digit ? c - '0' : lower - 'a' + 10);
        bits = bits << 4 | value;
        if (length == 3) bits = bits << 4 | value;  // each digit stands twice
    }
    if (length != 8) bits = bits << 8 | 255;
    const auto channel = [bits](int shift) { return float(bits >> shift & 255) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

template <class Sdf, class Shade>
void Painter::Fill(const Sdf& sdf, const Shade& color, float x0, float y0, float x1, float y1, float soft,
                   bool cut) {
    Area area = Touched(x0, y0, x1, y1);
    for (int32_t y = area.y0; y < area.y1; y++)
        for (int32_t x = area.x0; x < area.x1; x++) {
            float px = float(x) + 0.5f, py = float(y) + 0.5f;
            float cover = 0.5f - sdf(px, py) / soft;
            if (!(cover > 0)) continue;  // a distance that is not a number lies outside
            if (cover > 1) cover = 1;
            int32_t i = x + y * W;
            if (cut) {
                Px[size_t(i)].a *= 1 - cover;
            } else if constexpr (std::is_convertible_v<Shade, Color>) {
                Blend(i, color, cover * color.a);
            } else {
                Color c = color(px, py);
                Blend(i, c, cover * c.a);
            }
        }
}

inline float Painter::SdCircle(float x, float y, float cx, float cy, float r) {
    return std::sqrt(Sq(x - cx) + Sq(y - cy)) - r;
}
