/*
 * Lifts the page of the edited field above the device's keyboard and lets it down again
 * afterwards. OnUpdate watches which field is edited, and at intervals passes the keyboard's
 * height to Follow, which filters out small changes before it calls IosKeyboard. Release undoes a
 * lift when the field changes or vanishes.
 */
#include "UI/Keyboard/SysKeyboard.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Input.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr float PollEvery = 0.08f;            // seconds
constexpr float Least = 40, LeastChange = 6;  // units
constexpr float MostOfScreen = 0.7f;

Ref<PhoneInput> EditedField() {
    auto selected = Input::Selected();
    auto field = selected ? selected->Get<PhoneInput>() : nullptr;
    return field && field->Editing() && field->Awake() ? field : nullptr;
}

}  // namespace

void SysKeyboard::Ensure() {
    static Ref<Object> body;
    if (!body) (body = Object::Create("SysKeyboard"))->Add<SysKeyboard>();
}

float SysKeyboard::HeightUnits() {
    const float px = KeyboardPx ? KeyboardPx() : Device::KeyboardHeight();
    if (px <= 1 || !Phone::I || !Phone::I->screen) return 0;
    // The keyboard's upper edge, taken at half the screen's width, is converted to the phone's
    // units and measured from the phone's lower edge.
    const Rect& screen = Phone::I->screen->rect;
    const float top = screen.FromScreen({Device::ScreenPixels().x / 2, px}).y;
    return std::clamp(top - screen.Local().y, 0.0f, MostOfScreen * screen.Height());
}

void SysKeyboard::OnUpdate() {
    auto field = PhoneInput::OwnKeyboard ? nullptr : EditedField();
    // Release clears both members together, so a lift without a field means that the field itself
    // was destroyed.
    const bool gone = !cur_ && applied_ > 0;  // with its page
    if (field != cur_ || gone) {
        Release();
        cur_ = field;
        // A new field is measured in this same frame.
        poll_ = 0;
    }
    if (!cur_) return;
    poll_ -= Clock::Delta();
    if (poll_ > 0) return;
    poll_ = PollEvery;
    Follow(HeightUnits());
}

// With 300 applied, 304 changes nothing; 30 counts as closed and lets the page down.
void SysKeyboard::Follow(float height) {
    if (std::abs(height - applied_) < LeastChange) return;
    if (height < Least) {
        if (std::exchange(applied_, 0) > 0) IosKeyboard::Unlift(cur_);
    } else if (applied_ == 0 || cur_->onKeyboard) {
        // A page is lifted once; an owner that moves its own layout hears of every change.
        IosKeyboard::LiftBy(cur_, height);
        applied_ = height;
    }
}

void SysKeyboard::Release() {
    auto field = std::exchange(cur_, nullptr);
    if (std::exchange(applied_, 0) > 0) IosKeyboard::Unlift(field);
}
