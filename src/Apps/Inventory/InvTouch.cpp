/*
 * Turns drags into page changes and into the tilt of a card. The pager sums the finger's way in
 * way_, moves the page with it and on release slides it out or back; onPage is called after the
 * slide out. The card adds movement to tilt_ while held and lets it fade in OnUpdate.
 */
#include "Apps/Inventory/InvTouch.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

// Of a pointer's movement, in units of the screen
static Vec2 InUnits(const Component& component, Vec2 pixels) {
    const auto canvas = U::RootCanvas(&component.object());
    return canvas ? pixels * (1 / canvas->ScaleFactor()) : pixels;
}

// --- InvPager ---

void InvPager::OnBeginDrag(PointerEvent& event) {
    NestedScroll::OnBeginDrag(event);
    way_ = 0;
}

void InvPager::OnDrag(PointerEvent& event) {
    if (toPage_) return NestedScroll::OnDrag(event);
    way_ += InUnits(*this, event.delta).x;
    const bool nothingThere = way_ > 0 ? !canPrev : !canNext;
    // Where no page follows, the page gives way by a quarter: 80 units of finger move it 20.
    if (page) page->rect.SetPosition({nothingThere ? way_ / 4 : way_, 0});
}

void InvPager::OnEndDrag(PointerEvent& event) {
    constexpr float far = 70;
    // Kept before the base class handles the end of the drag, so it speaks of the drag just
    // finished.
    const bool sideways = !toPage_;
    NestedScroll::OnEndDrag(event);
    if (sideways) SlideAway(way_ < -far && canNext ? 1 : way_ > far && canPrev ? -1 : 0);
}

void InvPager::SlideAway(int32_t direction) {
    const float from = page ? page->rect.Position().x : 0, to = -420 * float(direction);
    const auto slide = [page = page, from, to](float t) {
        if (page) page->rect.SetPosition({from + (to - from) * Clamp01(Ease::OutCubic(t)), 0});
    };
    Phone::I->Tween(0.16f, slide, [self = Ref<InvPager>(this), direction] {
        // The pager may be gone when the 0.16 s are over, hence the check of self.
        if (direction == 0 || !self) return;
        Sfx::Click();
        if (self->onPage) self->onPage(direction);
    });
}

// --- TiltCard ---

void TiltCard::OnStart() {
    for (auto& paper : object().GetInside<Graphic>()) return paper->SetTouchable(true);  // the card itself
}

void TiltCard::OnPotentialDrag(PointerEvent& event) { event.useThreshold = false; }

void TiltCard::OnDrag(PointerEvent& event) {
    tilt_ = tilt_ + InUnits(*this, event.delta) * 0.25f;
    tilt_ = {std::clamp(tilt_.x, -24.0f, 24.0f), std::clamp(tilt_.y, -18.0f, 18.0f)};
    Apply();
}

void TiltCard::OnUpdate() {
    if (held_ || tilt_.x * tilt_.x + tilt_.y * tilt_.y < 0.0004f) return;
    // The clamp stops a long frame from throwing the card to the other side: 0.5 s gives a factor
    // of 0, not -2.
    tilt_ = tilt_ * (1 - Clamp01(6 * Clock::Delta()));
    Apply();
}

void TiltCard::Apply() { object().rect.SetTilt({-tilt_.y, tilt_.x}); }
