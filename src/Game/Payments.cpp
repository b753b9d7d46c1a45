/*
 * Keeps the ledger in S and adds up what the player owns and owes. AddTxn writes the lines and
 * reports them through Hooks; AutoDebit lowers the balance first and then calls it with the amount
 * negative. The totals are summed afresh on each call and, apart from the two Money functions,
 * need a record in S.
 */
#include "Game/Payments.h"

#include <algorithm>

#include "Game/GameClock.h"
#include "Game/Hooks.h"
#include "Game/RuleTables.h"

namespace Game {
namespace {

constexpr size_t LedgerLines = 60;

bool StartsWithAny(const std::string& title, const Texts& starts) {
    return std::ranges::any_of(starts, [&](auto& start) { return title.starts_with(start); });
}
// Cars of players' brands are sold by players.
bool FromPlayersBrand(const std::string& title) {
    return title.find(": покупка у дилера") != title.npos ||
           title.find(": покупка у производителя") != title.npos;
}

}  // namespace

void AddTxn(const std::string& title, int64_t amount, bool cash) {
    // Newest first, so the resize below drops the oldest line.
    S->txns.insert(S->txns.begin(), std::make_shared<Txn>(Txn{title, amount, Now(), cash}));
    if (S->txns.size() > LedgerLines) S->txns.resize(LedgerLines);
    // The amount is negative, so the subtraction adds: -500 raises sentAway of every loan by 500.
    if (amount < 0 && !S->loans.empty() && P2POut(title))
        for (auto& loan : S->loans) loan->sentAway -= amount;
    Hooks::RecordMoney(title, amount);
    Hooks::Activity(cash ? "[нал] " + title : title, amount);
}

bool AutoDebit(int64_t amount, const std::string& title) {
    if (amount <= 0) return true;
    // The sum is not split: 300 on the account and 300 in cash do not pay 500. While arrested only
    // cash is used.
    if (!S->arrested && S->account >= amount) {
        S->account -= amount;
        AddTxn(title, -amount, false);
        return true;
    }
    if (S->cash < amount) return false;
    S->cash -= amount;
    AddTxn(title + " (наличные)", -amount, true);
    return true;
}

int64_t DepositsTotal() {
    int64_t total = 0;
    for (auto& deposit : S->deposits) total += deposit->amount;
    return total;
}

int64_t Money(const GameState& record) {
    int64_t money = record.account + record.cash + record.savings + record.frozenCash + record.safe;
    for (auto& deposit : record.deposits) money += deposit->amount;
    return money;
}

int64_t Money() { return S ? Money(*S) : 0; }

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

int64_t TotalTaxDebt() {
    int64_t total = 0;
    for (auto& car : S->cars) total += car->taxDebt;
    return total;
}

void NormalizeDebts() {
    // Anything below 1, negative too, counts as paid, and the days go with it.
    for (auto& loan : S->loans)
        if (loan->overdue < 1) loan->overdue = loan->overdueDays = 0;
    if (auto card = CreditCard(); card && card->debt < 1) card->debt = card->overdueDays = 0;
}

std::shared_ptr<BankCard> CreditCard() {
    auto card = std::ranges::find_if(S->cards, [](auto& card) { return card->type == 1; });
    return card == S->cards.end() ? nullptr : *card;
}

bool P2POut(const std::string& title) {
    // Comes first, so it holds even where one of the prefixes would match.
    if (title.starts_with("Нотариус: договор")) return false;
    return StartsWithAny(title, P2PPrefixes()) || FromPlayersBrand(title);
}

}  // namespace Game
