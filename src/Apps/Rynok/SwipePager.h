// SwipePager: a page that a finger turns sideways. It stands still until the finger is lifted.
#pragma once
#include <functional>

#include "UI/Kit/NestedScroll.h"

class SwipePager : public NestedScroll {
  public:
    std::function<void(int32_t direction)> turn;  // +1 = on, -1 = back

    void OnEndDrag(Engine::PointerEvent& event) override;
};
