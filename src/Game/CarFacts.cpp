#include "Game/CarFacts.h"

#include <algorithm>

#include "Game/DataRules.h"
#include "Game/GameClock.h"

namespace Game {

std::shared_ptr<Car> CarById(int32_t id) { return ById(S->cars, id); }
std::string CarName(const Car& car) { return M(car).name + ", " + std::to_string(car.year); }

int64_t GoodPrice(int32_t model, int32_t year, int32_t region) {
    const auto price = static_cast<float>(Data::At(Data::Cars(), model).PriceFor(year));
    return static_cast<int64_t>(price * RegCoef(region));
}

double PtsK(int32_t pts) { return pts == 1 ? 0.94 : pts == 2 ? 0.62 : 1; }

int32_t TuneLevels(const Car& car) {
    return car.tEng + car.tTurbo + car.tTrans + car.tSusp + car.tTires + car.tLight;
}

int64_t Value(const Car& car) {
    const float fair = static_cast<float>(GoodPrice(car.model, car.year, CarRegion(car)));
    const float inCondition = fair * Data::CondFactor(car.cond);
    double value = (1 + 0.05 * car.stage) * inCondition * (1 + 0.008 * TuneLevels(car));
    if (car.kit) value *= 1.03;
    if (!car.registered) value *= 0.96;
    value *= PtsK(car.pts);
    return Data::RoundTo(static_cast<int64_t>(value) + std::max<int64_t>(0, car.modsValue), 1000);
}

}  // namespace Game
