/*
 * Works out the busy zones of a region from the clock alone and sends drivers to them. Nothing is
 * stored about the zones: Zones builds the same list again for as long as the period lasts. The
 * car therefore keeps its own copy of the name, multiplier and end, from which its income is
 * reckoned later.
 */
#include "Game/Transport/TaxiZones.h"

#include <algorithm>
#include <cmath>

#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Map/City.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiPark.h"

namespace Game {

// Or the next one that no other zone has: a car goes by the name of its zone.
static std::string FreeName(const std::string& drawn, const std::vector<Zone>& zones) {
    // The drawn name must come from ZoneNames, and that list must be longer than the zones already
    // made, or the search would not end.
    const auto& names = ZoneNames();
    auto name = std::ranges::find(names, drawn);
    while (std::ranges::count(zones, *name, &Zone::name))
        if (++name == names.end()) name = names.begin();
    return *name;
}

std::vector<Zone> Zones(int32_t region) {
    constexpr int32_t attempts = 3;
    const auto window = static_cast<int64_t>(Now() / ZonePeriod);
    // The seed depends only on period and region. Adding, dropping or reordering a draw below
    // would change the zones for everybody.
    Engine::Random chance(
        static_cast<int32_t>(window * 977 % 2'147'483'647 + int64_t{region} * 31));  // wraps
    const auto& city = MapView::Grid(region);
    std::vector<Zone> zones;
    for (int32_t n = 0; n < attempts; n++) {
        Zone zone;
        zone.i = chance.Range(1, static_cast<int32_t>(city.streetX.size()) - 1);
        zone.j = chance.Range(1, static_cast<int32_t>(city.streetY.size()) - 1);
        // A place drawn twice is dropped without another try, so there may be fewer than three;
        // the first always stays.
        if (std::ranges::any_of(zones, [&](auto& z) { return z.i == zone.i && z.j == zone.j; })) continue;
        // Gives 1.3 to 2.1 in tenths: a sample of 0.5 makes 1.7. About one zone in eight gets 2.5
        // instead.
        const double mult = std::nearbyint((chance.Sample() * 0.8 + 1.3) * 10) / 10;
        zone.mult = chance.Sample() < 0.12 ? 2.5f : static_cast<float>(mult);
        zone.name = FreeName(chance.Pick(ZoneNames()), zones);
        zone.until = static_cast<double>(window + 1) * ZonePeriod;
        zones.push_back(std::move(zone));
    }
    return zones;
}

Refusal SendToZone(Car& car, const Zone& zone) {
    if (!Has(S->cars, car)) return NoCar;
    if (car.state != CarState::Taxi) return "Машина не на линии";
    if (car.taxiStopped) return "Водителя остановили ДПС";
    car.taxiZone = zone.name;
    car.taxiZoneMult = zone.mult;
    car.taxiZoneUntil = zone.until;
    AddTaxiRide(car, {"→ " + zone.name + " · спрос ×" + Fmt::Dec(static_cast<double>(zone.mult)), 0, Now()});
    MarkChanged();
    return {};
}

bool InZone(const Car& car) { return Now() < car.taxiZoneUntil; }

bool InZone(const Car& car, const Zone& zone) {
    return InZone(car) && car.taxiZone == zone.name && car.taxiZoneMult == zone.mult;
}

}  // namespace Game
