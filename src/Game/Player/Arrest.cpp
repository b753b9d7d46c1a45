/*
 * Runs two separate arrests. For the bank account, CheckArrest compares the debts with the limits
 * and sets or lifts S->arrested, and BailiffsDay collects money and then checks again. For the
 * player, Detain seizes what is illegal, starts the ban on business and calls Jail, which sets
 * only the custody itself. The criminal record has no flag of its own: HasRecord derives it from
 * the end of that ban and the end of a bankruptcy.
 */
#include "Game/Player/Arrest.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int32_t ToleratedDays = 2;       // of overdue payments
constexpr int64_t ToleratedDebt = 150000;  // below it
constexpr int32_t CustodyMinutes = 60;
constexpr double RecordDays = 90;

// The longest delay in days among loans and the credit card. A loan with nothing overdue and a
// card without debt don't count, whatever their day counters say.
int32_t WorstDelay() {
    int32_t worst = 0;
    for (auto& loan : S->loans)
        if (loan->overdue > 0) worst = std::max(worst, loan->overdueDays);
    auto card = CreditCard();
    return card && card->debt > 0 ? std::max(worst, card->overdueDays) : worst;
}

// From the account and the savings: he himself cannot pay with them any more.
void CollectOverdue() {
    CoverFromSavings(std::min(TotalOverdue(), S->account + S->savings));
    for (auto& loan : S->loans) {
        // Loans are paid in list order until the account is empty: with 50 on it and 30 and 40
        // overdue, the first gets 30, the second 20, and 20 stays overdue.
        const int64_t taken = std::min(S->account, loan->overdue);
        if (taken < 1) continue;
        S->account -= taken;
        loan->overdue -= taken;
        AddTxn("Списание ФССП", -taken, false);
    }
}

void ArrestAccount() {
    S->arrested = true;
    CollectOverdue();
    Notify(
        AppId::Bank, "ФССП: арест счёта",
        "Из-за просрочки наложен арест. Половина каждого дохода удерживается в погашение долга, остальное — "
        "наличными. Когда просрочка закроется, арест снимут.");
}

void EndTravel() {
    S->travelUntil = 0;
    S->travelCar = -1;
}

// Heat of 80 falls to 48; 40 would give 24 and stops at 30.
void CoolDown() { S->heat = std::max(30.0f, S->heat * 0.6f); }

int64_t SeizeDirtyMoney() {
    // Dirty money is a part of the cash, not an addition to it. Both dirty sums are first cut to
    // what is really there, so that the subtraction can't push cash below zero: 500 dirty with 300
    // in cash seizes 300.
    S->dirtyCash = std::clamp<int64_t>(S->dirtyCash, 0, std::max<int64_t>(0, S->cash));
    S->frozenDirty = std::clamp<int64_t>(S->frozenDirty, 0, std::max<int64_t>(0, S->frozenCash));
    const int64_t seized = S->dirtyCash + S->frozenDirty;
    S->cash -= S->dirtyCash;
    S->frozenCash -= S->frozenDirty;
    S->dirtyCash = S->frozenDirty = 0;
    // Nothing is left to wait for, so the date of the freeze goes too.
    if (S->frozenCash < 1) {
        S->frozenCash = 0;
        S->frozenUntil = 0;
    }
    if (seized > 0) AddTxn("Изъятие чёрных наличных (115-ФЗ)", -seized, true);
    return seized;
}

// Shared by SeizeCars and the warning in AllLostIfCaught, so that both speak of the same cars.
bool Seizable(const std::shared_ptr<Car>& car) { return !car->gold && NeedsLegal(*car); }

// `plates`: the sentences that tell what became of theirs
int64_t SeizeCars(std::string& plates) {
    int64_t seized = 0;
    // Walks over a copy of the list, because RemoveCar changes the garage during the loop.
    for (auto& car : List<Car>(S->cars)) {
        if (!Seizable(car)) continue;
        if (Traveling() && S->travelCar == car->id) EndTravel();
        // The plate must be dealt with while the car is still in the garage.
        plates += KeepPlate(*car);
        RemoveCar(*car);
        seized++;
    }
    return seized;
}

std::string SeizureList(int64_t money, int64_t cars, bool tools) {
    std::vector<std::string> items;
    if (money > 0) items.push_back("чёрные наличные " + Fmt::Rub(money));
    if (cars > 0)
        items.push_back(std::to_string(cars) + " " + Fmt::Plural(cars, "машина", "машины", "машин") +
                        " в угоне или с поддельными документами");
    if (tools) items.push_back("снаряжение");
    return Engine::Strings::Join(items, ", ");
}

}  // namespace

void CheckArrest() {
    NormalizeDebts();
    const int32_t delay = WorstDelay();
    const int64_t overdue = TotalOverdue();
    if (!S->arrested) {
        // Either limit is enough: a third day of delay, or 150000 overdue on the first day.
        // ArrestAccount collects at once, but the arrest stays until a later check even if that
        // paid everything.
        if (delay > ToleratedDays || overdue >= ToleratedDebt) ArrestAccount();
        return;
    }
    // Lifting is stricter than arresting: nothing at all may be overdue. A debt of 1000 doesn't
    // cause an arrest by its size, yet it keeps one going.
    if (overdue > 0 || delay > ToleratedDays) return;
    S->arrested = false;
    Notify(AppId::Bank, "Арест снят", "Просрочка погашена. Счёт снова доступен.");
}

