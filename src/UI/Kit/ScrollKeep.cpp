#include "UI/Kit/ScrollKeep.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Input.h"

using namespace Engine;

void ScrollKeep::On(Ref<ScrollView> view, ObjectArg content, float y) {
    if (!view || !content || y <= 0.5f) return;  // a list at its top needs no keeping
    auto keep = content->GetOrAdd<ScrollKeep>();
    keep->view_ = view;
    keep->y_ = y;
    keep->until_ = Clock::Now() + 0.4;
    keep->SetEnabled(true);
}

void ScrollKeep::OnLaidOut() {
    if (!view_ || Clock::Now() > until_ || Input::PointerPressed()) return SetEnabled(false);
    Object& viewport = view_->viewport ? *view_->viewport : view_->object();
    float most = std::max(0.0f, object().rect.Height() - viewport.rect.Height());
    float wanted = std::clamp(y_, 0.0f, most);
    Vec2 position = object().rect.Position();
    if (std::abs(position.y - wanted) <= 0.5f) return;
    object().rect.SetPosition({position.x, wanted});
    view_->velocity = {};
}
