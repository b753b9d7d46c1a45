// Component: behaviour and looks of an object.
//
// Derive from it and override only the callbacks you need: the engine sees at compile time which ones
// a class overrides and calls nothing else. Overrides must be public. An exception in one is logged, and
// the frame goes on.
//
// In each frame: pointer events, OnStart, OnUpdate, tasks, OnLateUpdate, layout, OnLaidOut, drawing.
// No frame callback ever runs inside another callback.
#pragma once
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "Engine/Ref.h"
#include "Engine/Types.h"

namespace Engine {

class Canvas;
class Graphic;
class Group;
class Mask;
class Object;
class RectClip;
class VertexEffect;
struct PointerEvent;

// Every class of component has a number, so that finding a component by its class is a look into a table.
namespace Kinds {
constexpr size_t Most = 1024;
uint16_t Next();
template <class T>
uint16_t Of() {
    static const uint16_t kind = Next();
    return kind;
}
enum class Answer : uint8_t { NotAsked, No, Yes };
template <class T>
inline Answer IsA[Most] = {};  // whether the class of that number is a T
}  // namespace Kinds

class Component : public Tracked {
  public:
    Object& object() const { return *object_; }
    template <class T>
    T* As() {  // this component as a T, or null
        auto& answer = Kinds::IsA<T>[kind_];
        if (answer == Kinds::Answer::NotAsked)
            answer = dynamic_cast<T*>(this) ? Kinds::Answer::Yes : Kinds::Answer::No;
        return answer == Kinds::Answer::Yes ? static_cast<T*>(this) : nullptr;
    }
    bool Enabled() const { return enabled_; }  // its own switch; it works only while the object is active too
    void SetEnabled(bool enabled);
    void Remove();  // takes this component off its object at the end of the frame, out of use at once

    // Life
    virtual void OnCreate() {}   // inside Add, before the caller sets any field
    virtual void OnEnable() {}   // each time it becomes active
    virtual void OnStart() {}    // once, on its first active frame, before it is first drawn
    virtual void OnDisable() {}  // when it or a parent is switched off, and before destruction
    virtual void OnDestroy() {}  // once, inside Destroy, while all Refs still hold

    // Every frame, while active
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnLaidOut() {}  // after layout; changes made here are laid out again in the same frame
    virtual void OnResize() {}   // whenever the object's real width or height changed

    // Pointers: each kind of event goes to the nearest object, from the one hit upwards, that takes it. An
    // object that is switched off during a press hears no more of it than OnDisable.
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
        Update = 1 << 0,
        LateUpdate = 1 << 1,
        LaidOut = 1 << 2,
        Resize = 1 << 3,
        Start = 1 << 4,
        Down = 1 << 5,
        Up = 1 << 6,
        Exit = 1 << 7,
        Click = 1 << 8,
        PotentialDrag = 1 << 9,
        BeginDrag = 1 << 10,
        Drag = 1 << 11,
        EndDrag = 1 << 12,
        Wheel = 1 << 13,
        Requests = 1 << 14,
        LaysOut = 1 << 15,
        // What it is for drawing and touches: a Graphic, a VertexEffect, a RectClip or Mask, a Group, a Canvas
        Draws = 1 << 16,
        Effects = 1 << 17,
        Clips = 1 << 18,
        Groups = 1 << 19,
        Canvases = 1 << 20,
        Visible = Draws | Effects | Clips | Groups | Canvases,
    };
    uint32_t Hooks() const { return hooks_; }  // the callbacks that its class overrides, and what it is
    bool Awake() const { return awake_; }      // enabled, on an active object

  private:
    friend class Object;
    friend class Scene;
    friend class CallList;
    bool ShouldBeAwake() const;
    void Wake();
    void Sleep();
    void End();  // the last callbacks

    Object* object_ = nullptr;
    uint32_t hooks_ = 0;
    uint16_t kind_ = 0;
    bool enabled_ = true;
    bool awake_ = false;  // OnEnable has run and OnDisable has not
    bool started_ = false;
    bool removed_ = false;
    int32_t place_[4] = {-1, -1, -1, -1};  // in the scene's lists of calls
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
    if (std::is_base_of_v<Graphic, T>) hooks |= Component::Draws;
    if (std::is_base_of_v<VertexEffect, T>) hooks |= Component::Effects;
    if (std::is_base_of_v<RectClip, T> || std::is_base_of_v<Mask, T>) hooks |= Component::Clips;
    if (std::is_base_of_v<Group, T>) hooks |= Component::Groups;
    if (std::is_base_of_v<Canvas, T>) hooks |= Component::Canvases;
    return hooks;
}

}  // namespace Engine
