// The game's clock and the player's regions. Server time rules everything; the device's own clock never does.
#pragma once
#include <string>
#include <vector>

#include "Engine/Clock.h"
#include "Game/Model.h"

struct Region;

namespace Game {

double Now();                        // server time, Unix seconds
std::string TimeLeft(double until);  // "59:59"; "0:00" when it has passed
int32_t Day();                       // from 1
float DayProgress();
double DayEndsIn();
double DaysToSec(double days);
// True, with `last` moved to now, when more than `seconds` have passed since it, or when the clock went back.
bool Every(double seconds, double& last, double now);
bool Vip();
std::string Clock();  // "7:05"
Engine::Clock::Date GameDate();

const Region& Reg();
const Region& RegionOf(int32_t r);
float RegCoef(int32_t r);
int32_t CarRegion(const Car& car);
std::vector<int32_t> UnlockedRegions();
int32_t LotRegion();

}  // namespace Game
