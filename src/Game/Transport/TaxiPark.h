// TaxiPark: cars that others drive for the player. Each earns by its tariff as long as it is on the line.
// What may happen to it there: RoadStops.h. Where it earns more: TaxiZones.h. Who drives it: TaxiDrivers.h.
#pragma once
#include <string>
#include <vector>

#include "Game/Model.h"

namespace Game {

inline constexpr int32_t OldestTaxi = 2010;
bool Passenger(const Car& car);    // neither a commercial vehicle nor a motorcycle
bool HasTaxiPark(int32_t region);  // a site of his own

struct Tariff {
    std::string name;  // of its class
    int64_t perMin = 0;
};
Tariff TaxiTariff(const Car& car);

Refusal TaxiCheck(const Car& car);
Refusal StartTaxi(Car& car, const Renter* driver = nullptr);  // without one the park finds somebody
Refusal RecallCheck(const Car& car);
Refusal RecallTaxi(Car& car);                             // the player's own wish
void StopTaxi(Car& car, const std::string& reason = {});  // a reason that isn't the player's own is told
void TickTaxi(Car& car, double now);

// The latest rides, the newest first. Being sent somewhere is a ride without a fare.
struct TaxiRide {
    std::string route;
    int64_t fare = 0;
    double time = 0;
};
inline constexpr size_t RidesKept = 6;
std::vector<TaxiRide> TaxiRides(const Car& car);
void AddTaxiRide(Car& car, const TaxiRide& ride);

}  // namespace Game
