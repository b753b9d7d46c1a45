/*
 * Sells tuning equipment and raises a car's tuning levels one at a time. A branch number is the
 * common key: it picks the field of the car, the equipment, the name and the price factor. Tune
 * needs the equipment from BuyTuneTool and a car that is free, pays, and only then writes the
 * level; both purchases save at once.
 */
#include "Game/Cars/Tuning.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Save/Save.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"

namespace Game {
namespace {

int32_t Car::* LevelOf(int32_t branch) {
    // The position is the branch number, so this order must match the rows of TuneTools, TuneNames
    // and TuneK.
    static constexpr std::array levels = {&Car::tEng,  &Car::tTurbo, &Car::tTrans,
                                          &Car::tSusp, &Car::tTires, &Car::tLight};
    return Data::At(levels, branch);
}

// Meant for the moment after Pay has refused, when the money is still untouched and the difference
// is what is missing.
std::string Lacking(int64_t price) { return "Не хватает " + Fmt::Rub(price - Spendable()); }

}  // namespace

int32_t TuneLevel(const Car& car, int32_t branch) { return car.*LevelOf(branch); }
void SetTune(Car& car, int32_t branch, int32_t level) { car.*LevelOf(branch) = level; }

bool HasTuneTool(int32_t branch) { return std::ranges::count(S->tuneTools, branch) > 0; }

Refusal BuyTuneTool(int32_t branch) {
    const auto& tool = Data::At(TuneTools(), branch);
    if (HasTuneTool(branch)) return "Уже есть";
    if (S->garage < tool.garageReq)
        return "Нужен гараж уровня «" + Data::At(Data::Garages(), tool.garageReq).name + "»";
    if (!Pay(tool.price, "Оборудование: " + tool.name)) return Lacking(tool.price);
    S->tuneTools.push_back(branch);
    Save();
    MarkChanged();
    return {};
}

int64_t TuneCost(const Car& car, int32_t branch) {
    const auto fair = static_cast<float>(GoodPrice(car.model, car.year));
    // 2.5% of the fair price within fixed bounds: a car of 1,000,000 would give 25,000 and is
    // raised to 40,000.
    const float base = std::clamp(0.025f * fair, 40'000.0f, 6'000'000.0f);
    // Each level costs more than the one before: the first takes the factor 1, the second about
    // 2.64, the third about 4.66.
    const float steep = std::pow(static_cast<float>(TuneLevel(car, branch) + 1), 1.4f);
    return Data::RoundTo(static_cast<int64_t>(base * Data::At(TuneK(), branch) * steep), 1000);
}

Refusal Tune(Car& car, int32_t branch) {
    if (!Has(S->cars, car)) return "Машина не найдена";
    if (auto why = BusyWith(car); !why.empty()) return why;
    if (!HasTuneTool(branch)) return "Нужно оборудование: " + Data::At(TuneTools(), branch).name;
    const int32_t level = TuneLevel(car, branch) + 1;
    if (level > TuneMax) return "Максимальный уровень";

    const auto& kind = Data::At(TuneNames(), branch);
    // TuneCost prices the level after the present one, so it must be asked before SetTune;
    // afterwards it would give the cost of the next step.
    const int64_t cost = TuneCost(car, branch);
    if (!Pay(cost, "Тюнинг (" + kind + " " + std::to_string(level) + "): " + CarName(car)))
        return Lacking(cost);
    SetTune(car, branch, level);
    car.invested += cost;
    AddXp(15);
    Save();
    MarkChanged();
    Hooks::Activity("Тюнинг " + CarName(car) + ": " + kind + " → " + std::to_string(level), cost);
    return {};
}

}  // namespace Game
