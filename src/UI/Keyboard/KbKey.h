// KbKey: how one key of the phone's keyboard answers a finger. Every press acts at once, not when it ends.
#pragma once
#include "UI/U.h"

class KbKey : public Engine::Component {
  public:
    Ref<Engine::Image> bg;
    Ref<Engine::Text> label;  // of a letter
    std::string ch;           // what a letter key was built for, in lower case
    Color baseC;
    bool repeat = false;         // acts again and again while it is held
    Action onDown, onUp, onAlt;  // onAlt: once, when it is held for long

    std::string Current() const { return label ? label->GetText() : ch; }  // what it types now
    void SetBase(Color color);

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnPointerExit(Engine::PointerEvent& event) override;
    void OnUpdate() override;
    void OnDisable() override { down_ = false; }

  private:
    void Release();
    bool down_ = false, altDone_ = false;
    float held_ = 0, sinceRepeat_ = 0;  // seconds
};
