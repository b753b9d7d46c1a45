#include "Game/Money/Payments.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <ranges>
#include <utility>

#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Cash.h"
#include "Game/Money/KnownIncome.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Titles.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Arrest.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {

int64_t RefCar = 0, RefProp = 0;

namespace {

constexpr size_t LedgerLines = 60;
constexpr int64_t LargePayment = 5'000'000;  // too much to lose: saved at once
constexpr double WithheldNoteEvery = 15;
constexpr const char* WithheldFor = "Удержание ФССП → ";

// What the bailiffs withheld since their last note, and when the next one may come
struct Withheld {
    int64_t sum = 0;
    double nextNote = 0;
};
OfPlayer<Withheld> withheldLately;

// Cashback of one frame: a payment and whoever asks for its cashback run in the same one.
struct {
    int64_t sum = 0;
    int32_t frame = -1;
} frameCashback;

// What the payment of this frame took from elsewhere than the account, and what of it went to other players
struct {
    int64_t card = 0, cash = 0, dirty = 0;
    int64_t sent = 0;
    double at = 0;
    int32_t frame = -1;
} purses;

void AddCashback(int64_t paid, const std::string& title) {
    int64_t bonus = 0;
    if (CashbackFor(title)) bonus = static_cast<int64_t>(Cashback() * static_cast<float>(paid));
    if (bonus >= 1) {
        S->account += bonus;
        AddTxn("Кешбэк бонусами", bonus, false);
    }
    const int32_t frame = Engine::Clock::Frame();
    if (frameCashback.frame != frame) frameCashback = {.frame = frame};
    frameCashback.sum += bonus;
}

int64_t PayFromAccount(int64_t amount, const std::string& title) {
    const int64_t part = std::min(amount, std::max<int64_t>(0, S->account));
    if (part < 1) return 0;
    S->account -= part;
    AddTxn(title, -part, false);
    AddCashback(part, title);
    return part;
}

int64_t PayFromCredit(int64_t amount, const std::string& title) {
    const int64_t part = std::min(amount, CreditAvail());
    if (part < 1) return 0;
    CreditCard()->debt += part;
    AddTxn(title + " (кредитка)", -part, false);
    if (P2POut(title)) S->cardP2P += part;
    purses.card = part;
    return part;
}

void PayFromCash(int64_t amount, const std::string& title) {
    if (amount < 1) return;
    const int64_t dirty = S->dirtyCash;
    SpendCash(amount);
    purses.cash = amount;
    purses.dirty = std::min(amount, dirty - S->dirtyCash);
    AddTxn(title, -amount, true);
}

// What was repaid meanwhile is no debt any more: returns how much of it was one.
int64_t GiveBackToCard(int64_t amount, const std::string& title) {
    const auto card = CreditCard();
    const int64_t part = card ? std::min(amount, card->debt) : 0;
    if (part < 1) return 0;
    card->debt -= part;
    if (card->debt < 1) card->overdueDays = 0;
    S->cardP2P = std::min(S->cardP2P, card->debt);
    AddTxn(title + " (кредитка)", part, false);
    return part;
}

int64_t GiveBackCash(int64_t amount, int64_t dirty, const std::string& title) {
    if (amount < 1) return 0;
    S->cash += amount;
    S->dirtyCash += dirty;
    AddTxn(title, amount, true);
    return amount;
}

// The longest overdue loans first, then the credit card. Returns how much of it found a debt.
int64_t Withhold(int64_t half) {
    int64_t left = half;
    auto settle = [&](int64_t& debt, int32_t& overdueDays, const std::string& name) {
        const int64_t part = std::min(left, debt);
        if (part < 1) return;
        debt -= part;
        left -= part;
        if (debt == 0) overdueDays = 0;
        AddTxn(WithheldFor + name, -part, false);
    };
    auto loans = S->loans;
    std::ranges::stable_sort(loans, std::greater(), [](auto& loan) { return loan->overdueDays; });
    for (auto& loan : loans) settle(loan->overdue, loan->overdueDays, loan->name);
    if (auto card = CreditCard(); card && card->overdueDays > 0) {
        settle(card->debt, card->overdueDays, "кредитная карта");
        if (card->debt == 0) S->cardP2P = 0;
    }
    return half - left;
}

// What the bailiffs still have to collect.
int64_t LeftToWithhold() {
    auto card = CreditCard();
    return TotalOverdue() + (card && card->overdueDays > 0 ? card->debt : 0);
}

int64_t ReceiveUnderArrest(int64_t amount, const std::string& title) {
    if (amount < 1) return 0;
    const int64_t withheld = Withhold(amount / 2);
    const int64_t rest = amount - withheld;
    S->cash += rest;
    AddTxn(title + " (наличными, арест)", rest, true);
    S->fsspWithheld += withheld;
    withheldLately->sum += withheld;
    CheckArrest();
    return rest;
}

}  // namespace

