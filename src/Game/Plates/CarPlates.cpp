/*
 * Moves plates between a registered car, the reserve S->plates and the registry behind Hooks, and
 * takes the fees for it. The actions find the caller's record in S again with Held, then run their
 * checks, and where there is a fee Pay is the last of these, so a refusal costs no fee. After that
 * the order matters: a number must be off the car and out of the reserve before GiveUpPlate, which
 * asks HasPlate and releases only what the player no longer holds. An empty Refusal means success.
 */
#include "Game/Plates/CarPlates.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Arrest.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int64_t TaxDebtLimit = 50000, ForgeryFine = 150000;
constexpr const char* NoPlate = "Этого номера больше нет в резерве";

const std::string& HomeCode() { return Pick(Reg().codes); }

std::string BindHours() { return std::to_string(PlateBindHours); }
std::string ReserveSize() { return std::to_string(PlateReserveMax); }

// freshUntil is a moment on the clock of Now(); 0 leaves the plate free to be moved at once.
void PutOn(Car& car, const PlateNumber& plate, int64_t freshUntil) {
    car.plateNum = plate.num;
    car.plateReg = plate.reg;
    car.plateFresh = freshUntil;
    car.keepPlate = true;  // whatever was chosen for the one before
}

// The inspector found it out: the car is gone, and perhaps its owner too.
Refusal ForgeryFound(const Car& car) {
    const auto name = CarName(car);
    const bool stolen = car.stolen;
    KeepOutcome();
    RemoveCar(car);
    // No more than the account holds: 40 000 there gives a fine of 40 000, 200 000 gives 150 000,
    // and a negative balance gives 0. If Pay refuses, the fine becomes 0, so that the text below
    // does not claim one.
    int64_t fine = std::clamp<int64_t>(S->account, 0, ForgeryFine);
    if (!Pay(fine, "Штраф: подделка документов")) fine = 0;
    AddHeat(30);
    const auto taken = name + " изъята, штраф " + Fmt::Rub(fine) + ".";
    // The heat is read after AddHeat, so this offence already counts towards the limit.
    if (!stolen && S->heat < 50) {
        Notify(AppId::Gos, "Подделка выявлена", "Инспектор ГИБДД обнаружил поддельный ПТС. " + taken);
        MarkChanged();
        return "Поддельный ПТС выявлен — машина изъята";
    }
    Notify(AppId::Gos, "Задержан в ГИБДД",
           std::string(stolen ? "Поддельный ПТС и угон. " : "Поддельный ПТС. ") + taken +
               " Вас задержали прямо в отделении.");
    Detain("Подделка документов в ГИБДД");
    return "Задержаны за подделку документов";
}

Refusal RegisterWhy(const Car& car) {
    if (car.pts == Car::NoTitle)
        return car.stolen ? "Без ПТС на учёт не поставить" : "Нужен ПТС — получите дубликат в «Документах»";
    if (!OsagoOk(car)) return "Для постановки на учёт нужен полис ОСАГО";
    if (const int64_t debt = TotalTaxDebt(); debt > TaxDebtLimit)
        return "Регистрация ограничена: долг по налогам " + Fmt::Rub(debt);
    return {};
}

}  // namespace

Refusal RegisterCar(const Car& record, const Plate* fromReserve) {
    const auto car = Held(S->cars, record);
    if (!car) return NoCar;
    if (car->registered) return "Уже на учёте";
    if (Offered(*car)) return OfferedWhy;
    // Null means two things here, no plate asked for or one no longer in the reserve; the next
    // line tells them apart.
    const auto plate = fromReserve ? Held(S->plates, *fromReserve) : nullptr;
    if (fromReserve && !plate) return NoPlate;

    // The toss comes before insurance, tax debt and fee, so a forged title can cost the car even
    // where registration would have been refused anyway. Each attempt tosses again.
    if (car->pts == Car::Forged && R.Sample() < 0.5) return ForgeryFound(*car);
    if (auto why = RegisterWhy(*car); !why.empty()) return why;
    if (!Pay(plate ? FeeSwap : FeeRegister, "Госпошлина: регистрация ТС")) return "Недостаточно средств";

    if (plate) {
        PutOn(*car, {plate->num, plate->reg}, 0);
        Remove(S->plates, *plate);
    } else {
        PutOn(*car, TakePlate("reg", GenRegPlate), static_cast<int64_t>(Now()) + PlateBindHours * 3600);
    }
    car->registered = true;
    Hooks::Stat("register", 1);
    AddXp(6);
    MarkChanged();
    return {};
}

Refusal SwapPlate(const Car& record, const Plate& fromReserve) {
    const auto car = Held(S->cars, record);
    const auto plate = Held(S->plates, fromReserve);
    if (!car) return NoCar;
    if (!plate) return NoPlate;
    if (!car->registered) return "Машина не на учёте";
    if (Offered(*car)) return OfferedWhy;
    if (PlateFresh(*car)) return "Номер выдан меньше " + BindHours() + " ч назад — заменить его можно позже";
    if (!Pay(FeeSwap, "Госпошлина: замена номера")) return "Недостаточно средств";

    // Copied before PutOn overwrites it.
    const PlateNumber old{car->plateNum, car->plateReg};
    PutOn(*car, {plate->num, plate->reg}, 0);
    Remove(S->plates, *plate);
    // One plate has just left the reserve, so the old one fits even if the reserve was full
    // before.
    if (!old.num.empty()) AddPlate(old);
    MarkChanged();
    return {};
}

// Empties the number without keeping or releasing it; whoever still needs it must copy it first,
// as Deregister does.
void TakeOffPlate(Car& car) {
    car.registered = false;
    PutOn(car, {}, 0);
}

