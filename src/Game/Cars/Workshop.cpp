/*
 * Prices, checks, starts and ends the jobs that repair or chip a car, in the player's garage or at
 * the station. StartOp and StartSto take the money, then copy the job's gain, cap and end time
 * into the car, so FinishWork needs nothing but the car to apply the result. Garage repairs are
 * also noted in three parallel lists in the car, which OpLast and OpRepeat read to refuse the same
 * repair too soon.
 */
#include "Game/Cars/Workshop.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/Garage.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

using Engine::Strings::Fixed;

// The car's record keeps this row number and not the name, so moving rows of Data::Ops changes
// what old entries mean. An unknown name gives the number one past the last row.
int32_t IndexOf(const WorkOp& op) {
    auto row = std::ranges::find(Data::Ops(), op.name, &WorkOp::name);
    return static_cast<int32_t>(row - Data::Ops().begin());
}

// One entry more in the three parallel lists; old records may lack some in the later two.
void Remember(Car& car, const WorkOp& op) {
    // Padding comes before the push, else the new mileage and time would land beside an older job.
    car.opKm.resize(car.opIds.size());
    car.opAt.resize(car.opIds.size());
    car.opIds.push_back(IndexOf(op));
    car.opKm.push_back(RealKm(car));
    car.opAt.push_back(Now());
    if (car.opIds.size() <= MostJobsKept) return;
    car.opIds.erase(car.opIds.begin());
    car.opKm.erase(car.opKm.begin());
    car.opAt.erase(car.opAt.begin());
}

Refusal ChipCheck(const Car& car) {
    if (car.stage >= 3) return "Максимальный Stage";
    return car.cond < 60 ? "Сначала отремонтируйте (от 60%)" : "";
}

bool Needed(const Car& car, const WorkOp& op) {
    return car.cond < op.belowCond || (op.needKm > 0 && RealKm(car) >= op.needKm);
}

Refusal RepairCheck(const Car& car, const WorkOp& op) {
    if (auto why = OpRepeat(car, op); !why.empty()) return why;
    if (!Needed(car, op)) return op.notNeeded.empty() ? "Машине это не нужно" : op.notNeeded;
    return car.cond >= op.cap ? "Этим уже не улучшить (максимум " + Fixed(op.cap, 0) + "%)" : "";
}

void RaiseStage(Car& car) {
    car.stage = std::min(3, car.stage + 1);
    Notify(AppId::Garage, "Чип-тюнинг готов", CarName(car) + ": Stage " + std::to_string(car.stage));
}

void Improve(Car& car) {
    // Condition 70 with gain 20 and cap 80 becomes 80, while 85 stays 85: the outer max keeps a
    // low cap from making the car worse. DefectsAfter reads the new condition, so it comes second.
    car.cond = std::max(car.cond, std::min(car.busyCap, car.cond + car.busyGain));
    car.defects = DefectsAfter(car);
    const bool atStation = car.state == CarState::Sto;
    Notify(atStation ? AppId::Sto : AppId::Garage, "Работы завершены",
           CarName(car) + ": " + car.busyWhat + ". Состояние " + Fixed(car.cond, 0) + "%");
}

}  // namespace

// From 60 up to 85 the defects listed in Data::DefectsBad go and the others stay; below 60 the
// text is kept whole.
std::string DefectsAfter(const Car& car) {
    if (car.cond >= 85) return "Без существенных замечаний";
    if (car.cond < 60) return car.defects;
    auto lines = Engine::Strings::Split(car.defects, "\n");
    std::erase_if(lines,
                  [](auto& line) { return line.empty() || std::ranges::count(Data::DefectsBad(), line); });
    return lines.empty() ? "Мелкие недочёты" : Engine::Strings::Join(lines, "\n");
}

int32_t RealKm(const Car& car) { return std::max(car.realMileage, car.mileage); }

// costPct is used as a plain fraction: 0.01 of a price of 30 000 gives 300, which the floor lifts
// to 500.
int64_t OpCost(const Car& car, const WorkOp& op) {
    const auto parts = op.costPct * static_cast<float>(GoodPrice(car.model, car.year));
    return std::max<int64_t>(500, Data::RoundTo(static_cast<int64_t>(parts), 100));
}

std::optional<OpRecord> OpLast(const Car& car, const WorkOp& op) {
    // Searched from the end, so the newest entry wins. A missing mileage or time reads as 0, since
    // Remember pads the lists only when it adds a job.
    for (size_t i = car.opIds.size(); i-- > 0;)
        if (car.opIds[i] == IndexOf(op))
            return OpRecord{i < car.opKm.size() ? car.opKm[i] : 0, i < car.opAt.size() ? car.opAt[i] : 0};
    return {};
}

