/*
 * Prices a car as the market's own buyers see it and turns an asked price into odds and waiting
 * time. Worth comes first; Most, Chance and NextLook take its result, so all of them judge by the
 * same figure. Nothing is stored here.
 */
#include "Game/Trade/Buyers.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Odometer.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Import.h"

namespace Game::Buyers {
namespace {

constexpr int64_t Step = 1000, Million = 1'000'000;
constexpr int64_t MostOfWorth = 106;  // percent

// Up to a whole thousand: prices are named in thousands, and none is to miss its buyers by that.
int64_t ShareOf(int64_t worth, int64_t percent) { return (worth * percent / 100 + Step - 1) / Step * Step; }

}  // namespace

bool Want(const Car& car) { return M(car).kind == CarModel::Ordinary; }

int64_t Worth(const Car& car, bool showroom, double now) {
    double value = static_cast<double>(Value(car));
    if (showroom) value *= 1.06;
    if (Import::Fresh(car, now)) value *= 1.12;
    return static_cast<int64_t>(value * OdoK(car));
}

bool Resold(const Car& car) { return !car.cm.empty() || FromDealer(car); }

// A stolen car has limit 0, so Most gives 0 too; one that was never resold has no limit but its
// worth.
int64_t Limit(const Car& car) {
    if (car.stolen) return 0;
    return Resold(car) ? M(car).p1 * LeastResold / 100 : std::numeric_limits<int64_t>::max();
}

int64_t Most(const Car& car, int64_t worth) { return std::min(Limit(car), ShareOf(worth, MostOfWorth)); }

// With a worth of 1,000,000, asking 900,000 gives 0.95, 1,050,000 gives 0.45 and 1,300,000 gives
// 0.03.
double Chance(int64_t price, int64_t worth) {
    auto upTo = [=](int64_t percent) { return price <= ShareOf(worth, percent); };
    return upTo(90) ? 0.95 : upTo(100) ? 0.75 : upTo(110) ? 0.45 : upTo(125) ? 0.18 : 0.03;
}

// Begun millions multiply the wait: 2,300,000 counts as 3, so 180 to 540 seconds. A worth of 0
// counts as one million.
double NextLook(int64_t worth, Engine::Random& chance) {
    const int64_t millions = std::max<int64_t>(1, (worth + Million - 1) / Million);
    return static_cast<double>(chance.Range(60.0f, 180.0f)) * static_cast<double>(millions);
}

// A tenth, but at least one Step of the price is left to pay.
int64_t CutFor(int64_t price) {
    return std::min(price - Step,
                    Data::RoundTo(static_cast<int64_t>(0.1 * static_cast<double>(price)), Step));
}

}  // namespace Game::Buyers
