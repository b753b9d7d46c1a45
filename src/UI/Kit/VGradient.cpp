/*
 * Replaces each vertex colour by a blend of bottom and top according to its height, but multiplies
 * in the alpha it had.
 */
#include "UI/Kit/VGradient.h"

#include "Engine/Object.h"
#include "UI/Kit/VertexSpan.h"

using namespace Engine;

Ref<VGradient> VGradient::On(Ref<Graphic> graphic, Color top, Color bottom) {
    auto effect = graphic->object().Add<VGradient>();
    effect->top = top;
    effect->bottom = bottom;
    // Change keeps the old alpha, so a half-clear graphic would otherwise weaken the gradient.
    graphic->SetColor(White);
    return effect;
}

void VGradient::Change(VertexList& list) {
    VertexSpan span(list);
    for (auto& v : list.vertices) {
        Color c = Lerp(bottom, top, span.At(v));
        v.color = ToColor8(c.WithAlpha(c.a * ToColor(v.color).a));
    }
}
