// SwipePager: a page that a finger turns sideways. Up and down it moves the page around it, as ever.
#pragma once
#include <functional>

#include "Engine/ScrollView.h"

class SwipePager : public Engine::Component {
  public:
    std::function<void(int32_t direction)> turn;  // +1 = on, -1 = back

    void OnStart() override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnWheel(Engine::PointerEvent& event) override;

  private:
    Engine::Ref<Engine::ScrollView> around_;
    bool sideways_ = false;
};
