// The frame loop's side of Input. Engine-internal.
#pragma once
#include <string>
#include <vector>

#include "Engine/Input.h"

namespace Engine::Input {

void Dispatch();  // hands out everything that was fed since the last frame
void EndFrame();  // what was pressed in this frame is over
void Reset();     // nothing is pressed, nothing waits

// Pointers (Pointers.cpp)
void PointerAt(int id, Vec2 position, bool pressed);
void WheelAt(Vec2 position, float steps);
void PressLost(const Object& object);  // it was switched off: its press ends without a click
float DragThreshold();                 // pixels
void ResetPointers();

// The first of two taps (DoubleTaps.cpp)
void RememberTap(Vec2 pixels, Ref<Object> touched);  // when the finger comes down
void TapEnds();                                      // when it lifts
void ForgetTap();                                    // something else came between
void LookAtTap();                                    // in each frame, once the taps have been handed out

}  // namespace Engine::Input
