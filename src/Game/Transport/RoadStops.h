// RoadStops: the traffic police stop a driver of the taxi park. For three minutes the player decides: he pays
// the fine, settles it on the spot or lets the driver flee. Then it settles itself. Meanwhile the car earns
// nothing.
//
// A stop is settled once: whatever is tapped later finds it gone, and does nothing.
#pragma once
#include <memory>
#include <string>

#include "Game/Model.h"
#include "Game/OfPlayer.h"

namespace Game {

inline constexpr int32_t WantedCar = 3;  // TaxiStop::kind, row of StopKinds: the police take the car away

inline constexpr const char* DriverStopped = "ДПС остановили водителя";  // title of the note

bool TaxiPolice(Car& car, double seconds, bool inZone);  // may stop a car for its last seconds of work
std::shared_ptr<TaxiStop> StopFor(const Car& car);

Refusal StopPay(const TaxiStop& stop);
int64_t BribeCost(const TaxiStop& stop);
int32_t BribeChance(const TaxiStop& stop);  // percent
// These tell what became of the car, if anything did.
std::string StopBribe(const TaxiStop& stop, bool& taken);
std::string StopChase(const TaxiStop& stop, bool escaped);

inline OfPlayer<int32_t> fleeingStop;  // id of the stop whose driver is fleeing just now: it waits for him
void TickStops(double now);

}  // namespace Game
