/*
 * Moves money between cash, account, savings and safe, and keeps track of how much of the cash is
 * dirty. Deposit may have a sum held back in frozenCash; Resolve115 later seizes or releases it.
 * Dirty amounts are a part of their sum, never an addition to it, so both must change together.
 * Heat raises the risk of the next check.
 */
#include "Game/Money/Cash.h"

#include <algorithm>
#include <utility>

#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int64_t LargeDeposit = 500'000;  // from here on even clean cash may be checked

// Dirty money that goes along when a part of a sum moves.
int64_t DirtyShare(int64_t moved, int64_t dirty, int64_t sum) {
    if (sum < 1) return 0;
    // Worked in doubles so that the product can't overflow, and rounded down. Moving 300 of 1,000
    // with 500 dirty takes 150 dirty along.
    return static_cast<int64_t>(static_cast<double>(moved) * static_cast<double>(dirty) /
                                static_cast<double>(sum));
}

// Dirty cash of 50,000 gives a suspicion of 0.5, and at no heat a chance of 0.35. At full heat the
// factor is 1.7, so large dirty sums come out above 1 and are sure to be checked.
float CheckChance(int64_t amount, int64_t dirty) {
    if (dirty < 1) return amount < LargeDeposit ? 0 : 0.08f;
    const float suspicion = std::clamp(static_cast<float>(dirty) / 250'000 + 0.3f, 0.3f, 0.95f);
    return suspicion * (S->heat / 100 + 0.7f);
}

void Credit(int64_t amount, const std::string& title) {
    S->account += amount;
    AddTxn(title, amount, false);
}

// The bank holds what may be dirty; what is surely clean goes through.
void HoldDeposit(int64_t amount, int64_t dirty) {
    KeepOutcome();
    // Of 100,000 with 40,000 dirty, 60,000 is credited at once and 40,000 held. Without dirty
    // money clean is 0 here, so that the whole sum is held.
    const int64_t clean = dirty > 0 ? amount - dirty : 0;
    if (clean > 0) Credit(clean, "Внесение наличных");
    S->frozenCash = amount - clean;
    S->frozenDirty = dirty;
    S->frozenUntil = Now() + 10 + R.Range(0, 6);
    AddHeat(dirty > 0 ? 15 : 3);
    AddTxn("Внесение приостановлено (115-ФЗ)", 0, false);
    Notify(AppId::Bank, "Операция приостановлена",
           "Zorozozo проверяет происхождение " + Fmt::Rub(S->frozenCash) +
               " по 115-ФЗ. Решение — через 10–15 секунд.");
}

void SeizeFrozen(int64_t clean, int64_t dirty) {
    AddHeat(25);
    if (clean > 0) Credit(clean, "Внесение наличных после проверки 115-ФЗ (чистая часть)");
    // Only an entry: the money left the cash in Deposit and the frozen fields in Resolve115.
    AddTxn("Изъятие по 115-ФЗ: происхождение не подтверждено", -dirty, true);
    const auto passed = clean > 0 ? " Чистые " + Fmt::Rub(clean) + " зачислены на счёт." : "";
    Notify(AppId::Bank, "Проверка 115-ФЗ: отказ",
           "Происхождение " + Fmt::Rub(dirty) +
               " не подтверждено — изъяты и переданы в Росфинмониторинг, информация — в полицию." + passed);
    // The 25 added above already counts, so a heat of 35 before the seizure is enough for a
    // certain arrest.
    if (S->heat >= 60 || R.Sample() < 0.4) Detain("Отмывание денег (ст. 174 УК)");
}

void ReleaseFrozen(int64_t amount) {
    Credit(amount, "Внесение наличных после проверки 115-ФЗ");
    Notify(AppId::Bank, "Проверка пройдена", Fmt::Rub(amount) + " зачислены на счёт.");
}

}  // namespace

void AddHeat(float by) { S->heat = std::min(100.0f, S->heat + by); }

