/*
 * Colours a graphic by changing its mesh. On stores the colours and marks the mesh; Change then
 * cuts the triangles at the inner stops and multiplies each vertex colour by the gradient's colour
 * at that place. Cutting comes first, because the new vertices take a blend of the old colours and
 * need the gradient laid over them like the rest.
 */
#include "UI/Lux/LuxGrad.h"

#include <algorithm>
#include <cmath>

#include "Engine/Object.h"

using namespace Engine;

Ref<LuxGrad> LuxGrad::On(Ref<Graphic> graphic, bool horizontal, std::span<const Color> cols,
                         std::span<const float> at) {
    auto effect = graphic->object().GetOrAdd<LuxGrad>();
    effect->horizontal_ = horizontal;
    effect->cols_.assign(cols.begin(), cols.end());
    effect->at_.assign(at.begin(), at.end());
    graphic->MarkMesh();
    return effect;
}

float LuxGrad::Stop(size_t i) const {
    // A list of stops whose length differs from the colours' is ignored: five colours then stand
    // at 0, 0.25, 0.5, 0.75 and 1. With a single colour neither caller gets here, so the division
    // never meets zero.
    if (at_.size() == cols_.size()) return at_[i];
    return static_cast<float>(i) / static_cast<float>(cols_.size() - 1);
}

Color LuxGrad::Eval(float t) const {
    // Needs at least one colour, or this wraps round. Change returns early when there is none.
    size_t last = cols_.size() - 1;
    for (size_t i = 0; i < last; i++) {
        float lower = Stop(i), upper = Stop(i + 1);
        // The first stop at or past t closes the segment: with stops 0, 0.5 and 1, t = 0.75 lies
        // halfway through the second. Equal stops take the upper colour instead of dividing by
        // zero.
        if (upper >= t)
            return Lerp(cols_[i], cols_[i + 1], upper > lower ? (t - lower) / (upper - lower) : 1);
    }
    return cols_[last];
}

void LuxGrad::Cut(VertexList& list, bool atX, float place) {
    const auto beyond = [&](uint32_t i) {
        const Vec2 p = list.vertices[i].position;
        return (atX ? p.x : p.y) - place;
    };
    // The same point for both triangles at an edge.
    const auto crossing = [&](uint32_t i, uint32_t k) {
        // Always going from the lower end to the upper gives neighbouring triangles bit-equal
        // points, so no gap opens along their edge.
        if (beyond(i) > beyond(k)) std::swap(i, k);
        const Vertex a = list.vertices[i], b = list.vertices[k];
        const float t = -beyond(i) / (beyond(k) - beyond(i));
        return list.Add({a.position + (b.position - a.position) * t, a.uv + (b.uv - a.uv) * t,
                         ToColor8(Lerp(ToColor(a.color), ToColor(b.color), t)), a.depth});
    };
    constexpr float slack = 0.01f;
    // The end is fixed before the loop: triangles added below already lie on one side.
    for (size_t i = 0, end = list.indices.size(); i < end; i += 3) {
        uint32_t corner[3] = {list.indices[i], list.indices[i + 1], list.indices[i + 2]};
        const float side[3] = {beyond(corner[0]), beyond(corner[1]), beyond(corner[2])};
        // Triangles that only touch the line stay whole, which avoids slivers.
        if (std::max({side[0], side[1], side[2]}) < slack || std::min({side[0], side[1], side[2]}) > -slack)
            continue;
        // The corner that is alone on its side comes first.
        const bool above[3] = {side[0] > 0, side[1] > 0, side[2] > 0};
        const int alone = above[1] == above[2] ? 0 : above[0] == above[2] ? 1 : 2;
        // Rotating keeps the winding, where a swap would turn the triangle over.
        std::rotate(corner, corner + alone, corner + 3);
        const uint32_t left = crossing(corner[0], corner[1]), right = crossing(corner[0], corner[2]);
        list.indices[i] = corner[0], list.indices[i + 1] = left, list.indices[i + 2] = right;
        list.AddTriangle(left, corner[1], corner[2]);
        list.AddTriangle(left, corner[2], right);
    }
}

void LuxGrad::Change(VertexList& list) {
    if (cols_.empty()) return;
    const Box box = object().rect.Local();
    const float start = horizontal_ ? box.x : box.y, length = std::max(1.0f, horizontal_ ? box.w : box.h);
    // Between two vertices colours run evenly, so a mesh needs some wherever a colour has its place.
    for (size_t i = 1; i + 1 < cols_.size(); i++) Cut(list, horizontal_, start + Stop(i) * length);
    for (auto& v : list.vertices) {
        const float t = ((horizontal_ ? v.position.x : v.position.y) - start) / length;
        const Color own = ToColor(v.color), over = Eval(Clamp01(t));
        v.color = ToColor8({own.r * over.r, own.g * over.g, own.b * over.b, own.a * over.a});
    }
}
