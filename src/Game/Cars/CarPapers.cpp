/*
 * Sells a car its title and insurances, prices them, and decides whether the car may be driven.
 * The purchases share one order: refuse a car that is gone or being offered, check their own
 * conditions, call Pay, and only then change the car, so that a refusal leaves it as it was. An
 * empty Refusal means success. ОСАГО and КАСКО differ only in the end time and the price handed to
 * BuyPolicy; UseCheck later reads what these purchases left on the car.
 */
#include "Game/Cars/CarPapers.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

// Papers can be made out for a car that is at work, but not for one that may be another player's already.
Refusal Unreachable(const Car& car) {
    if (!Has(S->cars, car)) return NoCar;
    return Offered(car) ? OfferedWhy : "";
}

// The factor holds for the whole term, not just for the days past a step: 89 days pay in full, 90
// days take 0.95, 180 days 0.9, and 360 or more 0.85.
double Discount(int32_t days) { return days < 90 ? 1 : days < 180 ? 0.95 : days < 360 ? 0.9 : 0.85; }

// The end time comes by reference to the car's own field, so this extends the policy although the
// car itself is const here.
Refusal BuyPolicy(const Car& car, double& until, int32_t wanted, int64_t per30, const std::string& name) {
    if (auto why = Unreachable(car); !why.empty()) return why;
    // May be fewer days than were wanted; it is 0 only when the policy already reaches as far
    // ahead as is allowed.
    const int32_t days = PolicyAdd(until, wanted);
    if (days < 1)
        return name + " уже оплачено на " + std::to_string(PolicyMaxDays) +
               " дней вперёд — продлить можно, когда срок станет короче";
    auto title = name + ": " + M(car).name;
    if (days != PolicyDays) title += " · " + std::to_string(days) + " дн.";
    // The price depends on the old end time, so it has to be worked out before the next line moves
    // it.
    if (!Pay(PolicyAddCost(per30, until, wanted), title)) return "Недостаточно средств";
    // A policy that has run out starts from now, a running one is extended from its end: with 10
    // days left, 30 more give 40; 5 days after the end, they give 30.
    until = std::max(Now(), until) + DaysToSec(days);
    MarkChanged();
    return {};
}

}  // namespace

Refusal PtsDuplicate(Car& car) {
    if (auto why = Unreachable(car); !why.empty()) return why;
    if (car.pts != Car::NoTitle) return "ПТС уже есть";
    if (car.stolen) return "Отказ: автомобиль числится в розыске";
    if (!Pay(PtsDupFee, "Госпошлина: дубликат ПТС")) return "Недостаточно средств";
    car.pts = Car::Duplicate;
    Notify(AppId::Gos, "Дубликат ПТС выдан", CarName(car) + ": электронный ПТС оформлен");
    MarkChanged();
    return {};
}

