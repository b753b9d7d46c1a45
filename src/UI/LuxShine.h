// LuxShine: a soft band of light that crosses its object again and again. An ancestor clips it.
#pragma once
#include "Engine/Object.h"

class LuxShine : public Engine::Component {
  public:
    float period = 4.5f, delay = 0;
    Engine::Color tint{1, 0.94f, 0.82f, 0.09f};
    void OnStart() override;
    void OnUpdate() override;

  private:
    Engine::Ref<Engine::Object> band_;
    float x_ = 0;
};
