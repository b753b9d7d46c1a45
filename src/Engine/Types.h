// The small values that everything is measured in.
#pragma once
#include <algorithm>
#include <cstdint>

namespace Engine {

// A point or a size in UI units (the phone is 430 × 932), y up.
struct Vec2 {
    float x = 0, y = 0;
    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, float k) { return {a.x * k, a.y * k}; }
    friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
    bool operator==(const Vec2&) const = default;
};

// A rectangle by its lower left corner and its size.
struct Box {
    float x = 0, y = 0, w = 0, h = 0;
    float Right() const { return x + w; }
    float Top() const { return y + h; }
    Vec2 Center() const { return {x + w / 2, y + h / 2}; }
    bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + w && p.y < y + h; }
    bool operator==(const Box&) const = default;
};

// A flat projection: scales, turns, shears and shifts points.
struct Affine {
    float xx = 1, xy = 0, yx = 0, yy = 1, x = 0, y = 0;
    Vec2 operator()(Vec2 p) const { return {xx * p.x + xy * p.y + x, yx * p.x + yy * p.y + y}; }
    friend Affine operator*(const Affine& a, const Affine& b) {  // first b, then a
        Vec2 shift = a({b.x, b.y});
        return {a.xx * b.xx + a.xy * b.yx,
                a.xx * b.xy + a.xy * b.yy,
                a.yx * b.xx + a.yy * b.yx,
                a.yx * b.xy + a.yy * b.yy,
                shift.x,
                shift.y};
    }
    float Determinant() const { return xx * yy - xy * yx; }  // 0: flattened to a line or a point
    Affine Inverse() const {                                 // of a flattened one: everything at the origin
        float d = Determinant();
        if (d == 0) return {0, 0, 0, 0, 0, 0};
        Affine i{yy / d, -xy / d, -yx / d, xx / d, 0, 0};
        Vec2 shift = i({x, y});
        i.x = -shift.x, i.y = -shift.y;
        return i;
    }
    bool operator==(const Affine&) const = default;
};

// Red, green, blue and alpha in 0..1, straight alpha.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    bool operator==(const Color&) const = default;
};

inline constexpr Color White{1, 1, 1, 1};
inline constexpr Color Black{0, 0, 0, 1};
inline constexpr Color Clear{0, 0, 0, 0};

inline float Clamp01(float v) { return v > 0 ? (v < 1 ? v : 1.0f) : 0.0f; }  // not-a-number gives 0
inline float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
inline Color Lerp(Color a, Color b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// Distances from the four sides; the order is that of layout padding.
struct Edges {
    float left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const Edges&) const = default;
};

// What a component wishes for one axis of its object; -1 = no wish. For each value the highest priority with
// a wish wins; at equal priority a LayoutElement beats the others, else the larger value counts.
struct SizeRequest {
    float min = -1, preferred = -1, flexible = -1;
    int priority = 0;
};

// The nine places of a text or of children inside a box.
enum class Align : uint8_t {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
};
// 0 = left or top, 0.5 = middle, 1 = right or bottom.
inline float AlignX(Align a) { return static_cast<float>(static_cast<int>(a) % 3) / 2; }
inline float AlignY(Align a) { return static_cast<float>(static_cast<int>(a) / 3) / 2; }

}  // namespace Engine