// Goes by the model and year, not by the state of this very car: 12% of 1,000,000 is 120,000,
// while 12% of 200,000 would be 24,000 and is raised to 40,000.
int64_t ForgePtsPrice(const Car& car) {
    const auto fair = static_cast<double>(GoodPrice(car.model, car.year));
    return std::max<int64_t>(40'000, Data::RoundTo(static_cast<int64_t>(0.12 * fair), 1000));
}

// Unlike PtsDuplicate, this does not ask whether the car is stolen; the price for that is heat.
Refusal ForgePts(Car& car) {
    if (auto why = Unreachable(car); !why.empty()) return why;
    if (car.pts != Car::NoTitle) return "У машины уже есть ПТС";
    if (!Pay(ForgePtsPrice(car), "Перевод частному лицу")) return "Недостаточно средств";
    car.pts = Car::Forged;
    AddHeat(6);
    Hooks::Stat("street", 1);
    MarkChanged();
    return {};
}

// The remark begins with its own line break, so taking out the exact text leaves no empty line
// behind. Other defects stay.
void DropStolenRemark(Car& car) { car.defects = Engine::Strings::Replace(car.defects, StolenRemark, ""); }

// Half of the market value for a stolen car, a fifth for others: a stolen one worth 300,000 costs
// 150,000; one that is not stolen and worth 200,000 would cost 40,000 and is raised to 50,000.
int64_t LegalFee(const Car& car) {
    const double share = car.stolen ? 0.5 : 0.2;
    const auto fee = static_cast<int64_t>(share * static_cast<double>(Value(car)));
    return Data::RoundTo(std::max<int64_t>(50'000, fee), 1000);
}

bool OsagoOk(const Car& car) { return car.osagoUntil > Now(); }
bool KaskoOk(const Car& car) { return car.kaskoUntil > Now(); }

int64_t OsagoCost(const Car& car) { return Data::OsagoPrice(M(car), Reg()); }

// 3% of what the car is worth now, so the price follows its condition. A car worth 100,000 would
// give 3000 and pays the least, 5000.
int64_t KaskoCost(const Car& car) {
    const auto share = static_cast<int64_t>(0.03 * static_cast<double>(Value(car)));
    return std::max<int64_t>(5000, Data::RoundTo(share, 100));
}

int64_t PolicyCost(int64_t per30, int32_t days) {
    days = std::clamp(days, 1, PolicyMaxDays);
    const double price = days / PolicyDays * static_cast<double>(per30) * Discount(days);
    return std::max<int64_t>(100, Data::RoundTo(static_cast<int64_t>(price), 100));
}

// A day that has begun counts as a whole one: 10.2 days left take 11 from the room, so the new end
// never lies beyond PolicyMaxDays. A policy that has run out leaves all of it free.
int32_t PolicyRoom(double until) {
    const double left = std::max(0.0, until - Now()) / Data::DaySec;
    return left >= PolicyMaxDays ? 0 : PolicyMaxDays - static_cast<int32_t>(std::ceil(left));
}

int32_t PolicyAdd(double until, int32_t days) {
    return std::min(std::clamp(days, 1, PolicyMaxDays), PolicyRoom(until));
}

// Of a long term only a few days may fit. They never cost more than all of it, which may have a higher discount.
int64_t PolicyAddCost(int64_t per30, double until, int32_t days) {
    // Without any room this still gives a price, as PolicyCost counts 0 days as 1; BuyPolicy
    // refuses before it asks.
    return std::min(PolicyCost(per30, PolicyAdd(until, days)), PolicyCost(per30, days));
}

Refusal BuyOsago(Car& car, int32_t days) {
    return BuyPolicy(car, car.osagoUntil, days, OsagoCost(car), "ОСАГО");
}

Refusal BuyKasko(Car& car, int32_t days) {
    return BuyPolicy(car, car.kaskoUntil, days, KaskoCost(car), "КАСКО");
}

// Fines know the plate only as displayed text, so the car's plate must go through the same
// formatting before the two can match.
int64_t CarFines(const Car& car) {
    if (!car.registered) return 0;
    const auto plate = Plates::Pretty(car.plateNum, car.plateReg);
    int64_t sum = 0;
    for (auto& fine : S->fines)
        if (fine->plate == plate) sum += FineToPay(*fine);
    return sum;
}

// Names the first obstacle only, in the order in which the checks stand. КАСКО is not asked for.
Refusal UseCheck(const Car& car) {
    if (!car.registered || car.plateNum.empty())
        return "Без учёта и номеров ездить нельзя — поставьте на учёт в Госслуге";
    if (!OsagoOk(car)) return "Нет действующего ОСАГО (Мои документы)";
    if (car.taxDebt > 0) return "Долг по налогу " + Fmt::Rub(car.taxDebt) + " — оплатите в «Моих документах»";
    if (const int64_t fines = CarFines(car); fines > 0)
        return "Неоплаченные штрафы " + Fmt::Rub(fines) + " — оплатите в «Госслуге»";
    return {};
}

}  // namespace Game
