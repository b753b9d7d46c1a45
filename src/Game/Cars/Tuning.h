// Tuning: six branches, each in five levels, that make a car faster and dearer. Every branch needs its own
// equipment in the workshop. The branches' tables are in RuleTables.h.
#pragma once
#include "Game/Model.h"

namespace Game {

int32_t TuneLevel(const Car& car, int32_t branch);
void SetTune(Car& car, int32_t branch, int32_t level);

bool HasTuneTool(int32_t branch);
Refusal BuyTuneTool(int32_t branch);

int64_t TuneCost(const Car& car, int32_t branch);  // of the next level
Refusal Tune(Car& car, int32_t branch);

}  // namespace Game
