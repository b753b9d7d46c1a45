// SysKeyboard: makes room for the device's own keyboard, while the player uses that one. It rests when no
// field is edited with it.
#pragma once
#include <functional>

#include "UI/Keyboard/PhoneInput.h"

class SysKeyboard : public Engine::Component {
  public:
    static void Ensure();                             // there is one for the whole program
    static float HeightUnits();                       // in units of the phone's screen; 0 = it is not up
    static inline std::function<float()> KeyboardPx;  // the same in pixels, as the device tells it

    void OnUpdate() override;

  private:
    void Release();
    void Follow(float height);
    Engine::Ref<PhoneInput> cur_;
    float applied_ = 0;  // height for which the page was lifted
    float poll_ = 0;     // seconds to the next look
};
