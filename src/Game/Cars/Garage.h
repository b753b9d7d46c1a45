// Garage: its levels, the tools that it can hold, and the extras that are fitted to cars in it.
// What is done with the tools: Workshop.h.
#pragma once
#include "Game/Model.h"

namespace Game {

Refusal UpgradeGarage();  // to the next level
// An ordinary car takes another place among the ordinary ones, counted from 0; those in between shift.
void MoveBay(const Car& car, int32_t to);
Refusal BuyTool(int32_t index);  // row of Data::Tools
bool HasTool(int32_t index);

// Extras: rows of Mods (RuleTables.h). They add more to the value of a car than they cost.
bool HasMod(const Car& car, int32_t index);
int32_t ModCount(const Car& car);
int64_t ModCost(const Car& car, int32_t index);
int64_t ModGain(const Car& car, int32_t index);  // of value
Refusal ModCheck(const Car& car, int32_t index);
Refusal InstallMod(Car& car, int32_t index);

}  // namespace Game
