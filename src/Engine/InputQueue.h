// The frame loop's side of Input, and what text fields need of it. Engine-internal.
#pragma once
#include <string>
#include <vector>

#include "Engine/Input.h"

namespace Engine::Input {

void Dispatch();  // hands out everything that was fed since the last frame
void EndFrame();  // what was pressed in this frame is over
void Reset();     // nothing is pressed, nothing waits

// What was typed in this frame, in order: a character, or a key (again for each repeat while it is held).
struct Stroke {
    std::string text;  // empty for a key
    Key key = Key::Enter;
    bool shift = false, control = false;  // held with it
};
const std::vector<Stroke>& Strokes();

// Pointers (Pointers.cpp)
void PointerAt(int id, Vec2 position, bool pressed);
void WheelAt(Vec2 position, float steps);
void PressLost(const Object& object);  // it was switched off: its press ends without a click
void ResetPointers();

Object* TargetAt(Vec2 pixels);  // the topmost thing that takes touches there, or null

}  // namespace Engine::Input
