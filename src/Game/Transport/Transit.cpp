/*
 * Sends cars to another region and lets them arrive. SendOff writes the route and the times into
 * the car and is shared with the player's own trips; StartTransit adds the checks and the payment
 * for a carrier. FinishTransit ends either kind, telling them apart by Car::job.
 */
#include "Game/Transport/Transit.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Travel.h"

namespace Game {

int64_t TransitCost(int32_t model, int32_t from, int32_t to) {
    const float perKm = Data::At(Data::Cars(), model).kind == CarModel::Ordinary ? 28 : 55;
    // An ordinary car over 1,000 km costs 28,000, any other kind 55,000. Over 100 km the 2,800 are
    // raised to 5,000.
    const auto price = static_cast<int64_t>(Data::Km(from, to) * perKm);
    return std::max<int64_t>(5000, Data::RoundTo(price, 500));
}
int64_t TransitCost(const Car& car, int32_t to) { return TransitCost(car.model, CarRegion(car), to); }

double TransitSeconds(const Car& car, int32_t to) {
    // 700 km take a minute, so 1,400 km take 120 seconds; below 350 km it stays at 30.
    return std::max(30.0, static_cast<double>(Data::Km(CarRegion(car), to)) / 700 * 60);
}

std::string StaysAway(int32_t model) {
    const int32_t here = Location();
    if (here == S->region) return {};
    return " Машина останется в городе " + RegionOf(here).city + ". Автовоз домой — " +
           Fmt::Rub(TransitCost(model, here, S->region)) + ".";
}

// Neither charges nor checks anything, and leaves Car::job alone: a caller who drives the car
// himself must set OwnDrive.
void SendOff(Car& car, int32_t from, int32_t to, double seconds) {
    car.state = CarState::Transit;
    car.jobFrom = from;
    car.jobTo = to;
    car.jobStart = Now();
    car.busyUntil = Now() + seconds;
}

Refusal StartTransit(const Car& asked, int32_t to) {
    auto car = Held(S->cars, asked);
    if (!car) return NoCar;
    if (Busy(*car)) return "Машина занята";
    if (!Data::Has(Data::Regions(), to)) return "Нет такого города";
    const int32_t from = CarRegion(*car);
    if (to == from) return "Машина уже в этом регионе";
    const int64_t cost = TransitCost(*car, to);
    const MoneyFor money(*car);
    if (!Pay(cost, "Автовоз: " + RegionOf(from).city + " → " + RegionOf(to).city))
        return "Недостаточно средств";
    // The carrier's price counts as money put into the car.
    car->invested += cost;
    SendOff(*car, from, to, TransitSeconds(*car, to));
    MarkChanged();
    return {};
}

void FinishTransit(Car& car) {
    const bool driven = car.job == OwnDrive;
    // ParkAfterTrip sets the mileage and wear of such a car when the trip ends, so it must not
    // become idle here before that.
    if (driven && Traveling()) return;  // it arrives with him
    car.state = CarState::Idle;
    car.region = car.jobTo;
    if (driven)
        car.job.clear();
    else
        Notify(AppId::Garage, "Машина доставлена", CarName(car) + " прибыла " + IntoCity(car.jobTo));
    MarkChanged();
}

}  // namespace Game
