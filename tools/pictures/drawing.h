// What the shipped pictures are drawn with, beyond the painter's own shapes.
#pragma once
#include "Core/Painter.h"

using Engine::Clamp01;
using Engine::Color;
using Engine::Lerp;
using Engine::White;
using Point = Engine::Vec2;
using Points = std::vector<Point>;

inline Color H(std::string_view hex) { return Painter::Hex(hex); }
inline Color Plus(Color a, Color b, float k) { return {a.r + b.r * k, a.g + b.g * k, a.b + b.b * k, a.a}; }
inline Color Times(Color c, float k) { return {c.r * k, c.g * k, c.b * k, c.a}; }
inline float Smooth(float from, float to, float v) {
    float t = Clamp01((v - from) / (to - from));
    return t * t * (3 - 2 * t);
}
inline float Bump(float v, float middle, float width) { return std::exp(-Painter::Sq((v - middle) / width)); }

Points Curve(const Points& through);  // a smooth line; a point given twice is a corner
float HeightAt(const Points& line, float x);

// A line of one thickness, its colour laid on once where it turns.
void Stroke(Painter& p, const Points& line, float thick, Color c);

// `what` upside down in a wet or polished floor, from the row `ground` down: it spreads and fades.
void PaintReflection(Painter& p, const Painter& what, float ground, float strength);

// Lays a picture upon another, its lower left corner at x, y.
void Over(Painter& p, const Painter& layer, int32_t x, int32_t y);
