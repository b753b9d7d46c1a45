/*
 * Sells factory-new cars at a price built from three parts: the net price, VAT on it and the
 * recycling fee. ShowroomPrice adds them up anew at each call, and BuyShowroom charges that sum,
 * then puts the new car into the garage.
 */
#include "Game/Trade/Showroom.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Hooks.h"
#include "Game/Money/Econ.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int32_t FromYear = 2020, ToYear = 2026;
constexpr double Markup = 1.15;  // over the fair price
constexpr int64_t QuadFee = 60'000;

const CarModel& Model(int32_t model) { return Data::At(Data::Cars(), model); }

}  // namespace

// Built once, at the first call, and kept for good.
const std::vector<int32_t>& ShowroomModels() {
    static const std::vector<int32_t> models = [] {
        std::vector<int32_t> sold;
        int32_t index = 0;
        for (auto& model : Data::Cars()) {
            if (model.kind == CarModel::Ordinary && model.excl == 0 && model.y1 >= FromYear)
                sold.push_back(index);
            // Counts the skipped models too, so that the numbers remain rows of Data::Cars.
            index++;
        }
        return sold;
    }();
    return models;
}

// A model made from 2018 to 2024 is sold with the years 2020 to 2024. ShowroomModels takes only
// those with y1 from 2020 on, which keeps this range from being empty.
int32_t NewestYear(int32_t model) { return std::min(Model(model).y1, ToYear); }
int32_t OldestShowroomYear(int32_t model) { return std::max(Model(model).y0, FromYear); }

int64_t ShowroomNet(int32_t model, int32_t year) {
    const auto fair = static_cast<double>(GoodPrice(model, year));
    return Data::RoundTo(static_cast<int64_t>(static_cast<double>(Data::CondFactor(100)) * fair * Markup),
                         10'000);
}

int64_t ShowroomVat(int32_t model, int32_t year) {
    if (Vip()) return 0;
    const auto net = static_cast<double>(ShowroomNet(model, year));
    return Data::RoundTo(static_cast<int64_t>(net * static_cast<double>(Econ::Vat)), 1000);
}

int64_t ShowroomUtil(int32_t model) {
    const auto& what = Model(model);
    // Of the motorcycle kinds only the ATVs pay, a flat fee; cars pay by horsepower.
    if (what.Moto()) return what.Atv() ? QuadFee : 0;
    return Econ::UtilFee(what.hp);
}

int64_t ShowroomPrice(int32_t model, int32_t year) {
    return ShowroomNet(model, year) + ShowroomVat(model, year) + ShowroomUtil(model);
}

Refusal BuyShowroom(int32_t model, int32_t year, int32_t color) {
    // Asked before Pay, since nothing after the payment can refuse or give the money back.
    if (FreeSlots() < 1) return "Нет места в гараже";
    const int64_t price = ShowroomPrice(model, year);
    if (!Pay(price, "Автосалон: " + Model(model).name)) return "Недостаточно средств";

    auto car = NewFactoryCar(model, year, color);
    car->paid = car->newCost = price;
    car->src = Car::FromGame;
    S->cars.push_back(car);
    S->statBought++;
    Hooks::Stat("buy", 1);
    AddXp(15);
    Notify(AppId::Showroom, "Поздравляем с покупкой!", CarName(*car) + ". Поставьте на учёт в Госслуге.");
    MarkChanged();
    return {};
}

}  // namespace Game
