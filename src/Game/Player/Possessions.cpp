/*
 * Keeps one table row for each kind of thing that a player can lose, and works on the record S
 * through these rows. NetWorth adds up what the rows are worth, and Wipe calls the loss function
 * of each row after it has emptied money and debts. The Sell functions only prepare a court sale:
 * they return a label, a sum and an action, and S changes when that action is run. They also share
 * the BankruptPlan, where the lists of cars and properties to be sold are left.
 */
#include "Game/Player/Possessions.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Hooks.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Trade/Import.h"
#include "Game/Transport/Depots.h"

namespace Game {
namespace {

int64_t Positive(int64_t sum) { return std::max<int64_t>(0, sum); }

// Cuts towards zero: 0.6 of 999,999 is 599,999.4 and gives 599,999.
int64_t Share(double share, int64_t value) {
    return static_cast<int64_t>(share * static_cast<double>(value));
}

// Cars -----------------------------------------------------------------------------------------------------

constexpr double SaleShare = 0.6, PlatesShare = 0.5;  // what a court gets for them

// Those that are offered or staked are cars too.
void LoseCars() {
    S->cars.clear();
    S->offered.clear();
    S->plateLots.clear();
    S->spins.clear();
    S->offers.clear();
    S->netHeld.clear();
    S->taxiStops.clear();
}

// What secures a debt that stays, stays with it.
template <class Thing>
List<Thing> ToSell(const BankruptPlan& plan, const List<Thing>& owned, const std::shared_ptr<Thing>& kept,
                   int32_t Loan::* pledge) {
    // Works on a copy of the list, so that planning a sale leaves the player's own list as it is.
    // The member pointer says which field of a loan holds the pledged id, so one template serves
    // both cars and properties.
    List<Thing> sold = owned;
    std::erase_if(sold, [&](auto& thing) {
        return thing == kept ||
               std::ranges::any_of(plan.keptLoans, [&](auto& loan) { return (*loan).*pledge == thing->id; });
    });
    return sold;
}

// Leaves the chosen cars in the plan, where SellPlates looks for them later.
CourtSale SellCars(BankruptPlan& plan) {
    plan.sellCars = ToSell(plan, S->cars, plan.keepCar, &Loan::pledgeCar);
    int64_t sum = 0;
    // A stolen car is on the list and in the count, but brings nothing. The share is cut for each
    // car separately, not once for the total.
    for (auto& car : plan.sellCars)
        if (!car->stolen) sum += Share(SaleShare, Value(*car));
    return {"Машины: " + std::to_string(plan.sellCars.size()) + " шт. (продажа за 60%)", sum,
            [cars = plan.sellCars] {
                // The action owns a copy of the list. Its shared pointers keep each car alive
                // while it is removed, and the plan need not exist any more by then.
                for (auto& car : cars) RemoveCar(*car);
            }};
}

// Bought abroad, or in a container that is still closed
bool UnderWay(const ImportOrder& order) { return order.stage < Import::Cleared; }

void LoseUnderWay() {
    // Orders from the stage Cleared onwards stay, as do containers that he has not won.
    std::erase_if(S->imports, [](auto& order) { return UnderWay(*order); });
    std::erase_if(S->boxes, [](auto& box) { return box->won; });
}

// These have no market value here, so the court's share is taken from what was paid. Orders paid
// with 500,000 and a container won at 100,000 bring 360,000.
CourtSale SellUnderWay(BankruptPlan&) {
    int64_t paid = 0, count = 0;
    for (auto& order : S->imports)
        if (UnderWay(*order)) paid += Import::PaidFor(*order), count++;
    for (auto& box : S->boxes)
        if (box->won) paid += Positive(box->current), count++;
    return {"Машины в пути: " + std::to_string(count) + " шт. (60%)", Share(SaleShare, paid), LoseUnderWay};
}

// Real estate ----------------------------------------------------------------------------------------------

void LoseProps() { S->props.clear(); }

// The sum rests on today's PropPrice, not on what he once paid. The action goes through
// RemoveProp, so pledges are released one by one, which LoseProps does not do.
CourtSale SellProps(BankruptPlan& plan) {
    plan.sellProps = ToSell(plan, S->props, plan.keepProp, &Loan::pledgeProp);
    int64_t sum = 0;
    for (auto& prop : plan.sellProps) sum += Share(SaleShare, PropPrice(prop->type, prop->region));
    return {"Недвижимость: " + std::to_string(plan.sellProps.size()) + " шт. (60%)", sum,
            [props = plan.sellProps] {
                for (auto& prop : props) RemoveProp(*prop);
            }};
}

void LoseDepots() {
    S->depots.clear();
    S->depotPaid.clear();
}

CourtSale SellDepots(BankruptPlan&) {
    return {"Автобазы: " + std::to_string(S->depots.size()) + " шт. (60%)", DepotsValue(), LoseDepots};
}

// Plates ---------------------------------------------------------------------------------------------------

void LosePlates() {
    S->plates.clear();
    S->black.clear();
}

// Those in reserve, and those on the cars that are sold: he could have taken them off before.
CourtSale SellPlates(BankruptPlan& plan) {
    // Needs plan.sellCars, so SellCars must have run on the same plan before; otherwise the plates
    // on cars add nothing. A reserve worth 100,000 and 60,000 on sold cars give 80,000.
    int64_t worth = PlatesValue();
    for (auto& car : plan.sellCars)
        if (car->registered && !PlateFresh(*car)) worth += Plates::Value(car->plateNum, car->plateReg);
    return {"Номера (50%)", Share(PlatesShare, worth), [] {
                std::vector<PlateNumber> plates;
                // The reserve is read when the action runs, not when the sale was planned, and
                // exchange empties it in the same step. The list for the hook therefore holds
                // reserve plates only, not those on cars.
                for (auto& plate : std::exchange(S->plates, {})) plates.push_back({plate->num, plate->reg});
                if (!plates.empty()) Hooks::ReleasePlates(plates);
            }};
}

void LoseBets() {
    // Settled bets stay in the record.
    std::erase_if(S->bets, [](auto& bet) { return !bet->settled; });
}

// The company ----------------------------------------------------------------------------------------------

void LoseBusiness() {
    S->bizForm = 0;
    S->bizManager = -1;
    S->bizArrears = S->bizCapital = 0;
    EmptyBooks();
    S->govSro = false;
    S->govBrigades = 0;
    // Jobs that he has not taken remain on offer.
    std::erase_if(S->govJobs, [](auto& job) { return job->taken; });
    // The regions themselves stay in the list; only what he had built up in them is reset.
    for (auto& region : S->bizRegions) {
        region->infl = region->ad = region->lobby = region->tenderK = 0;
        region->office = false;
        region->adUntil = region->tenderUntil = 0;
    }
}

}  // namespace

const std::vector<Possession>& Possessions() {
    // Built once, on the first call. A row may leave worth empty, as NetWorth tests it, but lose
    // must be set in every row because Wipe calls it unchecked. The row of cars has to stay above
    // that of plates for the sake of the shared plan.
    static const std::vector<Possession> rows = {
        {CarsValue, LoseCars, SellCars},        // wherever they are; before the plates that are on them
        {nullptr, LoseUnderWay, SellUnderWay},  // cars that the garage hasn't got yet
        {PropsValue, LoseProps, SellProps},     // flats, houses, offices
        {nullptr, LoseDepots, SellDepots},      // of buses and lorries
        {PlatesValue, LosePlates, SellPlates},  // in reserve
        {nullptr, LoseBets, nullptr},           // that are still open
        {nullptr, LoseBusiness, nullptr},       // a bankrupt's is liquidated: Company/Forms.h
    };
    return rows;
}

// The full price, whereas a court sale counts 60% of it.
int64_t PropsValue() {
    int64_t sum = 0;
    for (auto& prop : S->props) sum += PropPrice(prop->type, prop->region);
    return sum;
}

int64_t CarsValue() {
    int64_t sum = 0;
    for (auto& car : S->cars) sum += Value(*car);
    return sum;
}

// Negative when debts outweigh the rest. Money in the safe and dirty cash are not part of the sum.
int64_t NetWorth() {
    int64_t sum = S->account + S->cash + S->savings + DepositsTotal() + S->frozenCash - TotalDebt();
    for (auto& kind : Possessions())
        if (kind.worth) sum += kind.worth();
    return sum;
}

void EmptyMoney() {
    // Recorded before the loop below, which sets the safe to 0 and would leave no amount to
    // report.
    if (S->safe > 0) Hooks::RecordMoney("Сейф: обнуление", -S->safe);
    for (auto* money : {&S->account, &S->cash, &S->savings, &S->dirtyCash, &S->frozenDirty, &S->frozenCash,
                        &S->safe, &S->safeDirty})
        *money = 0;
    S->deposits.clear();
}

void ClearDebts() {
    S->loans.clear();
    S->fines.clear();
    S->arrested = false;
    // There may be no credit card. If there is one it stays, with its debt and overdue days at 0.
    if (auto card = CreditCard()) card->debt = card->overdueDays = 0;
}

int64_t Wipe() {
    // The money has to be added up before EmptyMoney. Each part counts from 0 upwards: an account
    // of -5,000 with 2,000 in cash gives 2,000, not -3,000.
    int64_t money = DepositsTotal();
    for (auto part : {S->account, S->cash, S->frozenCash, S->savings, S->safe, S->linePend})
        money += Positive(part);
    // A debt on the account is entered as a gain of the same size, since setting it to 0 raises
    // the balance.
    if (S->account < 0) Hooks::RecordMoney("Обнуление долга по счёту", -S->account);
    EmptyMoney();
    ClearDebts();
    // A travelUntil of 0 is what Traveling() takes as not being on the road.
    S->frozenUntil = S->travelUntil = 0;
    S->linePend = 0;
    S->travelCar = -1;
    for (auto& kind : Possessions()) kind.lose();
    return money;
}

}  // namespace Game
