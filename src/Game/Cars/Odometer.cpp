/*
 * Winds back the reading of a car, prices that, and tells how much more buyers then think of it.
 * Rollback keeps three figures in step: the reading, the sum of all that was taken off, and the
 * highest mileage known as true. OdoK works from the first two.
 */
#include "Game/Cars/Odometer.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"

namespace Game {
namespace {

int32_t Thousands(int32_t km) { return km / 1000 * 1000; }
double BuyersK(double share) { return 1 + 0.12 * share; }

}  // namespace

int32_t RollbackMin(const Car& car) {
    // A fifth of the present reading in whole thousands: 87,650 km allow 17,000.
    return std::max(1000, Thousands(static_cast<int32_t>(static_cast<float>(car.mileage) * 0.2f)));
}

int64_t RollbackPrice(const Car& car, int32_t toKm) {
    if (toKm >= car.mileage) return 0;
    double share = 0.005;
    // From 0.5% of the car's value up to nearly 3%, by the part taken off: from 100,000 to 20,000
    // km it is 0.005 + 0.025 * 0.8, or 2.5%.
    if (car.mileage > 0) share += 0.025 * (car.mileage - toKm) / car.mileage;
    const auto price = static_cast<int64_t>(share * static_cast<double>(Value(car)));
    return std::max<int64_t>(5000, Data::RoundTo(price, 1000));
}

Refusal Rollback(Car& car, int32_t toKm) {
    if (!Has(S->cars, car)) return "Машины нет в гараже";
    if (Offered(car)) return OfferedWhy;
    const int32_t target = std::max(RollbackMin(car), Thousands(toKm));
    if (target >= car.mileage) return "Новый пробег должен быть меньше текущего";
    const int64_t price = RollbackPrice(car, target);
    if (!Pay(price, "Скрутка пробега: " + CarName(car)))
        return "Недостаточно средств — нужно " + Fmt::Rub(price);
    // After an earlier rollback the reading is below the true mileage, so the larger of the two
    // must stay.
    car.realMileage = std::max(car.realMileage, car.mileage);
    car.odoCut += car.mileage - target;
    car.mileage = target;
    AddHeat(3);
    MarkChanged();
    return {};
}

bool Rolled(const Car& car) { return car.odoCut > 0; }

double OdoShare(int32_t reading, int32_t taken) {
    if (taken < 1) return 0;
    // 60,000 km taken off with 40,000 on the clock give 0.6, and BuyersK makes 1.072 of it.
    return std::min(0.8, taken / std::max(1.0, static_cast<double>(reading) + taken));
}

double OdoK(const Car& car) { return BuyersK(OdoShare(car.mileage, car.odoCut)); }

double OdoKAfter(const Car& car, int32_t toKm) {
    // Looks ahead without touching the car; a reading above the present one takes nothing more
    // off.
    return BuyersK(OdoShare(toKm, car.odoCut + std::max(0, car.mileage - toKm)));
}

}  // namespace Game
