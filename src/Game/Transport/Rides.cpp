/*
 * Decides whether a car may carry passengers, prices a ride and settles it on arrival. A shift is
 * nothing but marks on the car, its state, busyWhat and busyUntil, set by BeginShift and taken off
 * by EndShift. TaxoRide doesn't look at them: it asks only that the car is still owned and the
 * player is free, then books the fare before it changes rating, wear, energy and experience.
 */
#include "Game/Transport/Rides.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Income.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Fuel.h"

namespace Game {
namespace {

constexpr int32_t OldestYear = 2010;
constexpr int32_t CellKm = 2;
constexpr double ShiftHours = 10;
// OnShift knows a shift by the first word of this text. If the two differ, EndShift leaves the car
// at work.
constexpr const char* Driving = "ZuzovIZ: вы за рулём";

int64_t Tip(const Car& car, int64_t pay) {
    // A clean car is tipped in 52.5% of the rides it is asked for, another in 35%; energy below 30
    // halves either.
    float chance = Clean(car) ? 0.525f : 0.35f;
    if (Energy() < 30) chance /= 2;
    return R.Sample() < static_cast<double>(chance)
               ? Data::RoundTo(static_cast<int64_t>(static_cast<double>(pay) * 0.15), 10)
               : 0;
}

void WearOut(Car& car, int32_t cells, int64_t pay) {
    // The distance caps the wear: 10 cells allow at most 10 * 0.15 * 0.25 = 0.375 points, however
    // high the pay.
    const float wear = std::min(static_cast<float>(cells) * 0.15f * 0.25f, WearFor(car, pay, 0.65f));
    // Rides wear no car below 30. The outer min keeps one that is already at 20 from being lifted
    // to 30.
    car.cond = std::min(car.cond, std::max(30.0f, car.cond - wear));
    car.mileage += cells * CellKm;
    car.realMileage += cells * CellKm;
    car.fuel = std::max(0.0f, Fuel(car) - FuelUse(car, cells));
}

}  // namespace

Refusal TaxoCheck(const Car& car) {
    if (S->bizForm < 1) return "Нужен статус самозанятого (Zezodezi → Бизнес)";
    if (M(car).kind != CarModel::Ordinary || M(car).Moto()) return "Только легковые машины";
    if (car.year < OldestYear) return "Агрегатор берёт машины от 2010 года";
    if (auto why = BusyWhy(car); !why.empty()) return why;
    if (CarRegion(car) != Location()) return "Машина в другом городе";
    if (car.cond < 50) return "Нужно состояние от 50%";
    if (Jailed()) return "Вы под стражей";
    if (Traveling()) return "Вы в дороге";
    if (Fuel(car) < 3) return "Бак почти пуст — заправьтесь на АЗС";
    if (Energy() < 10) return "Вы вымотались — кофе на АЗС или отдых";
    return UseCheck(car);
}

// Goes by model and year, so the condition of this car doesn't change its class. A price right on
// a limit belongs to the higher class.
int32_t TaxoClass(const Car& car) {
    const int64_t price = GoodPrice(car.model, car.year);
    return price < 1'500'000 ? 0 : price < 3'500'000 ? 1 : price < 8'000'000 ? 2 : 3;
}

int64_t TaxoFare(const Car& car, int32_t cells) {
    // In class 1 a cell costs 95, so 10 cells make 950 + 150 = 1100. The rating then scales it,
    // from 0.9 at one star to 1.1 at five.
    const auto base = static_cast<float>(cells * (40 * TaxoClass(car) + 55) + 150);
    const float driver = S->driverRating / 5 * 0.25f + 0.85f;
    const float fare = base * RegCoef(Location()) * RegionMult(Location()) * driver * TaxoBoost;
    return Data::RoundTo(static_cast<int64_t>(fare * 5 / 9), 10);
}

int64_t TaxoRide(Car& car, int32_t cells, bool late, int32_t stars) {
    if (!Has(S->cars, car) || Jailed() || Traveling()) return 0;
    const float fare = FuelFareK(car) * static_cast<float>(TaxoFare(car, cells));
    auto pay = static_cast<int64_t>(fare * static_cast<float>(Hooks::ClubTaxi() + 100) / 100);
    if (late) pay = static_cast<int64_t>(static_cast<double>(pay) * 0.7);
    // Reckoned from the pay after the cut for being late.
    const int64_t tip = stars == 5 ? Tip(car, pay) : 0;
    Hooks::Stat("taxi", 1);
    const MoneyFor money(car);
    const int64_t paid =
        BizEarn(pay + tip, tip > 0 ? "ZuzovIZ: поездка + чаевые" : "ZuzovIZ: поездка", Revenue::Taxi);

    S->driverEarned += paid;
    S->driverTrips++;
    // The new stars weigh one part in fifty: a single star takes a rating of 5 down to 4.92.
    S->driverRating = std::clamp((S->driverRating * 49 + static_cast<float>(stars)) / 50, 1.0f, 5.0f);
    WearOut(car, cells, pay);
    SetEnergy(Energy() - 5 - static_cast<float>(cells) * 0.4f);
    AddXp(2);
    MarkChanged();
    return paid;
}

void BeginShift(Car& car) {
    car.state = CarState::Work;
    car.busyWhat = Driving;
    car.busyUntil = Now() + ShiftHours * 3600;
    MarkChanged();
}

bool OnShift(const Car& car) { return car.state == CarState::Work && car.busyWhat.starts_with("ZuzovIZ"); }

void EndShift(Car& car) {
    if (!OnShift(car)) return;
    car.state = CarState::Idle;
    car.busyWhat.clear();
    car.busyUntil = 0;
    MarkChanged();
}

}  // namespace Game
