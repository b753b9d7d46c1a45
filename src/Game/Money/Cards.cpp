/*
 * Opens, closes and repays bank cards, and reckons the limit of a credit card. OpenCard makes the
 * checks common to all types and leaves those of premium and credit cards to a helper each;
 * whatever succeeds ends in MoneyMoved. Debt and score decide the rest: a card closes only without
 * debt.
 */
#include "Game/Money/Cards.h"

#include <algorithm>

#include "Game/Fmt.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Player/Registration.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

void AddCard(int32_t type, int64_t limit = 0) {
    auto card = std::make_shared<BankCard>();
    card->type = type;
    card->number = CardNumber();
    card->limit = limit;
    card->opened = Now();
    S->cards.push_back(card);
}

Refusal OpenPremium() {
    if (S->level < PremiumLevel) return "VevoRadevar доступен с " + std::to_string(PremiumLevel) + " уровня";
    // Pay comes last of the checks because it takes the fee: a refusal after it would cost money
    // for no card.
    if (!Pay(PremiumFee, "Обслуживание VevoRadevar")) return "Недостаточно средств";
    AddCard(BankCard::Premium);
    return {};
}

Refusal OpenCredit() {
    if (auto why = LevelWhy(LoanLevel, "Кредитная карта"); !why.empty()) return why;
    if (Bankrupt())
        return "Банкротство: кредитные карты недоступны ещё " + Fmt::Timer(S->bankruptUntil - Now());
    // Reckoned before the score drops by 5 for the opening, so the new card's own penalty doesn't
    // lower its limit.
    const int64_t limit = CardLimitFor();
    if (limit < 1) return "Банк отказал: низкий кредитный рейтинг";
    AddCard(BankCard::Credit, limit);
    ChangeScore(-5);
    return {};
}

}  // namespace

Refusal OpenCard(int32_t type) {
    if (std::ranges::count(S->cards, type, [](auto& card) { return card->type; })) return "Карта уже открыта";
    if (S->arrested) return "Счёт арестован";
    Refusal why;
    if (type == BankCard::Premium)
        why = OpenPremium();
    else if (type == BankCard::Credit)
        why = OpenCredit();
    else
        AddCard(type);
    if (why.empty()) MoneyMoved();
    return why;
}

Refusal CloseCreditCard() {
    const auto card = CreditCard();
    if (!card) return "Кредитной карты нет";
    if (card->debt > 0) return "Сначала погасите долг по карте: " + Fmt::Rub(card->debt);
    Remove(S->cards, *card);
    Notify(AppId::Bank, "Кредитная карта закрыта", "Карта " + card->number + " закрыта.");
    MoneyMoved();
    return {};
}

Refusal RepayCard(int64_t amount) {
    const auto card = CreditCard();
    if (!card) return "Нет кредитной карты";
    amount = std::min(amount, card->debt);
    if (amount < 1) return "Долга нет";
    if (S->arrested && S->cash < amount) return "Недостаточно наличных";
    if (!S->arrested && S->account < amount) return "Недостаточно средств";

    if (S->arrested)
        SpendCash(amount);
    else
        S->account -= amount;
    AddTxn("Погашение кредитки", -amount, S->arrested);
    // The least payment that clears the overdue days, taken from the debt before this payment:
    // 1,500 for a debt of 30,000, but 500 for one of 6,000. Clearing a smaller debt completely
    // also counts.
    const int64_t least = std::max<int64_t>(500, card->debt / 20);
    card->debt -= amount;
    if (card->debt < 1 || amount >= least) card->overdueDays = 0;
    if (card->debt < 1) S->cardP2P = 0;
    CheckArrest();
    MoneyMoved();
    return {};
}

int64_t CardLimitFor() {
    if (S->score < 450 || S->arrested || Bankrupt()) return 0;
    // At level 5 with a score of 500 this is 2 * 100 * 1500 = 300,000.
    return Data::RoundTo(static_cast<int64_t>((1 + 0.2 * S->level) * (S->score - 400) * 1500), 5000);
}

}  // namespace Game
