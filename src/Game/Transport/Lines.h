// Lines: buses on their routes and lorries on shifts in the city earn every minute, wear out, and come back
// to the depot when they no longer can. At most PerLine vehicles share a route or a shift. Tractor units make
// trips between cities instead: Trips.h. Who goes where by himself: Dispatch.h.
//
// A vehicle at work has the state Line; its Car::job is "bus:3", "cargo:1" or "trip:" with the contract's id.
#pragma once
#include "Game/Model.h"

struct BusRoute;

namespace Game {

bool OnTrip(const Car& car);  // between cities; else a vehicle in the state Line is on a route or a shift

// Roubles a minute. Routes are rows of Data::BusRoutes, shifts of Data::CargoShifts.
int64_t BusIncome(const Car& car, int32_t route);
int64_t CargoIncome(const Car& car, int32_t shift);
int64_t LineIncome(const Car& car);  // on its present line; 0 without one

std::string BusJob(int32_t route);  // as Car::job
std::string CargoJob(int32_t shift);
int32_t OnLine(const std::string& job);              // vehicles on it now
bool Serves(const Car& bus, const BusRoute& route);  // small ones stay in their city
// Whether one more like it would find a line: places are few, and his idle vehicles come first.
bool LineLeftFor(const Car& vehicle);

// Whether it may work at all, as a vehicle of this kind (CarModel::kind).
Refusal LineCheck(const Car& car, int32_t kind);
void SetOff(Car& car, const std::string& job);  // with a driver of its own, and no further questions

Refusal StartBus(Car& car, int32_t route);
Refusal StartCargo(Car& car, int32_t shift);
void StopLine(Car& car, const std::string& reason = {});  // a reason that isn't the player's own is told
void TellReturn(const Car& car, const std::string& reason, int64_t earned);
inline constexpr const char* NoInsurance = "закончилось ОСАГО";

void WorkOnLine(Car& car, double now);  // a step of time
void PayLines(double now);              // what all lines have earned, every 30 s
void PayLines();                        // at once

}  // namespace Game
