// Ideas: the sheets with what the game's team has for players: first tasks, promo codes, the hall of fame.
// The settings open them, the administration's app the one in which codes are made.
#pragma once
#include "Game/Player/FirstSteps.h"
#include "UI/Theme.h"

namespace Ideas {

void StartSheet();            // the newcomer's tasks
void TellOfStart();           // once he has no mentor any more: a note that leads there
int StartReady();             // how many of their rewards wait for him
std::string StartProgress();  // in a line
inline const std::string StartTitle = "Задания новичка";
void PromoSheet();
void PromoAdminSheet(const Theme& theme);
void FameSheet();

}  // namespace Ideas
