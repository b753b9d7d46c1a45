// Input: pointers and keys. Most of the game only overrides the pointer callbacks of Component;
// the functions here are for those who must look at the fingers themselves.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Engine/Ref.h"
#include "Engine/Types.h"

namespace Engine {

class Object;

// One press, followed from down to up. It stays valid and up to date while someone keeps a pointer to it
// during the press. Positions are screen pixels, origin at the lower left.
struct PointerEvent {
    int id = 0;      // the finger; the mouse is -1
    int button = 0;  // 0 = finger or left button
    Vec2 position, pressPosition, delta;
    int clicks = 1;  // 2 for the second click within 0.3 s
    bool dragging = false;
    bool useThreshold = true;  // switched off in OnPotentialDrag, a drag begins with the first movement
    float wheel = 0;           // one notch = 1, up is positive
    Ref<Object> pressed;       // what took the press
    Ref<Object> dragged;       // what takes the drag
};

enum class Key {
    Escape,
    Enter,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Tab,
    Space,
    Shift,
    Control,
    A,
    C,
    D,
    S,
    V,
    W,
    X
};

namespace Input {

bool PointerPressed(Vec2* position = nullptr);  // the first finger or the mouse, in screen pixels
std::vector<Vec2> Touches();                    // all pressed fingers, in steady order; none for a mouse
bool KeyHeld(Key key);
bool KeyPressed(Key key);  // in this frame
// What was typed in this frame, in order: a character, or a key (again for each repeat while it is held).
struct Stroke {
    std::string text;  // empty for a key
    Key key = Key::Enter;
    bool shift = false, control = false;  // held with it
};
const std::vector<Stroke>& Strokes();
Object* TargetAt(Vec2 pixels);  // the topmost thing that takes touches there, or null
double LastInput();  // Clock::Now of the last touch, key or wheel step; Shift and Control alone don't count

// Characters typed on a hardware keyboard, one call each; Backspace, Enter and Escape come as "\b", "\n" and
// "\x1b", and then do not count as pressed. One listener at a time; an empty one unbinds.
void ListenForText(std::function<void(const std::string& character)> listener);

void Select(Ref<Object> object);  // a press on a selectable does this; elsewhere it clears
Ref<Object> Selected();
void SetDragThreshold(float pixels);

// The same from a script. Positions are screen pixels.
void FeedPointer(int id, Vec2 position, bool pressed);
void FeedWheel(Vec2 position, float steps);
void FeedKey(Key key, bool pressed);  // pressed again while it is held: it repeats
void FeedText(const std::string& text);

}  // namespace Input
}  // namespace Engine
