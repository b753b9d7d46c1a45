/*
 * Sells garage levels, tools and extras, and puts the cars in order. Each purchase checks its
 * conditions first, then pays, and only then writes to S or to the car. Tools are kept as a list
 * of row numbers, the extras of a car as bits of car.mods, where the row number is the bit.
 */
#include "Game/Cars/Garage.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"

namespace Game {

Refusal UpgradeGarage() {
    // Levels are rows of the table, so the last level is the one without a row behind it.
    if (!Data::Has(Data::Garages(), S->garage + 1)) return "Максимальный уровень";
    const auto& next = Data::Garages()[static_cast<size_t>(S->garage + 1)];
    if (!Pay(next.price, "Покупка: " + next.name)) return "Недостаточно средств";
    S->garage++;
    AddXp(40);
    Notify(AppId::Garage, "Новый гараж!",
           next.name + ": " + std::to_string(next.slots) + " " +
               Fmt::Plural(next.slots, "место", "места", "мест"));
    MarkChanged();
    return {};
}

void MoveBay(const Car& car, int32_t to) {
    std::vector<size_t> bays;  // where the ordinary cars stand in the list
    for (size_t i = 0; i < S->cars.size(); i++)
        if (M(*S->cars[i]).kind == CarModel::Ordinary) bays.push_back(i);
    // Compared by address: the car must be the object from S->cars, a copy of it is not found.
    auto from = std::ranges::find_if(bays, [&](size_t i) { return S->cars[i].get() == &car; });
    if (from == bays.end()) return;
    // A place beyond either end becomes the first or the last bay. The list cannot be empty here,
    // as the car was just found in it.
    const size_t target = bays[static_cast<size_t>(std::clamp<int64_t>(to, 0, std::ssize(bays) - 1))];
    if (target == *from) return;

    // All between the two places move up by one, and no commercial vehicle changes its order.
    auto cars = S->cars.begin();
    const auto a = static_cast<ptrdiff_t>(*from), b = static_cast<ptrdiff_t>(target);
    // In the list A, bus, B, C the bays are 0, 2 and 3. Moving A to place 2 rotates all four into
    // bus, B, C, A; moving C to place 0 gives C, A, bus, B.
    if (a < b)
        std::rotate(cars + a, cars + a + 1, cars + b + 1);
    else
        std::rotate(cars + b, cars + a, cars + a + 1);
    MarkChanged();
}

bool HasTool(int32_t index) { return std::ranges::count(S->tools, index) > 0; }

Refusal BuyTool(int32_t index) {
    const auto& tool = Data::Tools().at(static_cast<size_t>(index));
    if (HasTool(index)) return "Уже куплено";
    if (S->garage < tool.garageReq) return "Нужен гараж: " + Data::At(Data::Garages(), tool.garageReq).name;
    if (!Pay(tool.price, "Инструмент: " + tool.name)) return "Недостаточно средств";
    S->tools.push_back(index);
    AddXp(10);
    MarkChanged();
    return {};
}

// Row 3 is bit 3, the mask 8. Saved cars rely on this, so a change in the order of Mods would turn
// their extras into others.
bool HasMod(const Car& car, int32_t index) { return (car.mods >> index & 1) != 0; }

int32_t ModCount(const Car& car) {
    int32_t count = 0;
    for (size_t i = 0; i < Mods().size(); i++) count += HasMod(car, static_cast<int32_t>(i));
    return count;
}

// A fixed part and a share of the fair price of the model and year, so earlier extras and the
// car's condition do not alter it.
int64_t ModCost(const Car& car, int32_t index) {
    const auto& mod = Data::At(Mods(), index);
    const auto share = mod.pct * static_cast<float>(GoodPrice(car.model, car.year));
    return Data::RoundTo(mod.fix + static_cast<int64_t>(share), 1000);
}

// Starts from the cost already rounded to thousands, then rounds again.
int64_t ModGain(const Car& car, int32_t index) {
    const auto gain = Data::At(Mods(), index).k * static_cast<float>(ModCost(car, index));
    return Data::RoundTo(static_cast<int64_t>(gain), 1000);
}

// The busy check comes last, so a car that can never take the extra is told so even while it is at
// work.
Refusal ModCheck(const Car& car, int32_t index) {
    if (!Has(S->cars, car)) return NoCar;
    if (M(car).kind != CarModel::Ordinary) return "Только для легковых машин";
    if (HasMod(car, index)) return "Уже установлено";
    return BusyWith(car);
}

Refusal InstallMod(Car& car, int32_t index) {
    if (auto why = ModCheck(car, index); !why.empty()) return why;
    const int64_t cost = ModCost(car, index), gain = ModGain(car, index);
    if (!Pay(cost, "Апгрейд: " + Data::At(Mods(), index).name + " — " + CarName(car)))
        return "Нужно " + Fmt::Rub(cost);
    car.mods |= 1 << index;
    // The gain goes into the value of the extras, the cost into what was spent on the car; the two
    // are different sums.
    car.modsValue += gain;
    car.invested += cost;
    AddXp(3);
    MarkChanged();
    return {};
}

}  // namespace Game
