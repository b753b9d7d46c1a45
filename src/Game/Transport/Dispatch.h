// Dispatch: who sends the fleet to work. At the player's word, or by himself every 15 seconds, the dispatcher
// gives each idle vehicle the best route, shift or contract that is free, the dearest vehicles first.
#pragma once
#include "Game/Model.h"

namespace Game {

int32_t DispatchAll(bool automatic);  // how many went; by himself he spares those with Car::noAutoTrips
Refusal WhyNoneCanGo();               // "": some that wait lack only a line or an order

// Steps of time
void AutoTrips(double now);
void TickLine(Car& car, double now);  // of each vehicle at work
void FlushFleet(double now);          // pays and tells what has gathered

}  // namespace Game
