// TaxiLicense: what a car needs to carry passengers.
#pragma once
#include "Game/Model.h"

namespace Game {

int32_t TaxiClassOf(const Car& car);  // 0 to 4 by its value; names: TaxiClasses (RuleTables.h)

}  // namespace Game
