/*
 * Turns the pointer events of one key into its callbacks. A press tints the key and runs onDown at
 * once; while down_ holds, OnUpdate counts the seconds towards onAlt and the repeats. Release ends
 * a press and clears down_ first, so onUp runs once however many events follow.
 */
#include "UI/Keyboard/KbKey.h"

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "UI/Keyboard/SpaceTrackpad.h"
#include "UI/Keyboard/State.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

constexpr float AltAfter = 0.42f;  // seconds
constexpr float RepeatAfter = 0.45f, RepeatEvery = 0.07f;

}  // namespace

void KbKey::SetBase(Color color) {
    baseC = color;
    bg->SetColor(color);
}

void KbKey::OnPointerDown(PointerEvent&) {
    SpaceTrackpad::Finish();  // who types fast presses the next key before the space bar is up again
    held_ = sinceRepeat_ = 0;
    down_ = true;
    altDone_ = false;
    bg->SetColor(Lerp(baseC, IosKeyboard::KeyDown, 0.6f));
    if (onDown) Log::Guard("key", onDown);
    Sfx::Click();
}

void KbKey::OnPointerUp(PointerEvent&) { Release(); }
void KbKey::OnPointerExit(PointerEvent&) {
    if (repeat) Release();
}

void KbKey::Release() {
    if (!down_) return;
    down_ = false;
    bg->SetColor(baseC);
    if (onUp) onUp();
}

void KbKey::OnUpdate() {
    if (!down_) return;
    held_ += Clock::Delta();
    if (onAlt && !altDone_ && held_ > AltAfter) {
        altDone_ = true;
        onAlt();
    }
    if (!repeat || held_ <= RepeatAfter) return;
    // What is left over is kept: a frame of 0.2 s gives two repeats and leaves 0.06. down_ is
    // asked each time, as onDown may end the press.
    for (sinceRepeat_ += Clock::Delta(); down_ && sinceRepeat_ > RepeatEvery; sinceRepeat_ -= RepeatEvery)
        onDown();
}
