/*
 * Buys, sells and values depots, and mends the vehicles that stand idle on them. S->depots holds
 * the types and S->depotPaid, at the same places, what each cost; whoever adds or erases must
 * first call CompletePrices, so that the two stay in step. Selling picks the cheapest of a type
 * and returns 60 % of its price.
 */
#include "Game/Transport/Depots.h"

#include <algorithm>
#include <optional>

#include "Engine/Strings.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/Workshop.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {
namespace {

constexpr double RepairEvery = 10;  // seconds
constexpr const char* NoDepot = "Такой базы у вас нет";

// Types are compared by the address of this row, so numbers that lead to the same row count as one
// type.
const Depot& TypeOf(int32_t type) { return Data::At(Data::Depots(), type); }

// Old records have depots without a price: today's counts as paid.
int64_t PaidFor(size_t place) {
    return place < S->depotPaid.size() ? S->depotPaid[place] : DepotPrice(S->depots[place]);
}

// With three depots and one price, the other two get today's price, because PaidFor finds no entry
// for them. The resize cuts prices left over when there are more of them than depots.
void CompletePrices() {
    for (size_t i = S->depotPaid.size(); i < S->depots.size(); i++) S->depotPaid.push_back(PaidFor(i));
    S->depotPaid.resize(S->depots.size());
}

// Its place in S->depots: of several the one that cost the least.
std::optional<size_t> Cheapest(int32_t type) {
    std::optional<size_t> found;
    // Of equally cheap ones the first stays, since only a lower price replaces it.
    for (size_t i = 0; i < S->depots.size(); i++)
        if (&TypeOf(S->depots[i]) == &TypeOf(type) && (!found || PaidFor(i) < PaidFor(*found))) found = i;
    return found;
}

}  // namespace

int32_t DepotsOwned(int32_t type) {
    return static_cast<int32_t>(
        std::ranges::count_if(S->depots, [&](int32_t depot) { return &TypeOf(depot) == &TypeOf(type); }));
}

// Nine tenths follow the region, one tenth does not, and the sum is taken ten times: a table price
// of 1,000,000 with a coefficient of 1.5 gives (1,350,000 + 100,000) * 10 = 14,500,000.
int64_t DepotPrice(int32_t type) {
    const auto price = static_cast<float>(TypeOf(type).price);
    const double here = static_cast<double>(Data::At(Data::PropCoef(), S->region) * price);
    return Data::RoundTo(static_cast<int64_t>((here * 0.9 + static_cast<double>(price) * 0.1) * 10), 10'000);
}

Refusal BuyDepot(int32_t type) {
    if (S->bizForm < LimitedCompany) return "Базу для техники может купить только ООО";
    const auto& depot = TypeOf(type);
    const int64_t price = DepotPrice(type);
    if (!Pay(price, "Покупка: " + depot.name)) return "Недостаточно средств";
    CompletePrices();
    S->depots.push_back(type);
    S->depotPaid.push_back(price);
    AddXp(40);
    Notify(AppId::VodivOvod, "База оформлена",
           depot.name + ": +" + std::to_string(depot.slots) + " " +
               Fmt::Plural(depot.slots, "место", "места", "мест") + " для техники");
    MarkChanged();
    return {};
}

// By place and not by type, as two depots of one type may have cost different sums.
static int64_t Brings(size_t place) {
    return Data::RoundTo(static_cast<int64_t>(static_cast<double>(PaidFor(place)) * 0.6), 10'000);
}

int64_t DepotsValue() {
    int64_t sum = 0;
    for (size_t i = 0; i < S->depots.size(); i++) sum += Brings(i);
    return sum;
}

int64_t DepotSellPrice(int32_t type) {
    const auto place = Cheapest(type);
    return place ? Brings(*place) : 0;
}

Refusal DepotSellCheck(int32_t type) {
    if (!Cheapest(type)) return NoDepot;
    // The places that remain must hold the whole fleet: with 10 places, 7 vehicles and a depot of
    // 4, 6 would be left and the sale is refused.
    const int32_t left = DepotSlots() - TypeOf(type).slots, vehicles = HeavyCount();
    if (left >= vehicles) return {};
    return Engine::Strings::Format(
        "На базах останется {0} {1}, а техники у вас {2} — сначала продайте лишнюю технику",
        {std::to_string(left), Fmt::Plural(left, "место", "места", "мест"), std::to_string(vehicles)});
}

Refusal SellDepot(int32_t type) {
    // This also makes sure that Cheapest finds a depot, so its result can be dereferenced below.
    if (auto why = DepotSellCheck(type); !why.empty()) return why;
    const auto& name = TypeOf(type).name;
    const int64_t price = DepotSellPrice(type);
    const auto place = static_cast<ptrdiff_t>(*Cheapest(type));
    // An old record may have no price at this place, and the second erase would then run past the
    // end. The filled-in prices are those PaidFor already used, so the chosen place remains right.
    CompletePrices();
    S->depots.erase(S->depots.begin() + place);
    S->depotPaid.erase(S->depotPaid.begin() + place);
    const auto how = HowPaid();
    const int64_t received = Earn(price, "Продажа автобазы: " + name);
    Notify(AppId::VodivOvod, "База продана", name + ": +" + Fmt::Rub(received) + how);
    MarkChanged();
    return {};
}

void AutoRepairTick(double now) {
    static OfPlayer<double> last;
    if (catchUp.on) return;  // what an absence has worn out comes home only now
    // Without a depot Every is not called at all, so the timer is left alone.
    if (S->depots.empty() || !Every(RepairEvery, *last, now)) return;
    int32_t repaired = 0;
    for (auto& car : S->cars) {
        // Every depot serves the whole fleet: neither region nor number of places matters here.
        // Ordinary cars and busy vehicles are left out.
        if (car->cond >= RepairedBelow || M(*car).kind == CarModel::Ordinary || Busy(*car)) continue;
        car->cond = 100;
        // After the condition is set, since it is worked out from the car as it now is.
        car->defects = DefectsAfter(*car);
        repaired++;
    }
    if (repaired == 0) return;
    Notify(AppId::VodivOvod, "Ремзона автобазы",
           "Отремонтировано машин: " + std::to_string(repaired) +
               " — бесплатно. Техника снова готова к работе.");
    MarkChanged();
}

}  // namespace Game