// Each taxi pays every few seconds, buses and lorries twice a minute, under arrest the bailiffs take their part each
// time, and an absence brings its days at once: what is alike in a minute shares a line, or it would push out everything
// else. The title of that line, "" for all other moves of money
static std::string SharedTitle(const std::string& title, int64_t amount) {
    for (const char* work : {"Таксопарк", "Доход линий"})
        if (amount > 0 && title.starts_with(work)) return work;
    return catchUp.on || title.starts_with(WithheldFor) ? title : "";
}

static bool JoinsLine(const std::string& title, int64_t amount, bool cash) {
    const auto shared = SharedTitle(title, amount);
    if (shared.empty()) return false;
    const auto minute = [](double time) { return std::floor(time / 60); };
    for (auto& txn : S->txns) {
        if (minute(txn->time) != minute(Now())) return false;
        if (txn->cash != cash || SharedTitle(txn->title, txn->amount) != shared) continue;
        // What shareholders get of one payment is not what they get of all.
        if (txn->title != title || Engine::Strings::Contains(title, "(дивиденды")) txn->title = shared;
        txn->amount += amount;
        return true;
    }
    return false;
}

static void AddLine(const std::string& title, int64_t amount, bool cash) {
    if (JoinsLine(title, amount, cash)) return;
    S->txns.insert(S->txns.begin(), std::make_shared<Txn>(Txn{title, amount, Now(), cash}));
    if (S->txns.size() <= LedgerLines) return;
    // Nobody pushes out what the court asks for by many small payments.
    S->txns.erase(std::remove_if(S->txns.begin() + LedgerLines, S->txns.end(),
                                 [](auto& txn) { return !SentLately(*txn); }),
                  S->txns.end());
}

void AddNote(const std::string& title, int64_t amount) {
    AddLine(title, amount, false);
    Hooks::Activity(title, amount);
}

void AddTxn(const std::string& title, int64_t amount, bool cash) {
    if (amount < 0 && !FindTitle(title)) {
        Engine::Log::Error("[Money] payment \"" + title + "\" needs a row in Game/Money/Titles.cpp");
#ifdef DEBUG
        std::abort();
#endif
    }
    AddLine(title, amount, cash);
    KnowIncome(title, amount);
    if (amount < 0 && !S->loans.empty() && P2POut(title))
        for (auto& loan : S->loans) loan->sentAway -= amount;
    Hooks::RecordMoney(title, amount);
    Hooks::Activity(cash ? "[нал] " + title : title, amount);
}

bool Pay(int64_t amount, const std::string& title) {
    if (amount <= 0) return true;
    if (Spendable() < amount) return false;
    if (amount >= LargePayment) {
        saveSoon = true;
        Hooks::UploadSoon();
    }
    purses = {.sent = P2POut(title) ? amount : 0, .at = Now(), .frame = Engine::Clock::Frame()};
    int64_t rest = amount;
    if (!S->arrested) {
        rest -= PayFromAccount(rest, title);
        rest -= PayFromCredit(rest, title);
    }
    PayFromCash(rest, title);
    OnCash();
    return true;
}

