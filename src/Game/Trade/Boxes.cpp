/*
 * Decides what a container holds, what it costs, and how it is bid on and opened. MakeBox rolls an
 * origin, lets FillBox choose the car and sets the prices from BoxExpected, which uses the same
 * pool and weights as the roll. BidBox raises the mirrored box by one step and reports it through
 * Hooks::Bid. Once the box is won and has arrived, OpenBox turns it into a car in S->cars and
 * takes it out of S->boxes.
 */
#include "Game/Trade/Boxes.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "Core/Art.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int32_t BoxLots = 1;  // the kind of auction
constexpr int32_t NewestYear = 2026, OldestYear = 2021, StillBuiltIn = 2018;
// The order matters: these values index the tests in BoxPool as well as BoxOrigins and BoxPorts.
enum Origin { Emirates, Europe, China, Russia };

using Test = std::function<bool(const CarModel&)>;

std::vector<int32_t> Models(const Test& wanted) {
    std::vector<int32_t> found;
    auto& cars = Data::Cars();
    for (size_t i = 0; i < cars.size(); i++)
        if (wanted(cars[i])) found.push_back(static_cast<int32_t>(i));
    return found;
}

const CarModel& At(int32_t model) { return Data::At(Data::Cars(), model); }

// The dearer, the rarer; below 300 000 roubles all are alike.
double OrdinaryWeight(int32_t model) {
    // At twice the price the weight falls to about a third: 600 000 against 300 000 gives 2^-1.6 =
    // 0.33.
    return std::pow(std::max(300'000.0, static_cast<double>(At(model).p1)), -1.6);
}
double ExclusiveWeight(int32_t model) { return std::pow(static_cast<double>(At(model).p1), -1.3); }

// Picks a point within the sum of the weights and walks the pool until it is passed. With weights
// 3 and 1, a sample of 0.5 gives 2 and the first model; 0.8 gives 3.2, which leaves 0.2 for the
// second. The pool must not be empty.
int32_t Roll(const std::vector<int32_t>& pool, double (*weight)(int32_t), Engine::Random& chance) {
    double left = 0;
    for (int32_t model : pool) left += weight(model);
    left *= chance.Sample();
    for (int32_t model : pool)
        if ((left -= weight(model)) <= 0) return model;
    // Reached when rounding leaves a tiny rest after the last model.
    return pool.back();
}

int32_t YearOf(const CarModel& model, Engine::Random& chance) {
    const int32_t last = std::min(model.y1, NewestYear);
    const int32_t first = model.excl > 0 ? model.y0 : std::max(model.y0, OldestYear);
    // The min serves models that went out of production before OldestYear: with y1 = 2019, first
    // would be 2021, so both ends become 2019. An ordinary model built from 2010 on and still in
    // production gets 2021 to 2026.
    return chance.Range(std::min(first, last), last + 1);
}

// Each test sees just what the earlier ones left over, so the real shares are 12% Emirates, 26.4%
// Europe, about 33.9% China and 27.7% Russia.
int32_t RollOrigin() {
    if (R.Sample() < 0.12) return Emirates;
    if (R.Sample() < 0.3) return Europe;
    return R.Sample() < 0.55 ? China : Russia;
}

int64_t Share(float from, float to, int64_t value) {
    return Data::RoundTo(static_cast<int64_t>(U(from, to) * static_cast<float>(value)), 10'000);
}

std::vector<int32_t> BetterCars(const CargoBox& box) {
    const auto price = static_cast<double>(At(box.model).p1);
    return Models([&](const CarModel& m) {
        const auto p1 = static_cast<double>(m.p1);
        // The year must fit as well, because Upgrade replaces the model but keeps the box's year.
        // For a car of 1 000 000 the candidates cost between 1 200 000 and 2 200 000.
        return m.kind == CarModel::Ordinary && m.excl == 0 && p1 > 1.2 * price && p1 < 2.2 * price &&
               m.y0 <= box.year && box.year <= m.y1;
    });
}

// Now and then a VIP player finds a better car than was loaded.
void Upgrade(CargoBox& box) {
    if (!Vip() || R.Sample() >= 0.05) return;
    const auto better = BetterCars(box);
    if (!better.empty()) box.model = Pick(better);
}

void TellEverybody(const Car& car, const std::string& origin) {
    const auto& model = M(car);
    const std::string rare = model.excl > 1 ? " — ЭКСКЛЮЗИВ" : model.excl == 1 ? " — редкая" : "";
    Hooks::Activity("Открыл контейнер (" + origin + "): " + CarName(car) + rare, Value(car));
    // A box paid with 400 000 is a jackpot from a value of 2 000 000 on. The first test keeps a
    // price of zero from counting as one.
    if (car.paid >= 1 && car.paid * BoxRoi <= Value(car)) Hooks::Jackpot(car, origin);
}

}  // namespace

std::vector<int32_t> BoxPool(int32_t origin) {
    const Test from[] = {
        [](auto& m) { return m.cls == CarModel::Premium || m.p1 >= 9'000'000; },
        [](auto& m) { return m.origin == CarModel::Europe && m.p1 >= 1'500'000; },
        [](auto& m) { return m.origin == CarModel::China; },
        [](auto& m) { return m.origin == CarModel::Russia; },
    };
    // Guards the index into the array of tests; an unknown origin has an empty pool.
    if (origin < Emirates || origin > Russia) return {};
    return Models([&](auto& m) {
        return m.kind == CarModel::Ordinary && m.y1 >= StillBuiltIn && m.excl <= 0 && from[origin](m);
    });
}

std::vector<int32_t> ExclPool(int32_t origin) {
    return Models([&](auto& m) {
        if (m.custom || m.excl < 1 || m.excl > 2) return false;
        switch (origin) {
            case Emirates:
                return m.origin != CarModel::China;
            case Europe:
                return m.origin == CarModel::Europe && m.excl == 1;
            case China:
                return m.origin == CarModel::China;
            default:
                // Russia ends up here and has no exclusive cars, in line with its chance of 0 in
                // ExclChance.
                return false;
        }
    });
}

float ExclChance(int32_t origin) {
    switch (origin) {
        case Emirates:
            return 0.007f;
        case Europe:
            return 0.004f;
        case China:
            return 0.005f;
        default:
            return 0;
    }
}

// The mean price of the ordinary pool, weighted as in Roll, so that dear but rare models raise it
// just as much as their odds allow. Exclusive cars are left out.
int64_t BoxExpected(int32_t origin, int32_t region) {
    double sum = 0, weights = 0;
    for (int32_t model : BoxPool(origin)) {
        const double weight = OrdinaryWeight(model);
        sum += weight * static_cast<double>(GoodPrice(model, std::min(At(model).y1, NewestYear), region));
        weights += weight;
    }
    // An empty pool would divide by zero; a fixed sum stands in.
    if (weights <= 0) return 1'000'000;
    return static_cast<int64_t>(sum / weights / static_cast<double>(Data::CondFactor(85)));
}

float MotoShare(int32_t origin) {
    double moto = 0, weights = 0;
    for (int32_t model : BoxPool(origin)) {
        const double weight = OrdinaryWeight(model);
        if (At(model).Moto()) moto += weight;
        weights += weight;
    }
    return weights > 0 ? static_cast<float>(moto / weights) : 0;
}

void FillBox(CargoBox& box, Engine::Random& chance) {
    const auto exclusive = ExclPool(box.origin);
    box.model = Roll(BoxPool(box.origin), OrdinaryWeight, chance);
    // The chance is drawn before the pool is tested, so this draw is made for each origin. An
    // ordinary model was already chosen and stays if no exclusive one replaces it; the year comes
    // last because it depends on the final model.
    if (chance.Sample() < static_cast<double>(ExclChance(box.origin)) && !exclusive.empty())
        box.model = Roll(exclusive, ExclusiveWeight, chance);
    box.year = YearOf(At(box.model), chance);
    box.color = chance.Next(static_cast<int32_t>(Art::CarColorHex.size()));
}

std::shared_ptr<CargoBox> MakeBox(double now) {
    auto box = std::make_shared<CargoBox>();
    box->origin = RollOrigin();
    // Must come before FillBox, whose Roll needs a model to return.
    if (BoxPool(box->origin).empty()) return nullptr;
    FillBox(*box, R);
    const int64_t value = BoxExpected(box->origin);  // also with an exclusive car: the price tells nothing
    // For an expected value of 2 000 000 the start lies between 900 000 and 1 200 000, and the
    // buyout below between 2 100 000 and 2 500 000.
    box->start = box->current = Share(0.45f, 0.6f, value);
    box->id = NextId();
    box->size = R.Sample() < 0.5 ? 20 : 40;
    box->step = Data::NiceStep(value);
    box->buyNow = Share(1.05f, 1.25f, value);
    box->ship = Pick(Ships());
    box->port = BoxPorts().at(static_cast<size_t>(box->origin));
    box->ends = now + static_cast<double>(U(150, 260));
    return box;
}

Refusal BidBox(CargoBox& box) {
    if (box.ends <= Now() || box.won || !Has(S->boxes, box)) return "Торги окончены";
    if (box.leader == "Вы") return "Ваша ставка уже лидирует";
    if (Spendable() < box.current + box.step) return "Не хватает денег для ставки";
    if (FreeSlots() < 1) return "Нет места в гараже для машины из контейнера";
    if (auto why = Hooks::NeedOnline(); !why.empty()) return why;
    box.current += box.step;
    box.leader = "Вы";
    box.mine = true;
    box.bids++;
    box.myBid++;
    Hooks::Bid(box.id, BoxLots, box.current);
    MarkChanged();
    return {};
}

bool MayHold(const CargoBox& box, int32_t model, bool vip) {
    // Has to follow Upgrade: a car that it may swap in must be accepted here for a VIP.
    return model == box.model || (vip && std::ranges::count(BetterCars(box), model));
}

bool BoxArrived(const CargoBox& box) { return box.won && Now() >= box.arrives; }

std::shared_ptr<Car> OpenBox(const std::shared_ptr<CargoBox>& box) {
    if (!BoxArrived(*box) || !Has(S->boxes, *box)) return nullptr;
    // The box stays in the list, so it can be opened later when there is room.
    if (FreeSlots() < 1) {
        Notify(AppId::Containers, "Нет места в гараже",
               "Освободите место, чтобы забрать машину из контейнера");
        return nullptr;
    }
    Hooks::Stat("box", 1);
    // Before the car is made, since that reads the model from the box.
    Upgrade(*box);
    const auto& origin = Data::At(BoxOrigins(), box->origin);
    auto car = NewFactoryCar(box->model, box->year, box->color);
    car->paid = box->current;
    car->region = Location();
    car->defects = "Из контейнера (" + origin + "): новая, без пробега по РФ";
    car->src = Car::FromContainer;
    car->item = box->item;
    S->cars.push_back(car);
    std::erase(S->boxes, box);
    S->statBought++;
    AddXp(20);
    TellEverybody(*car, origin);
    // Counts the car's value over the price paid as a deal, although nothing has been sold yet.
    if (const int64_t gain = Value(*car) - box->current; gain > S->bestDeal) {
        S->bestDeal = gain;
        S->bestDealName = CarName(*car) + " (контейнер)";
    }
    KeepOutcome();
    MarkChanged();
    return car;
}

}  // namespace Game
