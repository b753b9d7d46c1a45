/*
 * Turns a finished sideways drag into one page turn, leaving the drag itself to NestedScroll.
 */
#include "Apps/Rynok/SwipePager.h"

#include <cmath>

#include "Engine/Input.h"
#include "UI/Phone.h"

using namespace Engine;

static constexpr float ShortestWay = 0.1f;  // part of the phone's width

void SwipePager::OnEndDrag(PointerEvent& event) {
    // Read before the base class ends the drag.
    const bool sideways = !toPage_;
    NestedScroll::OnEndDrag(event);
    if (!sideways) return;
    const auto& screen = Phone::I->screen->rect;
    // Measured in the phone's own coordinates, to match Width(); leftwards is negative and turns
    // on.
    const float way = (screen.FromScreen(event.position) - screen.FromScreen(event.pressPosition)).x;
    if (std::abs(way) > ShortestWay * screen.Width()) turn(way < 0 ? 1 : -1);
}
