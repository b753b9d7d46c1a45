// Ticker: runs an action on the next frame and then again and again. Every live value has one.
// An action that throws is logged and never runs again.
#pragma once
#include <functional>

#include "Engine/Component.h"

class Ticker : public Engine::Component {
  public:
    Engine::Ref<Ticker> Set(float interval, std::function<void()> action);  // 0 = every frame

    void OnStart() override;
    void OnUpdate() override;

  private:
    std::function<void()> action_;
    float interval_ = 0.25f, left_ = 0;
};
