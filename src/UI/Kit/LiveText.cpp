/*
 * Counts frame time down and starts the next half second before the action runs, so that one which
 * throws waits its turn too.
 */
#include "UI/Kit/LiveText.h"

#include <exception>

#include "Engine/Clock.h"

void LiveText::OnUpdate() {
    t_ -= Engine::Clock::Delta();
    if (t_ > 0) return;
    t_ = 0.5f;
    try {
        if (fn) fn();
    } catch (const std::exception&) {
        // The next run comes soon.
    }
}
