/*
 * Pointer events only set a target; OnUpdate moves the scale towards it and also ends presses that
 * have turned into drags or lasted over 1.5 seconds. OnDisable resets the scale at once, as no
 * update would finish the way back.
 */
#include "UI/Kit/PressFx.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Object.h"

using namespace Engine;

static constexpr double LongestPress = 1.5;
static constexpr float Speed = 25;

void PressFx::OnPointerDown(PointerEvent& event) {
    press_ = &event;
    downAt_ = Clock::Now();
    target_ = pressed;
}

void PressFx::OnPointerUp(PointerEvent&) { Release(); }
void PressFx::OnPointerExit(PointerEvent&) { Release(); }

void PressFx::Release() {
    press_ = nullptr;
    target_ = 1;
}

void PressFx::OnUpdate() {
    // A press that became a drag, or a forgotten finger, is no press any more.
    if (press_ && (press_->dragging || Clock::Now() - downAt_ > LongestPress)) Release();
    if (std::abs(scale_ - target_) < 0.001f) return;
    // The exponent makes the speed independent of the frame rate: a frame of 0.02 seconds covers
    // 39% of what is left.
    scale_ = Lerp(scale_, target_, 1 - std::exp(-Speed * Clock::Delta()));
    object().rect.SetScale(scale_);
}

void PressFx::OnDisable() {
    Release();
    scale_ = 1;
    object().rect.SetScale(1);
}
