// LiveText: runs an action twice a second while its object is active, at once when it becomes so: for labels
// that follow a changing state. What the action throws is passed over.
#pragma once
#include <functional>

#include "Engine/Component.h"

class LiveText : public Engine::Component {
  public:
    std::function<void()> fn;

    void OnEnable() override { t_ = 0; }
    void OnUpdate() override;

  private:
    float t_ = 0;
};
