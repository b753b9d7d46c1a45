// Rides: the player drives passengers himself, in a car of his own. How a shift is driven is in TaxiShift.h;
// here stand who may drive, what a ride costs and what it leaves behind. Its length counts in cells of the
// city map.
#pragma once
#include "Game/Model.h"

namespace Game {

Refusal TaxoCheck(const Car& car);  // why it cannot take orders now
int32_t TaxoClass(const Car& car);  // row of Game::TaxoClasses
int64_t TaxoFare(const Car& car, int32_t cells);

// The passenger has arrived and gives 1 to 5 stars. Returns what the driver was paid; 0 when the car is no
// longer his, or he himself has gone.
int64_t TaxoRide(Car& car, int32_t cells, bool late, int32_t stars);

// While a shift lasts its car does nothing else. One that was never ended, because the phone went off, ends
// by itself and changes nothing.
void BeginShift(Car& car);
bool OnShift(const Car& car);
void EndShift(Car& car);

}  // namespace Game
