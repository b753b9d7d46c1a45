// Transit: cars on their way to another region: on a carrier, or under the player himself (Travel.h).
#pragma once
#include "Game/Model.h"

namespace Game {

int64_t TransitCost(const Car& car, int32_t to);
int64_t TransitCost(int32_t model, int32_t from, int32_t to);
double TransitSeconds(const Car& car, int32_t to);
// A new car stands where its buyer is: told before he pays, "" at home.
std::string StaysAway(int32_t model);
Refusal StartTransit(const Car& car, int32_t to);
void FinishTransit(Car& car);

inline constexpr const char* OwnDrive = "drive";  // Car::job of the one that the player drives
void SendOff(Car& car, int32_t from, int32_t to, double seconds);

}  // namespace Game
