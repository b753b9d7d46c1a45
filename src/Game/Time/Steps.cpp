/*
 * Holds the ordered tables by which the tick moves the game on, with small adapters for rules that
 * need a condition or another signature. A tick runs pending migrations, then BeforeCars, the
 * cars' own steps, EachDay for each day lived through, and AfterDays; Closing runs as the tick
 * ends. Rows run from top to bottom and a step that throws skips those after it, so the place of a
 * row is part of the rule. The steps share the player's record S and the state of an absence in
 * catchUp.
 */
#include "Game/Time/Steps.h"

#include <utility>

#include "Game/Cars/Workshop.h"
#include "Game/Chance/Matches.h"
#include "Game/Company/CarRent.h"
#include "Game/Company/Income.h"
#include "Game/Company/RealEstate.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Dues.h"
#include "Game/Money/KnownIncome.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/SpecialPlates.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Rating.h"
#include "Game/Street/Crimes.h"
#include "Game/Time/Daily.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/BuyerChat.h"
#include "Game/Trade/Import.h"
#include "Game/Trade/Selling.h"
#include "Game/Transport/Depots.h"
#include "Game/Transport/Dispatch.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Rides.h"
#include "Game/Transport/RoadStops.h"
#include "Game/Transport/TaxiLicense.h"
#include "Game/Transport/TaxiPark.h"
#include "Game/Transport/Transit.h"
#include "Game/Transport/Travel.h"
#include "Game/Transport/Trips.h"

namespace Game::Steps {
namespace {

// Sets its own flag: the tick runs a migration again as long as its flag is false, and would reset
// the player's volume each time.
void MuteMusic138() {
    S->music138 = true;
    S->musicVol = 0.3f;
    MarkChanged();
}

// Once after every start: the debts may have been settled elsewhere.
void RecheckArrest(double) {
    // The flag is spent only while the account is arrested, because && stops before the exchange
    // otherwise. An arrest that first shows later in the session still gets its one check.
    static bool checked = false;
    if (S->arrested && !std::exchange(checked, true)) CheckArrest();
}

// Stands both in BeforeCars and in EachDay; the test of amount and time lets it be called as often
// as needed.
void ReleaseFrozenCash(double now) {
    if (S->frozenCash > 0 && now >= S->frozenUntil) Resolve115();
}

// An accountant replaces the automatic payment, so the two never run for the same day. For a VIP
// player neither does.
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

void RenewContracts(double now) {
    if (now < S->contractsRefresh) return;
    RefreshContracts(now);
    MarkChanged();
}

// An offer that has reached Agreed outlives its expiry; only those at earlier stages lapse.
void DropLapsedOffers(double now) {
    if (std::erase_if(S->offers, [&](auto& o) { return o->expires < now && o->stage < Agreed; }))
        MarkChanged();
}

}  // namespace

const std::vector<Migration>& Migrations() {
    // The member pointer is the flag that the tick tests before it calls the function. These run
    // before all other steps of a tick, so those find the record already converted.
    static const std::vector<Migration> steps = {
        {"limits of real estate", &GameState::mig135, LimitProps135},
        {"taxi licences", &GameState::taxiLic164, TaxiLicenses164},
        {"mortgages", &GameState::mort151, MigrateMortgage151},
        {"music volume", &GameState::music138, MuteMusic138},
        {"notes of fewer apps", &GameState::notify138, MigrateNotify138},
    };
    return steps;
}

const std::vector<Step>& BeforeCars() {
    static const std::vector<Step> steps = {
        {"income that the bank knows", TickKnownIncome},  // before anything pays for an absence
        {"account arrest", RecheckArrest},
        {"frozen cash", ReleaseFrozenCash},
        {"repairs at the depots", AutoRepairTick},
        {"dispatcher", AutoTrips},
        {"imports", Import::Tick},
        {"yellow plates", YellowTick},
        {"VIP perks", VipPerks},
        {"odd job", TickJob},
        {"notes of the bailiffs", TickBankNotify},
        {"travel", TickTravel},
        {"crime", TickCrime},
        {"wealth", TickStats},
        {"company", TickBiz},
        {"matches", TickMatches},
        {"store rating", [](double) { RateCheck(); }},
        {"police stops", TickStops},
    };
    return steps;
}

const std::vector<CarStep>& ForCars() {
    // The tick takes the row that matches the car's state and then goes on to the next car, so a
    // second row for the same state would never run. A car whose step changes its state waits for
    // the next tick to get the step of the new one.
    static const std::vector<CarStep> steps = {
        {CarState::Work, true, [](Car& car, double) { OnShift(car) ? EndShift(car) : FinishWork(car); }},
        {CarState::Sto, true, [](Car& car, double) { FinishWork(car); }},
        {CarState::Listed, false, TickMarket},
        {CarState::Transit, true, [](Car& car, double) { FinishTransit(car); }},
        {CarState::Rent, true, [](Car& car, double) { FinishRent(car); }},
        {CarState::Taxi, false, TickTaxi},
        {CarState::Line, false, TickLine},
    };
    return steps;
}

const std::vector<Step>& EachDay() {
    // The order carries money and decisions: BankDay sets catchUp.bankRests, which LoansDay and
    // CreditCardDay read, so it must precede them. The savings earn interest on what the payments
    // have left, and the arrest is checked last, after the day's payments. When several days are
    // caught up, `now` is the same for all of them; the day being lived is S->lastDay.
    static const std::vector<Step> steps = {
        {"income of the lines", [](double) { PayLines(); }},
        {"arrears", [](double) { BailiffsDay(); }},
        {"bank's day", BankDay},
        {"loans", LoansDay},
        {"credit card", CreditCardDay},
        {"savings", SavingsDay},
        {"term deposits", [](double) { DepositsDay(); }},
        {"frozen cash", ReleaseFrozenCash},
        {"transport tax", [](double) { TransportTax(); }},
        {"VIP insurance", InsuranceDay},
        {"fines", FinesDay},
        {"dues", PayDues},
        {"business day", [](double) { BizDay(); }},
        {"rent of real estate", [](double) { PropRentDay(); }},
        {"tax reminder", TaxReminder},
        {"account arrest", [](double) { CheckArrest(); }},
    };
    return steps;
}

const std::vector<Step>& AfterDays() {
    // Runs once a tick, however many days have passed, and not at all in a tick that still waits
    // for the inbox. The summary comes last because it compares the money at that moment with the
    // money at the return, so a step placed after it would be missing from its total.
    static const std::vector<Step> steps = {
        {"ads' manager", [](double) { TickManager(); }},  // is paid by what an absence has brought
        {"accountant", [](double) { AccountantTick(); }},
        {"chats of buyers", TickChats},
        {"lapsed offers", DropLapsedOffers},
        {"freight exchange", RenewContracts},
        {"income rate", [](double) { TickBizRate(); }},  // after the cars have paid for an absence
        {"black market", RenewBlack},
        {"offline summary", OfflineSummary},
    };
    return steps;
}

const std::vector<Step>& Closing() {
    // Called with a fresh Now() while the tick's bracket is being destroyed, for a registered
    // player.
    static const std::vector<Step> steps = {
        {"income of the fleet", FlushFleet},
    };
    return steps;
}

}  // namespace Game::Steps
