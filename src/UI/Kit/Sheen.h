// Sheen: a graphic grows a little lighter towards its top edge, as if lit from above.
#pragma once
#include "Engine/Graphic.h"

class Sheen : public Engine::VertexEffect {
  public:
    float amount = 0.045f;
    void Change(Engine::VertexList& list) override;
};
