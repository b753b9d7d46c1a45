// ListenSoon: makes a part of the screen deaf for a moment, because it has come or moved by itself while a finger was on
// its way. A press that has begun before still counts: what it was meant for is built anew only when the finger lifts,
// and the moment begins then. Lists do this by themselves (SteadyRows.h). What the player's own tap has brought needs it
// not (Engine/DoubleTaps.h).
#pragma once
#include "UI/U.h"

void ListenSoon(ObjectArg part, float seconds);  // presses that begin within them don't count
