/*
 * Turns colours and boxes into vertex and index lists, and marks graphics for a new fill when
 * their look changes. A setter compares first and marks the mesh only on a real change; the mark
 * then goes on to the renderer. Effects work on the filled list in place: shadow and outline share
 * one routine that puts tinted copies underneath the original.
 */
#include "Engine/Graphic.h"

#include <cmath>

#include "Engine/Object.h"
#include "Engine/Renderer.h"

namespace Engine {

// --- Colours ---

Color8 ToColor8(Color c) {
    // Clamping comes first because a float outside the byte's range has no defined conversion. 0.5
    // gives 127.5 and so 128.
    auto byte = [](float v) { return static_cast<uint8_t>(std::nearbyint(Clamp01(v) * 255)); };
    return {byte(c.r), byte(c.g), byte(c.b), byte(c.a)};
}

Color ToColor(Color8 c) { return {c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, c.a / 255.0f}; }

// --- Vertex lists ---

void VertexList::Clear() {
    vertices.clear();
    indices.clear();
}

uint32_t VertexList::Add(Vertex vertex) {
    vertices.push_back(vertex);
    return static_cast<uint32_t>(vertices.size() - 1);
}

void VertexList::AddTriangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }

void VertexList::AddQuad(Box place, Color color, Box uv) {
    Color8 c = ToColor8(color);
    AddQuad({{{place.x, place.y}, {uv.x, uv.y}, c},
             {{place.x, place.Top()}, {uv.x, uv.Top()}, c},
             {{place.Right(), place.Top()}, {uv.Right(), uv.Top()}, c},
             {{place.Right(), place.y}, {uv.Right(), uv.y}, c}});
}

void VertexList::AddQuad(const Vertex (&corners)[4]) {
    // Taken before the insertion, so the indices count from the new corners: with 8 vertices
    // present they are 8, 9, 10 and 10, 11, 8.
    auto first = static_cast<uint32_t>(vertices.size());
    vertices.insert(vertices.end(), corners, corners + 4);
    indices.insert(indices.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}

// --- Graphic ---

void Graphic::SetColor(Color color) {
    if (color == color_) return;
    color_ = color;
    MarkMesh();
}

void Graphic::SetTouchable(bool touchable) { touchable_ = touchable; }

void Graphic::MarkMesh() {
    // Only the first mark is passed on. The flag starts out true, so a new graphic gives no notice
    // from here until the flag has been cleared.
    if (meshDirty_) return;
    meshDirty_ = true;
    Renderer::Changed(*this);
}

// --- Effects ---

void VertexEffect::MarkMesh() {
    for (auto& component : object().Components())
        if (auto* graphic = component->As<Graphic>()) graphic->MarkMesh();
}

void Shadow::Set(Color color, Vec2 offset) {
    if (color == color_ && offset == offset_) return;
    color_ = color;
    offset_ = offset;
    MarkMesh();
}

namespace {

// Copies of the whole list under it, in one colour. What is faded takes its shadow along.
void AddShades(VertexList& list, Color color, std::initializer_list<Vec2> offsets) {
    // The copy is needed because the list is emptied and built anew: triangles are drawn in index
    // order, so the shades must come first and the original last.
    const VertexList top = list;
    const Color8 shade = ToColor8(color);
    list.Clear();
    list.vertices.reserve(top.vertices.size() * (offsets.size() + 1));
    list.indices.reserve(top.indices.size() * (offsets.size() + 1));
    auto append = [&](auto change) {
        auto first = static_cast<uint32_t>(list.vertices.size());
        for (Vertex v : top.vertices) {
            change(v);
            list.vertices.push_back(v);
        }
        for (uint32_t i : top.indices) list.indices.push_back(first + i);
    };
    for (Vec2 offset : offsets)
        append([&](Vertex& v) {
            v.position = v.position + offset;
            // Both alphas are bytes, hence the division: a shade of 128 over a vertex of 128 gives
            // 128 * 128 / 255 = 64.
            v.color = {shade.r, shade.g, shade.b, static_cast<uint8_t>(shade.a * v.color.a / 255)};
        });
    append([](Vertex&) {});
}

}  // namespace

void Shadow::Change(VertexList& list) { AddShades(list, color_, {offset_}); }

void Outline::Change(VertexList& list) {
    auto [x, y] = offset_;
    AddShades(list, color_, {{x, y}, {x, -y}, {-x, y}, {-x, -y}});
}

}  // namespace Engine
