/*
 * Works out how a car drives in two steps. BaseOf gives the model as built, either from a design's
 * own figures or from weight and power through Derive; PerfCore then adds tuning, stage and
 * condition and holds the result within LimitsOf. The race flag goes through both steps and makes
 * a difference for gold models only.
 */
#include "Game/Cars/Performance.h"

#include <algorithm>
#include <cmath>

#include "Game/Cars/CustomCars.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"

namespace Game {
namespace {

constexpr float GoldBoost = 5;

struct Limits {
    float accelMin, accelMax, topMin, topMax, handlingMin, handlingMax;
};

Limits LimitsOf(int32_t model, bool race) {
    if (!Data::IsGold(model)) return {1.8f, 25, 80, 500, 1, 100};
    if (race) return {0.15f, 25, 80, 3000, 1, 600};
    // The same bounds as at the end of BoostGold for acceleration, top speed and handling.
    // PerfCore clamps again after tuning, so the two places have to change together.
    return {0.6f, 25, 80, 1500, 1, 100};
}

float PerTonne(float hp, float weight) { return hp / (weight / 1000); }

float StockWeight(const CarModel& model) {
    if (model.Moto()) return model.Atv() ? 330 : 200;
    float weight = 6500;
    if (model.kind == CarModel::Ordinary)
        weight = Data::Has(BodyWeight(), model.body) ? BodyWeight()[static_cast<size_t>(model.body)] : 1600;
    return weight + 90 * static_cast<float>(model.cls);
}

// An offroader of class 2 with 500 hp gets 38 + 18 + 10 - 8 = 58 points.
float StockHandling(const CarModel& model) {
    float points = 38 + 9 * static_cast<float>(model.cls);
    if (model.hp > 450) points += 10;
    if (model.body == CarModel::Offroader) points -= 8;
    if (model.body == CarModel::Van) points -= 14;
    if (model.body == CarModel::Hatchback) points += 2;
    return points;
}

void BoostGold(Perf& perf, bool race) {
    perf.hp *= GoldBoost;
    // Fewer seconds are better, so acceleration is divided where the rest is multiplied: 2.5
    // seconds become 0.5, which outside a race is raised to 0.6.
    perf.accel /= GoldBoost;
    perf.top *= GoldBoost;
    perf.handling *= GoldBoost;
    if (race) return;
    perf.accel = std::max(0.6f, perf.accel);
    perf.top = std::min(1500.0f, perf.top);
    perf.handling = std::min(100.0f, perf.handling);
}

Perf BaseOf(int32_t index, bool race) {
    const CarModel& model = Data::At(Data::Cars(), index);
    Perf perf;
    perf.hp = static_cast<float>(model.hp);
    // A design that brings its own figures leaves here, past both Derive and the gold boost.
    if (model.custom && model.bAccel > 0) {
        perf.accel = model.bAccel;
        perf.top = model.bTop;
        perf.handling = model.bHandling;
        perf.weight = CustomCars::ArtWeight(model.art, model.cls);
        return perf;
    }
    perf.weight = StockWeight(model);
    const bool boxy = model.body == CarModel::Offroader || model.body == CarModel::Van;
    Derive(perf, boxy ? 0.9f : 1, StockHandling(model));
    // Has to follow Derive, whose own limits would otherwise cut the boosted figures.
    if (Data::IsGold(index)) BoostGold(perf, race);
    return perf;
}

Perf PerfCore(const Car& car, bool race) {
    const Perf base = BaseOf(car.model, race);
    const Limits limits = LimitsOf(car.model, race);
    auto level = [](int32_t tuning) { return static_cast<float>(tuning); };

    // Full power from a condition of 90 upwards; 45 leaves 0.91 of it and 0 still 0.82.
    const float health = 0.82f + 0.18f * std::clamp(car.cond / 90, 0.0f, 1.0f);
    const float power = base.hp * (1 + 0.07f * level(car.tEng) + 0.1f * level(car.tTurbo)) *
                        (1 + 0.04f * level(car.stage)) * health;
    const float weight = base.weight * (1 - 0.035f * level(car.tLight));

    // Below 1 when the car has more power per tonne than its base. Twice as much gives 0.5, and to
    // the power of 0.75 about 0.59 of the time. The floor of 1 prevents a division by zero.
    const float slower = PerTonne(base.hp, base.weight) / std::max(1.0f, PerTonne(power, weight));
    const float accel = base.accel * std::pow(slower, 0.75f) * (1 - 0.03f * level(car.tTrans)) *
                        (1 - 0.02f * level(car.tTires));
    // Power counts for much less here: twice the power brings about 1.23 times the speed.
    const float top =
        base.top * std::pow(power / std::max(1.0f, base.hp), 0.3f) * (1 + 0.005f * level(car.tTrans));
    const float handling =
        base.handling + 6 * level(car.tSusp) + 4 * level(car.tTires) + 2 * level(car.tLight);

    // Power, top speed and weight are rounded to whole numbers, while acceleration and handling
    // keep their fractions. Power and weight have no limits.
    return {.hp = std::nearbyint(power),
            .accel = std::clamp(accel, limits.accelMin, limits.accelMax),
            .top = std::clamp(std::nearbyint(top), limits.topMin, limits.topMax),
            .handling = std::clamp(handling, limits.handlingMin, limits.handlingMax),
            .weight = std::nearbyint(weight)};
}

}  // namespace

// Power and weight must be set beforehand. 150 hp in 1500 kg are 100 hp per tonne, which gives
// about 8.4 seconds and, with an aero of 1, about 216 km/h.
void Derive(Perf& perf, float aero, float handling) {
    const float perTonne = std::max(PerTonne(perf.hp, perf.weight), 20.0f);
    perf.accel = std::clamp(1100 / std::pow(perTonne, 1.1f) + 1.5f, 1.9f, 25.0f);
    perf.top = std::clamp(std::pow(perf.hp, 0.3f) * 48 * aero, 90.0f, 460.0f);
    perf.handling = std::clamp(handling, 5.0f, 100.0f);
}

Perf BasePerf(int32_t model) { return BaseOf(model, false); }
Perf PerfOf(const Car& car) { return PerfCore(car, false); }
Perf RacePerf(const Car& car) { return PerfCore(car, true); }

int32_t Rating(const Perf& perf) {
    // 8 seconds, 200 km/h and 60 points of handling give 75 + 180 + 132 = 387.
    const float points = 600 / perf.accel + 0.9f * perf.top + 2.2f * perf.handling;
    return static_cast<int32_t>(std::nearbyint(std::clamp(points, 0.0f, 9999.0f)));
}

}  // namespace Game
