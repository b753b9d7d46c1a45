// LivePulse: makes the graphic on its object pulse, for what happens right now.
#pragma once
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Graphic.h"
#include "UI/U.h"

class LivePulse : public Engine::Component {
  public:
    void OnCreate() override { graphic_ = object().Get<Engine::Graphic>(); }
    void OnStart() override { U::Isolate(object()); }
    void OnUpdate() override {
        const float wave = 0.5f + 0.5f * std::sin(5 * Engine::Clock::Real());
        if (graphic_) graphic_->SetColor(graphic_->GetColor().WithAlpha(0.45f + 0.55f * wave));
    }

  private:
    Ref<Engine::Graphic> graphic_;
};
