/*
 * Keeps one view, a zoom and the map place under the card's middle, and turns it into sizes and
 * offsets. Every change goes through GoTo, which makes the view legal and either takes it at once
 * or sets it as a target; Step then moves towards the target, or lets a fling run on. Only one of
 * these motions is at work at a time. Resize should come first, as all distances depend on the
 * card.
 */
#include "UI/Map/MapCamera.h"

#include <algorithm>
#include <cmath>

using Engine::Vec2;

// For a card of 400 by 300 at zoom 1 the side is 400 with Fills and 300 with Whole.
float MapCamera::SideAt(float zoom) const {
    return zoom * (fit_ == Whole ? std::min(card_.x, card_.y) : std::max(card_.x, card_.y));
}
float MapCamera::Side() const { return SideAt(zoom_); }
Vec2 MapCamera::MapOffset() const { return (Vec2{0.5f, 0.5f} - center_) * Side(); }

// Can reach past 0 and 1 where the map does not fill the card: 400 by 200 with Whole at zoom 1
// sees -0.5 to 1.5 across.
Engine::Box MapCamera::Seen() const {
    const Vec2 size = card_ * (1 / Side());
    return {center_.x - size.x / 2, center_.y - size.y / 2, size.x, size.y};
}

// Along an axis that the map does not fill it stands in the middle.
MapCamera::View MapCamera::Legal(View view) const {
    view.zoom = std::clamp(view.zoom, MinZoom, maxZoom_);
    const float side = SideAt(view.zoom);
    auto inside = [&](float center, float card) {
        const float half = card / side / 2;
        // `half` is half the card as a share of the map. At a card of 400 and a side of 1000 it is
        // 0.2, so the centre stays within 0.2 and 0.8. From 0.5 on these limits would cross, hence
        // the fixed middle.
        return half >= 0.5f ? 0.5f : std::clamp(center, half, 1 - half);
    };
    return {view.zoom, {inside(view.center.x, card_.x), inside(view.center.y, card_.y)}};
}

// A target outside the map would never be reached.
void MapCamera::GoTo(View view, bool glide) {
    view = Legal(view);
    // Any new order ends a fling, so RunOn has to restore the speed after calling this.
    speed_ = {};
    if (glide) {
        target_ = view;
    } else {
        target_.reset();
        zoom_ = view.zoom, center_ = view.center;
    }
}

void MapCamera::Resize(Vec2 card) {
    card_ = card;
    // Copied, since the jump that makes the present view legal for the new card clears the target.
    // The glide then goes on, but a fling ends.
    const auto target = target_;
    GoTo({zoom_, center_}, false);
    if (target) GoTo(*target, true);
}

// The centre goes against the finger, so the map goes with it.
void MapCamera::Drag(Vec2 way) { GoTo({zoom_, center_ - way * (1 / Side())}, false); }

void MapCamera::ZoomAround(Vec2 point, float factor) {
    // The zoom is limited before the centre is worked out, or the map would creep sideways at the
    // last zoom. From a side of 1000 to 2000, a point 100 off the middle shifts the centre by 0.1
    // - 0.05 = 0.05.
    const float before = Side(), zoom = std::clamp(zoom_ * factor, MinZoom, maxZoom_), after = SideAt(zoom);
    GoTo({zoom, center_ + point * (1 / before) - point * (1 / after)}, false);
}

void MapCamera::ShowAll() { GoTo({MinZoom, {0.5f, 0.5f}}, true); }
void MapCamera::ZoomBy(float factor) {
    // Starts from the target, not from the view halfway there, so two quick taps of 1.5 lead to
    // 2.25 times the zoom.
    const View from = target_.value_or(View{zoom_, center_});
    GoTo({from.zoom * factor, from.center}, true);
}
void MapCamera::Show(float zoom, Vec2 center, bool glide) { GoTo({zoom, center}, glide); }

// Waits while a target is set, and is dropped when that is reached.
void MapCamera::Fling(Vec2 speed) { speed_ = speed; }

void MapCamera::RunOn(float seconds) {
    constexpr float slowing = 4.2f, rest = 6;
    const Vec2 before = center_, speed = speed_ * std::exp(-slowing * seconds);
    GoTo({zoom_, center_ - speed_ * (seconds / Side())}, false);
    const bool atEdge = std::hypot(center_.x - before.x, center_.y - before.y) < 1e-6f;
    // The run ends below 6 units a second, or when the edge lets the centre move no further. Along
    // an edge it goes on.
    if (!atEdge && std::hypot(speed.x, speed.y) > rest) speed_ = speed;
}

// Two places fill at most 62 % of the width and half the height.
void MapCamera::Focus(Vec2 a, std::optional<Vec2> b, bool glide) {
    if (!b) return GoTo({2.6f, a}, glide);
    const float w = std::max(card_.x, 100.0f), h = std::max(card_.y, 100.0f), side = std::max(w, h);
    // The floors avoid a division by zero when both places share a coordinate. On a card of 400 by
    // 300, places 0.5 and 0.1 apart allow 248 / 200 = 1.24 across and 150 / 40 = 3.75 up; the
    // smaller one counts.
    const float across = std::max(std::abs(a.x - b->x) * side, 0.001f);
    const float up = std::max(std::abs(a.y - b->y) * side, 0.001f);
    GoTo({std::clamp(std::min(0.62f * w / across, 0.5f * h / up), MinZoom, 3.2f), (a + *b) * 0.5f}, glide);
}

void MapCamera::Step(float seconds) {
    if (!target_ && speed_ != Vec2() && seconds > 0) RunOn(seconds);
    if (!target_) return;
    // The share depends on the time passed, so the glide is equally fast at any frame rate: about
    // 14 % of the rest in a sixtieth of a second.
    const float k = Engine::Clamp01(1 - std::exp(-9 * seconds));
    const View next = Legal({zoom_ + (target_->zoom - zoom_) * k, center_ + (target_->center - center_) * k});
    const Vec2 left = target_->center - next.center;
    // The approach alone would never quite arrive; close enough, it jumps to the target and clears
    // it, so that Gliding ends.
    if (std::abs(next.zoom - target_->zoom) < 0.005f && left.x * left.x + left.y * left.y < 1e-7f)
        return GoTo(*target_, false);
    zoom_ = next.zoom, center_ = next.center;
}
