// VertexSpan: how high a mesh reaches, for effects that run from its lowest vertex to its highest.
#pragma once
#include <algorithm>

#include "Engine/Graphic.h"

struct VertexSpan {
    float low = 0, height = 0.001f;

    explicit VertexSpan(const Engine::VertexList& list) {
        if (list.vertices.empty()) return;
        auto [lowest, highest] = std::minmax_element(
            list.vertices.begin(), list.vertices.end(),
            [](const Engine::Vertex& a, const Engine::Vertex& b) { return a.position.y < b.position.y; });
        low = lowest->position.y;
        height = std::max(highest->position.y - low, 0.001f);
    }
    float At(const Engine::Vertex& v) const { return (v.position.y - low) / height; }  // 0 = bottom, 1 = top
};
