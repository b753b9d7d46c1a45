// DoubleTaps: whoever taps twice means what he saw. What has come up within the last half second hears no press at the
// place of the one before; everything else listens at once. Windows tell when they come and go:
//
//     Input::CameUp(*sheet);
//     Input::GoesAway(*sheet);   // what lies below it comes up
#pragma once
#include "Engine/Types.h"

namespace Engine {
class Object;
}

namespace Engine::Input {

void CameUp(const Object& window);
void GoesAway(const Object& window);
bool IsSecondTap(Vec2 pixels);  // whether a press there, now, would mean what lay there before

}  // namespace Engine::Input
