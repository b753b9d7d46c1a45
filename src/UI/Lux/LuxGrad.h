// LuxGrad: lays a gradient of several colours over any graphic, from the left or from the bottom.
#pragma once
#include <span>
#include <vector>

#include "Engine/Graphic.h"

class LuxGrad : public Engine::VertexEffect {
  public:
    using Color = Engine::Color;

    // Gives the graphic its one gradient. Without a stop for every colour they are spread evenly.
    static Engine::Ref<LuxGrad> On(Engine::Ref<Engine::Graphic> graphic, bool horizontal,
                                   std::span<const Color> cols, std::span<const float> at = {});
    Color Eval(float t) const;
    void Change(Engine::VertexList& list) override;
    // Cuts the triangles that lie across a line, at that x or y: there the mesh gets vertices of its own.
    static void Cut(Engine::VertexList& list, bool atX, float place);

  private:
    float Stop(size_t i) const;
    std::vector<Color> cols_;
    std::vector<float> at_;
    bool horizontal_ = false;
};
