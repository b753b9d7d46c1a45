#include "Apps/Rynok/SwipePager.h"

#include <cmath>

#include "Engine/Canvas.h"
#include "Engine/Input.h"
#include "UI/U.h"

using namespace Engine;

static constexpr float ShortestWay = 0.1f;  // part of the screen's width

void SwipePager::OnStart() {
    if (auto parent = object().Parent()) around_ = parent->GetInParents<ScrollView>();
}

void SwipePager::OnPotentialDrag(PointerEvent& event) {
    if (around_) around_->OnPotentialDrag(event);
}

void SwipePager::OnBeginDrag(PointerEvent& event) {
    const Vec2 way = event.position - event.pressPosition;
    sideways_ = std::abs(way.x) > std::abs(way.y);
    if (!sideways_ && around_) around_->OnBeginDrag(event);
}

void SwipePager::OnDrag(PointerEvent& event) {
    if (!sideways_ && around_) around_->OnDrag(event);
}

void SwipePager::OnEndDrag(PointerEvent& event) {
    if (!sideways_) {
        if (around_) around_->OnEndDrag(event);
        return;
    }
    sideways_ = false;
    const auto canvas = U::RootCanvas(this);
    const float screen = canvas->object().rect.Size().x * canvas->ScaleFactor();
    const float way = event.position.x - event.pressPosition.x;
    if (std::abs(way) > ShortestWay * screen) turn(way < 0 ? 1 : -1);
}

void SwipePager::OnWheel(PointerEvent& event) {
    if (around_) around_->OnWheel(event);
}
