/*
 * Charges the transport tax and settles fines, car tax debts and the company's arrears. Each
 * payment goes through a Payer, which decides what money may be used, and a debt is cleared only
 * after the payer has returned true. TransportTax turns what it cannot collect into a debt of each
 * car; PayFinesAndTaxes works such debts off for both AutoPayDues and AccountantRun, while the
 * player's own payments go through Pay.
 */
#include "Game/Money/Dues.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {

// What nobody asked the player about is paid by AutoDebit: it never runs up his credit card.
using Payer = bool (*)(int64_t amount, const std::string& title);
// Declared here because PayFinesAndTaxes calls both before they are defined.
static Refusal PayFineBy(Payer pay, const Fine& record);
static Refusal PayTaxBy(Payer pay, const Car& record);

namespace {

// Game days from its issue during which a fine costs half.
constexpr double DiscountDays = 7;
constexpr int32_t TaxEvery = 30;  // game days
// Measured on the engine's clock, not in game days.
constexpr double AccountantEvery = 15;
constexpr size_t AccountantLines = 30;

std::string CountOf(int64_t n, const char* one, const char* few, const char* many) {
    return std::to_string(n) + " " + Fmt::Plural(n, one, few, many);
}

// What one run could pay; what the money does not suffice for is left, and cheaper dues are still paid.
struct Paid {
    int64_t sum = 0, fines = 0, cars = 0;

    std::vector<std::string> Parts() const {
        std::vector<std::string> parts;
        if (fines) parts.push_back(CountOf(fines, "штраф", "штрафа", "штрафов"));
        if (cars) parts.push_back("налог за " + CountOf(cars, "машину", "машины", "машин"));
        return parts;
    }
};

// Fines go first, the oldest ahead, then the cars' taxes. With 500 to spend and fines of 300, 400
// and 100 in order of issue, the first and the third are paid and the second stays.
Paid PayFinesAndTaxes(Payer pay) {
    Paid paid;
    // A copy, for PayFineBy removes paid fines from S->fines, and sorting must not reorder the
    // player's own list.
    auto fines = S->fines;
    std::ranges::stable_sort(fines, {}, [](auto& fine) { return fine->issued; });
    for (auto& fine : fines) {
        const int64_t due = FineToPay(*fine);
        if (due < 1 || !PayFineBy(pay, *fine).empty()) continue;
        paid.fines++;
        paid.sum += due;
    }
    for (auto& car : List<Car>(S->cars)) {
        // Read before the payment, which sets taxDebt to 0.
        const int64_t due = car->taxDebt;
        if (due < 1 || !PayTaxBy(pay, *car).empty()) continue;
        paid.cars++;
        paid.sum += due;
    }
    return paid;
}

// At least 1, so a registered car is never free of tax, however little it is worth.
int64_t TaxOf(const Car& car) { return std::max<int64_t>(1, Data::TaxPerYear(M(car), Value(car))); }

}  // namespace

// A fine of 1,000 costs 500 until seven game days have passed since its issue, and 1,000 from then
// on. While catching up, the day being replayed counts instead of Now(), or a long absence would
// cost the discount on fines that were still fresh that day.
int64_t FineToPay(const Fine& fine) {
    // Each day of an absence pays what was due on it.
    const double today = catchUp.on ? S->startTime + DaysToSec(S->lastDay - 1) : Now();
    return today - fine.issued < DaysToSec(DiscountDays) ? fine.amount / 2 : fine.amount;
}

// The record is looked up in S->fines again, so a fine that is already paid is refused instead of
// being charged twice. A paid fine raises the credit score by 1.
static Refusal PayFineBy(Payer pay, const Fine& record) {
    const auto fine = Held(S->fines, record);
    if (!fine) return "Нет задолженности";
    const int64_t due = FineToPay(*fine);
    auto title = "Штраф ГИБДД: " + (fine->what.empty() ? "нарушение ПДД" : fine->what);
    if (const auto plate = Engine::Strings::Trim(fine->plate); !plate.empty()) title += " · " + plate;
    if (due < fine->amount) title += " (скидка 50%)";
    if (!pay(due, title)) return "Недостаточно средств";
    Remove(S->fines, *fine);
    ChangeScore(1);
    MarkChanged();
    return {};
}

// Pays the whole debt of one car or nothing. The plate joins the title only if the car is
// registered and has a number.
static Refusal PayTaxBy(Payer pay, const Car& record) {
    const auto car = Held(S->cars, record);
    if (!car) return NoCar;
    if (car->taxDebt < 1) return "Нет задолженности";
    auto title = "Транспортный налог: " + M(*car).name;
    if (car->registered && !car->plateNum.empty())
        title += " · " + Plates::Pretty(car->plateNum, car->plateReg);
    if (!pay(car->taxDebt, title)) return "Недостаточно средств";
    car->taxDebt = 0;
    MarkChanged();
    return {};
}

Refusal PayFine(const Fine& fine) { return PayFineBy(Pay, fine); }
Refusal PayTax(const Car& car) { return PayTaxBy(Pay, car); }

// One payment for all cars, all or nothing, where PayFinesAndTaxes goes car by car and may pay for
// some of them. Owing nothing counts as success here, while PayTax refuses it.
Refusal PayTaxes() {
    const int64_t due = TotalTaxDebt();
    if (due < 1) return {};
    if (!Pay(due, "Транспортный налог")) return "Недостаточно средств";
    for (auto& car : S->cars) car->taxDebt = 0;
    MarkChanged();
    return {};
}

