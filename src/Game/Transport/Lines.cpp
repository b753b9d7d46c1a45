/*
 * Sends idle buses and lorries out to work, pays them for the seconds worked and brings them back
 * when they break, wear out or lose their insurance. StartBus and StartCargo run the checks and
 * set state and job; WorkOnLine then moves taxiLastPay forward step by step and puts each step's
 * money into S->linePend through Collect. PayLines empties that pot into the company's income, so
 * deductions fall on the sum of all vehicles. The job string ties a vehicle to its row: BusJob and
 * CargoJob write it, LineRow reads it back.
 */
#include "Game/Transport/Lines.h"

#include <algorithm>
#include <utility>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {
namespace {

constexpr double ShortestStep = 10, LongestStep = PaidDays * Data::DaySec;  // seconds that are paid at once
constexpr double PayEvery = 30;
constexpr float LeastCond = 35;  // below it nothing drives
constexpr float Fragile = 50;    // below it something may break on the way
constexpr int32_t LargeBus = 40;

// Reads the row after the colon, so "bus:3" gives 3. Without a colon, find returns npos, adding 1
// wraps it to 0 and the whole text is parsed. What is no number becomes row 0.
int32_t LineRow(const Car& car) {
    return Engine::Strings::ToInt(car.job.substr(car.job.find(':') + 1)).value_or(0);
}

int64_t Income(const Car& car, double share, float line) {
    const int32_t region = CarRegion(car);
    // Measured against condition 85, where the factor is exactly 1: a vehicle in better shape can
    // earn more than the plain rate.
    const double condition = static_cast<double>(Data::CondFactor(car.cond) / Data::CondFactor(85));
    return static_cast<int64_t>(static_cast<double>(M(car).p1) * TransK * share * static_cast<double>(line) *
                                condition * static_cast<double>(RegCoef(region)) *
                                static_cast<double>(RegionMult(region)) *
                                static_cast<double>(TenderMult(region)));
}

// With too few places at the depots only as many vehicles work as there are places.
Refusal DepotWhy() {
    const int32_t places = DepotSlots(), vehicles = HeavyCount();
    if (vehicles <= places) return {};
    // Tractor units on trips have the state Line as well and take up places here. With 3 places, 5
    // vehicles and 2 of them working, a third may still leave; the fourth is refused.
    const auto working = std::ranges::count(S->cars, CarState::Line, [](auto& car) { return car->state; });
    if (working < places) return {};
    return Engine::Strings::Format(
        "На базах {0} {1}, а техники {2}: работают не больше {0}. Продайте лишнюю или купите базу",
        {std::to_string(places), Fmt::Plural(places, "место", "места", "мест"), std::to_string(vehicles)});
}

// Both taxi fields start afresh here. With an old taxiLastPay the first step would pay for the
// time spent idle, and with an old taxiEarned the note on return would include earlier outings.
void StartLine(Car& car, const std::string& job) {
    car.noAutoTrips = false;  // see StopLine: sent out again, it also goes by itself again
    SetOff(car, job);
    car.taxiEarned = 0;
    car.taxiLastPay = Now();
    MarkChanged();
}

// What the player will see of it: tax and bailiffs take their shares when all lines are paid.
int64_t AfterDeductions(int64_t amount) {
    const float rate = BizTax(S->bizForm);
    return AfterBailiffs(amount - static_cast<int64_t>(rate * static_cast<float>(amount)));
}

// The pot takes the full amount, while taxiEarned takes what is left after deductions, for the
// note on return. The time is set only when the pot was empty, so the 30 s of PayLines run from
// the first money in it. A step worth less than a rouble is lost, as WorkOnLine moves taxiLastPay
// on regardless.
void Collect(Car& car, int64_t amount, double now) {
    if (amount < 1) return;
    if (S->linePend < 1) S->linePendAt = now;
    S->linePend += amount;
    car.taxiEarned += AfterDeductions(amount);
}

// The seconds that are paid. A tender that has ended since, with the phone off, still lifts its own time.
double Paid(const Car& car, double worked) {
    const int32_t region = CarRegion(car);
    if (TenderMult(region) > 1) return worked;  // LineIncome knows of it
    // Only the part of the step before the tender's end is lifted. If it ended 100 s after the
    // last pay with a factor of 1.5, then 600 s worked count as 600 + 100 * 0.5 = 650.
    const double tender = std::clamp(MarketOf(region).tenderUntil - car.taxiLastPay, 0.0, worked);
    return worked + tender * (static_cast<double>(TenderMult(region, car.taxiLastPay)) - 1);
}

// The risk grows with the time and with the distance below 50. At condition 40, a minute gives 60
// / 10 * (10 / 50 * 0.01) = 0.012, or 1.2%.
bool BreaksDown(const Car& car, float seconds) {
    if (car.cond >= Fragile) return false;
    const float risk = seconds / 10 * ((Fragile - car.cond) / Fragile * 0.01f);
    return R.Sample() < static_cast<double>(risk);
}

}  // namespace