int64_t OwedForRelease() {
    const auto card = CreditCard();
    return TotalOverdue() + (card && card->overdueDays > ToleratedDays ? card->debt : 0);
}

void BailiffsDay() {
    if (!S->arrested) return;
    CollectOverdue();
    CheckArrest();
}

std::string AllLostIfCaught() {
    if (Vip()) return {};
    std::vector<std::string> lost;  // read after "потеряете"
    if (std::ranges::any_of(S->cars, Seizable)) lost.push_back("машины в угоне и с поддельными документами");
    if (!S->crimeTools.empty()) lost.push_back("снаряжение");
    if (const auto business = LostIfCaught(); !business.empty()) lost.push_back(business);
    const auto all = Engine::Strings::Join(lost, ", ");
    return all.empty() || all.ends_with('.') ? all : all + ".";  // "ИП Орлов М.И." has its own
}

void Detain(const std::string& why) {
    KeepOutcome();
    CoolDown();
    S->location = -1;
    // VIP players only sit in custody. The return comes before the seizure, the business ban and
    // the loss of rating. Their trip is ended here; for others SeizeCars ends it if the car in use
    // is taken.
    if (Vip()) {
        if (Traveling()) EndTravel();
        Jail(CustodyMinutes, why);
        Notify(AppId::Crime, "Задержан",
               why + ". VIP: при задержании ничего не изъяли, статус бизнеса сохранён.");
        return MarkChanged();
    }
    const int64_t money = SeizeDirtyMoney();
    std::string plates;
    const int64_t cars = SeizeCars(plates);
    // Remembered before the list is cleared, since the message is put together later.
    const bool tools = !S->crimeTools.empty();
    S->crimeTools.clear();
    AnnulByPolice();
    S->bizBanUntil = Now() + DaysToSec(RecordDays);
    S->recordAds = 0;
    S->confiscations++;
    // The rating stops at 1: 100 less 120 gives 1.
    S->score = std::max(1, S->score - ScoreLostInJail);
    Jail(CustodyMinutes, why);

    const auto seized = SeizureList(money, cars, tools);
    Notify(AppId::Crime, seized.empty() ? "Задержан" : "Задержан. Изъято незаконное",
           why + ". " + (seized.empty() ? "Изымать было нечего. " : "Изъято: " + seized + ". ") +
               "Чистые деньги, счёт, вклады, сейф, обычные машины и номера остались у вас. "
               "Самозанятость, ИП и ООО запрещены на 3 игровых месяца." +
               plates);
    MarkChanged();
}

// Custody runs on the clock of Now(), in seconds: 60 minutes end 3600 later. MarkChanged is left
// to the caller.
void Jail(int32_t minutes, const std::string& why) {
    S->jailFrom = Now();
    S->jailUntil = S->jailFrom + minutes * 60.0;
    S->jailWhy = why;
    S->jailCount++;
    DropDeeds();
    CrimeLog(why, "Задержан: " + std::to_string(minutes) + " мин в СИЗО");
}

void CrimeLog(const std::string& title, const std::string& result) {
    PrependLine(S->crimeLog, title + "|" + result, 15);
}

void DropDeeds() {
    S->job = S->crime = -1;
    S->chaseAt = 0;
}

void JailSkip(double seconds) {
    // At least one second remains: with 40 left, skipping 60 ends custody a second from now.
    if (Jailed()) S->jailUntil = std::max(Now() + 1, S->jailUntil - seconds);
    MarkChanged();
}

// Bankruptcy and a record share bizBanUntil, so the dates tell them apart. If both end on day 30,
// the ban comes from the bankruptcy alone; if business is banned until day 90 and bankruptcy ends
// on day 30, there is a record.
bool HasRecord() {
    if (!S || S->bizBanUntil <= Now()) return false;
    const bool bankrupt = S->bankruptUntil > Now();  // its own ban is no record
    return !bankrupt || S->bizBanUntil > S->bankruptUntil;
}

double RecordLeft() { return HasRecord() ? S->bizBanUntil - Now() : 0; }

void RecordAdWatched() {
    if (!HasRecord() || Jailed()) return;
    S->recordAds = std::max(0, S->recordAds) + 1;
    if (S->recordAds >= RecordAds) {
        S->recordAds = 0;
        // Clears only the record's share of the ban. A bankruptcy that still runs keeps its own
        // end date, which HasRecord doesn't count as a record.
        S->bizBanUntil = S->bankruptUntil > Now() ? S->bankruptUntil : 0;
        CrimeLog("Судимость снята", "Запрет на самозанятость, ИП и ООО снят досрочно");
        Notify(AppId::Crime, "Судимость снята",
               "Запрет на самозанятость, ИП и ООО снят — бизнес снова можно оформить в «Госслуге»");
    }
    MarkChanged();
}

}  // namespace Game
