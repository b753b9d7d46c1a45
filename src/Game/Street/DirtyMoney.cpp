/*
 * Turns the proceeds of crime into clean money and clean papers, for a fee. Dirty cash is a part
 * of S->cash and not a second purse, so laundering lowers both numbers by different amounts.
 * Launder and Legalize first go through their refusals and change the state only after the last
 * one, so a refused call costs nothing.
 */
#include "Game/Street/DirtyMoney.h"

#include <algorithm>
#include <utility>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"

namespace Game {

// Clean cash is spent first: of what is left, no more than all can be dirty.
int64_t DirtyInHand() {
    // The corrected value is stored as well as returned, so a mere query updates the state. With
    // 100 000 in cash, 60 000 of it dirty, spending 70 000 leaves 30 000, and all of that now
    // counts as dirty.
    return S->dirtyCash = std::clamp<int64_t>(S->dirtyCash, 0, std::max<int64_t>(0, S->cash));
}

float LaunderRate() { return Vip() ? 0.25f : 0.3f; }

int64_t LaunderFee(int64_t amount) {
    const auto share = static_cast<int64_t>(LaunderRate() * static_cast<float>(amount));
    // The minimum matters for small sums only: 30% of 2 000 would be 600, so 1 000 is taken.
    return std::max<int64_t>(1000, share);
}

Refusal Launder(int64_t amount) {
    if (Jailed()) return "Вы в СИЗО";
    // Asking for more than there is launders all the dirty cash; the least sum is tested after
    // this cut.
    amount = std::min(amount, DirtyInHand());
    if (amount < LeastToLaunder) return "Отмыть можно от 10 000 ₽ чёрных наличных";
    const int64_t fee = LaunderFee(amount);
    // Only the fee leaves the purse, while the whole amount stops being dirty. Of 100 000 at 30%,
    // cash falls by 30 000 and dirty cash by 100 000, so 70 000 stay as clean money.
    S->cash -= fee;
    S->dirtyCash -= amount;
    AddTxn("Отмывание: комиссия обнальщика", -fee, true);
    S->heat = std::max(0.0f, S->heat - 3);
    Notify(AppId::Crime, "Деньги отмыты",
           Fmt::Rub(amount - fee) +
               " теперь чистые — их можно вносить на счёт без риска изъятия по 115-ФЗ. Комиссия " +
               Fmt::Rub(fee) + ".");
    MoneyMoved();
    return {};
}

bool NeedsLegal(const Car& car) { return car.stolen || car.pts == Car::Forged; }

Refusal Legalize(const Car& asked) {
    if (Jailed()) return "Вы в СИЗО";
    auto car = Held(S->cars, asked);
    if (!car) return NoCar;
    if (!NeedsLegal(*car)) return "С документами всё в порядке";
    if (auto why = BusyWith(*car); !why.empty()) return why;
    // Reckoned before stolen and pts change below, so the fee is that of the car as it was brought
    // in.
    const int64_t fee = LegalFee(*car);
    const MoneyFor money(*car);
    // Cash is used only when it covers the whole fee; otherwise Pay is asked for all of it. The
    // two are never combined here.
    if (S->cash >= fee) {
        SpendCash(fee);
        AddTxn("Наличные: легализация " + CarName(*car), -fee, true);
    } else if (!Pay(fee, "Перевод частному лицу")) {
        return "Нужно " + Fmt::Rub(fee);
    }
    // The old flag is kept for the message below, which mentions the wanted list only for a stolen
    // car.
    const bool stolen = std::exchange(car->stolen, false);
    car->pts = Car::Duplicate;
    car->invested += fee;
    DropStolenRemark(*car);
    AddHeat(10);
    Notify(AppId::Crime, "Машина легализована",
           CarName(*car) + ": " + (stolen ? "снята с розыска, " : "") +
               "дубликат ПТС чистый. Теперь её можно ставить на учёт и продавать. Розыск +10%.");
    MoneyMoved();
    return {};
}

// Works on its own copy, so a caller can look at the outcome without paying or touching the real
// car. It sets the same flag and papers as Legalize, but leaves invested as it was.
Car OnceLegal(Car car) {
    car.stolen = false;
    car.pts = Car::Duplicate;
    return car;
}

}  // namespace Game