Refusal OpRepeat(const Car& car, const WorkOp& op) {
    const auto last = OpLast(car, op);
    if (op.chip || !last) return {};
    const int32_t km = std::max(0, RealKm(car) - last->km);
    const double days = (Now() - last->time) / Data::DaySec;
    const bool byKm = op.everyKm > 0, byDays = op.days > 0;
    // Either limit, once reached, allows the job. With limits of 10 000 km and 30 days, a car that
    // is 6 000 km and 12.5 days on is refused with 4 000 km or 18 days left.
    if ((byKm && km >= op.everyKm) || (byDays && days >= op.days)) return {};

    Data::Texts left;
    if (byKm) left.push_back(Fmt::Km(op.everyKm - km));
    if (byDays) left.push_back(Fmt::GameDays(static_cast<int64_t>(std::ceil(op.days - days))));
    return "Уже сделано — снова через " + Engine::Strings::Join(left, " или ");
}

Refusal OpCheck(const Car& car, const WorkOp& op) {
    if (!Has(S->cars, car)) return NoCar;
    if (auto why = BusyWhy(car); !why.empty()) return why;
    if (auto why = op.chip ? ChipCheck(car) : RepairCheck(car, op); !why.empty()) return why;
    // Last: nobody is to buy one for a car that does not need it.
    if (op.tool >= 0 && !HasTool(op.tool))
        return "Нужен инструмент: " + Data::At(Data::Tools(), op.tool).name;
    return {};
}

Refusal StartOp(Car& car, const WorkOp& op) {
    if (auto why = OpCheck(car, op); !why.empty()) return why;
    const int64_t cost = OpCost(car, op);
    // Nothing in the car changes until the payment has gone through.
    if (!Pay(cost, "Запчасти: " + op.name)) return "Недостаточно средств";
    car.state = CarState::Work;
    car.busyWhat = op.name;
    car.invested += cost;
    car.busyChip = op.chip;
    car.busyGain = op.gain;
    car.busyCap = op.cap;
    car.busyUntil = Now() + op.seconds;
    // Noted at the start, so the wait until the next one counts from here and not from the end of
    // the job.
    if (!op.chip) Remember(car, op);
    MarkChanged();
    return {};
}

// The gain is cut at the cap: condition 92 with gain 20 and cap 95 yields 3 points, and a car
// above the cap yields 0.
float StoPoints(const Car& car, const StoService& service) {
    return std::max(0.0f, std::min(service.cap, car.cond + service.gain) - car.cond);
}

int64_t StoCost(const Car& car, const StoService& service) {
    const auto fair = static_cast<float>(GoodPrice(car.model, car.year));
    const auto percent = static_cast<float>(100 - Hooks::ClubRepairs());
    const float price = service.pctPerPoint * fair * StoPoints(car, service) * percent / 100;
    return std::max<int64_t>(3000, Data::RoundTo(static_cast<int64_t>(price), 100));
}

// From five minutes for a cheap car to an hour for one of forty millions.
double StoSeconds(const Car& car, const StoService& service) {
    constexpr double cheap = 150'000, toDearest = 2.425968732272281;  // decimal orders
    // The floor of 1 keeps the logarithm finite for a price of 0.
    const auto fair = std::max(1.0, static_cast<double>(GoodPrice(car.model, car.year)));
    const double dearness = std::clamp(std::log10(fair / cheap) / toDearest, 0.0, 1.0);
    const auto longest = std::ranges::max(Data::Sto(), {}, &StoService::seconds).seconds;
    const double thoroughness = 0.55 + 0.45 * service.seconds / std::max(1, longest);
    // At 1 500 000 the price is one decimal order above cheap, so dearness is about 0.41 and the
    // longest service takes 1660 seconds. Shorter services scale down towards 55% of that.
    const double seconds = std::nearbyint((300 + 3300 * dearness) * thoroughness);
    return Hooks::QuickRepair() ? std::min(60.0, seconds) : seconds;
}

Refusal StartSto(Car& car, const StoService& service) {
    if (!Has(S->cars, car)) return NoCar;
    if (auto why = BusyWhy(car); !why.empty()) return why;
    if (StoPoints(car, service) < 1) return "Этой услугой уже не улучшить";
    const int64_t cost = StoCost(car, service);
    if (!Pay(cost, "СТО: " + service.name)) return "Недостаточно средств";
    car.state = CarState::Sto;
    car.busyWhat = service.name;
    car.invested += cost;
    // Has to be reset: a chip job done earlier leaves it true, and FinishWork would then raise the
    // stage instead of the condition.
    car.busyChip = false;
    car.busyGain = service.gain;
    car.busyCap = service.cap;
    car.jobStart = Now();
    car.busyUntil = Now() + StoSeconds(car, service);
    Hooks::TutorialMark("sto");
    MarkChanged();
    return {};
}

bool SkipSto(Car& car, double seconds) {
    if (car.state != CarState::Sto) return false;
    // At least a second is left, so the job still ends through FinishWork: skipping 300 of 200
    // remaining seconds leaves 1.
    car.busyUntil = std::max(Now() + 1, car.busyUntil - seconds);
    MarkChanged();
    return true;
}

void FinishWork(Car& car) {
    if (car.busyChip)
        RaiseStage(car);
    else
        Improve(car);
    // Comes after Improve, which still reads the state to tell the station from the garage.
    car.state = CarState::Idle;
    AddXp(5);
    MarkChanged();
}

}  // namespace Game
