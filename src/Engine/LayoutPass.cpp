// How marked layout is carried out. Marking climbs from the object that changed through the groups around it,
// because their wishes follow from those of their children, and leaves a trail for the next pass. The pass
// goes down that trail twice, for widths and for heights; everything beside the trail keeps its wishes and
// places.
#include <utility>

#include "Engine/Layout.h"
#include "Engine/Object.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"

namespace Engine {
namespace {

bool layingOut = false;
int layoutCount = 0;

bool LeftOut(const Object& object) {
    for (auto& c : object.Components())
        if (auto element = c->As<LayoutElement>()) return element->Awake() && element->Ignore();
    return false;
}

}  // namespace

int Scene::TakeLayoutCount() { return std::exchange(layoutCount, 0); }

void Object::MarkLayout() {
    for (Object* o = this;; o = o->parent_) {
        const bool marked = o->toLayOut_ == Both && !o->wishesKnown_;
        o->toLayOut_ = Both;
        o->wishesKnown_ = 0;
        Object* parent = o->parent_;
        if (!parent || !o->active_) return;
        if (marked && parent->toLayOut_ == Both) return;
        if (!(parent->hooks_ & Component::LaysOut) || LeftOut(*o)) return parent->MarkPath();
    }
}

void Object::MarkPath() {
    for (Object* o = this; o && o->toLayOutBelow_ != Both; o = o->parent_) o->toLayOutBelow_ = Both;
}

void Object::Resized(bool width, bool height) {
    if (width) wishesKnown_ &= Widths;  // texts break anew
    if (hooks_ & Component::Resize) Scene::TellResize(*this);
    if (hooks_ & Component::Canvases) Renderer::Reordered(*this);  // what lies on it keeps to its sides
    if (hooks_ & Component::LaysOut) {
        toLayOut_ |= width ? Both : Heights;
        if (parent_) parent_->MarkPath();
    }
    for (auto& child : children_) {
        const Rect& r = child->rect;
        const bool follows =
            (width && r.AnchorMin().x != r.AnchorMax().x) || (height && r.AnchorMin().y != r.AnchorMax().y);
        if (follows) child->rect.Refit();
    }
}

void Object::SizeSet() {
    if (layingOut || !parent_ || !(parent_->hooks_ & Component::LaysOut)) return;
    if (!LeftOut(*this)) parent_->MarkLayout();
}

void Object::LayOutNow() { Scene::LayOutMarked(); }

void Scene::LayOutMarked() {
    if (layingOut) return;
    layingOut = true;
    constexpr int mostRounds = 4;  // a fitter may change what an earlier part of the pass relied on
    for (int round = 0; round < mostRounds; round++) {
        bool any = false;
        for (size_t i = 0; i < Roots().size(); i++) {
            Object& root = *Roots()[i];
            if (!root.active_ || !(root.toLayOut_ | root.toLayOutBelow_)) continue;
            any = true;
            LayOutAxis(root, 0);
            LayOutAxis(root, 1);
        }
        if (!any) break;
    }
    layingOut = false;
}

void Scene::LayOutAxis(Object& object, int axis) {
    const auto bit = static_cast<uint8_t>(1 << axis);
    const auto run = [&](bool groups) {
        object.toLayOut_ &= ~bit;
        for (size_t i = 0; i < object.components_.size(); i++) {
            Component& c = *object.components_[i];
            if (c.awake_ && c.hooks_ & Component::LaysOut && (c.As<LayoutGroup>() != nullptr) == groups)
                Call(c, "LayOut", &Component::LayOut, axis);
        }
    };
    if (object.toLayOut_ & bit) {
        if (object.hooks_ & Component::LaysOut) {
            layoutCount += axis;
            run(false);  // first the object's own size, then its children in it
            run(true);
        }
        object.toLayOut_ &= ~bit;
    }
    uint8_t left = 0;
    for (size_t i = 0; i < object.children_.size(); i++) {
        Object& child = *object.children_[i];
        if (!child.active_) continue;
        if ((child.toLayOut_ | child.toLayOutBelow_) & bit) LayOutAxis(child, axis);
        left |= child.toLayOut_ | child.toLayOutBelow_;
    }
    object.toLayOutBelow_ = left;
}

// Wishes are kept until something below changes. Those for the height depend on the width, so they are kept
// only once that is settled.
SizeRequest RequestOf(Object& object, int axis) {
    const auto bit = static_cast<uint8_t>(1 << axis);
    SizeRequest& known = object.wishes_[axis];
    if (object.wishesKnown_ & bit) return known;

    SizeRequest wish{0, 0, 0};
    int ranks[3] = {-1, -1, -1};  // of what holds so far, for min, preferred and flexible
    for (size_t i = 0; i < object.components_.size(); i++) {
        Component& c = *object.components_[i];
        if (!c.Awake() || !(c.Hooks() & Component::Requests)) continue;
        const SizeRequest asked = c.RequestSize(axis);
        const int rank = asked.priority * 2 + (c.As<LayoutElement>() ? 1 : 0);
        const auto take = [&](float SizeRequest::* value, int& held) {
            if (asked.*value < 0 || rank < held) return;
            wish.*value = rank > held ? asked.*value : std::max(wish.*value, asked.*value);
            held = rank;
        };
        take(&SizeRequest::min, ranks[0]);
        take(&SizeRequest::preferred, ranks[1]);
        take(&SizeRequest::flexible, ranks[2]);
    }
    wish.preferred = std::max(wish.preferred, wish.min);
    if (axis == 1 && object.toLayOut_ & Object::Widths) return wish;
    known = wish;
    object.wishesKnown_ |= bit;
    return wish;
}

}  // namespace Engine
