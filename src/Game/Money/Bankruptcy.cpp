/*
 * Settles a player's bankruptcy: money and property go towards his debts, and the rest is written
 * off. PlanBankruptcy gathers the figures, the car and home to keep and the sales; BankruptCheck
 * judges that plan, and DeclareBankruptcy carries out the same one, so what is checked, applied
 * and announced agrees. A plan describes one moment only, so it is made afresh before anything is
 * taken.
 */
#include "Game/Money/Bankruptcy.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Money/Titles.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Player/Possessions.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int64_t KeptCarValue = 1'500'000;
constexpr int64_t KeptHomePrice = 3;  // times the cheapest flat of the region
constexpr double HiddenMoneyDays = 12;

int64_t Positive(int64_t sum) { return std::max<int64_t>(0, sum); }
int64_t PriceOf(const Prop& prop) { return PropPrice(prop.type, prop.region); }
int64_t Debt(const Loan& loan) { return loan.remaining + loan.overdue; }

// Each debt lands on one side only. What stays goes to kept and is left out of total, so assets
// are never set against it: a fresh loan of 200,000 and an old one of 700,000 give kept 200,000
// and loans 700,000.
void PlanDebts(BankruptPlan& plan) {
    for (auto& loan : S->loans) {
        const bool kept = KeptDebt(*loan);
        if (kept) plan.keptLoans.push_back(loan);
        (kept ? plan.kept : plan.loans) += Debt(*loan);
    }
    plan.cardKept = CardKept();
    if (auto card = CreditCard()) (plan.cardKept ? plan.kept : plan.card) += card->debt;
    for (auto& fine : S->fines) plan.fines += fine->amount;
    plan.taxes = TotalTaxDebt();
    plan.biz = S->bizArrears;
    plan.total = plan.loans + plan.card + plan.fines + plan.taxes + plan.biz;
}

// The cheapest car and home stay, if they are modest and secure no debt.
void PlanKeptCar(BankruptPlan& plan) {
    // One above the limit because the test below is strict: a car worth exactly 1,500,000, plate
    // included, still qualifies. Of two equal cars the first in the list stays.
    int64_t least = KeptCarValue + 1;
    for (auto& car : S->cars) {
        if (car->gold || Pledged(*car)) continue;
        const int64_t plate = car->registered ? Plates::Value(car->plateNum, car->plateReg) : 0;
        if (const int64_t value = Value(*car) + plate; value < least) {
            least = value;
            plan.keepCar = car;
        }
    }
}

void PlanKeptHome(BankruptPlan& plan) {
    for (auto& prop : S->props) {
        constexpr int32_t houses = 1;  // the last kind of home in Data::PropCats
        const bool home = Data::At(Data::Props(), prop->type).cat <= houses;
        // The limit follows the home's own region: where the cheapest flat costs 2,000,000, a home
        // of up to 6,000,000 may stay.
        if (!home || Pledged(*prop) || PriceOf(*prop) > KeptHomePrice * PropPrice(0, prop->region)) continue;
        if (!plan.keepProp || PriceOf(*prop) < PriceOf(*plan.keepProp)) plan.keepProp = prop;
    }
}

int64_t SentToPlayersLately() {
    int64_t sum = 0;
    for (auto& txn : S->txns)
        if (SentLately(*txn)) sum -= txn->amount;
    return sum;
}

// What may still bring money: all of it ends by itself.
std::string Undecided() {
    std::vector<std::string> things;
    if (std::ranges::any_of(S->bets, [](auto& bet) { return !bet->settled; }))
        things.emplace_back("исхода ставок на спорт");
    if (!S->spins.empty()) things.emplace_back("исхода в Divazida");
    if (std::ranges::any_of(S->govJobs, [](auto& job) { return job->taken; }))
        things.emplace_back("сдачи госконтрактов");
    if (!S->paidOps.empty()) things.emplace_back("ответа сервера на платежи");
    return Engine::Strings::Join(things, ", ");
}

// For a total under the minimum. If debts that stay are the reason, the text names them instead of
// claiming that he owes little.
Refusal NotNeeded(const BankruptPlan& plan) {
    if (plan.kept <= 0) return "Долгов меньше " + Fmt::Rub(BankruptMinDebt) + " — банкротство не нужно";
    return "Списать можно только " + Fmt::Rub(plan.total) +
           ". Кредиты, взятые меньше суток назад или после переводов другим игрокам (" + Fmt::Rub(plan.kept) +
           "), суд не списывает";
}

void TakeMoney() {
    const int64_t sum = Positive(S->account) + Positive(S->cash) + Positive(S->savings) + DepositsTotal() +
                        Positive(S->safe) + Positive(S->frozenCash);
    if (sum > 0) AddTxn("Банкротство: деньги переданы кредиторам", -sum, false);
    if (S->safe > 0) Hooks::RecordMoney("Сейф: банкротство", -S->safe);
    // Only what is above zero is taken: 5,000 becomes 0, but a balance of -300 stays -300. The
    // entries above need the old values, so they come first.
    for (auto* money : {&S->account, &S->cash, &S->savings}) *money = std::min<int64_t>(0, *money);
    S->dirtyCash = S->safe = S->safeDirty = S->frozenCash = S->frozenDirty = 0;
    S->frozenUntil = 0;
    S->deposits.clear();
}

