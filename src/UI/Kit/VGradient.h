// VGradient: any graphic in two colours, one at its top and one at its bottom.
#pragma once
#include "Engine/Graphic.h"

class VGradient : public Engine::VertexEffect {
  public:
    Engine::Color top, bottom;

    // Adds a gradient that alone decides the colour; a second one on the same graphic comes on top.
    static Engine::Ref<VGradient> On(Engine::Ref<Engine::Graphic> graphic, Engine::Color top,
                                     Engine::Color bottom);
    void Change(Engine::VertexList& list) override;
};
