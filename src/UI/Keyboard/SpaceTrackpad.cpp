/*
 * Tells a tap on the space bar from a slide. A press types nothing by itself: Finish types the
 * space, unless a drag has turned the pad on, and from then on the finger moves the caret. The bar
 * under the finger is kept in pressed, so that KbKey can call Finish before the next key types its
 * letter.
 */
#include "UI/Keyboard/SpaceTrackpad.h"

#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "UI/Keyboard/State.h"

using namespace Engine;

namespace {

constexpr float StepWidth = 11;  // of the finger, for each character
constexpr float Dimmed = 0.3f;   // the keys, while they cannot be used

Ref<SpaceTrackpad> pressed;

// Held for a moment and moved a little, or moved far: this finger does not want a space.
bool Slides(double seconds, float way) { return (seconds > 0.35 && way > 6) || (seconds > 0.2 && way > 45); }

}  // namespace

void SpaceTrackpad::Finish() {
    auto bar = std::exchange(pressed, nullptr);
    if (!bar || !bar->down_ || bar->pad_) return;
    bar->down_ = false;
    IosKeyboard::Insert(" ");
}

void SpaceTrackpad::OnPointerDown(PointerEvent&) {
    total_ = acc_ = 0;
    downAt_ = Clock::Now();
    down_ = true;
    pressed = this;
}

void SpaceTrackpad::OnPotentialDrag(PointerEvent& event) { event.useThreshold = false; }

void SpaceTrackpad::OnDrag(PointerEvent& event) {
    if (!down_) return;
    auto canvas = U::RootCanvas(this);
    const float dx = event.delta.x / std::max(canvas ? canvas->ScaleFactor() : 1, 0.01f);
    total_ += std::abs(dx);
    acc_ += dx;
    if (!pad_ && Slides(Clock::Now() - downAt_, total_)) {
        SetPad(true);
        acc_ = 0;
    }
    if (!pad_) return;
    // The cast cuts towards zero and the rest waits in acc_: 25 units make 2 steps and leave 3,
    // and -25 make -2 and leave -3.
    const int steps = static_cast<int>(acc_ / StepWidth);
    acc_ -= StepWidth * static_cast<float>(steps);
    IosKeyboard::MoveCursor(steps);
}

void SpaceTrackpad::OnPointerUp(PointerEvent&) {
    // Comes first, since OnDisable clears the flags that Finish decides by.
    Finish();
    OnDisable();
}

void SpaceTrackpad::OnDisable() {
    down_ = false;
    SetPad(false);
}

void SpaceTrackpad::SetPad(bool on) {
    if (pad_ == on) return;
    pad_ = on;
    if (auto keys = IosKeyboard::s.keysCg) keys->SetAlpha(on ? Dimmed : 1);
}
