// Performance: how a car drives. Races and the cards of cars compare these figures. Single precision
// throughout: two players see the same race.
#pragma once
#include "Game/Model.h"

struct Perf {
    float hp = 0;
    float accel = 0;  // seconds to 100 km/h
    float top = 0;    // km/h
    float handling = 0;
    float weight = 0;  // kilograms
};

namespace Game {

Perf PerfOf(const Car& car);    // with its tuning and in its condition
Perf RacePerf(const Car& car);  // gold editions show all they can

Perf BasePerf(int32_t model);                         // as built
void Derive(Perf& perf, float aero, float handling);  // accel, top and handling from hp and weight
int32_t Rating(const Perf& perf);                     // 0 to 9999

}  // namespace Game
