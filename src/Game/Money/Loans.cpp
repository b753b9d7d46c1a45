/*
 * Decides what the bank lends, issues loans and takes repayments. A request passes the checks of
 * pledge, limit and load in turn; Terms then fixes the price, and TakeLoan records it in S->loans
 * and credits the account. Affordable searches for the largest sum under the same load check, and
 * LoanMost keeps its answer as an offer that TakeLoan honours for a while. Repayments clear
 * overdue money first and then the rest, with the interest lowered once.
 */
#include "Game/Money/Loans.h"

#include <algorithm>
#include <cmath>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/KnownIncome.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"

namespace Game {
namespace {

constexpr int32_t MostUnsecured = 3, MostLoans = 6;
// MicroRate is charged per day; PledgeDiscount is a factor on LoanRate.
constexpr float MicroRate = 0.02f, PledgeDiscount = 0.6f;
// The largest share of the counted daily income that all daily payments together may take.
constexpr float MostPdn = 0.6f, MostPdnPledged = 0.9f;
constexpr const char* MortgageStart = "Ипотека: ";

// Without a car or a prop it is false and stands for an unsecured loan. value is the worth of the
// thing, most the largest loan on it.
struct Pledge {
    std::shared_ptr<Car> car;
    std::shared_ptr<Prop> prop;
    int64_t value = 0, most = 0;
    explicit operator bool() const { return car || prop; }
};

const std::string& TypeName(const Prop& prop) { return Data::At(Data::Props(), prop.type).name; }

Refusal CarPledgeWhy(const Car& car) {
    if (!Has(S->cars, car)) return NoCar;
    if (Pledged(car)) return "Это имущество уже в залоге";
    if (car.stolen) return "Отказ: автомобиль числится в розыске";
    if (Offered(car)) return OfferedWhy;
    return car.state == CarState::Listed ? "Машина выставлена на продажу" : "";
}

Refusal PropPledgeWhy(const Prop& prop) {
    if (!Has(S->props, prop)) return "Объекта больше нет";
    return Pledged(prop) ? "Это имущество уже в залоге" : "";
}

Refusal PledgeWhy(const Pledge& pledge) {
    if (pledge.car)
        if (auto why = CarPledgeWhy(*pledge.car); !why.empty()) return why;
    return pledge.prop ? PropPledgeWhy(*pledge.prop) : "";
}

// A pledged loan is held against the count of all loans, an unsecured one only against the other
// unsecured ones. So three unsecured loans still leave room for a pledged one.
Refusal LimitWhy(int64_t amount, bool micro, const Pledge& pledge) {
    if (pledge) {
        if (amount > pledge.most) return "Сумма больше 60% стоимости залога";
        return S->loans.size() >= MostLoans ? "Слишком много кредитов" : "";
    }
    if (UnsecuredCount() >= MostUnsecured)
        return "Отказ: уже 3 кредита без залога. Предложим кредит под залог машины или недвижимости";
    return amount > (micro ? MicroMax() : MaxLoan()) ? "Сумма превышает одобренный лимит" : "";
}

// Pdn already includes the payments of running loans, so payment is the new one alone.
Refusal LoadWhy(int64_t payment, bool pledged) {
    const float load = Pdn(payment);
    if (load <= (pledged ? MostPdnPledged : MostPdn)) return {};
    if (pledged) return "Отказ: платежи съедят " + Fmt::Pct(load * 100) + " дохода";
    return "Отказ: высокая долговая нагрузка (ПДН " + Fmt::Pct(load * 100) +
           "). Возьмите кредит под залог или уменьшите сумму";
}

// What a loan costs in all, and each day
struct Terms {
    // Simple interest on the full sum for all days: 10,000 for 10 days at 0.02 comes to about
    // 12,000, or 1,200 a day. The payment is rounded up, so the term suffices to pay the total.
    // days must be at least 1.
    Terms(int64_t amount, int32_t days, bool micro, bool pledged)
        : rate(micro     ? MicroRate
               : pledged ? PledgeDiscount * LoanRate()
                         : LoanRate()),
          total(static_cast<int64_t>((rate * static_cast<float>(days) + 1) * static_cast<float>(amount))),
          payment((total + days - 1) / days) {}
    // The order of these fields matters: members are initialised as they are declared, and total
    // needs rate, as payment needs total.
    float rate;
    int64_t total, payment;
};

// What LoanMost has named last. The average income sinks while the player reads and types: the bank keeps its
// word for a moment, as long as he takes on no other payments.
struct Offer {
    int64_t most = 0, payments = 0;
    int32_t days = 0;
    bool micro = false, pledged = false;
    double until = 0;

