/*
 * Prices cars for the wheel and turns stakes into chances and prizes. UpgMarket does the pricing,
 * both for a car that is staked and for a new one that is aimed at, and CarChance compares the
 * two. The results depend only on the arguments and the car table, so equal input gives an equal
 * chance wherever it is asked.
 */
#include "Game/Chance/Wheel.h"

#include <algorithm>
#include <cmath>

#include "Game/Tables/Data.h"

namespace Game {
namespace {

constexpr float Edge = 0.95f, CarEdge = 0.92f;  // what is left after the house's share
// Limits car stakes only. Money needs no such limit, as the lowest multiplier gives 0.95 / 1.5 =
// 0.63.
constexpr double MaxChance = 0.8;

// The value's share by condition
constexpr std::array<double, 7> upgCondX{0, 20, 40, 60, 80, 90, 100},
    upgCondY{0.22, 0.42, 0.62, 0.82, 0.96, 1.03, 1.12};

// Goes in a straight line between the table's points: a condition of 70 lies halfway from 60 to 80
// and gives 0.89.
double UpgCond(double cond) {
    cond = std::clamp(cond, 0.0, 100.0);
    for (size_t i = 0; i + 1 < upgCondX.size(); i++)
        if (cond <= upgCondX[i + 1])
            return upgCondY[i] +
                   (upgCondY[i + 1] - upgCondY[i]) * (cond - upgCondX[i]) / (upgCondX[i + 1] - upgCondX[i]);
    return upgCondY.back();
}

double TitleFactor(int32_t pts) { return pts == 1 ? 0.94 : pts == 2 ? 0.62 : 1; }

}  // namespace

int64_t UpgMarket(int32_t index, int32_t year, int32_t cond, int32_t pts) {
    if (!Data::Has(Data::Cars(), index)) return 0;
    const auto& model = Data::Cars()[static_cast<size_t>(index)];
    // The place of the year between the model's first and last, from 0 to 1; years outside are
    // pulled to the nearer end. A model of a single year counts as 1, which avoids a division by
    // zero.
    const double grown = model.y0 == model.y1 ? 1
                         : year < model.y0
                             ? 0
                             : double(std::min(year, model.y1) - model.y0) / (model.y1 - model.y0);
    const double rise = static_cast<double>(model.p1) / static_cast<double>(std::max<int64_t>(1, model.p0));
    // The price grows by ratio, not by equal steps: from 1,000,000 to 4,000,000, the middle year
    // gives 2,000,000.
    const double base = static_cast<double>(model.p0) * std::pow(rise, grown);
    return static_cast<int64_t>(TitleFactor(pts) * base * UpgCond(cond));
}

int64_t UpgValue(const Car& car) {
    return UpgMarket(car.model, car.year, static_cast<int32_t>(std::nearbyint(car.cond)), car.pts);
}

int64_t TargetValue(int32_t model) {
    return Data::Has(Data::Cars(), model)
               ? UpgMarket(model, Data::Cars()[static_cast<size_t>(model)].y1, 100, 0)
               : 0;
}

// Adds a tenth without passing AdCap: 0.5 becomes 0.55, 0.65 becomes 0.7, and 0.75 stays.
float WithAdvert(float chance) {
    constexpr float Boost = 1.1f;
    return chance < AdCap ? std::min(AdCap, chance * Boost) : chance;
}

float MoneyChance(float mult, bool ad) {
    const float chance = Edge / mult;
    return ad ? WithAdvert(chance) : chance;
}

// 600,000 staked on a car worth 1,200,000 gives 0.5 * 0.92 = 0.46.
float CarChance(int64_t value, int64_t top, int64_t target, bool ad) {
    if (target < 1) return 0;
    const double share = static_cast<double>(value + std::max<int64_t>(0, top)) / static_cast<double>(target);
    const auto chance = static_cast<float>(std::min(MaxChance, share * static_cast<double>(CarEdge)));
    return ad ? WithAdvert(chance) : chance;
}

int64_t SpinPrize(int64_t stake, float mult) {
    return static_cast<int64_t>(static_cast<double>(mult) * static_cast<double>(stake));
}

bool CanBeWon(int32_t index) {
    constexpr int32_t Limited = 3;
    if (!Data::Has(Data::Cars(), index)) return false;
    const auto& model = Data::Cars()[static_cast<size_t>(index)];
    return model.kind == CarModel::Ordinary && !model.custom && model.excl < Limited;
}

// A stake of 100,000 reaches cars from 115,000 to 3,000,000; a tolerance widens both ends.
bool InReach(int64_t stake, int64_t target, double tolerance) {
    const auto have = static_cast<double>(stake), wanted = static_cast<double>(target);
    return have * 1.15 * (1 - tolerance) <= wanted && wanted <= have * 30 * (1 + tolerance);
}

}  // namespace Game