bool OnTrip(const Car& car) { return car.state == CarState::Line && car.job.starts_with("trip"); }

int64_t BusIncome(const Car& car, int32_t route) {
    return Income(car, 0.003, Data::At(Data::BusRoutes(), route).mult);
}
int64_t CargoIncome(const Car& car, int32_t shift) {
    return Income(car, 0.0032, Data::At(Data::CargoShifts(), shift).second);
}
// A vehicle on a trip has the state Line too, but its job has neither prefix, so it gets 0 here.
int64_t LineIncome(const Car& car) {
    if (car.state != CarState::Line) return 0;
    if (car.job.starts_with("bus:")) return BusIncome(car, LineRow(car));
    return car.job.starts_with("cargo:") ? CargoIncome(car, LineRow(car)) : 0;
}

// The prefix and the colon must stay as LineIncome and LineRow expect them.
std::string BusJob(int32_t route) { return "bus:" + std::to_string(route); }
std::string CargoJob(int32_t shift) { return "cargo:" + std::to_string(shift); }

// Jobs are compared whole, so "bus:1" doesn't count the vehicles of "bus:12".
int32_t OnLine(const std::string& job) {
    return static_cast<int32_t>(std::ranges::count_if(
        S->cars, [&](auto& car) { return car->state == CarState::Line && car->job == job; }));
}

bool Serves(const Car& bus, const BusRoute& route) { return !route.intercity || M(bus).cap >= LargeBus; }

// Adds up the free places this vehicle could take, then compares them with the idle vehicles of
// its kind. Two free places and two idle ones mean no, one idle one means yes. Idle buses count
// whatever their size, even against routes that only a large one can serve.
bool LineLeftFor(const Car& vehicle) {
    const int32_t kind = M(vehicle).kind;
    int32_t places = 0;
    if (kind == CarModel::Bus) {
        for (int32_t i = 0; i < std::ssize(Data::BusRoutes()); i++)
            if (Serves(vehicle, Data::At(Data::BusRoutes(), i))) places += PerLine - OnLine(BusJob(i));
    } else {
        for (int32_t i = 0; i < std::ssize(Data::CargoShifts()); i++) places += PerLine - OnLine(CargoJob(i));
    }
    return places > std::ranges::count_if(S->cars, [=](auto& car) {
               return car->state == CarState::Idle && M(*car).kind == kind;
           });
}

// Gives the first obstacle it meets. StartBus and StartCargo ask here before they look at the line
// itself, so a full route is named only for a vehicle that could otherwise go.
Refusal LineCheck(const Car& car, int32_t kind) {
    if (!Has(S->cars, car)) return NoCar;
    if (M(car).kind != kind) return "Не подходит тип техники";
    if (S->bizForm < LimitedCompany) return BizNeed(LimitedCompany);
    if (Offered(car)) return OfferedWhy;
    if (car.state != CarState::Idle) return "Техника занята";
    if (car.cond < LeastCond) return "Сначала отремонтируйте (от 35%)";
    if (auto why = DepotWhy(); !why.empty()) return why;
    return UseCheck(car);
}

