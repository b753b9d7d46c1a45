#include "Game/Steps.h"

#include <utility>

#include "Game/Arrest.h"
#include "Game/BuyerChat.h"
#include "Game/Cash.h"
#include "Game/Daily.h"
#include "Game/Deposits.h"
#include "Game/Dues.h"
#include "Game/GameClock.h"
#include "Game/Loans.h"
#include "Game/Payments.h"
#include "Game/PlateTrade.h"
#include "Game/Rating.h"
#include "Game/Selling.h"
#include "Game/SpecialPlates.h"
#include "Game/Workshop.h"

namespace Game::Steps {
namespace {

void MuteMusic138() {
    S->music138 = true;
    S->musicVol = 0.3f;
    MarkChanged();
}

// Once after every start: the debts may have been settled elsewhere.
void RecheckArrest(double) {
    static bool checked = false;
    if (S->arrested && !std::exchange(checked, true)) CheckArrest();
}

void ReleaseFrozenCash(double now) {
    if (S->frozenCash > 0 && now >= S->frozenUntil) Resolve115();
}

void PayDues(double) {
    if (Vip()) return;
    if (S->accountant)
        AccountantRun();
    else
        AutoPayDues();
}

void RenewBlack(double now) {
    if (now < S->blackRefresh) return;
    RefreshBlack(now);
    MarkChanged();
}

void DropLapsedOffers(double now) {
    if (std::erase_if(S->offers, [&](auto& o) { return o->expires < now && o->stage < Agreed; }))
        MarkChanged();
}

}  // namespace

// The comments between the rows keep the places of rules to come.

const std::vector<Migration>& Migrations() {
    static const std::vector<Migration> steps = {
        // limits of real estate, taxi licences
        {"mortgages", &GameState::mort151, MigrateMortgage151},
        {"music volume", &GameState::music138, MuteMusic138},
        {"notes of fewer apps", &GameState::notify138, MigrateNotify138},
    };
    return steps;
}

const std::vector<Step>& BeforeDays() {
    static const std::vector<Step> steps = {
        {"account arrest", RecheckArrest},
        {"frozen cash", ReleaseFrozenCash},
        // repairs at the depots, automatic trips
        {"accountant", [](double) { AccountantTick(); }},
        // imports
        {"yellow plates", YellowTick},
        {"VIP perks", VipPerks},
    };
    return steps;
}

const std::vector<Step>& EachDay() {
    static const std::vector<Step> steps = {
        {"loans", LoansDay},
        {"credit card", CreditCardDay},
        {"savings", SavingsDay},
        {"term deposits", [](double) { DepositsDay(); }},
        {"frozen cash", ReleaseFrozenCash},
        {"transport tax", [](double) { TransportTax(); }},
        {"VIP insurance", InsuranceDay},
        {"fines", FinesDay},
        {"dues", PayDues},
        // business day and rent of real estate
        {"tax reminder", TaxReminder},
        {"account arrest", [](double) { CheckArrest(); }},
    };
    return steps;
}

const std::vector<Step>& AfterDays() {
    static const std::vector<Step> steps = {
        // odd job
        {"notes of the bailiffs", TickBankNotify},
        // travel, crime
        {"wealth", TickStats},
        // company; containers, matches
        {"store rating", [](double) { RateCheck(); }},
        // police stops, the company's income rate
    };
    return steps;
}

const std::vector<CarStep>& ForCars() {
    static const std::vector<CarStep> steps = {
        {CarState::Work, true, [](Car& car, double) { FinishWork(car); }},
        {CarState::Sto, true, [](Car& car, double) { FinishWork(car); }},
        {CarState::Listed, false, TickMarket},
        // when due: rent, transit; on every tick: taxi, line
    };
    return steps;
}

const std::vector<Step>& AfterCars() {
    static const std::vector<Step> steps = {
        {"chats of buyers", TickChats},
        {"lapsed offers", DropLapsedOffers},
        // contracts of logistics
        {"black market", RenewBlack},
    };
    return steps;
}

const std::vector<Step>& Closing() {
    static const std::vector<Step> steps = {
        // income of lines, notes of trips
    };
    return steps;
}

}  // namespace Game::Steps