Refusal Deposit(int64_t amount) {
    if (amount < 1 || S->cash < amount) return "Недостаточно наличных";
    if (S->arrested)
        return "Счёт арестован: внесённое спишут приставы. Гасите просрочку наличными — кнопкой на главной "
               "Zorozozo.";
    // There is room for one held sum only; a second would overwrite the first.
    if (S->frozenCash > 0) return "Идёт проверка по 115-ФЗ: банк не принимает наличные до её окончания";

    S->dirtyCash = std::min(S->dirtyCash, S->cash);
    // Dirty money goes first, unlike with the safe: from 100,000 in cash with 30,000 dirty, a
    // deposit of 50,000 carries all 30,000, while SafePut would move 15,000.
    const int64_t dirty = std::min(amount, S->dirtyCash);
    const bool checked = CheckChance(amount, dirty) > R.Sample();
    S->cash -= amount;
    S->dirtyCash -= dirty;
    Hooks::TutorialMark("deposit");
    if (checked) {
        HoldDeposit(amount, dirty);
        MoneyMoved();
        // This text doesn't mean that nothing happened: the cash is gone and any clean part is
        // credited.
        return "Банк приостановил операцию: проверка происхождения денег (115-ФЗ)";
    }
    if (dirty > 0) AddHeat(4);
    Credit(amount, "Внесение наличных");
    MoneyMoved();
    return {};
}

Refusal Withdraw(int64_t amount) {
    if (S->arrested) return "Счёт арестован ФССП";
    if (amount < 1 || amount > S->account) return "Недостаточно средств";
    S->account -= amount;
    S->cash += amount;
    AddTxn("Снятие наличных", -amount, false);
    MoneyMoved();
    return {};
}

void MoveSavings(int64_t amount, bool put) {
    S->account += put ? -amount : amount;
    S->savings += put ? amount : -amount;
    AddTxn(put ? "Перевод на накопительный счёт" : "Перевод с накопительного счёта", put ? -amount : amount,
           false);
}

// They pay all of it if they can: what the account has is left for dues that only the account pays.
bool CoverFromSavings(int64_t amount) {
    if (S->account >= amount) return true;
    if (S->account + S->savings < amount) return false;
    // Moves the full amount where savings allow, not just the shortfall. With 300 on the account,
    // 1,000 saved and 500 due, 500 is moved and 300 remains after paying.
    MoveSavings(std::min(S->savings, amount), false);
    return true;
}

Refusal ToSavings(int64_t amount, bool put) {
    if (S->arrested) return "Счёт арестован ФССП";
    if (amount < 1 || (put ? S->account : S->savings) < amount) return "Недостаточно средств";
    MoveSavings(amount, put);
    MoneyMoved();
    return {};
}

void Resolve115() {
    KeepOutcome();
    // Emptied before the verdict, which lets Deposit accept cash again. The deadline in
    // frozenUntil isn't tested here; the caller has to wait for it.
    const int64_t amount = std::exchange(S->frozenCash, 0);
    const int64_t dirty = std::clamp<int64_t>(std::exchange(S->frozenDirty, 0), 0, amount);
    const double risk = static_cast<double>(dirty) / static_cast<double>(std::max<int64_t>(1, amount));
    // A fully dirty sum is seized with a chance of 0.85, a half dirty one with 0.6, a clean one
    // never.
    if (dirty > 0 && R.Sample() < risk * 0.5 + 0.35)
        SeizeFrozen(amount - dirty, dirty);
    else
        ReleaseFrozen(amount);
    MoneyMoved();
}

Refusal SafePut(int64_t amount) {
    if (amount < 1) return "Укажите сумму";
    if (S->cash < amount) return "Столько наличных нет: при себе " + Fmt::Rub(S->cash);
    S->dirtyCash = std::min(S->dirtyCash, S->cash);
    const int64_t dirty = DirtyShare(amount, S->dirtyCash, S->cash);
    S->cash -= amount;
    S->dirtyCash = std::min(S->dirtyCash - dirty, S->cash);
    S->safe += amount;
    S->safeDirty += dirty;
    Hooks::RecordMoney("Сейф: внесено", amount);
    MoneyMoved();
    return {};
}

Refusal SafeTake(int64_t amount) {
    if (amount < 1) return "Укажите сумму";
    if (S->safe < amount) return "В сейфе только " + Fmt::Rub(S->safe);
    // Taken in proportion, as in SafePut, so a trip through the safe doesn't launder anything.
    const int64_t dirty = DirtyShare(amount, std::min(S->safeDirty, S->safe), S->safe);
    S->safe -= amount;
    S->safeDirty = std::clamp<int64_t>(S->safeDirty - dirty, 0, S->safe);  // `dirty` is rounded down
    S->cash += amount;
    S->dirtyCash += dirty;
    Hooks::RecordMoney("Сейф: изъято", -amount);
    MoneyMoved();
    return {};
}

}  // namespace Game
