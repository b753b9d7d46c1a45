/*
 * Holds or moves scrolled content by writing its position, whose y is 0 at the top and grows as
 * one scrolls down. On stores a position and a deadline, and OnLaidOut puts the content back there
 * until the time is up or the player steps in. Glide moves it over time and switches a keeper on
 * the same content off, since both would write the position.
 */
#include "UI/Kit/ScrollKeep.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"

using namespace Engine;

constexpr double HoldFor = 0.4;  // seconds

bool ScrollKeep::Gliding(Ref<ScrollView> view) {
    constexpr float fast = 100;  // units a second; below that nobody sees that it stops
    return view && std::abs(view->velocity.y) > fast;
}

void ScrollKeep::On(Ref<ScrollView> view, ObjectArg content, float y) {
    if (!view || !content || y <= 0.5f) return;  // a list at its top needs no keeping
    auto keep = content->GetOrAdd<ScrollKeep>();
    keep->view_ = view;
    keep->y_ = y;
    keep->until_ = Clock::Now() + HoldFor;
    keep->SetEnabled(true);
}

static void Glide(ObjectArg page, float to) {
    Ref<Object> content = page.Get();
    const float from = content->rect.Position().y;
    // Shared, so that a glide once stopped stays stopped after the finger has been lifted.
    auto stopped = std::make_shared<bool>(false);
    Phone::I->Tween(0.45f, [=](float t) {
        *stopped = *stopped || !content || Input::PointerPressed();
        if (*stopped) return;
        if (auto keep = content->Get<ScrollKeep>()) keep->SetEnabled(false);
        content->rect.SetPosition({content->rect.Position().x, Lerp(from, to, Ease::InOut(t))});
    });
}

void ScrollKeep::ToTop(ObjectArg page) { Glide(page, 0); }

// It comes to where the page's first widget lies at the top: below the bar.
void ScrollKeep::To(ObjectArg content, ObjectArg part) {
    auto heightOf = [&](const Object& what) {
        return what.rect.PointIn(*content.Get(), {0, what.rect.Local().Top()}).y;
    };
    // Both tops are measured in the content's own space: tops at -12 and -400 make a way of 388.
    const float way = heightOf(*content->Child(0)) - heightOf(*part.Get());
    Glide(content, std::clamp(way, 0.0f, content->GetInParents<ScrollView>()->Range().y));
}

void ScrollKeep::OnLaidOut() {
    // until_ - HoldFor is the moment On was called, so earlier input, such as the tap that led to
    // it, does not end the hold.
    const bool takenOver = Input::PointerPressed() || Input::LastInput() > until_ - HoldFor;
    if (!view_ || Clock::Now() > until_ || takenOver) return SetEnabled(false);
    Object& viewport = view_->viewport ? *view_->viewport : view_->object();
    float most = std::max(0.0f, object().rect.Height() - viewport.rect.Height());
    // While the content is still too short this is as far as it goes; y_ stays, so a later layout
    // can come closer.
    float wanted = std::clamp(y_, 0.0f, most);
    Vec2 position = object().rect.Position();
    if (std::abs(position.y - wanted) <= 0.5f) return;
    object().rect.SetPosition({position.x, wanted});
    view_->velocity = {};
}
