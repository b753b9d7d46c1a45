/*
 * Tints a graphic's mesh with a gradient: On stores the colours and marks the mesh, and Change
 * multiplies each vertex colour by what Eval gives for its place. It works on the vertices the
 * mesh already has.
 */
#include "UI/LuxGrad.h"

#include "Engine/Object.h"

using namespace Engine;

Ref<LuxGrad> LuxGrad::On(Ref<Graphic> graphic, bool horizontal, std::span<const Color> cols,
                         std::span<const float> at) {
    // A second call replaces the colours; two effects on one graphic would multiply.
    auto effect = graphic->object().GetOrAdd<LuxGrad>();
    effect->horizontal_ = horizontal;
    effect->cols_.assign(cols.begin(), cols.end());
    effect->at_.assign(at.begin(), at.end());
    graphic->MarkMesh();
    return effect;
}

Color LuxGrad::Eval(float t) const {
    size_t last = cols_.size() - 1;
    auto stop = [&](size_t i) {
        // Stops count only if there is one per colour. A single colour never gets here.
        return at_.size() == cols_.size() ? at_[i] : static_cast<float>(i) / static_cast<float>(last);
    };
    for (size_t i = 0; i < last; i++) {
        float lower = stop(i), upper = stop(i + 1);
        if (upper >= t)
            return Lerp(cols_[i], cols_[i + 1], upper > lower ? (t - lower) / (upper - lower) : 1);
    }
    return cols_[last];
}

void LuxGrad::Change(VertexList& list) {
    if (cols_.empty()) return;
    Box box = object().rect.Local();
    for (auto& v : list.vertices) {
        // At least 1, so an empty box does not divide by zero.
        float t = horizontal_ ? (v.position.x - box.x) / std::max(1.0f, box.w)
                              : (v.position.y - box.y) / std::max(1.0f, box.h);
        Color own = ToColor(v.color), over = Eval(Clamp01(t));
        v.color = ToColor8({own.r * over.r, own.g * over.g, own.b * over.b, own.a * over.a});
    }
}
