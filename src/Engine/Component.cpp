/*
 * Switches a component between awake and asleep and ends its life. SetEnabled calls Wake or Sleep
 * only where ShouldBeAwake differs from awake_, so OnEnable and OnDisable take turns. Remove runs
 * End, which puts Sleep ahead of OnDestroy, and then takes the component off its object.
 */
#include "Engine/Component.h"

#include <cstdlib>

#include "Engine/Log.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"

namespace Engine {

uint16_t Kinds::Next() {
    // Numbers run from 1 to Most - 1, so each is a valid index into IsA.
    static uint16_t last = 0;
    if (++last == Most) {
        Log::Error("[Scene] too many classes of components: raise Kinds::Most");
        std::abort();
    }
    return last;
}

SizeRequest Component::RequestSize(int) { return {}; }
void Component::LayOut(int) {}

bool Component::ShouldBeAwake() const { return enabled_ && !removed_ && object_->Active(); }

void Component::SetEnabled(bool enabled) {
    if (enabled == enabled_ || removed_) return;
    enabled_ = enabled;
    if (hooks_ & Visible) Renderer::Reordered(*object_);
    if (ShouldBeAwake() != awake_) awake_ ? Sleep() : Wake();
}

// Layout is marked while this component does not count: it may be what keeps its object out of a group.
void Component::Wake() {
    if (hooks_ & (Requests | LaysOut)) object_->MarkLayout();
    awake_ = true;
    object_->hooks_ |= hooks_;
    Scene::Join(*this);
    if (hooks_ & Resize && object_->toldSize_ != object_->rect.Size()) Scene::TellResize(*object_);
    Scene::Call(*this, "OnEnable", &Component::OnEnable);
}

void Component::Sleep() {
    awake_ = false;
    if (hooks_ & (Requests | LaysOut) && object_->Active()) object_->MarkLayout();
    object_->GatherHooks();
    Scene::Leave(*this);
    Scene::Call(*this, "OnDisable", &Component::OnDisable);
}

void Component::End() {
    if (removed_) return;
    // Set before the callbacks, so that a Remove or SetEnabled from inside them returns at once.
    removed_ = true;
    if (awake_) Sleep();
    Scene::Call(*this, "OnDestroy", &Component::OnDestroy);
}

void Component::Remove() {
    if (removed_) return;
    End();
    Forget();
    if (hooks_ & Visible) Renderer::Reordered(*object_);
    auto& all = object_->components_;
    for (size_t i = 0; i < all.size(); i++) {
        if (all[i].get() != this) continue;
        // Moved out first, so that erase drops an emptied pointer and not the component whose
        // method is running.
        Scene::Keep(std::move(all[i]));
        all.erase(all.begin() + static_cast<std::ptrdiff_t>(i));
        return;
    }
}

}  // namespace Engine