// The arrears are paid in full or not at all. Having none is a refusal, which lets AccountantRun
// tell a real payment from an idle call.
static Refusal PayBizArrearsBy(Payer pay) {
    const int64_t due = S->bizArrears;
    if (due < 1) return "Задолженности нет";
    if (!pay(due, "Погашение задолженности бизнеса (взносы, штрафы ФНС)"))
        return "Недостаточно средств: нужно " + Fmt::Rub(due);
    S->bizArrears = 0;
    Notify(AppId::Gos, "ФНС: задолженность погашена",
           "Оплачено " + Fmt::Rub(due) + ". Ограничения по тендерам сняты.");
    MarkChanged();
    return {};
}

Refusal PayBizArrears() { return PayBizArrearsBy(Pay); }

int64_t TotalTaxDebt() {
    int64_t total = 0;
    for (auto& car : S->cars) total += car->taxDebt;
    return total;
}

// Fines count at their present price, so the total can grow by itself when a discount runs out.
// Negative arrears do not lower it.
int64_t DuesNow() {
    int64_t total = TotalTaxDebt() + std::max<int64_t>(0, S->bizArrears);
    for (auto& fine : S->fines) total += FineToPay(*fine);
    return total;
}

// Leaves the company's arrears alone, unlike AccountantRun, and sends no message if nothing could
// be paid.
void AutoPayDues() {
    const auto paid = PayFinesAndTaxes(AutoDebit);
    if (paid.sum < 1) return;
    Notify(AppId::Gos, "Автоплатёж Госслуги",
           "Оплачено: " + Engine::Strings::Join(paid.Parts(), " и ") + " — " + Fmt::Rub(paid.sum));
}

int64_t AccountantRun(bool byHand) {
    const Payer pay = byHand ? Pay : AutoDebit;
    const auto paid = PayFinesAndTaxes(pay);
    auto parts = paid.Parts();
    int64_t sum = paid.sum;
    // Kept aside because a successful payment sets S->bizArrears to 0 before the sum is added up.
    const int64_t arrears = S->bizArrears;
    if (arrears >= 1 && PayBizArrearsBy(pay).empty()) {
        sum += arrears;
        parts.push_back("долг бизнеса");
    }
    if (sum < 1) return 0;

    const auto summary = Engine::Strings::Join(parts, ", ");
    S->accPaid += sum;
    S->accOps++;
    // Newest first, each line as time|what|sum, for example "86400|2 штрафа|1500". The resize
    // below therefore drops the oldest lines.
    S->accLog.insert(S->accLog.begin(),
                     std::to_string(static_cast<int64_t>(Now())) + "|" + summary + "|" + std::to_string(sum));
    if (S->accLog.size() > AccountantLines) S->accLog.resize(AccountantLines);
    Notify(AppId::Gos, "Онлайн-бухгалтер", "Оплачено: " + summary + " — " + Fmt::Rub(sum));
    MarkChanged();
    return sum;
}

void AccountantTick() {
    static double last = -99;
    // Every stands first in the condition, so it is asked on each call, even if no accountant is
    // hired.
    if (Every(AccountantEvery, last, Engine::Clock::Now()) && S->accountant && !Vip()) AccountantRun();
}

// Runs when the day number divides by 30, as on day 60. taxDay remembers that day, so further
// calls on it do nothing.
void TransportTax() {
    const int32_t day = S->lastDay;
    if (day < 1 || day % TaxEvery || S->taxDay == day) return;
    // Set before the checks below, so the day counts as handled even when nothing is charged.
    S->taxDay = day;
    if (Vip() || (catchUp.on && catchUp.taxDone)) return;
    // Once this is set, further tax days are skipped while catching up, so a long absence does not
    // pile up one tax after another.
    catchUp.taxDone = true;

    int64_t sum = 0, count = 0;
    for (auto& car : S->cars) {
        if (!car->registered) continue;
        sum += TaxOf(*car);
        count++;
    }
    if (sum < 1) return;
    const auto forCars = CountOf(count, "машину", "машины", "машин");
    if (AutoDebit(sum, "Транспортный налог за 30 дней (" + CountOf(count, "машина", "машины", "машин") + ")"))
        return Notify(AppId::Docs, "ФНС: транспортный налог",
                      "Списано " + Fmt::Rub(sum) + " за " + forCars + " — налог за 30 игровых дней.");
    // Nothing is taken in part: if 8,000 for two cars cannot be debited, the whole of it becomes
    // debt, say 3,000 on one and 5,000 on the other, on top of older debt. Kept by car, it can be
    // paid off car by car.
    for (auto& car : S->cars)
        if (car->registered) car->taxDebt += TaxOf(*car);
    Notify(
        AppId::Docs, "ФНС: не хватило денег на налог",
        "Транспортный налог " + Fmt::Rub(sum) + " за " + forCars +
            " не списан — это долг в «Моих документах». С долгом машину не сдать в аренду "
            "или такси, а больше 50 000 ₽ — и не поставить на учёт; автоплатёж погасит его, когда появятся "
            "деньги.");
}

}  // namespace Game
