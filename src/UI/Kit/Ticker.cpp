/*
 * Counts frame time down and runs the action whenever it is used up.
 */
#include "UI/Kit/Ticker.h"

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "UI/U.h"

Engine::Ref<Ticker> Ticker::Set(float interval, std::function<void()> action) {
    interval_ = interval;
    action_ = std::move(action);
    return this;
}

void Ticker::OnStart() {
    if (interval_ < 0.1f) U::Isolate(object());  // it changes nearly every frame
}

void Ticker::OnUpdate() {
    left_ -= Engine::Clock::Delta();
    if (left_ > 0) return;
    // Starts from the full interval again, so one long frame brings a single run and not several.
    left_ = interval_;
    if (action_ && !Engine::Log::Guard("Ticker", action_)) SetEnabled(false);
}
