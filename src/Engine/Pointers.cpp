// From a finger to the components that hear of it.
//
// A press belongs to the object that it hit. From there upwards each kind of event finds its own taker, the
// nearest object with a working handler for that kind: a tap may reach a cell while its drag reaches the list
// around it.
#include <cmath>
#include <memory>

#include "Engine/App.h"
#include "Engine/Button.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/DoubleTaps.h"
#include "Engine/InputField.h"
#include "Engine/InputQueue.h"
#include "Engine/Scene.h"

namespace Engine::Input {
namespace {

constexpr double doubleClick = 0.3;  // seconds between two presses
constexpr double longestTap = 0.5;   // seconds
float dragThreshold = 10;            // pixels

struct Pointer {
    PointerEvent event;  // stays where it is, because components may keep a pointer to it
    bool down = false;
    bool second = false;          // of a double tap: it means nothing
    Ref<Object> up, exit, click;  // who takes these; the others are in the event
    Ref<Object> touched;          // what lay under it when it came down,
    Vec2 spot;                    // and where on that, in its own space
    Ref<Object> lastClick;
    double pressedAt = -1;
};
std::vector<std::unique_ptr<Pointer>> pointers;
std::vector<Pointer*> pressed;  // in the order in which they came down

Pointer& PointerOf(int id) {
    for (auto& p : pointers)
        if (p->event.id == id) return *p;
    pointers.push_back(std::make_unique<Pointer>());
    pointers.back()->event.id = id;
    return *pointers.back();
}

using Handler = void (Component::*)(PointerEvent&);

Ref<Object> Taker(Ref<Object> from, uint32_t hook) {
    for (; from; from = from->Parent())
        if (from->Hooks() & hook) return from;
    return nullptr;
}

// All handlers of the object hear of it. Afterwards it may be gone.
void Send(const Ref<Object>& taker, uint32_t hook, Handler handler, const char* name, PointerEvent& event) {
    if (!taker || !taker->Active()) return;
    std::vector<Component*> components;
    for (auto& c : taker->Components())
        if (c->Awake() && c->Hooks() & hook) components.push_back(c.get());
    for (Component* c : components)
        if (c->Awake()) Scene::Call(*c, name, handler, event);
}

// A press on something that can be selected selects it; elsewhere it clears the selection.
void SelectAt(Ref<Object> target) {
    for (; target; target = target->Parent()) {
        auto field = target->Get<InputField>();
        if (target->Get<Button>() || (field && field->TakesSelection())) break;
    }
    Select(target);
}

void SendUp(Pointer& p) {
    const auto up = std::exchange(p.up, nullptr);
    Send(up, Component::Up, &Component::OnPointerUp, "OnPointerUp", p.event);
}
void SendExit(Pointer& p) {
    const auto exit = std::exchange(p.exit, nullptr);
    Send(exit, Component::Exit, &Component::OnPointerExit, "OnPointerExit", p.event);
}

// A button that doesn't listen yet is not pressed, even if it listens by the time the finger lifts.
bool Deaf(const Ref<Object>& object) {
    const auto button = object ? object->Get<Button>() : nullptr;
    return button && !button->Listens();
}

// From now on it is no tap: the press is over for whoever is not dragged.
void EndTap(Pointer& p) {
    p.click = nullptr;
    if (p.up == p.event.dragged) return;
    SendUp(p);
    SendExit(p);
}

// Three fingers that come down at once sweep over the desktop. It takes them away from us: they only seem to lift.
void LeaveSweepToDesktop() {
    constexpr size_t fingers = 3;
    if (pressed.size() < fingers) return;
    const Pointer& first = *pressed[pressed.size() - fingers];
    if (Clock::Now() - first.pressedAt > longestTap) return;
    for (Pointer* finger : pressed) finger->click = nullptr;
}

void Down(Pointer& p, Vec2 position) {
    const Ref<Object> under = TargetAt(position);
    const bool second = p.second = IsSecondTap(position);  // it may only drag
    const Ref<Object> target = second ? nullptr : under;
    const auto click = Taker(target, Component::Click);
    const bool again = click && click == p.lastClick && Clock::Now() - p.pressedAt < doubleClick;

    const int id = p.event.id, clicks = again ? p.event.clicks + 1 : 1;
    p.event = PointerEvent();
    p.event.id = id;
    p.event.clicks = clicks;
    p.event.position = p.event.pressPosition = position;
    p.pressedAt = Clock::Now();
    p.lastClick = click;
    p.click = Deaf(click) ? nullptr : click;
    p.touched = target;
    // A little farther in: rounding must not carry it across the edge.
    if (target) p.spot = target->rect.FromScreen(position) * 0.999f + target->rect.Local().Center() * 0.001f;
    p.up = Taker(target, Component::Up);
    p.exit = Taker(target, Component::Exit);
    const auto down = Taker(target, Component::Down);
    p.event.pressed = down ? down : p.up ? p.up : click;
    p.event.dragged = Taker(under, Component::Drag);
    p.down = true;
    pressed.push_back(&p);
    LeaveSweepToDesktop();

    if (!second) {
        RememberTap(position, target);
        SelectAt(target);
    }
    Send(down, Component::Down, &Component::OnPointerDown, "OnPointerDown", p.event);
    Send(p.event.dragged, Component::PotentialDrag, &Component::OnPotentialDrag, "OnPotentialDrag", p.event);
    if (p.event.clicks == 0) EndTap(p);
}

void BeginDrag(Pointer& p) {
    p.event.dragging = true;
    EndTap(p);
    Send(p.event.dragged, Component::BeginDrag, &Component::OnBeginDrag, "OnBeginDrag", p.event);
}

void Move(Pointer& p, Vec2 position) {
    if (position == p.event.position) return;
    p.event.delta = position - p.event.position;
    p.event.position = position;
    if (!p.down) return;
    if (p.exit) {
        const Ref<Object> over = TargetAt(position);
        if (!over || !over->IsInside(*p.exit)) SendExit(p);
    }
    if (!p.event.dragged || !p.event.dragged->Active()) return;
    const Vec2 way = position - p.event.pressPosition;
    const float threshold = p.event.useThreshold ? dragThreshold : 0;
    if (!p.event.dragging && std::hypot(way.x, way.y) > threshold) BeginDrag(p);
    if (p.event.dragging) Send(p.event.dragged, Component::Drag, &Component::OnDrag, "OnDrag", p.event);
}

// A pressed button shrinks, and its list may move: a finger that stays taps what it came down on all the same,
// unless something else has covered that spot meanwhile.
bool StillOn(const Pointer& p) {
    const auto taps = [&](Vec2 pixels) { return Taker(TargetAt(pixels), Component::Click) == p.click; };
    if (taps(p.event.position)) return true;
    const Vec2 way = p.event.position - p.event.pressPosition;
    const auto canvas = p.touched ? p.touched->GetInParents<Canvas>() : nullptr;
    return canvas && std::hypot(way.x, way.y) <= dragThreshold &&
           taps(p.touched->rect.ToWorld(p.spot) * canvas->ScaleFactor());
}

void Up(Pointer& p) {
    p.down = false;
    std::erase(pressed, &p);
    p.event.delta = {};
    if (p.event.dragging || Clock::Now() - p.pressedAt > longestTap)
        ForgetTap();
    else if (!p.second)
        TapEnds();
    SendUp(p);
    if (p.event.dragging)
        Send(p.event.dragged, Component::EndDrag, &Component::OnEndDrag, "OnEndDrag", p.event);
    else if (p.click && StillOn(p))
        Send(p.click, Component::Click, &Component::OnClick, "OnClick", p.event);
    SendExit(p);
    p.click = p.touched = p.event.pressed = p.event.dragged = nullptr;
}

}  // namespace

void PointerAt(int id, Vec2 position, bool isPressed) {
    Pointer& p = PointerOf(id);
    if (isPressed && !p.down) return Down(p, position);
    Move(p, position);
    if (!isPressed && p.down) Up(p);
}

void WheelAt(Vec2 position, float steps) {
    PointerEvent event;
    event.id = -1;
    event.position = event.pressPosition = position;
    event.wheel = steps;
    Send(Taker(TargetAt(position), Component::Wheel), Component::Wheel, &Component::OnWheel, "OnWheel",
         event);
}

void PressLost(const Object& object) {
    for (Pointer* p : pressed)
        for (Ref<Object>* taker : {&p->up, &p->exit, &p->click, &p->event.pressed, &p->event.dragged})
            if (taker->Get() == &object) *taker = nullptr;
}

void ResetPointers() {
    pointers.clear();
    pressed.clear();
    ForgetTap();
}

bool PointerPressed(Vec2* position) {
    if (pressed.empty()) return false;
    if (position) *position = pressed.front()->event.position;
    return true;
}

std::vector<Vec2> Touches() {
    std::vector<Vec2> touches;
    for (Pointer* p : pressed)
        if (p->event.id >= 0) touches.push_back(p->event.position);
    return touches;
}

void SetDragThreshold(float pixels) { dragThreshold = pixels; }
float DragThreshold() { return dragThreshold; }

// --- What lies under a point ---

namespace {

bool Has(const Object& object, uint32_t what) { return object.Hooks() & what; }

bool LetsTouchesThrough(const Object& object) {
    if (!Has(object, Component::Groups)) return false;
    for (auto& c : object.Components())
        if (auto group = c->As<Group>(); group && group->Awake() && !group->BlocksTouches()) return true;
    return false;
}

bool IsTarget(const Object& object) {
    if (!Has(object, Component::Draws)) return false;
    for (auto& c : object.Components())
        if (auto graphic = c->As<Graphic>(); graphic && graphic->Awake() && graphic->Touchable()) return true;
    return false;
}

// Against the order of drawing: what lies on top comes first. The point is in the parent's space.
Object* TargetIn(Object& object, Vec2 inParent) {
    if (!object.Active() || LetsTouchesThrough(object)) return nullptr;
    const Affine matrix = object.rect.ToParent();
    if (matrix.Determinant() == 0) return nullptr;
    const Vec2 point = matrix.Inverse()(inParent);
    const bool inside = object.rect.Local().Contains(point);
    if (!inside && Has(object, Component::Clips)) return nullptr;
    auto& children = object.Children();
    for (size_t i = children.size(); i-- > 0;)
        if (Object* found = TargetIn(*children[i], point)) return found;
    return inside && IsTarget(object) ? &object : nullptr;
}

}  // namespace

Object* TargetAt(Vec2 pixels) {
    auto roots = App::Roots();
    for (size_t i = roots.size(); i-- > 0;) {
        auto canvas = roots[i]->Get<Canvas>();
        if (!canvas || !canvas->IsRoot()) continue;
        if (Object* found = TargetIn(*roots[i], pixels * (1 / canvas->ScaleFactor()))) return found;
    }
    return nullptr;
}

}  // namespace Engine::Input
