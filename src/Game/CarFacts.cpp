/*
 * Derives a car's name, short state, valid plate kind and worth from its own fields and its
 * model's row. The money builds up in steps: GoodPrice gives the price for model, year and region,
 * and Value scales it by condition, upgrades and papers. The car is only read, so a changed field
 * shows at the next call.
 */
#include "Game/CarFacts.h"

#include <algorithm>

#include "Game/DataRules.h"
#include "Game/GameClock.h"
#include "Game/Plates.h"

namespace Game {

std::shared_ptr<Car> CarById(int32_t id) { return ById(S->cars, id); }
std::string CarName(const Car& car) { return M(car).name + ", " + std::to_string(car.year); }

static std::string LineWord(int32_t kind) {
    if (kind == CarModel::Bus) return "На маршруте";
    return kind == CarModel::TruckTractor ? "В рейсе" : "На смене";
}

std::string StateShort(const Car& car) {
    const int32_t kind = M(car).kind;
    switch (static_cast<CarState>(car.state)) {
        case CarState::Work:
            return "В работе";
        case CarState::Rent:
            return "В аренде";
        case CarState::Taxi:
            return "На линии";
        case CarState::Sto:
            return "На СТО";
        case CarState::Listed:
            return "В продаже";
        case CarState::Transit:
            return "В пути";
        case CarState::Line:
            return LineWord(kind);
        // Takes in each state not listed above; the word then depends on the model's kind alone.
        default:
            return kind > CarModel::Ordinary ? "На базе" : "В гараже";
    }
}

// A special plate belongs to one number: with another one the car is ordinary again.
int32_t PlateKindOf(const Car& car) {
    const bool special = car.plateKind > 0 && car.registered && !car.plateNum.empty();
    // The key is worked out anew from the present number and region, and a mismatch gives 0.
    return special && car.plateKey == Plates::Key(car.plateNum, car.plateReg) ? car.plateKind : 0;
}

int64_t GoodPrice(int32_t model, int32_t year, int32_t region) {
    const auto price = static_cast<float>(Data::At(Data::Cars(), model).PriceFor(year));
    return static_cast<int64_t>(price * RegCoef(region));
}

double PtsK(int32_t pts) { return pts == 1 ? 0.94 : pts == 2 ? 0.62 : 1; }

int32_t TuneLevels(const Car& car) {
    return car.tEng + car.tTurbo + car.tTrans + car.tSusp + car.tTires + car.tLight;
}

// With 1,000,000 after condition, stage 2 and 5 tuning levels, a registered car without kit and
// with pts 0 gets 1.10 * 1.04, so 1,144,000. modsValue joins after the factors, so poor papers
// don't reduce it, and a negative one counts as 0.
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
