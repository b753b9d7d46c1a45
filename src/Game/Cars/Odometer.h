// Odometer: winding it back. Generated buyers then think more of the car, unless they look into its history;
// the workshop goes by the true mileage.
#pragma once
#include "Game/Model.h"

namespace Game {

int32_t RollbackMin(const Car& car);  // the lowest reading that looks possible
int64_t RollbackPrice(const Car& car, int32_t toKm);
Refusal Rollback(Car& car, int32_t toKm);  // to whole thousands

bool Rolled(const Car& car);
double OdoK(const Car& car);                      // what buyers think of its price, against the true one
double OdoKAfter(const Car& car, int32_t toKm);   // the same after a rollback
double OdoShare(int32_t reading, int32_t taken);  // of the kilometres that were taken off, 0 to 0.8

}  // namespace Game
