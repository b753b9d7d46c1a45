// SimpleSlider: the track of a slider. Touching or dragging it moves fill and knob there and reports 0..1.
#pragma once
#include <functional>

#include "Engine/Object.h"

class SimpleSlider : public Engine::Component {
  public:
    Engine::Ref<Engine::Object> fill, knob;
    std::function<void(float)> onChange;

    void OnPointerDown(Engine::PointerEvent& event) override { Follow(event); }
    void OnBeginDrag(Engine::PointerEvent&) override {}  // takes the drag, so that the page stays still
    void OnDrag(Engine::PointerEvent& event) override { Follow(event); }

  private:
    void Follow(const Engine::PointerEvent& event);
};
