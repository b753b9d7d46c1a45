// ListenSoon: makes a part of the screen deaf for a moment. What has just come to lie under the finger must
// not take the second tap of a double one. A press that has begun before still counts: what it was meant for is
// built anew only when the finger lifts, and the moment begins then. Lists do this by themselves (SteadyRows.h), and new
// windows need it not (Engine/DoubleTaps.h).
//
//     Game::SellPlateInstant(*plate);
//     Phone::I->Res("", "", true);   // the list moves up
//     ListenSoon(page);
#pragma once
#include "UI/U.h"

void ListenSoon(ObjectArg part, float seconds = 0.28f);  // presses that begin within them don't count
void ListenSoon();                                       // the open page and all sheets
void ListenAtOnce();  // what the player himself has asked for does: rows that come or move now are no surprise