    // wish.most is the sum asked for, and any sum up to the promised one is covered. A new loan
    // changes the daily payments and so ends the promise early.
    bool Covers(const Offer& wish) const {
        return wish.most <= most && wish.payments == payments && wish.days == days && wish.micro == micro &&
               wish.pledged == pledged && Now() < until;
    }
};
OfPlayer<Offer> offer;

std::string LoanName(bool micro, const Pledge& pledge) {
    if (micro) return "Микрозайм «RoravoVovez»";
    if (pledge.car) return "Кредит под залог: " + M(*pledge.car).name;
    return pledge.prop ? "Кредит под залог: " + TypeName(*pledge.prop) : "Потребительский кредит";
}

// Rounds up, so 10 in 3 parts gives 4. parts must be above 0.
int64_t CeilDiv(int64_t sum, int64_t parts) { return (sum + parts - 1) / parts; }

// The first repayment ahead of time lowers the interest, once. What is left to repay then
int64_t Recalculated(const Loan& loan) {
    // A loan that was recalculated before keeps its debt, as does one with no days left, which has
    // no future interest to lower.
    if (loan.recalculated || loan.remaining < 1 || loan.daysLeft < 1) return loan.remaining;
    // Takes the interest out at half its weight and puts it back at 0.35. With 12,000 left, 10
    // days and a rate of 0.02, interest is 0.2, the body about 10,909 and the new debt about
    // 11,673.
    const double interest = loan.rate * static_cast<float>(loan.daysLeft);
    const double body = static_cast<double>(loan.remaining) / (1 + 0.5 * interest);
    return std::min(loan.remaining, static_cast<int64_t>(std::ceil((1 + 0.35 * interest) * body)));
}

// Its interest falls before the payment counts: else who repays all at once would pay more than who begins with a
// rouble.
void RepayAhead(Loan& loan, int64_t amount) {
    loan.remaining = Recalculated(loan) - amount;
    // Set only after Recalculated has been asked, which would otherwise return the old debt
    // without the reduction.
    loan.recalculated = true;
    // It never rises: instalments that an absence has put off prolong the term instead.
    if (loan.remaining > 0 && loan.daysLeft > 0)
        loan.dailyPay = std::min(loan.dailyPay, CeilDiv(loan.remaining, loan.daysLeft));
}

}  // namespace

std::string ScoreName(int32_t score) {
    if (score < 400) return "Плохой";
    if (score < 550) return "Ниже среднего";
    if (score < 700) return "Средний";
    return score < 850 ? "Хороший" : "Отличный";
}

void ChangeScore(int32_t by) { S->score = std::clamp(S->score + by, 1, 999); }

// Returns the points really gained, which near the top are fewer than ScoreAdPts and at 999 none.
int32_t ScoreAdWatched() {
    if (!S) return 0;
    const int32_t before = S->score;
    S->score = std::min(999, std::max(1, before) + ScoreAdPts);
    MarkChanged();
    return S->score - before;
}

// Grows with score and level: a score of 675 is halfway from 350 to 1,000, which gives 750,000,
// and level 4 doubles that to 1,500,000.
int64_t MaxLoan() {
    if (S->arrested || S->score < 350) return 0;
    const double approved = (S->score - 350) / 650.0 * 1'500'000 * (1 + 0.25 * S->level);
    return Data::RoundTo(static_cast<int64_t>(approved), 10000);
}

int64_t MicroMax() { return S->arrested ? 0 : int64_t{S->level} * 30000; }

int64_t PledgeMax(int64_t value) {
    return Data::RoundTo(static_cast<int64_t>(0.6 * static_cast<double>(value)), 10000);
}

// Who does not repay loses the car and keeps the money: it must not be more than the state would pay, which goes by
// what the car has cost. A worn lorry that its depot has repaired for nothing is worth twice as much.
int64_t PledgeMax(const Car& car) { return std::min(PledgeMax(Value(car)), DumpPrice(car)); }

// The largest sum up to limit whose daily payment LoadWhy accepts, found by bisection; this works
// because the payment never falls as the sum grows. It is 0 if TakeLoan would refuse anyway for
// the number of loans, an arrest or bankruptcy.
int64_t Affordable(int64_t limit, int32_t days, bool micro, bool pledged) {
    const bool tooMany = pledged ? S->loans.size() >= MostLoans : UnsecuredCount() >= MostUnsecured;
    if (tooMany || S->arrested || Bankrupt()) return 0;
    int64_t least = 0, most = std::max<int64_t>(0, limit);
    while (least < most) {
        // Rounded up on purpose: with least 4 and most 5 the middle must be 5, as a middle of 4
        // would leave least unchanged and the loop would not end.
        const int64_t middle = least + (most - least + 1) / 2;
        if (LoadWhy(Terms(middle, days, micro, pledged).payment, pledged).empty())
            least = middle;
        else
            most = middle - 1;
    }
    // A sum cut by the load is rounded down to whole thousands, 123,456 to 123,000; the limit
    // itself is returned as it is.
    return least < limit ? least / 1000 * 1000 : least;
}

// The longest term has the lowest daily payment and so allows the largest sum. Less than LeastLoan
// is reported as 0.
int64_t LoanPromise() {
    const int64_t most = Affordable(MaxLoan(), LongestLoan);
    return most < LeastLoan ? 0 : most;
}

// Use this, not Affordable, where the player is shown a sum that he may then ask for: only this
// one records the offer that TakeLoan checks.
int64_t LoanMost(int64_t limit, int32_t days, bool micro, bool pledged) {
    const int64_t most = Affordable(limit, days, micro, pledged);
    constexpr double holds = 120;
    *offer = {most, DailyPayments(), days, micro, pledged, Now() + holds};
    return most;
}

int64_t DailyPay(int64_t amount, int32_t days, bool micro, bool pledged) {
    return Terms(amount, days, micro, pledged).payment;
}

// Goes through WholeDebt with a temporary loan, so the figure follows the same rule as a real
// early repayment.
int64_t RepaidAtOnce(int64_t amount, int32_t days, bool micro, bool pledged) {
    const Terms terms(amount, days, micro, pledged);
    return WholeDebt({.remaining = terms.total, .rate = terms.rate, .daysLeft = days});
}

// Per day: 0.006 at a score of 350 or below, 0.00375 at 675, and close to 0.0015 at the top. VIP
// pays 0.6 of that.
float LoanRate() {
    const float trust = std::clamp(static_cast<float>(S->score - 350) / 650, 0.0f, 1.0f);
    return (0.006f - 0.0045f * trust) * (Vip() ? 0.6f : 1.0f);
}

bool LoanLocked() { return !LevelWhy(LoanLevel, "Кредиты").empty(); }

// All refusals come before the first change to S, so a refused request leaves no trace. If both a
// car and a prop are given, the value and the limit go by the car.
Refusal TakeLoan(int64_t amount, int32_t days, bool micro, std::shared_ptr<Car> car,
                 std::shared_ptr<Prop> prop) {
    if (amount < 1) return "Введите сумму";
    if (auto why = LevelWhy(LoanLevel, "Кредиты"); !why.empty()) return why;
    if (S->arrested) return "Счёт арестован — банк отказывает";
    if (Bankrupt()) return "Банкротство: банки не выдают кредиты ещё " + Fmt::Timer(S->bankruptUntil - Now());

    Pledge pledge{car, prop};
    if (auto why = PledgeWhy(pledge); !why.empty()) return why;
    if (car)
        pledge.value = Value(*car), pledge.most = PledgeMax(*car);
    else if (prop)
        pledge.value = PropPrice(prop->type, prop->region), pledge.most = PledgeMax(pledge.value);
    if (auto why = LimitWhy(amount, micro, pledge); !why.empty()) return why;

    // Terms divides by the days. The offer is compared with this corrected number as well.
    days = std::max(1, days);
    const Terms terms(amount, days, micro, !!pledge);
    // A standing offer replaces only the load check; level, arrest, pledge and limit have been
    // checked above in any case.
    if (!offer->Covers({amount, DailyPayments(), days, micro, !!pledge}))
        if (auto why = LoadWhy(terms.payment, !!pledge); !why.empty()) return why;

    auto loan = std::make_shared<Loan>();
    loan->id = NextId();
    loan->name = LoanName(micro, pledge);
    loan->principal = amount;
    loan->remaining = terms.total;
    loan->dailyPay = terms.payment;
    loan->rate = terms.rate;
    loan->daysLeft = days;
    loan->micro = micro;
    loan->taken = Now();
    // -1 means that nothing is pledged; Pledged and UnsecuredCount rely on it.
    loan->pledgeCar = car ? car->id : -1;
    loan->pledgeProp = prop ? prop->id : -1;
    loan->pledgeValue = pledge.value;
    S->loans.push_back(loan);
    ChangeScore(micro ? -15 : -5);
    S->account += amount;
    AddTxn(loan->name + ": выдача", amount, false);
    MoneyMoved();
    return {};
}

// What closes the loan today, with the one-time reduction of interest if it has not been used yet.
int64_t WholeDebt(const Loan& loan) { return Recalculated(loan) + loan.overdue; }

// Asking for more than is owed is fine, as the sum is cut to WholeDebt. During an arrest only cash
// is accepted.
Refusal RepayLoan(const Loan& record, int64_t amount, bool fromCash) {
    const auto loan = Held(S->loans, record);
    if (!loan) return "Кредит уже закрыт";
    amount = std::min(amount, WholeDebt(*loan));
    if (amount < 1) return "Нечего гасить";
    if (fromCash && S->cash < amount) return "Недостаточно наличных";
    if (!fromCash && S->arrested) return "Счёт арестован — гасите наличными";
    if (!fromCash && S->account < amount) return "Недостаточно средств на счёте";

    if (fromCash)
        SpendCash(amount);
    else
        S->account -= amount;
    AddTxn("Погашение: " + loan->name, -amount, fromCash);
    // Overdue money comes first: of 800 paid with 500 overdue, 300 go to RepayAhead. Paying only
    // what is overdue does not use up the one-time reduction.
    const int64_t late = std::min(amount, loan->overdue);
    loan->overdue -= late;
    if (loan->overdue < 1) loan->overdueDays = 0;
    if (amount > late) RepayAhead(*loan, amount - late);

    if (loan->remaining <= 0 && loan->overdue < 1) {
        // The local shared pointer keeps the loan alive after the removal, for its name and kind
        // are still needed.
        Remove(S->loans, *loan);
        ChangeScore(loan->micro ? 5 : 25);
        Notify(AppId::Bank, "Кредит закрыт", loan->name + " полностью погашен. Кредитный рейтинг вырос.");
    }
    CheckArrest();
    MoneyMoved();
    return {};
}

// The number of payments left, the last of which may be smaller. It can exceed daysLeft when
// payments were put off.
int64_t Instalments(const Loan& loan) {
    return loan.dailyPay < 1 ? 0 : CeilDiv(loan.remaining, loan.dailyPay);
}

// Counts the loans without the reduction for early repayment, so it may be more than the sum of
// WholeDebt.
int64_t TotalDebt() {
    int64_t total = 0;
    for (auto& loan : S->loans) total += loan->remaining + loan->overdue;
    auto card = CreditCard();
    return card ? total + card->debt : total;
}

int64_t TotalOverdue() {
    int64_t total = 0;
    for (auto& loan : S->loans) total += loan->overdue;
    return total;
}

// A loan with only overdue money left has no further instalments and does not count.
int64_t DailyPayments() {
    int64_t total = 0;
    for (auto& loan : S->loans)
        if (loan->remaining >= 1) total += loan->dailyPay;
    return total;
}

// Each level adds 2,000 a day to the average: 14,000 at level 3 counts as 20,000, and payments of
// 10,000 are then a load of 0.5. At least 1, because Pdn divides by it.
int64_t CountedIncome() { return std::max<int64_t>(1, AvgDailyIncome() + int64_t{S->level} * 2000); }

float Pdn(int64_t newPayment) {
    return static_cast<float>(newPayment + DailyPayments()) / static_cast<float>(CountedIncome());
}

int32_t UnsecuredCount() {
    return static_cast<int32_t>(std::ranges::count_if(
        S->loans, [](auto& loan) { return loan->pledgeCar < 0 && loan->pledgeProp < 0; }));
}

// Debts below 1, negative ones too, become 0 together with their count of overdue days, so that no
// days remain without a debt.
void NormalizeDebts() {
    for (auto& loan : S->loans)
        if (loan->overdue < 1) loan->overdue = loan->overdueDays = 0;
    if (auto card = CreditCard(); card && card->debt < 1) card->debt = card->overdueDays = 0;
}

bool Pledged(const Car& car) {
    return std::ranges::any_of(S->loans, [&](auto& loan) { return loan->pledgeCar == car.id; });
}
bool Pledged(const Prop& prop) {
    return std::ranges::any_of(S->loans, [&](auto& loan) { return loan->pledgeProp == prop.id; });
}

// The loan itself goes on; without a pledge it counts in UnsecuredCount from now on and can block
// new unsecured loans. pledgeValue is left as it was.
void ReleasePledge(const Car& car) {
    for (auto& loan : S->loans)
        if (loan->pledgeCar == car.id) loan->pledgeCar = -1;
}
void ReleasePledge(const Prop& prop) {
    for (auto& loan : S->loans)
        if (loan->pledgeProp == prop.id) loan->pledgeProp = -1;
}

// Gives loans named with MortgageStart and a property type their pledge. Among unpledged props of
// that type, the one bought nearest to the time of the loan is chosen; without a match the loan
// stays unsecured.
void MigrateMortgage151() {
    S->mort151 = true;
    for (auto& loan : S->loans) {
        if (loan->pledgeCar >= 0 || loan->pledgeProp >= 0 || !loan->name.starts_with(MortgageStart)) continue;
        std::shared_ptr<Prop> bought;  // at the time of the loan, as nearly as possible
        auto distance = [&](const Prop& prop) { return std::abs(prop.bought - loan->taken); };
        for (auto& prop : S->props)
            if (MortgageStart + TypeName(*prop) == loan->name && !Pledged(*prop) &&
                (!bought || distance(*prop) < distance(*bought)))
                bought = prop;
        if (!bought) continue;
        // Set at once, so that Pledged rules this prop out for the next loan: two loans for the
        // same type get two different props.
        loan->pledgeProp = bought->id;
        loan->pledgeValue = PropPrice(bought->type, bought->region);
    }
    MarkChanged();
}

}  // namespace Game
