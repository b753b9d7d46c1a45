#include "Game/Time/Daily.h"

#include <algorithm>
#include <utility>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Chance/Matches.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Econ.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Player/Possessions.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {
namespace {

constexpr int32_t SeizeAfterDays = 4;  // of overdue instalments
constexpr size_t WealthSamples = 240;
constexpr double WealthEvery = 30;

bool HasPledge(const Loan& loan) { return loan.pledgeCar >= 0 || loan.pledgeProp >= 0; }

// What he owes the bank it takes from all that he has there, arrested or not; else from cash.
bool PayBank(int64_t amount, const std::string& title) {
    if (amount < 1) return true;
    if (!CoverFromSavings(amount)) return AutoDebit(amount, title);
    S->account -= amount;
    AddTxn(title, -amount, false);
    return true;
}

int64_t LeastOfCard() {
    const auto card = CreditCard();
    return card ? std::min(card->debt, std::max<int64_t>(500, card->debt / 20)) : 0;
}

// An arrested account can pay nothing else, and the next payment is smaller for it.
void TakeWhatIsLeft(BankCard& card) {
    const int64_t left = std::min(card.debt, S->account + S->savings);
    if (left < 1 || !PayBank(left, "Списание ФССП")) return;
    card.debt -= left;
    S->cardP2P = std::min(S->cardP2P, card.debt);
}

// What he lacks while he is away is put off to the end of the term, as often as that has days.
void PayInstalment(Loan& loan) {
    const int64_t amount = std::min(loan.dailyPay, loan.remaining);
    const bool paid = PayBank(amount, "Платёж: " + loan.name);
    const bool putOff = !paid && catchUp.on && loan.daysLeft > 0;
    loan.daysLeft = std::max(0, loan.daysLeft - 1);
    if (putOff) return;
    loan.remaining -= amount;
    if (paid) return ChangeScore(2);
    loan.overdue += amount;
    loan.overdueDays++;
    ChangeScore(-20);
    Notify(AppId::Bank, "Просрочка платежа",
           loan.name + ": не хватило " + Fmt::Rub(amount) + ". Пеня 1% в день.");
}

void CloseLoan(const Loan& loan) {
    Remove(S->loans, loan);
    ChangeScore(loan.micro ? 5 : 25);
    Notify(AppId::Bank, "Кредит закрыт", loan.name + " полностью погашен");
}

// The bank takes what was pledged; that settles the debt.
void SeizePledge(const Loan& loan) {
    std::string subject, plate;
    if (auto car = CarById(loan.pledgeCar)) {
        subject = CarName(*car);
        plate = KeepPlate(*car);  // the bank has lent nothing on it
        RemoveCar(*car);
    }
    if (auto prop = ById(S->props, loan.pledgeProp)) {
        subject = Data::At(Data::Props(), prop->type).name;
        RemoveProp(*prop);
    }
    Remove(S->loans, loan);
    ChangeScore(-60);
    Notify(AppId::Bank, "Залог изъят",
           subject + " передан банку в счёт долга по «" + loan.name + "». Кредит закрыт, рейтинг снижен." +
               plate);
}

// Both insurances of a VIP player's car are renewed 30 game days before they end.
void RenewInsurance(Car& car, double now) {
    for (auto* until : {&car.osagoUntil, &car.kaskoUntil})
        if (*until < now + DaysToSec(30)) *until = now + DaysToSec(360);
    car.taxDebt = 0;
}

void IssueFine(const Car& car, double now) {
    auto [what, amount] = Pick(Data::FineTypes());
    if (Reg().name == "Москва" && amount == 1500) amount = 3000;
    S->fines.push_back(std::make_shared<Fine>(
        Fine{NextId(), what, amount, now, Plates::Pretty(car.plateNum, car.plateReg)}));
    Notify(AppId::Gos, "Новый штраф ГИБДД",
           what + " — " + Fmt::Rub(amount) + ". Скидка 50% в течение 7 игровых дней.");
}

// Away or in custody he can pay nothing by hand.
bool Helpless() { return catchUp.on || Jailed(); }

// A debt that nobody pays for years grows beyond all numbers otherwise.
int64_t Grown(int64_t debt, int64_t interest) {
    return std::max(debt, std::min(Econ::MostMoney, debt + std::max<int64_t>(1, interest)));
}

}  // namespace

void BankDay(double) {
    const int64_t due = DailyPayments() + LeastOfCard(), brought = Money() - catchUp.owned;
    const bool later = catchUp.on && S->lastDay > catchUp.firstDay;
    const bool earnsTooLittle = later && (!PaidDay() || brought < due);
    // From the cell he can't fetch what lies in the safe or in a deposit, nor sell anything.
    const bool lacksIt = Jailed() && std::max(S->account + S->savings, S->cash) < due;
    catchUp.bankRests = earnsTooLittle || lacksIt;
}

