// TaxiZones: for three minutes at a time a few places of every city want more taxis than there are. A driver
// who is sent to one earns more there, and meets the police more often.
#pragma once
#include <string>
#include <vector>

#include "Game/Model.h"

namespace Game {

struct Zone {
    int32_t i = 0, j = 0;  // the crossing of its city's streets (Map/City.h)
    float mult = 1;        // of the income
    std::string name;
    double until = 0;
};
std::vector<Zone> Zones(int32_t region);  // one to three; the same for everybody
Refusal SendToZone(Car& car, const Zone& zone);

bool InZone(const Car& car);
bool InZone(const Car& car, const Zone& zone);

}  // namespace Game
