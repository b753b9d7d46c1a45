// Painter: a canvas of floating-point pixels on which every picture of the game is drawn in code.
//
// Pixel coordinates, origin at the bottom left, y up; angles in degrees, counter-clockwise from +x. A shape is
// a signed distance (negative inside, in pixels). Colours are straight alpha. Painting works on any thread;
// only ToTexture and ToSprite need the main one.
#pragma once
#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "Engine/Texture.h"
#include "Engine/Types.h"

class Painter {
  public:
    using Color = Engine::Color;
    using Point = Engine::Vec2;
    using Distance = std::function<float(float x, float y)>;
    using Shade = std::function<Color(float x, float y)>;

    Painter(int32_t w, int32_t h);

    int32_t W, H;
    std::vector<Color> Px;  // row after row, the lowest first

    void Clear(Color c);
    void Fill(const Distance& sdf, const Shade& color, float x0, float y0, float x1, float y1, float soft = 1,
              bool cut = false);
    void Blend(int32_t i, Color c, float a);
    void FillAll(const Distance& sdf, Color c, float soft = 1);
    void Circle(float cx, float cy, float r, Color c, float soft = 1);
    void CircleGrad(float cx, float cy, float r, Color top, Color bottom);
    void CutCircle(float cx, float cy, float r);
    void Ring(float cx, float cy, float r, float t, Color c);
    void Box(float cx, float cy, float hw, float hh, float r, Color c, float soft = 1);
    void BoxGrad(float cx, float cy, float hw, float hh, float r, Color top, Color bottom);
    void CutBox(float cx, float cy, float hw, float hh, float r);
    void Line(float ax, float ay, float bx, float by, float thick, Color c);
    void CutLine(float ax, float ay, float bx, float by, float thick);
    void Poly(const std::vector<Point>& v, Color c, float round = 0);
    void PolyGrad(const std::vector<Point>& v, Color top, Color bottom, float round = 0);
    void CutPoly(const std::vector<Point>& v, float round = 0);
    void Arc(float cx, float cy, float r, float thick, float a0, float a1, Color c);
    void PolyLine(const std::vector<Point>& pts, float thick, Color c);
    void Noise(float amount, int32_t seed);
    void Ellipse(float cx, float cy, float rx, float ry, Color c, float soft = 1);
    void SoftBlob(float cx, float cy, float r, Color c);

    Engine::Pixels ToPixels() const;  // 8 bits a channel; any thread
    Engine::TexturePtr ToTexture(bool mip = true) const;
    Engine::SpritePtr ToSprite(Engine::Edges border = {}, bool mip = true) const;

    // "#" (optional) and 3, 6 or 8 hexadecimal digits; anything else gives magenta.
    static Color Hex(std::string_view text);
    static void Bounds(const std::vector<Point>& v, float& x0, float& y0, float& x1, float& y1);
    static float Sq(float v) { return v * v; }
    static float SdCircle(float x, float y, float cx, float cy, float r);
    static float SdBox(float x, float y, float cx, float cy, float hw, float hh, float r);
    static float SdSeg(float x, float y, float ax, float ay, float bx, float by, float r);
};
