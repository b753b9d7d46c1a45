/*
 * Runs the cars that hired drivers work with for the player. StartTaxi puts a free car on the
 * line, TickTaxi pays for the time since taxiLastPay and may end the work, and StopTaxi settles
 * what is still due and makes the car idle. taxiLastPay marks how far the car has been paid: it
 * has to move on with each payment, or the same time would be paid twice. Income is the tariff
 * times the seconds, raised in a busy zone and cut off where the insurance ended. The list of
 * rides is for show; its fares are not what is booked.
 */
#include "Game/Transport/TaxiPark.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Player/Life.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/RoadStops.h"
#include "Game/Transport/TaxiLicense.h"
#include "Game/Transport/TaxiZones.h"

namespace Game {
namespace {

using Engine::Strings::Format;

constexpr int32_t OwnPark = 2;      // PropType::effect
constexpr int32_t PartnerCars = 2;  // that the partner's park takes in a region
constexpr float LeastCond = 60;
constexpr double ShortestStep = 10, LongestStep = PaidDays * Data::DaySec;  // seconds that are paid at once
constexpr double ShownEvery = 10;
constexpr std::array<double, 5> PerMinute{1000, 15000.0 / 9, 23000.0 / 9, 38000.0 / 9, 60000.0 / 9};

int32_t OnLineIn(int32_t region) {
    // Counts the asking car too once it is on the line. That is why TaxiCheck compares with >=
    // before a car joins, and TickTaxi with > afterwards.
    return static_cast<int32_t>(std::ranges::count_if(
        S->cars, [=](auto& car) { return car->state == CarState::Taxi && CarRegion(*car) == region; }));
}

// A zone lifts no more than its own time: neither what was earned before the driver was sent there nor, with
// the phone off, after its end.
int64_t Fares(const Car& car, double since, double seconds) {
    // With since 1000, 600 seconds and a zone until 1120, 120 seconds are lifted; at a multiplier
    // of 2 the car is paid for 720 seconds. A zone that ended before since gives 0. The seconds
    // must not be negative, or the bounds of the clamp would be reversed.
    const double lifted = std::clamp(car.taxiZoneUntil - since, 0.0, std::min(seconds, ZonePeriod));
    const double paid = seconds + lifted * (static_cast<double>(car.taxiZoneMult) - 1);
    return static_cast<int64_t>(paid * static_cast<double>(TaxiTariff(car).perMin) / 60 *
                                (Hooks::ClubTaxi() + 100) / 100);
}

void AddRide(Car& car, int64_t income, double now) {
    const auto& route = Pick(Reviews::Routes());
    // A made-up fare around the income that PayDriver has booked already: 1,000 appears as
    // something between 600 and 1,300.
    const auto fare = static_cast<int64_t>(U(0.6f, 1.3f) * static_cast<float>(income));
    AddTaxiRide(car, {route, Data::RoundTo(fare, 10), now});
}

// The park repairs the car for nothing; it only tells of it.
void MaybeCrash(const Car& car, double seconds) {
    // The chance grows with the square of what the driver lacks to 5. For a step of 10 seconds a
    // rating of 4.3 gives 0.7 * 0.7 * 0.002, about 0.1 percent; a car without a rating counts as
    // 0.4 short.
    const double k = car.driverRating > 0 ? 5 - static_cast<double>(car.driverRating) : 0.4;
    if (R.Sample() >= seconds / 10 * k * k * 0.002) return;
    Notify(AppId::Taxi, "ДТП в таксопарке",
           Format("{0}: водитель {1} попал в ДТП (−{2}%). Таксопарк бесплатно отремонтировал машину — она "
                  "снова на линии.",
                  {CarName(car), car.driver, std::to_string(std::lrint(U(10, 25)))}));
}

Renter AnyDriver() {
    Renter driver;
    driver.name = Pick(Data::MaleFirst()) + " " + Pick(Data::LastNames());
    driver.rating = RollRating(4.3f, 4.99f);
    driver.ava = R.Next(64) + 100;
    return driver;
}

}  // namespace

bool Passenger(const Car& car) { return M(car).kind == CarModel::Ordinary && !M(car).Moto(); }

bool HasTaxiPark(int32_t region) {
    return std::ranges::any_of(
        S->props, [=](auto& prop) { return prop->region == region && TypeOf(*prop).effect == OwnPark; });
}

Tariff TaxiTariff(const Car& car) {
    const int32_t cls = TaxiClassOf(car), region = CarRegion(car);
    // Class 0 with both region factors at 1, stage 2, a kit and an own park: 1000 * 1.1 * 1.05 *
    // 1.25 gives 1443 after the fraction is cut.
    const double full = Data::At(PerMinute, cls) * static_cast<double>(RegCoef(region)) *
                        (1 + 0.05 * car.stage) * (car.kit ? 1.05 : 1) * (HasTaxiPark(region) ? 1.25 : 1) *
                        static_cast<double>(RegionMult(region));
    auto perMin = static_cast<int64_t>(full);
    if (car.state == CarState::Taxi && car.driverRating > 0) {
        // A rating of 4 gives 0.9 and one of 5 gives 1.05, so a driver below about 4.67 earns less
        // than the bare tariff. Off the line the tariff is told without any driver.
        const float skill = (car.driverRating - 4) * 0.15f + 0.9f;
        perMin = static_cast<int64_t>(skill * static_cast<float>(perMin));
    }
    return {Data::At(TaxiClasses(), cls), perMin};
}

Refusal TaxiCheck(const Car& car) {
    if (!Has(S->cars, car)) return NoCar;
    if (!Passenger(car)) return "Таксопарк берёт только легковые машины";
    // Before all that he would pay for: nothing makes the car younger.
    if (car.year < OldestTaxi) return "Таксопарк берёт машины от 2010 года";
    if (S->bizForm < SoleTrader) return BizNeed(SoleTrader);
    if (auto why = BusyWhy(car); !why.empty()) return why;
    const int32_t region = CarRegion(car);
    if (OnLineIn(region) >= PartnerCars && !HasTaxiPark(region))
        return "Партнёрский парк берёт максимум 2 машины. Купите площадку для своего таксопарка в городе " +
               RegionOf(region).city;
    if (car.cond < LeastCond) return "Нужно хорошее состояние (от 60%)";
    return UseCheck(car);
}

Refusal StartTaxi(Car& car, const Renter* wanted) {
    if (auto why = TaxiCheck(car); !why.empty()) return why;
    // Asked here and not in TaxiCheck, so a car that passes TaxiCheck may still be refused for
    // want of a licence.
    if (!car.taxiLic)
        return "Нужна лицензия такси — оформите её в «Таксопарке» (машина → «Оформить лицензию»)";
    const auto driver = wanted ? *wanted : AnyDriver();
    car.state = CarState::Taxi;
    // Both start now, so the first payment covers no time from before the driver took the car.
    car.taxiSince = car.taxiLastPay = Now();
    car.taxiEarned = 0;
    car.driver = driver.name;
    car.driverAva = driver.ava;
    car.driverRating = driver.rating;
    car.rides.clear();
    MarkChanged();
    return {};
}

// Nobody drives on when the insurance has ended, whenever its owner hears of it.
static int64_t PayDriver(Car& car, double since, double seconds) {
    // With since 1000, 60 seconds and insurance until 1030, 30 seconds are paid; if it had ended
    // before since, none are.
    const int64_t income = Fares(car, since, std::clamp(car.osagoUntil - since, 0.0, seconds));
    // The car's total grows by what BizEarn returns, while the caller gets the income that went
    // into it.
    car.taxiEarned += BizEarn(income, "Таксопарк: " + M(car).name, Revenue::Taxi);
    return income;
}

Refusal RecallCheck(const Car& car) {
    if (!Has(S->cars, car) || car.state != CarState::Taxi) return "Машина не на линии";
    return car.taxiStopped ? "Водителя остановили ДПС — сначала решите с инспектором" : "";
}

Refusal RecallTaxi(Car& car) {
    auto why = RecallCheck(car);
    if (why.empty()) StopTaxi(car);
    return why;
}

void StopTaxi(Car& car, const std::string& reason) {
    if (car.state != CarState::Taxi) return;
    const double due = std::min(Now() - car.taxiLastPay, LongestStep);
    // Has to come before the state changes: TaxiTariff counts the driver's rating only while the
    // car is on the line. Less than ten seconds, or time spent stopped by the police, goes unpaid.
    if (due >= ShortestStep && !car.taxiStopped) PayDriver(car, car.taxiLastPay, due);
    car.taxiLastPay = Now();
    car.state = CarState::Idle;
    if (!reason.empty())
        Notify(AppId::Taxi, "Машина вернулась из таксопарка",
               CarName(car) + ": " + reason + ". Заработано " + Fmt::Rub(car.taxiEarned));
    MarkChanged();
}

void TickTaxi(Car& car, double now) {
    // After a long absence only the first LongestStep seconds are paid. The rest is lost, because
    // taxiLastPay still jumps to now.
    const double seconds = std::min(now - car.taxiLastPay, LongestStep);
    if (seconds < ShortestStep) return;
    // Moved on before any of the exits below. StopTaxi then finds next to nothing due and doesn't
    // pay this step again, and the time that a stopped driver stands is dropped instead of being
    // saved up.
    const double since = std::exchange(car.taxiLastPay, now);
    if (car.taxiStopped) return;
    if (S->bizForm < SoleTrader) return StopTaxi(car, "статус ИП закрыт");
    const int32_t region = CarRegion(car);  // its site may be sold: a night without one is not paid
    if (OnLineIn(region) > PartnerCars && !HasTaxiPark(region))
        return StopTaxi(car, "без своей площадки работают не больше 2 машин");

    const bool inZone = InZone(car);
    const int64_t income = PayDriver(car, since, seconds);
    AddRide(car, income, now);
    static double shownAt = 0;  // a large park would have the open page built anew all the time
    if (Every(ShownEvery, shownAt, now)) MarkChanged();

    // However much was paid: nobody is stopped for hours in which the player was away.
    if (TaxiPolice(car, ShortestStep, inZone)) return;
    MaybeCrash(car, ShortestStep);
    // Comes after the payment, which has already covered the time up to the end of the insurance.
    if (!OsagoOk(car)) StopTaxi(car, "закончилось ОСАГО");
}

// Kept as "route|fare|time"

std::vector<TaxiRide> TaxiRides(const Car& car) {
    std::vector<TaxiRide> rides;
    for (auto& line : car.rides) {
        const auto parts = Engine::Strings::Split(line, "|");
        if (parts.size() < 3) continue;
        // A number that can't be read becomes 0 and the ride stays; a line with fewer than three
        // parts was skipped above.
        rides.push_back({parts[0], Engine::Strings::ToInt(parts[1]).value_or(0),
                         Engine::Strings::ToDouble(parts[2]).value_or(0)});
    }
    return rides;
}

void AddTaxiRide(Car& car, const TaxiRide& ride) {
    // The route must not contain "|", or TaxiRides would take a piece of it for the fare.
    car.rides.insert(car.rides.begin(), ride.route + "|" + std::to_string(ride.fare) + "|" +
                                            Engine::Strings::FromDouble(ride.time));
    if (car.rides.size() > RidesKept) car.rides.pop_back();
}

}  // namespace Game
