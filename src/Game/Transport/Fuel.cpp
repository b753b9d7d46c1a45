/*
 * Keeps the fuel of cars, the strength of the driver and the wash. Fuel and Energy work out the
 * present value from what is stored, so other code should read those and not the raw fields.
 * Refuel, Cafe and Wash check first, then pay, and change the state only once Pay has succeeded.
 */
#include "Game/Transport/Fuel.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

const std::string Station = "АЗС «Вендаро Ойл»: ";
constexpr double CleanFor = 1800;

struct SnackRow {
    const char* name;
    int64_t price;
    float energy;
};
constexpr std::array<SnackRow, 3> snacks{
    {{"Капучино", 190, 30}, {"Хот-дог", 260, 20}, {"Энергетик", 230, 45}}};

// A car of 120 hp has 0.3 + 0.7 = 1, so ten cells cost it 5 litres.
float Thirst(const Car& car) { return static_cast<float>(M(car).hp) / 400 + 0.7f; }

}  // namespace

// The tank

float Tank(const Car& car) {
    // 45 litres up to 100 hp, 51 at 200 hp, and 69 from 500 hp on.
    return std::nearbyint(45 + 0.06f * static_cast<float>(std::clamp(M(car).hp - 100, 0, 400)));
}

float Fuel(const Car& car) {
    const float first = 0.6f * Tank(car);  // of a car that was never filled
    // A negative number marks a car never filled; an empty tank is 0.
    return car.fuel < 0 ? first : std::min(car.fuel, Tank(car));
}

float FuelUse(const Car& car, int32_t cells) { return static_cast<float>(cells) * 0.5f * Thirst(car); }

float FuelFareK(const Car& car) { return Fuel(car) > 0 ? Data::At(Grades(), car.fuelGrade).fareK : 1; }

float FuelPrice(int32_t grade) {
    // A region coefficient of 1 gives 1.02; from 1.6 on it stays at 1.08.
    const float city = std::min(1.6f, RegCoef(Location())) * 0.1f + 0.92f;
    return std::nearbyint(city * Data::At(Grades(), grade).price * 10) / 10;
}

Refusal Refuel(Car& car, int32_t grade, float litres) {
    if (!Has(S->cars, car)) return NoCar;
    const float before = Fuel(car);
    litres = std::min(litres, Tank(car) - before);
    // Written with a negation so that NaN is refused as well.
    if (!(litres >= 0.5f)) return "Бак уже полный";
    if (CarRegion(car) != Location()) return "Машина в другом городе";
    const int64_t price = Data::RoundTo(static_cast<int64_t>(litres * FuelPrice(grade)), 1);
    const MoneyFor money(car);
    if (!Pay(price, Station + Data::At(Grades(), grade).name + " · " +
                        Fmt::UpTo(static_cast<double>(litres), 1) + " л"))
        return "Недостаточно средств";
    // The new grade counts once at least as much is poured in as was there: onto 20 litres, 15
    // keep the old grade and 25 change it.
    if (litres >= before) car.fuelGrade = std::clamp(grade, 0, static_cast<int32_t>(Grades().size()) - 1);
    car.fuel = before + litres;
    MarkChanged();
    return {};
}

// The driver

float Energy() {
    // Nothing is written as he rests: the points are added on reading. A clock set back takes none
    // away.
    const double rested = S->energyAt > 0 ? std::max(0.0, Now() - S->energyAt) / 60 : 0;
    return static_cast<float>(std::min(100.0, static_cast<double>(S->driverEnergy) + rested));
}

void SetEnergy(float energy) {
    S->driverEnergy = std::clamp(energy, 0.0f, 100.0f);
    // Both fields go together; a new strength with the old time would count the same rest twice.
    S->energyAt = Now();
}

Refusal Cafe(int32_t snack) {
    if (Energy() >= 99) return "Вы и так бодры";
    auto& [name, price, energy] = Data::At(snacks, snack);
    if (!Pay(price, Station + name)) return "Недостаточно средств";
    SetEnergy(Energy() + energy);
    if (snack == EnergyDrink) S->driverRating = std::max(1.0f, S->driverRating - 0.01f);
    MarkChanged();
    return {};
}

// The wash

bool Clean(const Car& car) { return car.washUntil > Now(); }

int64_t WashPrice() {
    // A cheap region does not lower the price below 690.
    return Data::RoundTo(static_cast<int64_t>(std::max(1.0f, RegCoef(Location())) * 690), 10);
}

Refusal Wash(Car& car) {
    if (!Has(S->cars, car)) return NoCar;
    if (Clean(car)) return "Машина ещё чистая";
    const MoneyFor money(car);
    if (!Pay(WashPrice(), Station + "мойка " + M(car).name)) return "Недостаточно средств";
    car.washUntil = Now() + CleanFor;
    car.cond = std::min(100.0f, car.cond + 0.5f);
    MarkChanged();
    return {};
}

}  // namespace Game
