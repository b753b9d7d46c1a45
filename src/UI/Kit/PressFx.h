// PressFx: an object shrinks a little while a finger holds it.
#pragma once
#include "Engine/Component.h"

class PressFx : public Engine::Component {
  public:
    float pressed = 0.95f;  // its scale while held

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnPointerExit(Engine::PointerEvent& event) override;
    void OnUpdate() override;
    void OnDisable() override;

  private:
    void Release();
    const Engine::PointerEvent* press_ = nullptr;  // none = not held
    double downAt_ = 0;
    float target_ = 1, scale_ = 1;
};
