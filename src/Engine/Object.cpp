/*
 * Keeps the scene tree: makes objects, switches them on and off, moves, searches and destroys
 * them. An object is owned by the list that Siblings gives, so moving or destroying it means
 * taking its unique_ptr out of that list. Callbacks may change the tree in the middle of such
 * work, so the components they run on are gathered first, and a destroyed object goes to
 * Scene::Keep instead of being freed on the spot.
 */
#include "Engine/Object.h"

#include <utility>

#include "Engine/InputQueue.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"

namespace Engine {
namespace {

// Falls in the destructor, not in Destroy, so destroyed objects count until their memory goes.
int objectCount = 0;

}  // namespace

int Scene::ObjectCount() { return objectCount; }

// --- Life ---

Object::Object(std::string_view name) : name_(name) { objectCount++; }
Object::~Object() { objectCount--; }

Object& Object::Make(std::string_view name, Object* parent) {
    std::unique_ptr<Object> made(new Object(name));
    Object& object = *made;
    object.parent_ = parent;
    object.activeInTree_ = !parent || parent->activeInTree_;
    object.Siblings().push_back(std::move(made));
    if (parent && parent->hooks_ & Component::LaysOut) parent->MarkLayout();
    return object;
}

Ref<Object> Object::Create(std::string_view name, ObjectArg parent) {
    if (!parent) throw Gone();
    return &Make(name, parent.Get());
}
Ref<Object> Object::Create(std::string_view name) { return &Make(name, nullptr); }

// The last callbacks still find everything in its place. Then all Refs turn null; the memory stays until the
// end of the frame, because this may have been called from inside.
void Object::Destroy() {
    if (destroyed_) return;
    // Set before any callback runs, so that a Destroy called again from one returns at once.
    destroyed_ = true;
    SetActive(false);
    EndComponents();
    ForgetAll();
    Scene::Keep(TakeOut());
}

void Object::EndComponents() {
    std::vector<Component*> all;  // gathered first: a last callback may destroy others in here
    const auto gather = [&](Object& object) {
        for (auto& c : object.components_) all.push_back(c.get());
    };
    // The object is already switched off here; without the true, ForEach would stop at once and no
    // component would be ended.
    ForEach(gather, true);
    for (Component* c : all) c->End();
}

void Object::ForgetAll() {
    // Set on the whole subtree, so a later Destroy, MoveTo or SetParent on a child does nothing.
    destroyed_ = true;
    Forget();
    for (auto& c : components_) c->Forget();
    for (auto& child : children_) child->ForgetAll();
}

void Object::ClearChildren() {
    std::vector<Ref<Object>> all;  // a last callback may clear the same children, or add others
    for (auto& child : children_) all.push_back(child.get());
    for (size_t i = all.size(); i-- > 0;)
        if (all[i]) all[i]->Destroy();
}

// --- Activity ---

void Object::SetActive(bool active) {
    if (active == active_) return;
    active_ = active;
    TreeChanged();
    UpdateActivity();
}

// First all flags, then the calls: each callback sees the new state everywhere.
void Object::UpdateActivity() {
    std::vector<Component*> affected;
    SpreadActivity(!parent_ || parent_->activeInTree_, affected);
    // Asked again for each component, because an earlier callback may have changed its activity
    // since.
    for (Component* c : affected)  // destroyed ones are still in memory
        if (c->ShouldBeAwake() != c->awake_) c->awake_ ? c->Sleep() : c->Wake();
}

void Object::SpreadActivity(bool parentActive, std::vector<Component*>& affected) {
    const bool active = parentActive && active_;
    // No change here means none below. If the parent comes on but this object's own active_ is
    // false, active stays false and everything inside sleeps on.
    if (active == activeInTree_) return;
    activeInTree_ = active;
    if (!active) Input::PressLost(*this);
    for (auto& c : components_) affected.push_back(c.get());
    for (auto& child : children_) child->SpreadActivity(active, affected);
}

// --- Tree ---

Objects& Object::Siblings() const { return parent_ ? parent_->children_ : Scene::Roots(); }

size_t Object::Index() const {
    auto& all = Siblings();
    for (size_t i = all.size(); i-- > 0;)  // mostly asked of late ones
        if (all[i].get() == this) return i;
    return 0;
}

std::unique_ptr<Object> Object::TakeOut() {
    auto& all = Siblings();
    auto place = all.begin() + static_cast<std::ptrdiff_t>(Index());
    auto self = std::move(*place);
    all.erase(place);
    return self;
}

// The index counts in the finished order, and one too large means last. With A B C D, moving A to
// 2 first leaves B C D, then gives B C A D.
void Object::MoveTo(size_t index) {
    auto& all = Siblings();
    if (index >= all.size()) index = all.size() - 1;
    if (destroyed_ || Index() == index) return;
    auto self = TakeOut();
    all.insert(all.begin() + static_cast<std::ptrdiff_t>(index), std::move(self));
    TreeChanged();
}
void Object::MoveToLast() { MoveTo(Siblings().size() - 1); }

void Object::SetParent(ObjectArg parent) {
    // An object lies inside itself, so this refuses both itself and its descendants as parent;
    // either would close a loop.
    if (destroyed_ || parent.Get() == parent_ || (parent && parent->IsInside(*this))) return;
    auto self = TakeOut();
    TreeChanged();  // for the old parent
    parent_ = parent.Get();
    Siblings().push_back(std::move(self));
    TreeChanged();
    UpdateActivity();
    rect.Changed();
}

void Object::TreeChanged() {
    Renderer::Reordered(parent_ ? *parent_ : *this);
    if (!parent_) return;
    if (parent_->hooks_ & Component::LaysOut) parent_->MarkLayout();
    // Layout still pending in here must be made known to the parents above, which may be new ones.
    if (toLayOut_ | toLayOutBelow_) parent_->MarkPath();
}

// --- Look-ups ---

Ref<Object> Object::Find(std::string_view name) const {
    for (auto& child : children_)
        if (child->name_ == name) return child.get();
    return nullptr;
}

Ref<Object> Object::FindDeep(std::string_view name) const {
    for (auto& child : children_) {
        if (child->name_ == name) return child.get();
        // Searches all of one child before the next: with children A and X, where A holds another
        // X, the one in A is found.
        if (auto found = child->FindDeep(name)) return found;
    }
    return nullptr;
}

bool Object::IsInside(const Object& ancestor) const {
    for (const Object* o = this; o; o = o->parent_)
        if (o == &ancestor) return true;
    return false;
}

void Object::ForEach(const std::function<void(Object&)>& visit, bool inactiveToo) {
    if (!inactiveToo && !activeInTree_) return;
    visit(*this);
    // By index, with the size read anew each time, so children that visit appends are visited too.
    for (size_t i = 0; i < children_.size(); i++) children_[i]->ForEach(visit, inactiveToo);
}

// --- Components ---

void Object::Attach(std::unique_ptr<Component> component, uint32_t hooks, uint16_t kind) {
    Component& c = *component;
    c.object_ = this;
    c.kind_ = kind;
    c.hooks_ = hooks;
    c.started_ = !(hooks & Component::Start);
    components_.push_back(std::move(component));
    Scene::Call(c, "OnCreate", &Component::OnCreate);
    if (hooks & Component::Visible) Renderer::Reordered(*this);
    // A change of activity inside OnCreate may have woken it already.
    if (c.ShouldBeAwake() && !c.awake_) c.Wake();
}

// Built anew from zero, because components can share a bit: when one of two with LaysOut falls
// asleep, the other must keep it set.
void Object::GatherHooks() {
    hooks_ = 0;
    for (auto& c : components_)
        if (c->awake_) hooks_ |= c->hooks_;
}

void Object::Run(std::function<Task()> task) { Scene::StartTask(*this, std::move(task)); }

}  // namespace Engine
