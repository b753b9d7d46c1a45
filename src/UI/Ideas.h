// Ideas: the sheets with what the game's team has for players, which the settings and the administration
// open.
#pragma once
#include "Game/Player/FirstSteps.h"

namespace Ideas {

void StartSheet();  // the newcomer's tasks

}  // namespace Ideas
