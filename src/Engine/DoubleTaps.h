// DoubleTaps: whoever taps twice means what he saw. For half a second after something else has come to lie where he has
// tapped, a press there counts only on the same button or, when its page was built anew, on the one that says the same.
//
// The engine looks for that itself: nobody needs to tell that windows, pages, keys or notes come and go. What says the
// same and is something else lies in a row or card with a name of its own, as the next car and the next question do:
//
//     card.Root->SetName("Car" + std::to_string(car.id));
//
// Two exceptions, both meant: "Back" is the same button in every window, so two taps lead out of two of them. And keys
// count after 0.3 seconds, for whoever taps a field wants to write: a slow double tap on it writes a letter, too.
#pragma once
#include "Engine/Types.h"

namespace Engine::Input {

bool IsSecondTap(Vec2 pixels);  // whether a press there, now, is only the second half of a double tap
void TapHasActed();             // it has paid, say: the same button does so again, but not by a double tap

}  // namespace Engine::Input