void WriteOffDebts(const BankruptPlan& plan) {
    // The list is replaced, so a loan that the plan doesn't know of would vanish here.
    S->loans = plan.keptLoans;
    S->fines.clear();
    S->bizArrears = 0;
    S->arrested = false;
    for (auto& car : S->cars) car->taxDebt = 0;
    // A kept card needs its cardP2P too, or CardKept would no longer hold for its debt. Otherwise
    // the whole card goes, even one without debt.
    if (plan.cardKept) return;
    if (auto card = CreditCard()) Remove(S->cards, *card);
    S->cardP2P = 0;
}

// Needs the new bankruptUntil for the time left. With a total of 900,000 and assets of 250,000 it
// reports 650,000 written off.
void Announce(const BankruptPlan& plan) {
    const bool kept = plan.kept >= 1;
    Notify(AppId::Gos, "Вы признаны банкротом",
           "Списано " + Fmt::Rub(plan.WrittenOff()) + "." +
               (kept ? " Не списано " + Fmt::Rub(plan.kept) + " — их нужно погасить." : "") +
               " Кредиты и бизнес недоступны " + Fmt::Timer(S->bankruptUntil - Now()) + ".");
    Hooks::Activity("Банкротство: долги " + Fmt::Rub(plan.total) + ", продано имущества на " +
                        Fmt::Rub(plan.Sold()) + ", сейф " + Fmt::Rub(plan.safe) + ", списано " +
                        Fmt::Rub(plan.WrittenOff()) + (kept ? ", не списано " + Fmt::Rub(plan.kept) : ""),
                    -plan.total);
}

}  // namespace

bool SentLately(const Txn& txn) {
    return txn.amount < 0 && !txn.cameBack && Now() - txn.time < DaysToSec(HiddenMoneyDays) &&
           P2POut(txn.title);
}

bool Bankrupt() { return S->bankruptUntil > Now(); }

bool KeptDebt(const Loan& loan) {
    return Now() - loan.taken < DaysToSec(FreshDebtDays) || loan.sentAway >= SentAwayLimit;
}

// Anything above zero in cardP2P keeps the whole debt, not just that part. RepayCard resets it
// once the debt is gone.
bool CardKept() {
    auto card = CreditCard();
    return card && card->debt >= 1 && S->cardP2P > 0;
}

BankruptPlan PlanBankruptcy() {
    BankruptPlan plan;
    PlanDebts(plan);
    plan.safe = Positive(S->safe);
    plan.liquid =
        Positive(S->account) + S->cash + S->savings + DepositsTotal() + plan.safe + Positive(S->frozenCash);
    // The car and home to keep are set before the sales are collected, because each kind is handed
    // the plan as it stands then.
    PlanKeptCar(plan);
    PlanKeptHome(plan);
    for (auto& kind : Possessions())
        if (kind.sell) plan.sales.push_back(kind.sell(plan));
    return plan;
}

Refusal BankruptCheck() { return BankruptCheck(PlanBankruptcy()); }

Refusal BankruptCheck(const BankruptPlan& plan) {
    if (Bankrupt()) return "Вы уже признаны банкротом";
    const double again = S->bankruptAt + DaysToSec(BankruptAgainDays);
    if (S->bankruptAt > 0 && Now() < again)
        return "Повторно — не раньше чем через " + Fmt::Timer(again - Now());
    if (plan.total < BankruptMinDebt) return NotNeeded(plan);
    // Only money counts here, not property. Debts of 800,000 with 500,000 in money and sales of
    // 1,000,000 pass, and Back then returns 700,000.
    if (plan.liquid >= plan.total)
        return "Денег хватает, чтобы закрыть долги: на счетах и в сейфе " + Fmt::Rub(plan.liquid);
    if (Traveling()) return "Вы в дороге";
    if (!S->netHeld.empty() || std::ranges::any_of(S->cars, [](auto& car) { return Offered(*car); }))
        return "Сначала снимите машины с ReruDuvoа, аукциона и нотариуса — имущество нельзя прятать от "
               "кредиторов";
    const auto ofPlate = [](auto& offering) { return offering->car == 0; };
    if (!S->plateLots.empty() || std::ranges::any_of(S->offered, ofPlate))
        return "Сначала снимите номера с Рынка — имущество нельзя прятать от кредиторов";
    if (const auto open = Undecided(); !open.empty()) return "Сначала дождитесь " + open;
    if (const int64_t sent = SentToPlayersLately(); sent > SentAwayLimit)
        return "Суд откажет: за последний час вы отдали другим игрокам " + Fmt::Rub(sent) +
               " (сокрытие имущества)";
    return {};
}

Refusal DeclareBankruptcy(BankruptPlan& plan) {
    plan = PlanBankruptcy();
    if (auto why = BankruptCheck(plan); !why.empty()) return why;
    // The surplus must be credited after this call, which would otherwise take it from the account
    // again.
    TakeMoney();
    for (auto& sale : plan.sales) sale.take();
    WriteOffDebts(plan);
    if (const int64_t back = plan.Back(); back > 0) {
        S->account += back;
        AddTxn("Остаток после расчёта с кредиторами", back, false);
    }
    S->bankruptAt = Now();
    S->bankruptUntil = S->bankruptAt + DaysToSec(BankruptBanDays);
    S->bankruptCount++;
    // CardLimitFor grants nothing below 450, so credit cards stay out of reach after the ban until
    // the score has recovered.
    S->score = 1;
    LiquidateInBankruptcy();
    // A longer business ban that already runs is not shortened.
    S->bizBanUntil = std::max(S->bizBanUntil, S->bankruptUntil);
    AddTxn("Банкротство: списано долгов", 0, false);
    Announce(plan);
    Hooks::Snapshot();
    Save();
    MarkChanged();
    return {};
}

}  // namespace Game
