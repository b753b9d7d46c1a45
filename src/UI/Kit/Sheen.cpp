/*
 * Lightens each vertex by amount times its squared height: halfway up it gets a quarter, blue
 * slightly more.
 */
#include "UI/Kit/Sheen.h"

#include "UI/Kit/VertexSpan.h"

using namespace Engine;

void Sheen::Change(VertexList& list) {
    VertexSpan span(list);
    for (auto& v : list.vertices) {
        float f = span.At(v), k = amount * f * f;
        Color c = ToColor(v.color);
        v.color = ToColor8({c.r + k, c.g + k, c.b + 1.15f * k, c.a});
    }
}
