#include "Game/Player/Possessions.h"

#include <algorithm>

#include "Game/Hooks.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Payments.h"

namespace Game {
namespace {

int64_t Positive(int64_t sum) { return std::max<int64_t>(0, sum); }

void WipeThings() {
    S->cars.clear();
    S->offered.clear();
    S->spins.clear();
    S->offers.clear();
    S->netHeld.clear();
    S->taxiStops.clear();
    S->imports.clear();
    S->props.clear();
    S->depots.clear();
    S->depotPaid.clear();
    S->plates.clear();
    S->black.clear();
    std::erase_if(S->bets, [](auto& bet) { return !bet->settled; });
}

void WipeBusiness() {
    S->bizForm = 0;
    S->bizManager = -1;
    S->bizArrears = S->bizCapital = 0;
    S->govSro = false;
    S->govBrigades = 0;
    std::erase_if(S->govJobs, [](auto& job) { return job->taken; });
    for (auto& region : S->bizRegions) {
        region->infl = region->ad = region->lobby = region->tenderK = 0;
        region->office = false;
        region->adUntil = region->tenderUntil = 0;
    }
}

}  // namespace

void EmptyMoney() {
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
    if (auto card = CreditCard()) card->debt = card->overdueDays = 0;
}

int64_t Wipe() {
    int64_t money = DepositsTotal();
    for (auto part : {S->account, S->cash, S->frozenCash, S->savings, S->safe, S->linePend})
        money += Positive(part);
    if (S->account < 0) Hooks::RecordMoney("Обнуление долга по счёту", -S->account);
    EmptyMoney();
    ClearDebts();
    S->frozenUntil = S->travelUntil = 0;
    S->linePend = 0;
    S->travelCar = -1;
    WipeThings();
    WipeBusiness();
    return money;
}

}  // namespace Game
