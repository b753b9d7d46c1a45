/*
 * Runs the steps of a frame over all components: starts, updates, layout with the calls that hear
 * of it, and the freeing of what was destroyed. Join puts a component into the call lists that its
 * hooks ask for, and Leave takes it out, even in the middle of a run. Settle repeats starts,
 * layout and size news until Unsettled finds nothing more or the limit is reached. Destroyed
 * objects and components pass through Keep and stay in memory until Bury.
 */
#include "Engine/Scene.h"

#include <cxxabi.h>

#include <typeinfo>

#include "Engine/Canvas.h"
#include "Engine/Log.h"

namespace Engine {
namespace {

// The number picks the list's slot in a component's place_, so no two lists may share one.
CallList starts(0), updates(1), lateUpdates(2), laidOut(3);
std::vector<std::unique_ptr<Object>> buriedObjects;
std::vector<std::unique_ptr<Component>> buriedComponents;
std::vector<Object*> resized;

std::string ClassName(const Component& component) {
    int status = 0;
    // The demangled text is ours to free; when it is null the raw name serves. N6Engine6CanvasE
    // becomes Engine::Canvas.
    char* plain = abi::__cxa_demangle(typeid(component).name(), nullptr, nullptr, &status);
    std::string name = plain ? plain : typeid(component).name();
    std::free(plain);
    return name;
}

}  // namespace

void CallList::Add(Component& component) {
    component.place_[number_] = static_cast<int32_t>(calls_.size());
    calls_.push_back(&component);
}

// Only blanks the slot, as a run may be walking the list. A, B, C without B stays A, null, C with
// one gap, until CloseGaps moves C from place 2 to 1. A negative place means not in this list, so
// removing twice does no harm.
void CallList::Remove(Component& component) {
    int32_t& place = component.place_[number_];
    if (place < 0) return;
    calls_[static_cast<size_t>(place)] = nullptr;
    place = -1;
    gaps_++;
}

void CallList::CloseGaps() {
    if (!gaps_) return;
    std::erase(calls_, nullptr);
    for (size_t i = 0; i < calls_.size(); i++) calls_[i]->place_[number_] = static_cast<int32_t>(i);
    gaps_ = 0;
}

Objects& Scene::Roots() {
    static auto* roots = new Objects;  // outlives every static Ref and object
    return *roots;
}

void Scene::Failed(Component& component, const char* callback) {
    std::string where = ClassName(component) + "::" + callback;
    try {
        // Raises again what the catch in Call holds, to sort it by type; with nothing caught the
        // program would end.
        throw;
    } catch (const std::exception& e) {
        Log::Exception(where, e.what());
    } catch (...) {
        Log::Exception(where, "unknown exception");
    }
}

void Scene::Join(Component& component) {
    if (!component.started_ && component.hooks_ & Component::Start) starts.Add(component);
    if (component.hooks_ & Component::Update) updates.Add(component);
    if (component.hooks_ & Component::LateUpdate) lateUpdates.Add(component);
    if (component.hooks_ & Component::LaidOut) laidOut.Add(component);
}

void Scene::Leave(Component& component) {
    for (CallList* list : {&starts, &updates, &lateUpdates, &laidOut}) list->Remove(component);
}

void Scene::RunStarts() {
    while (!starts.Empty())  // what is made in OnStart starts in the same round
        starts.Run([](Component& c) {
            // Leaving the list and setting started_ come before the call: a component that is
            // enabled again during its own OnStart must not join the starts once more.
            starts.Remove(c);
            c.started_ = true;
            Call(c, "OnStart", &Component::OnStart);
        });
}

void Scene::RunUpdates() {
    updates.Run([](Component& c) { Call(c, "OnUpdate", &Component::OnUpdate); });
}

void Scene::RunLateUpdates() {
    lateUpdates.Run([](Component& c) { Call(c, "OnLateUpdate", &Component::OnLateUpdate); });
}

void Scene::FitCanvases() {
    for (size_t i = 0; i < Roots().size(); i++)
        if (auto canvas = Roots()[i]->Get<Canvas>()) canvas->Fit();
}

// Starting, hearing of a new size or of the finished layout may change things again. A few rounds settle that
// before anything is drawn; what never settles must not hold up the frame.
void Scene::Settle() {
    constexpr int mostRounds = 8, mostRepeats = 2;
    // At most 3 times 8 rounds, with OnLaidOut told after the first two lots only. What is still
    // open then keeps its marks for the next Settle.
    for (int repeats = 0;; repeats++) {
        for (int round = 0; round < mostRounds && Unsettled(); round++) {
            RunStarts();
            LayOutMarked();
            TellSizes();
        }
        if (repeats == mostRepeats) return;
        laidOut.Run([](Component& c) { Call(c, "OnLaidOut", &Component::OnLaidOut); });
        if (!Unsettled()) return;
    }
}

bool Scene::Unsettled() {
    if (!starts.Empty() || !resized.empty()) return true;
    for (auto& root : Roots())
        if (root->activeInTree_ && (root->toLayOut_ | root->toLayOutBelow_)) return true;
    return false;
}

void Scene::TellResize(Object& object) {
    if (object.resizeToTell_) return;
    object.resizeToTell_ = true;
    resized.push_back(&object);
}

void Scene::TellSizes() {
    // Takes the list away first, so that sizes changed by a listener gather in a new one for the
    // next round.
    for (Object* object : std::exchange(resized, {})) {
        object->resizeToTell_ = false;
        if (object->toldSize_ == object->rect.Size()) continue;
        std::vector<Component*> listeners;  // a listener may add or remove components
        for (auto& c : object->components_)
            if (c->awake_ && c->hooks_ & Component::Resize) listeners.push_back(c.get());
        if (listeners.empty()) continue;  // they ask again when they wake up
        object->toldSize_ = object->rect.Size();
        for (Component* c : listeners)
            if (c->awake_) Call(*c, "OnResize", &Component::OnResize);
    }
}

void Scene::Keep(std::unique_ptr<Object> object) { buriedObjects.push_back(std::move(object)); }
void Scene::Keep(std::unique_ptr<Component> component) { buriedComponents.push_back(std::move(component)); }

void Scene::Bury() {
    FreeTasks();
    // Before anything is freed, as this list holds bare pointers.
    std::erase_if(resized, [](Object* object) { return object->destroyed_; });
    // What is freed may hold the last handle to something that destroys more: that waits for the next round.
    while (!buriedObjects.empty() || !buriedComponents.empty()) {
        auto objects = std::exchange(buriedObjects, {});
        auto components = std::exchange(buriedComponents, {});
        for (auto& object : objects) object->EndComponents();  // those added after it was destroyed
    }
}

// The loop ends because Destroy takes the root out of Roots().
void Scene::Clear() {
    while (!Roots().empty()) Roots().back()->Destroy();
    Bury();
}

}  // namespace Engine
