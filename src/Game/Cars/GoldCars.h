// Gold editions: special cars whose model is the plain one's name with " Gold Edition" behind it.
#pragma once
#include "Game/Model.h"
#include "Game/Tables/RuleTables.h"

namespace Game {

int32_t GoldModel(const GoldCar& offer);  // row of Data::Cars
void GrantGold(const GoldCar& offer);     // a gift, with plate and insurance
bool GoldUpgrade(Car& car);  // a gold car that still has its plain model gets the gold one; true when changed

}  // namespace Game
