// DoubleTaps: whoever taps twice means what he saw. For two seconds after a tap the engine looks at what lies where the
// finger was. For half a second after something else has come there, a press counts only on the same button, or, when
// the page was built anew, on the one in its place that says the same. Nobody has to tell that something comes or goes.
//
// What says the same and is something else lies in a row or card with a name of its own: the next car, the next question.
//
//     card.Root->SetName("Car" + std::to_string(car.id));
//
// The same words in another window are another button. Only "Back" is the same in all of them: two taps lead out of two.
// Keys of a keyboard count a little sooner: whoever taps a field expects them, and his first letter isn't lost.
#pragma once
#include "Engine/Types.h"

namespace Engine::Input {

bool IsSecondTap(Vec2 pixels);  // whether a press there, now, would mean what lay there before
void TapHasActed();  // it has paid, say: the same button does so once more, but not by a double tap

}  // namespace Engine::Input