Refusal Deregister(const Car& record) {
    const auto car = Held(S->cars, record);
    if (!car) return NoCar;
    if (!car->registered) return "Не на учёте";
    const auto state = car->state;
    if (state == CarState::Rent || state == CarState::Taxi || state == CarState::Line)
        return "Машина сейчас работает";
    if (Offered(*car)) return OfferedWhy;
    // A fresh plate needs no room, since PlateToReserve will not put it there.
    if (!PlateFresh(*car) && ReserveFull())
        return "Резерв номеров полон (" + std::to_string(S->plates.size()) + "/" + ReserveSize() +
               ") — продайте номер на Чёрном рынке или повесьте его на машину";

    // The order of these steps matters. PlateToReserve needs the car still registered,
    // TakeOffPlate wipes the number, hence the copy, and GiveUpPlate comes last because HasPlate
    // would otherwise find it on the car. If the plate went to the reserve, GiveUpPlate does
    // nothing; a fresh one is released.
    const PlateNumber plate{car->plateNum, car->plateReg};
    PlateToReserve(*car);
    TakeOffPlate(*car);
    GiveUpPlate(plate.num, plate.reg);
    MarkChanged();
    return {};
}

std::shared_ptr<Plate> RollPlate(Refusal& why) {
    why.clear();
    if (S->cars.empty())
        why = "Номер выдаётся только при наличии автомобиля";
    else if (ReserveFull())
        why = "В резерве максимум " + ReserveSize() + " номеров";
    else if (!Pay(FeeRoll, "Госпошлина: номерной знак"))
        why = "Недостаточно средств";
    if (!why.empty()) return nullptr;

    auto plate = AddPlate(TakePlate("roll", GenFairPlate));
    if (const int32_t tier = Plates::Tier(Plates::Score(plate->num, plate->reg)); tier > 1) AddXp(tier * 10);
    KeepOutcome();
    MarkChanged();
    return plate;
}

bool PlateFresh(const Car& car) { return static_cast<int64_t>(Now()) < car.plateFresh; }
std::string PlateGoesAlong(const Car& car) {
    return "Номер " + Plates::Pretty(car.plateNum, car.plateReg) + " выдан меньше " + BindHours() +
           " ч назад и уйдёт с машиной.";
}
bool ReserveFull() { return S->plates.size() >= PlateReserveMax; }

// Only a registered car counts, and the texts must match exactly: unlike Plates::Key this ignores
// neither case nor outer spaces.
bool HasPlate(const std::string& num, const std::string& reg) {
    return std::ranges::any_of(S->plates, [&](auto& p) { return p->num == num && p->reg == reg; }) ||
           std::ranges::any_of(
               S->cars, [&](auto& c) { return c->registered && c->plateNum == num && c->plateReg == reg; });
}

int64_t PlatesValue() {
    int64_t sum = 0;
    for (auto& plate : S->plates) sum += Plates::Value(plate->num, plate->reg);
    return sum;
}

std::shared_ptr<Plate> AddPlate(const PlateNumber& plate) {
    return S->plates.emplace_back(std::make_shared<Plate>(Plate{NextId(), plate.num, plate.reg}));
}

bool ToReserve(const std::string& num, const std::string& reg) {
    if (num.empty()) return false;
    if (!ReserveFull()) {
        AddPlate({num, reg});
        return true;
    }
    Notify(AppId::Gos, "Резерв номеров полон",
           Plates::Pretty(num, reg) + " сдан в ГИБДД — в резерве не больше " + ReserveSize() + " номеров.");
    GiveUpPlate(num, reg);
    return false;
}

// Leaves the car as it is, so after true the number stands in both places until the caller takes
// it off.
bool PlateToReserve(const Car& car) {
    if (!car.registered || car.plateNum.empty()) return false;
    if (!PlateFresh(car)) return ToReserve(car.plateNum, car.plateReg);
    Notify(AppId::Gos, "Номер сдан в ГИБДД",
           Plates::Pretty(car.plateNum, car.plateReg) + " выдан меньше " + BindHours() +
               " ч назад — такой номер остаётся за машиной и в резерв не уходит.");
    return false;
}

std::string KeepPlate(const Car& car) {
    if (!car.registered || car.plateNum.empty()) return {};
    if (Offered(car) && !car.keepPlate) return {};  // a player may be buying both at this moment
    const auto plate = " Номер " + Plates::Pretty(car.plateNum, car.plateReg);
    if (PlateFresh(car)) return plate + " выдан меньше " + BindHours() + " ч назад и ушёл вместе с машиной.";
    AddPlate({car.plateNum, car.plateReg});
    return plate + " остался у вас — он в резерве Госслуги.";
}

void GiveUpPlate(const std::string& num, const std::string& reg) {
    if (!num.empty() && !HasPlate(num, reg)) Hooks::ReleasePlates({{num, reg}});
}

PlateNumber GenRegPlate() {
    if (!Vip()) return GenFairPlate();
    // HomeCode picks anew on each call, so the code is kept: the number is chosen for the same
    // region it is returned with.
    const auto reg = HomeCode();
    return {Plates::Vip(R, reg, 15000, 120000), reg};
}

PlateNumber GenFairPlate() {
    const auto reg = HomeCode();
    return {Plates::Fair(R, reg), reg};
}

// Fits RollSpin to the signature TakePlate wants; the tier is dropped and SpinPlate works it out
// again.
PlateNumber GenSpinPlate() {
    int32_t tier = 0;
    return RollSpin(R, tier);
}

// A granted number that the player already holds is passed over, or he would have it twice.
PlateNumber TakePlate(const std::string& kind, PlateNumber (*generate)()) {
    auto granted = Hooks::GrantedPlate(kind);
    return granted.num.empty() || HasPlate(granted.num, granted.reg) ? generate() : granted;
}

}  // namespace Game
