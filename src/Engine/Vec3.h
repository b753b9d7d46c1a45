// Vec3: a point or a direction in space, and Turn, which rotates them. x runs to the right, y up, z away.
#pragma once
#include <cmath>

namespace Engine {

struct Vec3 {
    float x = 0, y = 0, z = 0;
    friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec3 operator*(Vec3 a, float k) { return {a.x * k, a.y * k, a.z * k}; }
    friend Vec3 operator*(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    friend Vec3 operator-(Vec3 a) { return {-a.x, -a.y, -a.z}; }
    bool operator==(const Vec3&) const = default;

    float Dot(Vec3 b) const { return x * b.x + y * b.y + z * b.z; }
    Vec3 Cross(Vec3 b) const { return {y * b.z - z * b.y, z * b.x - x * b.z, x * b.y - y * b.x}; }
    float Length() const { return std::sqrt(Dot(*this)); }
    Vec3 Unit() const {  // of no length at all: zero
        const float length = Length();
        return length < 0.00001f ? Vec3{} : *this * (1 / length);
    }
};

// Where the three axes go. `a * b` turns first by b, then by a.
struct Turn {
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    Vec3 operator()(Vec3 v) const { return x * v.x + y * v.y + z * v.z; }
    friend Turn operator*(const Turn& a, const Turn& b) { return {a(b.x), a(b.y), a(b.z)}; }
    bool operator==(const Turn&) const = default;

    static Turn AboutX(float degrees) {
        const auto [c, s] = CosSin(degrees);
        return {{1, 0, 0}, {0, c, s}, {0, -s, c}};
    }
    static Turn AboutY(float degrees) {
        const auto [c, s] = CosSin(degrees);
        return {{c, 0, -s}, {0, 1, 0}, {s, 0, c}};
    }
    static Turn AboutZ(float degrees) {
        const auto [c, s] = CosSin(degrees);
        return {{c, s, 0}, {-s, c, 0}, {0, 0, 1}};
    }
    // The shortest way that brings y onto a direction of length 1.
    static Turn UpOnto(Vec3 direction) {
        const Vec3 up{0, 1, 0}, axis = up.Cross(direction);
        const float cos = up.Dot(direction);
        if (cos < -0.99999f) return AboutX(180);
        const auto turned = [&](Vec3 v) {
            return v + axis.Cross(v) + axis.Cross(axis.Cross(v)) * (1 / (1 + cos));
        };
        return {turned({1, 0, 0}), turned(up), turned({0, 0, 1})};
    }

  private:
    struct Pair {
        float cos, sin;
    };
    static Pair CosSin(float degrees) {
        const float angle = degrees * 0.017453292f;
        return {std::cos(angle), std::sin(angle)};
    }
};

}  // namespace Engine
