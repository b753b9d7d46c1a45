// ListenSoon: makes a part of the screen deaf for a moment. What has just come to lie under the finger must
// not take the second tap of a double one.
//
//     Game::SellPlateInstant(*plate);
//     Phone::I->Res("", "", true);   // the list moves up
//     ListenSoon(page);
#pragma once
#include "UI/U.h"

void ListenSoon(ObjectArg part);
void ListenSoon();  // the open page and all sheets
