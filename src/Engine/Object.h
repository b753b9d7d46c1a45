// Object: one thing in the scene tree. It has a name, a rectangle, children and components.
//
//     auto card = Object::Create("Card", parent);
//     auto image = card->Add<Image>();
//     card->Destroy();              // every Ref to it and to all inside it is null from here on
//
// The parent owns its children. Destroying takes an object out of drawing, layout, touches and look-ups
// at once; its memory goes at the end of the frame, so code that is still running in it ends safely.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#ifdef DEBUG
#include <debug/vector>
#endif

#include "Engine/Component.h"
#include "Engine/Rect.h"
#include "Engine/Ref.h"

namespace Engine {

class Task;
class ObjectArg;

// In a debug build a walk through the children stops the program where it goes on after one of them has gone.
// Whoever destroys some gathers them first, as Refs.
#ifdef DEBUG
using Objects = __gnu_debug::vector<std::unique_ptr<Object>>;
#else
using Objects = std::vector<std::unique_ptr<Object>>;
#endif

class Object final : public Tracked {
  public:
    static Ref<Object> Create(std::string_view name, ObjectArg parent);  // last child, unturned, scale 1
    static Ref<Object> Create(std::string_view name);                    // a root of the scene
    ~Object() override;

    const std::string& Name() const { return name_; }
    void SetName(std::string_view name) { name_ = name; }

    Rect rect{*this};

    // Switching an object off hides it and all inside it and stops their frame callbacks, at once.
    void SetActive(bool active);
    bool ActiveSelf() const { return active_; }
    bool Active() const { return activeInTree_; }  // itself and all its parents
    void Destroy();

    // Tree. Later siblings lie above earlier ones.
    Ref<Object> Parent() const { return parent_; }
    size_t ChildCount() const { return children_.size(); }
    Ref<Object> Child(size_t index) const {
        return index < children_.size() ? children_[index].get() : nullptr;
    }
    const Objects& Children() const { return children_; }
    size_t Index() const;  // among its siblings
    void MoveTo(size_t index);
    void MoveToFirst() { MoveTo(0); }
    void MoveToLast();
    void SetParent(ObjectArg parent);
    void ClearChildren();  // deactivates and destroys them, last first

    // Look-ups. Without a match they give null.
    Ref<Object> Find(std::string_view name) const;      // a direct child
    Ref<Object> FindDeep(std::string_view name) const;  // anywhere inside, parents first, back to front
    bool IsInside(const Object& ancestor) const;        // an object lies inside itself
    void ForEach(const std::function<void(Object&)>& visit,
                 bool inactiveToo = false);  // itself, then all inside

    // Components
    template <class T>
    Ref<T> Add() {
        auto component = std::make_unique<T>();
        T* raw = component.get();
        Attach(std::move(component), HooksOf<T>(), Kinds::Of<T>());
        return raw;
    }
    template <class T>
    Ref<T> Get() const {
        for (auto& c : components_)
            if (T* found = c->As<T>()) return found;
        return nullptr;
    }
    template <class T>
    Ref<T> GetOrAdd() {
        if (auto found = Get<T>()) return found;
        return Add<T>();
    }
    template <class T>
    Ref<T> GetInParents(bool inactiveToo = false) const {  // from this object upwards
        for (const Object* o = this; o; o = o->parent_)
            if (inactiveToo || o->Active())
                if (auto found = o->Get<T>()) return found;
        return nullptr;
    }
    template <class T>
    std::vector<Ref<T>> GetInside(bool inactiveToo = false) {  // itself, then all inside in drawing order
        std::vector<Ref<T>> found;
        ForEach(
            [&](Object& o) {
                for (auto& c : o.components_)
                    if (T* match = c->As<T>()) found.push_back(match);
            },
            inactiveToo);
        return found;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }
    uint32_t Hooks() const { return hooks_; }  // what its working components do, all together

    // Tasks live on an object and die with it (see Task.h). The first step runs inside this call.
    // The function is kept as long as its task runs, so a lambda may capture.
    void Run(std::function<Task()> task);

    void MarkLayout();  // this subtree wants to be laid out before the next drawing
    void LayOutNow();   // final sizes in this call, for this object and all inside it; not while hidden

  private:
    friend class Component;
    friend class Rect;
    friend class Scene;
    friend SizeRequest RequestOf(Object& object, int axis);
    explicit Object(std::string_view name);
    static Object& Make(std::string_view name, Object* parent);
    void Attach(std::unique_ptr<Component> component, uint32_t hooks, uint16_t kind);
    Objects& Siblings() const;
    std::unique_ptr<Object> TakeOut();
    void GatherHooks();
    void UpdateActivity();
    void SpreadActivity(bool parentActive, std::vector<Component*>& affected);
    void EndComponents();
    void ForgetAll();
    void TreeChanged();                     // it appeared, vanished or moved among its siblings
    void Resized(bool width, bool height);  // by whatever cause
    void SizeSet();                         // by a call, not by a change of the parent
    void MarkPath();                        // tells all parents that there is layout to do below

    std::string name_;
    Object* parent_ = nullptr;
    Objects children_;
    std::vector<std::unique_ptr<Component>> components_;
    uint32_t hooks_ = 0;  // of its working components together
    bool active_ = true;
    bool activeInTree_ = true;
    bool destroyed_ = false;

    // Layout. One bit for each axis.
    enum : uint8_t { Widths = 1, Heights = 2, Both = 3 };
    uint8_t toLayOut_ = 0;       // its own components must lay out
    uint8_t toLayOutBelow_ = 0;  // something inside must
    uint8_t wishesKnown_ = 0;
    SizeRequest wishes_[2];  // what RequestOf found
    bool resizeToTell_ = false;
    Vec2 toldSize_{-1, -1};  // the size that OnResize last heard of
};

// Wherever an object is asked for, any of its components will do.
class ObjectArg {
  public:
    ObjectArg(std::nullptr_t) {}
    ObjectArg(Object& object) : object_(&object) {}
    ObjectArg(Object* object) : object_(object) {}
    ObjectArg(const Ref<Object>& object) : object_(object.Get()) {}
    ObjectArg(Component& component) : object_(&component.object()) {}
    ObjectArg(Component* component) : object_(component ? &component->object() : nullptr) {}
    template <class T>
        requires std::is_base_of_v<Component, T>
    ObjectArg(const Ref<T>& component) : ObjectArg(static_cast<Component*>(component.Get())) {}

    Object* Get() const { return object_; }
    Object* operator->() const {
        if (!object_) throw Gone();
        return object_;
    }
    explicit operator bool() const { return object_ != nullptr; }

  private:
    Object* object_ = nullptr;
};

}  // namespace Engine