void LoansDay(double) {
    if (catchUp.bankRests) return;
    for (auto& loan : List<Loan>(S->loans)) {
        if (loan->remaining > 0) PayInstalment(*loan);
        if (loan->overdue > 0 && !Helpless()) {
            loan->overdue = Grown(loan->overdue, loan->overdue / 100);
            if (loan->remaining < 1) loan->overdueDays++;
        }
        if (loan->overdueDays >= SeizeAfterDays && HasPledge(*loan))
            SeizePledge(*loan);
        else if (loan->remaining <= 0 && loan->overdue <= 0)
            CloseLoan(*loan);
    }
}

void CreditCardDay(double) {
    auto card = CreditCard();
    if (!card || card->debt <= 0 || catchUp.bankRests) return;
    card->debt = Grown(card->debt, static_cast<int64_t>(static_cast<double>(card->debt) * CardRate));
    const int64_t least = LeastOfCard();
    if (PayBank(least, "Минимальный платёж по кредитке")) {
        card->overdueDays = 0;
        card->debt -= least;
        if (card->debt < 1) S->cardP2P = 0;
        return;
    }
    if (S->arrested) TakeWhatIsLeft(*card);
    if (Helpless()) return;
    card->overdueDays++;
    ChangeScore(-15);
    const std::string title = "Кредитная карта", missed = "Не внесён минимальный платёж ";
    ForgetNotes(AppId::Bank, title, missed);
    Notify(AppId::Bank, title, missed + Fmt::Rub(least));
}

void SavingsDay(double) {
    if (S->savings <= 0) return;
    const auto earning = static_cast<double>(std::min<int64_t>(S->savings, 5000000));
    const int64_t interest = std::max<int64_t>(1, static_cast<int64_t>(earning * 0.0002));
    S->savings += interest;
    Hooks::RecordMoney("Проценты по копилке", interest);
}

void InsuranceDay(double now) {
    if (!Vip()) return;
    for (auto& car : S->cars) RenewInsurance(*car, now);
}

void FinesDay(double now) {
    if (Vip()) return S->fines.clear();
    if (catchUp.on) return;  // nobody is fined for days he did not play
    for (auto& car : S->cars) {
        const auto state = car->state;
        const bool onTheRoad = state == CarState::Rent || state == CarState::Taxi;
        if (onTheRoad && car->registered && R.Sample() < 0.14) IssueFine(*car, now);
    }
}

void TaxReminder(double) {
    const int64_t debt = TotalTaxDebt();
    if (debt > 50000 && R.Sample() < 0.3)
        Notify(AppId::Docs, "ФНС: задолженность",
               "Долг по транспортному налогу " + Fmt::Rub(debt) + ". Регистрация ТС ограничена.");
}

void VipPerks(double now) {
    static double last = 0;
    if (!Every(3, last, now) || !Vip()) return;
    InsuranceDay(now);
    S->fines.clear();
}

void TickStats(double now) {
    if (now < S->wealthNext) return;
    S->wealthNext = now + WealthEvery;
    S->wealthHist.push_back(NetWorth());
    if (S->wealthHist.size() > WealthSamples) S->wealthHist.erase(S->wealthHist.begin());
}

void OfflineSummary(double now) {
    constexpr double longest = 10;
    if (catchUp.untold == 0 || !catchUp.same) return;
    const bool unsettled = PayoutsDue() || !Hooks::DividendsKnown() ||
                           !S->inboxPending.empty();  // a lot that its incomes pay, too
    if (unsettled && std::abs(now - catchUp.ended) < longest) return;
    const int32_t days = std::exchange(catchUp.untold, 0);
    // What his shareholders are due of these days leaves the account in the next minute.
    const int64_t change = Money() - DividendsDue() - (catchUp.money - catchUp.dividends);
    std::string result = "Деньги не изменились";  // first: banners cut the end
    if (change) result = (change > 0 ? "Итог +" : "Итог −") + Fmt::Rub(std::abs(change));
    Notify(AppId::Bank, "Пока вас не было",
           result + " за " + std::to_string(days) + " игр. " + Fmt::Plural(days, "день", "дня", "дней") +
               " (1 день = 5 минут): аренда, проценты, платежи по кредитам, налоги. Подробно — в истории "
               "операций банка. Транспортный налог за время без игры берётся не больше одного "
               "раза, случайных штрафов нет.");
}

}  // namespace Game
