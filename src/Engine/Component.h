// Component: behaviour and looks of an object.
//
// Derive from it and override only the callbacks you need: the engine sees at compile time which ones
// a class overrides and calls nothing else. Overrides must be public. Every callback is caught on its
// own; an exception is logged and the frame goes on.
//
// In each frame: pointer events, OnStart, OnUpdate, tasks, OnLateUpdate, layout, OnLaidOut, drawing.
// No frame callback ever runs inside another callback.
#pragma once
#include <type_traits>

#include "Engine/Ref.h"

namespace Engine {

class Object;
struct PointerEvent;
struct SizeRequest;

class Component : public Tracked {
  public:
    Object& object() const { return *object_; }
    bool Enabled() const { return enabled_; }  // its own switch; it works only while the object is active too
    void SetEnabled(bool enabled);
    void Remove();  // takes this component off its object at the end of the frame, out of use at once

    // Life
    virtual void OnCreate() {}   // inside Add, before the caller sets any field
    virtual void OnEnable() {}   // each time it becomes active
    virtual void OnStart() {}    // once, on its first active frame, before it is first drawn
    virtual void OnDisable() {}  // when it or a parent is switched off, and before destruction
    virtual void OnDestroy() {}  // once

    // Every frame, while active
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnLaidOut() {}  // after layout; changes made here are laid out again in the same frame
    virtual void OnResize() {}   // whenever the object's real width or height changed

    // Pointers: each kind of event goes to the nearest object, from the one hit upwards, that takes it.
    virtual void OnPointerDown(PointerEvent&) {}
    virtual void OnPointerUp(PointerEvent&) {}
    virtual void OnPointerExit(PointerEvent&) {}
    virtual void OnClick(PointerEvent&) {}
    virtual void OnPotentialDrag(PointerEvent&) {}
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent&) {}
    virtual void OnEndDrag(PointerEvent&) {}
    virtual void OnWheel(PointerEvent&) {}

    // Layout: what this component asks for its object (see Layout.h). Along 0 = width, 1 = height.
    virtual SizeRequest RequestSize(int axis);
    virtual void LayOut(int axis);  // places the children, or sizes the object itself

    enum Hook : uint32_t {
        Update = 1 << 0, LateUpdate = 1 << 1, LaidOut = 1 << 2, Resize = 1 << 3, Start = 1 << 4,
        Down = 1 << 5, Up = 1 << 6, Exit = 1 << 7, Click = 1 << 8, PotentialDrag = 1 << 9,
        BeginDrag = 1 << 10, Drag = 1 << 11, EndDrag = 1 << 12, Wheel = 1 << 13,
        Requests = 1 << 14, LaysOut = 1 << 15,
    };
    uint32_t Hooks() const { return hooks_; }  // the callbacks that its class overrides

  private:
    friend class Object;
    friend class Scene;
    Object* object_ = nullptr;
    uint32_t hooks_ = 0;
    bool enabled_ = true;
    bool awake_ = false;    // OnEnable has run and OnDisable has not
    bool started_ = false;
    bool removed_ = false;
};

// Which hooks T overrides: &T::OnUpdate has the type of the class that declares it.
template <class T>
constexpr uint32_t HooksOf() {
    uint32_t hooks = 0;
#define ENGINE_HOOK(method, hook) \
    if (!std::is_same_v<decltype(&T::method), decltype(&Component::method)>) hooks |= Component::hook;
    ENGINE_HOOK(OnUpdate, Update)
    ENGINE_HOOK(OnLateUpdate, LateUpdate)
    ENGINE_HOOK(OnLaidOut, LaidOut)
    ENGINE_HOOK(OnResize, Resize)
    ENGINE_HOOK(OnStart, Start)
    ENGINE_HOOK(OnPointerDown, Down)
    ENGINE_HOOK(OnPointerUp, Up)
    ENGINE_HOOK(OnPointerExit, Exit)
    ENGINE_HOOK(OnClick, Click)
    ENGINE_HOOK(OnPotentialDrag, PotentialDrag)
    ENGINE_HOOK(OnBeginDrag, BeginDrag)
    ENGINE_HOOK(OnDrag, Drag)
    ENGINE_HOOK(OnEndDrag, EndDrag)
    ENGINE_HOOK(OnWheel, Wheel)
    ENGINE_HOOK(RequestSize, Requests)
    ENGINE_HOOK(LayOut, LaysOut)
#undef ENGINE_HOOK
    return hooks;
}

}  // namespace Engine
