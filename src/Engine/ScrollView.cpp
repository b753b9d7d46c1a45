#include "Engine/ScrollView.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Input.h"

namespace Engine {
namespace {

constexpr float slowest = 1;         // units a second; below that it rests
constexpr float rounding = 0.005f;   // units by which a place may be off and still count as in range
constexpr float nearEnough = 0.05f;  // units from the end of the range
constexpr float rubberStiffness = 0.55f;
constexpr float followRate = 10;  // how fast the speed takes on that of the finger, a second

// How far past the end the content shows when the finger is so far past it.
float Rubber(float over, float view) {
    if (view <= 0) return 0;
    const float shown = (1 - 1 / (std::abs(over) * rubberStiffness / view + 1)) * view;
    return std::copysign(shown, over);
}

// The other way round, so that a finger can catch content that is still on its way back.
float Unrubber(float shown, float view) {
    const float part = view > 0 ? std::min(std::abs(shown) / view, 0.99f) : 0;
    return std::copysign((1 / (1 - part) - 1) * view / rubberStiffness, shown);
}

// A damped spring to a target that is `away`; never swings past it.
void Spring(float& position, float& speed, float away, float time, float seconds) {
    const float w = 2 / std::max(time, 0.0001f), x = w * seconds;
    const float k = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float target = position + away, d = -away;
    const float u = (speed + w * d) * seconds;
    speed = (speed - w * u) * k;
    position = target + (d + u) * k;
    const bool passed = (position - target) * d < 0;
    const bool there = std::abs(position - target) < nearEnough && std::abs(speed) < slowest;
    if (passed || there) position = target, speed = 0;
}

}  // namespace

Object& ScrollView::View() const { return viewport ? *viewport : object(); }

Box ScrollView::ContentBox() const {
    const Box own = content->rect.Local();
    const Affine matrix = content->Parent().Get() == &View()
                              ? content->rect.ToParent()
                              : View().rect.WorldMatrix().Inverse() * content->rect.WorldMatrix();
    const Vec2 a = matrix({own.x, own.y}), b = matrix({own.Right(), own.Top()});
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

Vec2 ScrollView::Range() const {
    if (!content) return {};
    const Box all = ContentBox(), view = View().rect.Local();
    return {std::max(0.0f, all.w - view.w), std::max(0.0f, all.h - view.h)};
}

Vec2 ScrollView::WayBack(Vec2 moved) const {
    const Box all = ContentBox(), view = View().rect.Local();
    const Vec2 pivot = content->rect.Pivot();
    // Content that is shorter than the view rests where its pivot puts it.
    const auto axis = [](float start, float size, float viewStart, float viewSize, float part) {
        float back = 0;
        if (size <= viewSize)
            back = viewStart + (viewSize - size) * part - start;
        else if (start > viewStart)
            back = viewStart - start;
        else
            back = std::max(0.0f, viewStart + viewSize - start - size);
        return std::abs(back) < rounding ? 0 : back;
    };
    return {horizontal ? axis(all.x + moved.x, all.w, view.x, view.w, pivot.x) : 0,
            vertical ? axis(all.y + moved.y, all.h, view.y, view.h, pivot.y) : 0};
}

void ScrollView::MoveBy(Vec2 way) {
    if (way != Vec2{}) content->rect.SetPosition(content->rect.Position() + way);
}

Vec2 ScrollView::Normalized() const {
    if (!content) return {0, 1};
    const Box all = ContentBox(), view = View().rect.Local();
    const auto axis = [](float start, float size, float viewStart, float viewSize) {
        if (size <= viewSize) return viewStart > start ? 1.0f : 0.0f;
        return (viewStart - start) / (size - viewSize);
    };
    return {axis(all.x, all.w, view.x, view.w), axis(all.y, all.h, view.y, view.h)};
}

void ScrollView::SetNormalized(Vec2 position) {
    if (!content) return;
    object().LayOutNow();
    const Box all = ContentBox(), view = View().rect.Local();
    const Vec2 range = Range();
    MoveBy({horizontal ? view.x - range.x * position.x - all.x : 0,
            vertical ? view.y - range.y * position.y - all.y : 0});
    MoveBy(WayBack());
}

// --- By itself ---

void ScrollView::Glide(float& position, float& speed, float wayBack, float seconds) const {
    if (wayBack != 0 && elastic) return Spring(position, speed, wayBack, elasticity, seconds);
    speed = inertia ? speed * std::pow(deceleration, seconds) : 0;
    if (std::abs(speed) < slowest) speed = 0;
    position += speed * seconds;
}

void ScrollView::OnLateUpdate() {
    if (!content) return;
    if (!Input::PointerPressed())
        dragging_ = false;  // whoever handed the drag over may have gone without a word
    const float seconds = Clock::Delta();
    if (dragging_) {
        if (inertia && seconds > 0) {
            const Vec2 speed = (content->rect.Position() - last_) * (1 / seconds);
            velocity = velocity + (speed - velocity) * std::min(1.0f, followRate * seconds);
        }
    } else if (velocity != Vec2{} || WayBack() != Vec2{}) {
        object().LayOutNow();  // after a rebuild the content is only now as long as it will be
        const Vec2 back = WayBack();
        Vec2 place = content->rect.Position();
        if (horizontal) Glide(place.x, velocity.x, back.x, seconds);
        if (vertical) Glide(place.y, velocity.y, back.y, seconds);
        content->rect.SetPosition(place);
        if (!elastic) MoveBy(WayBack());
    }
    if (content->rect.Position() == last_) return;
    last_ = content->rect.Position();
    moved(Normalized());
}

// --- By hand ---

// Whoever puts his finger on what glides wants it to stop, and not what flies by.
void ScrollView::OnPotentialDrag(PointerEvent& event) {
    constexpr float fast = 100;  // units a second; below that nobody sees that it stops
    const bool held =
        !content || WayBack() != Vec2{};  // some pages are, against their spring: they only seem to move
    if (!dragging_ && !held && std::hypot(velocity.x, velocity.y) > fast) event.clicks = 0;
    velocity = {};
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content || event.button != 0 || dragging_) return;
    dragging_ = true;
    finger_ = event.id;
    dragStart_ = View().rect.FromScreen(event.position - event.delta);  // the movement that began it counts
    last_ = content->rect.Position();
    const Vec2 over = WayBack() * -1, view = View().rect.Size();
    contentStart_ = last_ - over;
    if (elastic) contentStart_ = contentStart_ + Vec2{Unrubber(over.x, view.x), Unrubber(over.y, view.y)};
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!dragging_ || event.id != finger_ || !content) return;
    const Vec2 way = View().rect.FromScreen(event.position) - dragStart_;
    Vec2 step = contentStart_ - content->rect.Position();
    if (horizontal) step.x += way.x;
    if (vertical) step.y += way.y;
    const Vec2 back = WayBack(step), view = View().rect.Size();
    step = step + back;
    if (elastic) step = step - Vec2{Rubber(back.x, view.x), Rubber(back.y, view.y)};
    MoveBy(step);
}

void ScrollView::OnEndDrag(PointerEvent& event) {
    if (event.id == finger_) dragging_ = false;
}

void ScrollView::OnWheel(PointerEvent& event) {
    if (!content) return;
    object().LayOutNow();
    velocity = {};
    if (vertical)
        MoveBy({0, -event.wheel * wheelStep});
    else
        MoveBy({event.wheel * wheelStep, 0});
    MoveBy(WayBack());
}

void ScrollView::OnDisable() {
    dragging_ = false;
    velocity = {};
}

}  // namespace Engine