bool AutoDebit(int64_t amount, const std::string& title) {
    if (amount <= 0) return true;
    if (catchUp.on && !S->arrested) CoverFromSavings(amount);  // he could not do it himself
    if (!S->arrested && S->account >= amount) {
        S->account -= amount;
        AddTxn(title, -amount, false);
        return true;
    }
    if (S->cash < amount) return false;
    SpendCash(amount);
    AddTxn(title + " (наличные)", -amount, true);
    return true;
}

int64_t Earn(int64_t amount, const std::string& title) {
    if (amount < 1) return 0;
    S->statEarned += amount;
    Hooks::Stat("earn", amount);
    const int64_t received = Receive(amount, title);
    OnCash();
    return received;
}

int64_t Receive(int64_t amount, const std::string& title) {
    if (S->arrested) return ReceiveUnderArrest(amount, title);
    S->account += amount;
    AddTxn(title, amount, false);
    return amount;
}

std::string HowPaid(const std::string& usual) { return S->arrested ? " наличными" : usual; }

int64_t AfterBailiffs(int64_t income) {
    return S->arrested ? income - std::min(income / 2, LeftToWithhold()) : income;
}

std::string BailiffsLeave(int64_t price) {
    const int64_t left = AfterBailiffs(price);
    return left < price ? " После приставов останется " + Fmt::Rub(left) + "." : "";
}

Refusal AccountRefuses(int64_t amount, const std::string& tooPoor) {
    if (S->arrested) return "Счёт арестован ФССП";
    if (S->account >= amount) return {};
    return tooPoor.empty() ? "На счёте не хватает " + Fmt::Rub(amount - S->account) : tooPoor;
}

void SpendCash(int64_t amount) {
    S->cash -= amount;
    S->dirtyCash = std::min(S->dirtyCash, S->cash);
}

void MoneyMoved() {
    OnCash();
    MarkChanged();
}

int64_t Spendable() { return S->arrested ? S->cash : S->account + S->cash + CreditAvail(); }

std::shared_ptr<BankCard> CreditCard() {
    auto card = std::ranges::find_if(S->cards, [](auto& card) { return card->type == BankCard::Credit; });
    return card == S->cards.end() ? nullptr : *card;
}

int64_t CreditAvail() {
    auto card = CreditCard();
    return card && !S->arrested ? std::max<int64_t>(0, card->limit - card->debt) : 0;
}

std::string BesidesAccount(int64_t amount) {
    if (amount < 1 || Spendable() < amount) return {};  // nothing to pay, or he is refused
    if (S->arrested) return " Счёт арестован — уйдут наличные.";
    const int64_t missing = amount - std::max<int64_t>(0, S->account);
    if (missing < 1) return {};
    const int64_t lent = std::min(missing, CreditAvail());
    std::vector<std::string> parts;
    if (lent > 0)
        parts.push_back(Fmt::Rub(lent) + " с кредитной карты (" + Fmt::Share(CardRate, 1) +
                        " в игровой день)");
    if (missing > lent) parts.push_back(Fmt::Rub(missing - lent) + " наличными");
    return " На счёте не хватит — уйдут " + Engine::Strings::Join(parts, " и ") + ".";
}

float Cashback() {
    auto has = [](int32_t type) {
        return std::ranges::any_of(S->cards, [&](auto& card) { return card->type == type; });
    };
    return has(BankCard::Premium) ? 0.03f : has(BankCard::Debit) ? 0.01f : 0;
}

int64_t TakeCashback() {
    const auto taken = std::exchange(frameCashback, {});
    return taken.frame == Engine::Clock::Frame() ? taken.sum : 0;
}

