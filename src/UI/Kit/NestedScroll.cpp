/*
 * Hands each drag either to the strip's own scrolling or to the nearest ScrollView above it.
 * OnBeginDrag chooses, and toPage_ keeps the choice until OnEndDrag, so that one view gets the
 * whole drag. Without an outer view, upright drags and the wheel do nothing.
 */
#include "UI/Kit/NestedScroll.h"

#include <cmath>

#include "Engine/Input.h"

using namespace Engine;

void NestedScroll::OnStart() {
    // Searched from the parent on, so that the strip cannot find itself.
    if (auto parent = object().Parent()) page_ = parent->GetInParents<ScrollView>();
}

void NestedScroll::OnPotentialDrag(PointerEvent& event) {
    if (page_) page_->OnPotentialDrag(event);  // a finger stops both
    ScrollView::OnPotentialDrag(event);
}

void NestedScroll::OnBeginDrag(PointerEvent& event) {
    const Vec2 way = event.position - event.pressPosition;  // the last movement alone may go anywhere
    // A way of (6, -9) goes to the page; a tie such as (10, 10) stays with the strip.
    toPage_ = std::abs(way.x) < std::abs(way.y);
    if (!toPage_)
        ScrollView::OnBeginDrag(event);
    else if (page_)
        page_->OnBeginDrag(event);
}

void NestedScroll::OnDrag(PointerEvent& event) {
    if (!toPage_)
        ScrollView::OnDrag(event);
    else if (page_)
        page_->OnDrag(event);
}

void NestedScroll::OnEndDrag(PointerEvent& event) {
    if (!toPage_)
        ScrollView::OnEndDrag(event);
    else if (page_)
        page_->OnEndDrag(event);
    toPage_ = false;
}

void NestedScroll::OnWheel(PointerEvent& event) {
    if (page_) page_->OnWheel(event);
}