// Leaves taxiEarned and taxiLastPay as they are: StartLine resets them for routes and shifts, and
// another caller must see to them himself.
void SetOff(Car& car, const std::string& job) {
    car.state = CarState::Line;
    car.job = job;
    car.jobStart = Now();
    car.driver = Pick(Data::MaleFirst()) + " " + Pick(Data::LastNames());
    car.driverRating = RollRating(3.9f, 4.98f);
    car.driverAva = 100 + R.Next(64);
}

Refusal StartBus(Car& car, int32_t route) {
    if (auto why = LineCheck(car, CarModel::Bus); !why.empty()) return why;
    if (OnLine(BusJob(route)) >= PerLine)
        return "На этом маршруте уже работают " + std::to_string(PerLine) + " автобуса";
    if (!Serves(car, Data::At(Data::BusRoutes(), route))) return "Межгород — только большие автобусы";
    StartLine(car, BusJob(route));
    return {};
}

Refusal StartCargo(Car& car, int32_t shift) {
    if (auto why = LineCheck(car, CarModel::CityTruck); !why.empty()) return why;
    if (OnLine(CargoJob(shift)) >= PerLine)
        return "На этой смене уже работают " + std::to_string(PerLine) + " грузовика";
    StartLine(car, CargoJob(shift));
    return {};
}

void TellReturn(const Car& car, const std::string& reason, int64_t earned) {
    const bool waits = !S->autoTrips && S->bizForm >= LimitedCompany;  // nobody else sends it out again
    Notify(AppId::Logistic, "Техника вернулась на базу",
           CarName(car) + ": " + reason + (waits ? ". Автовыход выключен — отправьте сами" : "") +
               ". Заработано " + Fmt::Rub(earned));
}

// Does nothing for a vehicle on a trip or not at work. Clearing the state and the job also frees
// its place, since OnLine no longer counts it.
void StopLine(Car& car, const std::string& reason) {
    if (car.state != CarState::Line || OnTrip(car)) return;
    car.state = CarState::Idle;
    car.job.clear();
    if (reason.empty())
        car.noAutoTrips = true;  // the player wants it here: the dispatcher leaves it alone
    else
        TellReturn(car, reason, car.taxiEarned);
    MarkChanged();
}

void WorkOnLine(Car& car, double now) {
    // A step under 10 s is left to grow, as taxiLastPay stays where it was. Time beyond
    // LongestStep is lost, because taxiLastPay then jumps to now.
    const double passed = std::min(now - car.taxiLastPay, LongestStep);
    if (passed < ShortestStep) return;
    if (S->bizForm < LimitedCompany) return StopLine(car, "ООО закрыто");
    // Work ends with the insurance: if it had 40 s left at the last pay and 100 s have passed, 40
    // are paid. One that had already run out gives a negative number, which becomes 0.
    const double worked = std::clamp(car.osagoUntil - car.taxiLastPay, 0.0, passed);
    Collect(car, static_cast<int64_t>(Paid(car, worked) * static_cast<double>(LineIncome(car)) / 60), now);
    car.taxiLastPay = now;

    const auto seconds = static_cast<float>(worked);
    const float wearPerMinute = M(car).kind == CarModel::Bus ? 0.25f : 0.3f;
    // Comes after the pay, so a step is paid at the condition it began with, even if the vehicle
    // breaks down in it. A bus loses 15 points in an hour of work.
    car.cond = std::max(0.0f, car.cond - seconds * wearPerMinute / 60);
    if (!OsagoOk(car)) return StopLine(car, NoInsurance);  // first: all else the depot mends by itself
    if (BreaksDown(car, seconds)) {
        car.cond = std::max(2.0f, car.cond - 8);
        return StopLine(car, "поломка на линии — нужен ремонт");
    }
    if (car.cond < LeastCond) StopLine(car, "износ — нужен ремонт");
}

void PayLines(double now) {
    if (now - S->linePendAt >= PayEvery) PayLines();
}

void PayLines() {
    if (S->linePend < 1) return;
    // The pot is emptied before the money is booked, so the same sum can't be paid twice, and the
    // next Collect starts a new wait.
    const int64_t earned = std::exchange(S->linePend, 0);
    S->statLogistics += BizEarn(earned, "Доход линий: автобусы и грузовики", Revenue::Logistics);
    MarkChanged();
}

}  // namespace Game