void TakePurses(OpenPayment& payment) {
    const auto taken = std::exchange(purses, {});
    payment.card = payment.cash = payment.dirty = payment.sent = 0;
    if (taken.frame != Engine::Clock::Frame()) return;
    payment.card = std::min(taken.card, payment.amount);
    payment.cash = std::min(taken.cash, payment.amount - payment.card);
    payment.dirty = std::min(taken.dirty, payment.cash);
    payment.sent = std::min(taken.sent, payment.amount);
    payment.sentAt = taken.at;
}

// Refused, it has reached no other player: neither the court nor the bank holds it against him.
static void ForgetSent(const OpenPayment& payment) {
    for (auto& loan : S->loans)
        if (loan->taken <= payment.sentAt)
            loan->sentAway = std::max<int64_t>(0, loan->sentAway - payment.sent);
    S->cardP2P = std::max<int64_t>(0, S->cardP2P - payment.card);
    constexpr double moment = 1;  // within which its own lines were written
    int64_t left = payment.sent;
    for (auto& txn : S->txns | std::views::reverse) {
        const double after = txn->time - payment.sentAt;
        if (left < 1 || after < 0 || after > moment || !SentLately(*txn)) continue;
        txn->cameBack = true;
        left += txn->amount;
    }
}

void GiveBack(const OpenPayment& payment) {
    if (payment.sent > 0) ForgetSent(payment);
    // An arrested account pays nothing: what was paid without a word about it was cash.
    const int64_t cash = payment.cash >= 0 ? payment.cash : S->arrested ? payment.amount : 0;
    int64_t rest = payment.amount;
    rest -= GiveBackToCard(payment.card, payment.title);
    rest -= GiveBackCash(cash, payment.dirty, payment.title);
    if (rest > 0) {
        S->account += rest;
        AddTxn(payment.title, rest, false);
    }
    if (payment.cb < 1) return;
    S->account -= payment.cb;
    AddTxn("Кешбэк отменён: платёж вернулся", -payment.cb, false);
}

void StakeCameBack(std::string_view paid, int64_t amount) {
    for (auto& txn : S->txns | std::views::reverse) {  // of several the oldest comes back first
        if (amount < 1) return;
        if (txn->amount >= 0 || txn->cameBack || !txn->title.starts_with(paid)) continue;
        txn->cameBack = true;
        amount += txn->amount;
        for (auto& loan : S->loans)
            if (loan->taken <= txn->time) loan->sentAway = std::max<int64_t>(0, loan->sentAway + txn->amount);
    }
}

int64_t Money(const GameState& record) {
    int64_t money = record.account + record.cash + record.savings + record.frozenCash + record.safe;
    for (auto& deposit : record.deposits) money += deposit->amount;
    return money;
}

int64_t Money() { return S ? Money(*S) : 0; }

// When it begins, and each time it has doubled: who owes 200 hears of the next million, too. But only once it stands:
// what the server still may refuse comes back to the card.
static void TellOfDebt() {
    const auto card = CreditCard();
    if (!card) return;
    card->debtTold = std::min(card->debtTold, card->debt);
    const bool open = std::ranges::any_of(S->payments, [](auto& payment) { return payment->card > 0; });
    if (card->debt < 1 || card->debt / 2 < card->debtTold || open) return;
    card->debtTold = card->debt;
    Notify(AppId::Bank, "Кредитная карта",
           "На счёте не хватило, долг по карте: " + Fmt::Rub(card->debt) + ", " + Fmt::Share(CardRate, 1) +
               " в игровой день");
}

void TickBankNotify(double now) {
    TellOfDebt();
    if (withheldLately->sum < 1 || now < withheldLately->nextNote) return;
    const std::string title = "ФССП: удержано ", sum = Fmt::Rub(withheldLately->sum);
    *withheldLately = {.nextNote = now + WithheldNoteEvery};
    ForgetNotes(AppId::Bank, title);
    Notify(AppId::Bank, title + sum,
           S->arrested ? "Пошло в погашение просрочки. Осталось " + Fmt::Rub(OwedForRelease()) +
                             " — потом арест снимут."
                       : "Просрочка погашена, арест снят. Доходы снова приходят на счёт.");
}

}  // namespace Game
