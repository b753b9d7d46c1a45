// O: makes and edits flat outlines, from which the solid parts of an item are made.
//
//     const O o{.Detail = 0.5f};                      // half as many points on curves
//     Points plate = o.RoundRect(0.3f, 0.5f, 0.05f, 6);
//
// A closed outline joins its last point to its first; those made from numbers run counter-clockwise. x runs
// to the right, y up.
#pragma once
#include <string_view>
#include <vector>

#include "Engine/Types.h"

using Points = std::vector<Engine::Vec2>;

struct O {
    float Detail = 1;  // scales the counts of points that are called `seg` or `n` in the operations below

    int Segs(int n, int atLeast) const;
    Points RoundRect(float w, float h, float r, int seg) const;  // centred on the origin, as is the next one
    Points Super(float a, float b, float e, int n) const;        // superellipse; e 2 = ellipse, more = boxier
    // A symmetric body: so wide (from its middle) at such heights, with half ellipses as its ends.
    struct Body {
        std::vector<float> ys, ws;
        int n;
        float capB, capT;
        int cseg;
    };
    Points Profile(const Body& body) const;
    Points RoundPoly(const Points& corners, float fillet, int seg) const;

    // Their counts are used as they are.
    static Points Arc(float cx, float cy, float r, float a0, float a1, int n);  // degrees; n + 1 points
    static Points Ring(float cx, float cy, float r, int n);
    static Points Ellipse(float cx, float cy, float rx, float ry, int n);
    static Points RRect(float cx, float cy, float w, float h, float r, int n);
    static Points Wave(float x, float top, float length, float width, float wave, int n);  // of a laser cut

    static Engine::Vec2 Nrm(Engine::Vec2 v);  // of length 1; nothing stays nothing
    static float Sp(float v, float e);        // a power that keeps the sign
    static float Cr(const std::vector<float>& ys, const std::vector<float>& ws, float y);  // a smooth curve
    static Points Moved(Points outline, float x, float y);
    static Points Normals(const Points& outline);
    static Points Offset(const Points& outline, const Points& normals, float d);  // grown by d
    static Points Inset(const Points& outline, float x, float y, float d);        // moved, then grown by d
    static bool Clockwise(const Points& outline);
    static std::vector<int> EarClip(const Points& outline);  // triangles, as indices

    struct Stroke {
        Points points;
        bool closed;
    };
    static std::vector<Stroke> IconPaths(std::string_view name);  // "lock", "unlock", "trunk", "start", …
};
