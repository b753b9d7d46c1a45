/*
 * Carries a crime from the first check to its outcome, all of it kept in the shared record S.
 * StartCrime notes the row and the time of its end; TickCrime waits for that time and has
 * FinishCrime draw whether the player was noticed. If not, Succeed pays out at once; if so, the
 * crime stays open until ChaseResult reports how the flight ended. S->crime is -1 when there is
 * none, and a chaseAt above zero marks the flight.
 */
#include "Game/Street/Crimes.h"

#include <algorithm>
#include <utility>

#include "Core/Art.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Street/Raids.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"

namespace Game {
namespace {

constexpr float TooHot = 85;  // nobody goes out with so much attention on him
// From 100 it takes half an hour to come down to TooHot.
constexpr float CoolingPerMinute = 0.5f;
constexpr int32_t StolenSource = 4;  // Car::src

enum Kind { ForMoney, ForCar, ForPremiumCar };

void TakeCash(int64_t amount, const std::string& title) {
    S->cash += amount;
    S->dirtyCash += amount;
    S->statCrimeLoot += amount;
    Hooks::Stat("earn", amount);
    AddTxn(title, amount, true);
    OnCash();
}

// Stolen cars

bool WorthStealing(const CarModel& model, int32_t kind) {
    if (model.kind != CarModel::Ordinary || model.excl != 0) return false;
    // Plain theft goes by price alone; the premium kind also asks for a class above Comfort and
    // allows dearer models.
    if (kind == ForCar) return model.p1 < 12'500'000;
    return model.cls > CarModel::Comfort && model.p1 < 100'000'000;
}

std::shared_ptr<Car> FindCar(int32_t kind) {
    std::vector<int32_t> models;
    for (size_t i = 0; i < Data::Cars().size(); i++)
        if (WorthStealing(Data::Cars()[i], kind)) models.push_back(static_cast<int32_t>(i));
    const int32_t index = Pick(models);
    const auto& model = Data::At(Data::Cars(), index);
    // At most 14 years older than the last model year: made from 2000 to 2020, it starts at 2006.
    const int32_t year = R.Range(std::max(model.y0, model.y1 - 14), model.y1 + 1);
    // A car of this year gets 3,000; one five years old at 10,000 a year gets 53,000.
    const int32_t mileage = R.Range(9'000, 20'000) * (Data::ThisYear - year) + 3'000;
    auto car = NewCar(index, year, R.Next(static_cast<int32_t>(Art::CarColorHex.size())), mileage, U(45, 92));
    car->region = Location();
    car->pts = Car::NoTitle;
    car->stolen = true;
    car->defects = "Следы вскрытия замка\nНет второго ключа";
    return car;
}

std::string StealCar(int32_t kind) {
    auto car = FindCar(kind);
    const auto& name = M(*car).name;
    // With no free slot the car never enters S->cars: its chop price is paid in cash, and
    // statStolen stays as it was.
    if (FreeSlots() < 1) {
        const int64_t price = ChopPrice(*car);
        TakeCash(price, "Разборка: " + name);
        return name + ": места в гараже нет — сразу на разборку, +" + Fmt::Rub(price) + " наличными";
    }
    car->src = StolenSource;
    S->cars.push_back(car);
    S->statStolen++;
    return name + " в вашем гараже. Без документов: разборка на Чёрном рынке или легализация в «Темках».";
}

// The outcome

std::string TakeLoot(const Crime& crime, bool afterChase) {
    // LostInChase is a percentage: a loss of 40 would leave a share of 0.6.
    const float share = afterChase ? (100 - LostInChase) / 100.0f : 1;
    const float found = U(static_cast<float>(crime.min), static_cast<float>(crime.max));
    const int64_t loot = Data::RoundTo(static_cast<int64_t>(share * found), 100);
    TakeCash(loot, "Наличные: " + crime.name);
    return "+" + Fmt::Rub(loot) + " наличными" + (afterChase ? " (часть растеряли в погоне)" : "");
}

// The crime is over, however it ended.
int32_t End() {
    S->chaseAt = 0;
    S->crimeCdUntil = Now() + CrimeCooldown;
    // Callers must take the row from here, since S->crime no longer has it.
    return std::exchange(S->crime, -1);
}

void Succeed(bool afterChase) {
    const int32_t index = End();
    const auto& crime = Data::At(Crimes(), index);
    S->statCrimes++;
    const auto result = crime.kind == ForMoney ? TakeLoot(crime, afterChase) : StealCar(crime.kind);
    // The reward follows the place in the table: row 0 gives 10, row 5 gives 40. Reordering the
    // rows changes it.
    AddXp(int64_t{index} * 6 + 10);
    Hooks::Activity("Темка: " + crime.name, 0);
    CrimeLog(crime.name, result);
    Notify(AppId::Crime, "Дело сделано", crime.name + ": " + result);
}

void FinishCrime() {
    KeepOutcome();
    // Taken before AddHeat, because CrimeChance adds the heat of this crime itself and would
    // otherwise count it twice.
    const float chance = CrimeChance(S->crime);
    AddHeat(Data::At(Crimes(), S->crime).heat);
    if (R.Sample() < static_cast<double>(chance)) {
        // S->crime stays set, which together with chaseAt makes Fleeing true and holds the loot
        // back until ChaseResult.
        S->chaseAt = Now();
        Notify(AppId::Crime, "Вас заметили!", "Патруль едет следом. Уходите от погони!");
    } else {
        Succeed(false);
    }
    MarkChanged();
}

}  // namespace

// The chance of being noticed, not of success. A base of 0.2 at a total heat of 50 with one
// helpful tool gives 0.3 + 0.275 - 0.05 = 0.525. The limits leave some risk and some hope in every
// case.
float CrimeChance(int32_t index) {
    const auto& crime = Data::At(Crimes(), index);
    const float heat = std::min(100.0f, S->heat + crime.heat);
    float chance = crime.chance * 1.5f + heat / 100 * 0.55f + static_cast<float>(S->jailCount) * 0.03f;
    for (int32_t tool : crime.bonus)
        if (HasCrimeTool(tool)) chance -= 0.05f;
    return std::clamp(chance, 0.12f, 0.95f);
}

// An empty answer means that the crime may start; otherwise the first obstacle found is the one
// told.
Refusal CrimeCheck(int32_t index) {
    if (Jailed()) return "Вы под стражей";
    if (Traveling()) return "Вы в дороге";
    // Holds during a flight too, as the crime is still open then.
    if (S->crime >= 0) return "Уже на деле";
    if (Now() < S->crimeCdUntil) return "Залегли на дно: ещё " + Fmt::Timer(S->crimeCdUntil - Now());
    const auto& crime = Data::At(Crimes(), index);
    if (S->level < crime.level) return "Нужен уровень " + std::to_string(crime.level);
    if (S->heat >= TooHot) return "Слишком большой розыск — заляг на дно";
    for (int32_t tool : crime.need)
        if (!HasCrimeTool(tool)) return "Нужно: " + Data::At(CrimeTools(), tool).name;
    return {};
}

Refusal StartCrime(int32_t index) {
    if (auto why = CrimeCheck(index); !why.empty()) return why;
    S->crime = index;
    // The risk isn't fixed here: it is worked out at the end, with the heat and tools of that
    // moment.
    S->crimeUntil = Now() + Data::At(Crimes(), index).seconds;
    S->chaseAt = 0;
    return {};
}

bool Fleeing() { return S && S->crime >= 0 && S->chaseAt > 0; }

void ChaseResult(bool escaped) {
    if (!Fleeing()) {
        // No flight is on, so a late or repeated report neither pays nor detains.
        S->chaseAt = 0;
    } else if (escaped) {
        S->statEscapes++;
        KeepOutcome();
        Succeed(true);
    } else {
        S->statCaught++;
        // End runs before Detain, so the crime is already closed and its cooldown set when the
        // arrest begins.
        Detain(Data::At(Crimes(), End()).name);
    }
    MarkChanged();
}

bool HasCrimeTool(int32_t tool) { return std::ranges::count(S->crimeTools, tool) > 0; }

Refusal BuyCrimeTool(int32_t index) {
    if (HasCrimeTool(index)) return "Уже есть";
    const auto& tool = Data::At(CrimeTools(), index);
    // The price comes whole from one source: with 3,000 in cash, a tool for 5,000 goes entirely
    // through Pay.
    if (S->cash >= tool.price) {
        SpendCash(tool.price);
        AddTxn("Наличные: " + tool.name, -tool.price, true);
        OnCash();
    } else if (!Pay(tool.price, "Перевод частному лицу")) {
        return "Недостаточно средств";
    }
    S->crimeTools.push_back(index);
    return {};
}

void TickCrime(double now) {
    // If lastTick lies ahead of now, no time counts, so heat can't rise from it. Ten minutes take
    // off 5.
    const auto minutes = static_cast<float>(std::max(0.0, now - S->lastTick) / 60);
    S->heat = std::clamp(S->heat - CoolingPerMinute * minutes, 0.0f, 100.0f);
    TickRaids(now);
    // Without the test for Fleeing, a noticed crime would be drawn again on every tick, since its
    // time stays past.
    if (S->crime >= 0 && !Fleeing() && now >= S->crimeUntil) FinishCrime();
}

}  // namespace Game
