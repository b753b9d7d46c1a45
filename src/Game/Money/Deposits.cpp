/*
 * Keeps money in term deposits and pays interest on it each game day. OpenDeposit takes the sum
 * from the account once OpenWhy has no objection; DepositsDay then adds interest and counts the
 * days down until Mature pays the deposit out, unless CloseDeposit ends it sooner. While the
 * account is arrested, what would go to it stays in the deposit or moves to the savings instead.
 */
#include "Game/Money/Deposits.h"

#include <algorithm>
#include <cmath>

#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr size_t MostDeposits = 2;

const DepositProduct& Product(const TermDeposit& deposit) {
    return Data::At(DepositProducts(), deposit.product);
}
std::string Named(const TermDeposit& deposit) { return "«" + Product(deposit).name + "»"; }

// The first obstacle found is the answer, and an empty text means that the deposit may be opened.
// A product.max below 1 stands for no upper limit.
Refusal OpenWhy(const DepositProduct& product, int64_t amount) {
    if (S->arrested) return "Счёт арестован ФССП";
    if (S->frozenCash > 0) return "Идёт проверка по 115-ФЗ";
    if (S->level < product.minLevel)
        return "Вклад доступен с " + std::to_string(product.minLevel) + " уровня";
    if (amount < product.min) return "Минимальная сумма " + Fmt::Rub(product.min);
    if (product.max >= 1 && amount > product.max) return "Максимальная сумма вклада " + Fmt::Rub(product.max);
    if (S->deposits.size() >= MostDeposits) return "Не больше двух вкладов одновременно";
    // DepositsTotal includes interest that was added to the deposits, so grown deposits leave less
    // room under the cap.
    if (amount + DepositsTotal() > DepositCap)
        return "Во вкладах можно держать не больше " + Fmt::Rub(DepositCap) + " — сейчас " +
               Fmt::Rub(DepositsTotal());
    if (auto why = DebtWhy(); !why.empty()) return why;
    return S->account < amount ? "Недостаточно средств на счёте" : "";
}

// Fractions are cut off, but a day brings at least 1: an amount of 50 at a rate of 0.01 would give
// 0.5, so it earns 1.
int64_t DayInterest(const TermDeposit& deposit) {
    const auto& product = Product(deposit);
    int64_t earning = deposit.amount;
    if (product.max >= 1) {
        // Only the part up to this limit earns. With max 100,000, a rate of 0.01 and 10 days, a
        // product without payout earns on up to about 110,463, one with payout on 100,000 at most.
        int64_t most = product.max;
        if (!product.payout)  // interest earns interest, so a full deposit may grow beyond its limit
            most = static_cast<int64_t>(std::pow(1.0 + product.rate, product.days) *
                                        static_cast<double>(product.max)) +
                   1;
        earning = std::min(earning, most);
    }
    return std::max<int64_t>(1, static_cast<int64_t>(deposit.rate * static_cast<float>(earning)));
}

void PayInterest(TermDeposit& deposit) {
    const int64_t interest = DayInterest(deposit);
    // During an arrest even a payout product keeps its interest in the deposit, since the account
    // is closed to it. Either way it counts in deposit.paid.
    if (!Product(deposit).payout || S->arrested) {
        deposit.amount += interest;
        AddTxn("Капитализация вклада " + Named(deposit), interest, false);
    } else {
        S->account += interest;
        AddTxn("Проценты по вкладу " + Named(deposit), interest, false);
    }
    deposit.paid += interest;
}

void Mature(const TermDeposit& deposit) {
    const auto amount = Fmt::Rub(deposit.amount);
    // The reference outlives this removal because DepositsDay walks a copy of the list, which
    // still holds the deposit.
    Remove(S->deposits, deposit);
    if (S->arrested) {
        S->savings += deposit.amount;
        return Notify(AppId::Bank, "Вклад " + Named(deposit) + " закрыт",
                      amount + " перенесены в копилку: счёт арестован.");
    }
    S->account += deposit.amount;
    AddTxn("Возврат вклада " + Named(deposit), deposit.amount, false);
    Notify(AppId::Bank, "Вклад " + Named(deposit) + " завершён",
           "На счёт вернулось " + amount + ", доход " + Fmt::Rub(deposit.paid) + ".");
}

}  // namespace

int64_t DepositsTotal() {
    int64_t total = 0;
    for (auto& deposit : S->deposits) total += deposit->amount;
    return total;
}

// The smallest of three limits: the account, what is left under DepositCap and the product's own
// maximum. It is 0 for an unknown product, and OpenWhy may still refuse for other reasons.
int64_t DepositRoom(int32_t product) {
    if (!S || !Data::Has(DepositProducts(), product)) return 0;
    int64_t room = std::min(S->account, DepositCap - DepositsTotal());
    if (const int64_t most = Data::At(DepositProducts(), product).max; most > 0) room = std::min(room, most);
    return std::max<int64_t>(0, room);
}

Refusal DebtWhy() {
    const auto card = CreditCard();
    const bool inDebt = (card && card->debt >= 1) ||
                        std::ranges::any_of(S->loans, [](auto& loan) { return loan->remaining > 0; });
    return inDebt ? "Вклад нельзя открыть, пока есть кредит или долг по кредитке" : "";
}

// The rate is copied into the deposit, and DayInterest pays by that copy.
Refusal OpenDeposit(int32_t index, int64_t amount) {
    const auto& product = Data::At(DepositProducts(), index);
    if (auto why = OpenWhy(product, amount); !why.empty()) return why;
    auto deposit = std::make_shared<TermDeposit>();
    deposit->id = NextId();
    deposit->product = index;
    deposit->daysLeft = deposit->days = product.days;
    deposit->amount = amount;
    deposit->rate = product.rate;
    deposit->opened = Now();
    S->account -= amount;
    S->deposits.push_back(deposit);
    AddTxn("Открытие вклада " + Named(*deposit), -amount, false);
    MoneyMoved();
    return {};
}

Refusal CloseDeposit(const TermDeposit& record) {
    const auto deposit = Held(S->deposits, record);
    if (!deposit) return "Вклад уже закрыт";
    // A correction of the bank may have left less in it than the interest that it brought.
    const int64_t forfeited = Product(*deposit).payout ? 0 : std::min(deposit->paid, deposit->amount);
    // Closing early costs the interest that was added to the deposit: 11,000 with 1,000 of
    // interest returns 10,000. Interest already paid out to the account is not taken back.
    const int64_t refund = deposit->amount - forfeited;
    Remove(S->deposits, *deposit);
    // The refund goes through the account even during an arrest, because MoveSavings takes it from
    // there.
    S->account += refund;
    AddTxn("Досрочное закрытие вклада " + Named(*deposit), refund, false);
    if (S->arrested) MoveSavings(refund, true);  // as when its term ends
    MoneyMoved();
    return {};
}

void DepositsDay() {
    // A copy of the list, as Mature removes deposits from S->deposits during the loop. Interest
    // comes before the countdown, so the last day is paid too.
    for (auto& deposit : List<TermDeposit>(S->deposits)) {
        PayInterest(*deposit);
        if (--deposit->daysLeft <= 0) Mature(*deposit);
    }
}

}  // namespace Game
