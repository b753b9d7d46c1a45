/*
 * Works out what a car brings when it is given up at once, and carries that out. DumpRaw takes a
 * share of the value and holds it under CostCap, which rests on what the owner has spent; the cost
 * functions further down supply the figures that go with a sold car. Dump and Chop check first,
 * then change the player's state S, so a refusal leaves everything as it was.
 */
#include "Game/Trade/Buyout.h"

#include <algorithm>
#include <limits>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Hooks.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Selling.h"

namespace Game {
namespace {

int64_t Share(int64_t amount, float share) {
    return static_cast<int64_t>(static_cast<float>(amount) * share);
}

// A commercial vehicle with no trace of a cost counts as won, and then no cost cap of this kind
// applies.
bool HeavyBought(const Car& car) {
    return M(car).kind != CarModel::Ordinary &&
           (car.paid > 0 || car.fairCost > 0 || car.src == Car::FromServer);
}

// What one in that condition costs where cars are cheapest.
int64_t Cheapest(const Car& car, float cond) {
    float region = 1;
    for (auto& each : Data::Regions()) region = std::min(region, each.coef);
    return Share(M(car).PriceFor(car.year), region * Data::CondFactor(cond));
}

// For commercial vehicles that came before their cost was kept.
int64_t CheapestUsed(const Car& car) {
    constexpr float worn = 40;
    return Cheapest(car, worn);
}

// Of one that was bought, before its owner invested in it
int64_t HeavyPaid(const Car& car) {
    // The kept cost goes first. Without it, the paid sum of a car from the server is not used; the
    // cheapest used price stands in.
    if (car.fairCost > 0) return car.fairCost;
    return car.src != Car::FromServer ? car.paid : CheapestUsed(car);
}

// Else it would be bought where it is cheap and sold where it is dear, at once and again and again.
int64_t CostCap(const Car& car) {
    // Negative investments count as 0, so they cannot lower the cap. A car with neither cost known
    // gets the largest number, which std::min then ignores.
    if (HeavyBought(car)) return Share(HeavyCost(car), CostBuyoutCap);
    if (car.newCost > 0) return Share(car.newCost + std::max<int64_t>(0, car.invested), CostBuyoutCap);
    return std::numeric_limits<int64_t>::max();
}

// Ordinary dealer cars take the other branch: their own share, of the value or of the sum paid,
// whichever is less.
int64_t DumpRaw(const Car& car) {
    const int64_t value = Value(car), full = Share(value, BuyoutNow());
    if (HeavyBought(car) || !FromDealer(car)) return std::min(full, CostCap(car));
    return Share(car.paid > 0 ? std::min(value, car.paid) : value, DealerBuyoutShare);
}

}  // namespace

int64_t HeavyCost(const Car& car) {
    if (!HeavyBought(car)) return Value(car);  // won, not paid for
    return HeavyPaid(car) + std::max<int64_t>(0, car.invested);
}

int64_t CostOfNewSold(const Car& car) {
    // 0 stays 0, for it means that no cost is known.
    constexpr float likeNew = 100;
    return car.newCost > 0 ? std::max(car.newCost, Cheapest(car, likeNew)) : 0;
}

int64_t CostOfHeavySold(const Car& car) {
    return HeavyBought(car) ? std::max(HeavyPaid(car), CheapestUsed(car)) : 0;
}

float BuyoutNow() { return Vip() ? VipBuyoutShare : BuyoutShare; }
std::string BuyoutPct() { return Engine::Strings::Fixed(BuyoutNow() * 100, 0) + "%"; }

bool FromDealer(const Car& car) { return car.dealer || Engine::Strings::Contains(car.defects, "от дилера"); }

// Compares before rounding, with the same full share that DumpRaw starts from.
bool CostCapped(const Car& car) { return CostCap(car) < Share(Value(car), BuyoutNow()); }

int64_t DumpPrice(const Car& car) { return Data::RoundTo(DumpRaw(car), 1000); }

Refusal DumpCheck(const Car& car) {
    if (!Has(S->cars, car)) return "Машина уже продана";
    if (Jailed()) return "Вы в СИЗО";
    if (auto why = BusyWith(car); !why.empty()) return why;
    if (Pledged(car)) return "Машина в залоге у банка";
    if (car.stolen) return "Угнанную — на разборку (Чёрный рынок) или легализовать в «Темках» → «Отмыв»";
    return {};
}

// Checks again by itself, so callers may use DumpCheck just to show the reason.
Refusal Dump(const Car& car, bool keepPlate) {
    if (auto why = DumpCheck(car); !why.empty()) return why;
    SellCar(car, DumpPrice(car), keepPlate, "Госвыкуп");
    return {};
}

int64_t ChopPrice(const Car& car) {
    return Data::RoundTo(static_cast<int64_t>(0.35 * static_cast<double>(Value(car))), 1000);
}

// Stolen cars are accepted here, unlike in Dump. The price is worked out before RemoveCar, and the
// car is not touched after it. The sum goes into both cash and dirtyCash: the second marks how
// much of the first is dirty.
Refusal Chop(const Car& car) {
    if (!Has(S->cars, car)) return NoCar;
    if (auto why = BusyWith(car); !why.empty()) return why;
    if (Pledged(car)) return "Машина в залоге у банка";
    const int64_t price = ChopPrice(car);
    const auto& name = M(car).name;
    RemoveCar(car);
    S->cash += price;
    S->dirtyCash += price;
    AddHeat(8);
    S->statCrimeLoot += price;
    Hooks::Stat("earn", price);
    AddTxn("Разборка: " + name, price, true);
    MoneyMoved();
    return {};
}

}  // namespace Game
