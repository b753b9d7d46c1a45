/*
 * Stops taxi drivers by chance and settles each stop by fine, bribe, flight or the end of the
 * wait. TaxiPolice puts a TaxiStop into S->taxiStops and marks the car; StopPay, StopBribe and
 * StopChase carry out the player's choice, and TickStops deals with stops whose time is up. Each
 * of these ways out goes through Release, directly or by way of Impound, which takes the stop off
 * the list, unmarks the car and sets the time its pay runs from.
 */
#include "Game/Transport/RoadStops.h"

#include <algorithm>
#include <array>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {
namespace {

using CarPtr = std::shared_ptr<Car>;

// The order matters: the values index the tables of fines and chances and the rows of StopKinds,
// and comparisons such as kind >= Debts need the graver kinds last.
enum Kind : int32_t { Papers, Speeding, Debts, Wanted };
static_assert(Wanted == WantedCar);

// The notes to the player speak of 3 minutes in words, so they must change along with this.
constexpr double Patience = 180;
constexpr size_t ManyFines = 3;
constexpr float PoorDriver = 3.5f;
constexpr int64_t Tow = 5000;
constexpr const char* NoMoney = "Недостаточно средств";

// The gravest kind wins: a stolen car without insurance is Wanted, and speeding in a zone is
// overlooked when there are debts.
Kind KindFor(const Car& car, bool inZone) {
    if (car.stolen || car.pts == Car::Forged) return Wanted;
    if (!OsagoOk(car) || S->fines.size() >= ManyFines) return Debts;
    return inZone ? Speeding : Papers;
}

// The chance of a minute
float Risk(const Car& car, Kind kind, bool inZone) {
    // An uninsured car in a zone has 0.018 + 0.03 = 0.048 a minute; a poor driver makes it 0.058,
    // and a heat of 40 adds another 0.01.
    return (inZone ? 0.018f : 0.006f) + (kind >= Debts ? 0.03f : 0) +
           (car.driverRating < PoorDriver ? 0.01f : 0) + S->heat / 4000;
}

int64_t FineFor(const Car& car, Kind kind) {
    // Speeding draws its sum from the list below, so its 0 here is never used. A regional factor
    // under 1 doesn't make a fine cheaper: at 0.8, Papers still cost 3000.
    constexpr std::array<int64_t, 4> base{3000, 0, 15'000, 50'000};
    static const std::vector<int64_t> speeding = {5000, 7500, 10'000};
    const auto full = static_cast<float>(kind == Speeding ? Pick(speeding) : base[kind]);
    return Data::RoundTo(static_cast<int64_t>(std::max(1.0f, RegCoef(CarRegion(car))) * full), 500);
}

std::string AnyPlace() {
    const auto& route = Pick(Reviews::Routes());
    return Engine::Strings::Trim(Engine::Strings::Split(route, "→").front());
}

// The driver may go on. Returns his car, if it is still there. He has earned nothing since the stop, but what
// came after its end, as in a night with the phone off, is still to be paid.
CarPtr Release(const TaxiStop& stop) {
    auto car = CarById(stop.carId);
    // The stop is read again below, after it has left the list, so the caller must hold a share of
    // it, as TickStops does with its copy.
    Remove(S->taxiStops, stop);
    if (car) {
        car->taxiStopped = false;
        // Settled early, pay runs from now; settled long after the wait, it runs from the end of
        // the wait.
        car->taxiLastPay = std::min(Now(), stop.until);
    }
    MarkChanged();
    return car;
}

std::string Confiscate(const Car& car) {
    // The plate must be kept while the car is still there. The caller holds a share of the car,
    // since its name is read after RemoveCar.
    const auto plate = KeepPlate(car);
    RemoveCar(car);
    AddHeat(20);
    Notify(AppId::Taxi, "Машину изъяли",
           CarName(car) + " была в розыске — её забрали прямо с линии. Водитель отпущен." + plate);
    return "Машину изъяли: она в розыске";
}

// A bribe refused or a flight that failed passes the fine as extra, so it counts twice: 3000 +
// 3000 + 5000 for the tow make 11'000. The sum isn't debited but added to S->fines, where three or
// more turn the next stop into Debts. A wanted car is taken away without a fine.
std::string Impound(const TaxiStop& stop, int64_t extra) {
    const auto car = Release(stop);
    if (!car) return {};
    car->state = CarState::Idle;
    car->taxiZoneUntil = 0;
    if (stop.kind >= Wanted) return Confiscate(*car);

    car->cond = std::max(5.0f, car->cond - 3);
    const std::string impounded = "Машина на штрафстоянке", towed = CarName(*car) + " эвакуирована.";
    if (Vip()) {  // is not fined
        Notify(AppId::Taxi, impounded, towed);
        return impounded;
    }
    const int64_t total = extra + stop.fine + Tow;
    S->fines.push_back(
        std::make_shared<Fine>(Fine{NextId(), "Таксопарк: " + stop.reason + " + эвакуатор", total, Now(),
                                    Plates::Pretty(car->plateNum, car->plateReg)}));
    Notify(AppId::Taxi, impounded, towed + " Штраф " + Fmt::Rub(total) + " — в «Госслуге».");
    return impounded + ", штраф " + Fmt::Rub(total);
}

// By the player, or by itself: then it never runs up his credit card. VIP players are not fined.
bool PayFine(const TaxiStop& stop, bool byHand) {
    return Vip() || (byHand ? Pay : AutoDebit)(stop.fine, "Штраф ДПС: " + stop.reason);
}

// A car that is gone or no longer a taxi ends the stop without a fine. Otherwise, when the wait is
// over, the fine is debited; a wanted car or a failed debit leads to Impound. While an absence is
// being caught up, the stop stays on the list for a later tick.
void Follow(const TaxiStop& stop, double now) {
    const auto car = CarById(stop.carId);
    if (!car || car->state != CarState::Taxi) {
        Release(stop);
    } else if (now < stop.until) {
        return;
    } else if (stop.kind < Wanted && PayFine(stop, false)) {
        Release(stop);
        if (!Vip())
            Notify(AppId::Taxi, "Штраф оплачен",
                   car->driver + ": " + stop.reason + ", " + Fmt::Rub(stop.fine));
    } else if (!catchUp.on) {  // the fares of an absence are still to come
        Impound(stop, 0);
    }
}

}  // namespace

std::shared_ptr<TaxiStop> StopFor(const Car& car) {
    auto stop = std::ranges::find(S->taxiStops, car.id, [](auto& stop) { return stop->carId; });
    return stop == S->taxiStops.end() ? nullptr : *stop;
}

bool TaxiPolice(Car& car, double seconds, bool inZone) {
    if (car.taxiStopped || StopFor(car)) return false;
    const Kind kind = KindFor(car, inZone);
    // The risk is scaled to the time worked: 0.006 a minute makes 0.003 for 30 s.
    if (R.Sample() > static_cast<double>(Risk(car, kind, inZone)) * seconds / 60) return false;

    auto stop = std::make_shared<TaxiStop>();
    stop->id = NextId();
    stop->carId = car.id;
    stop->kind = kind;
    stop->fine = FineFor(car, kind);
    stop->reason = Data::At(StopKinds(), kind);
    stop->place = AnyPlace();
    stop->at = Now();
    stop->until = stop->at + Patience;
    S->taxiStops.push_back(stop);
    S->statTaxiStops++;
    if (kind >= Wanted) KeepOutcome();  // the car is lost, unless he gets it away
    car.taxiStopped = true;
    Notify(AppId::Taxi, DriverStopped,
           car.driver + " на " + CarName(car) + ": " + stop->reason +
               (kind >= Wanted ? ". Решите за 3 минуты — иначе машину изымут."
                : Vip()        ? ". Вы VIP — штрафа нет, через 3 минуты водителя отпустят."
                               : ". Решите за 3 минуты — иначе заплатим штраф."));
    MarkChanged();
    return true;
}

Refusal StopPay(const TaxiStop& stop) {
    const auto open = Held(S->taxiStops, stop);
    if (!open) return {};
    // The text returned here tells what became of the car; the stop is settled all the same.
    if (open->kind >= Wanted) return Impound(*open, 0);  // nobody pays his way out of that
    if (!PayFine(*open, true)) return NoMoney;
    Release(*open);
    return {};
}

// A fine of 3000 makes a bribe of 7500; for a wanted car, 50'000 makes 200'000.
int64_t BribeCost(const TaxiStop& stop) {
    const double times = stop.kind >= Wanted ? 4 : 2.5;
    return Data::RoundTo(static_cast<int64_t>(times * static_cast<double>(stop.fine)), 500);
}

int32_t BribeChance(const TaxiStop& stop) {
    constexpr std::array<int32_t, 4> percent{85, 75, 60, 40};
    return Data::At(percent, stop.kind);
}

std::string StopBribe(const TaxiStop& stop, bool& taken) {
    taken = false;
    const auto open = Held(S->taxiStops, stop);
    if (!open) return {};
    // Paid before the draw, so a bribe that is refused is lost and the consequences of Impound
    // come on top.
    if (!Pay(BribeCost(*open), "Таксопарк: «решили на месте»")) return NoMoney;
    KeepOutcome();
    taken = R.Next(100) < BribeChance(*open);
    AddHeat(taken ? 3 : 15);
    if (!taken) return Impound(*open, open->fine);
    Release(*open);
    return {};
}

// Heat is added either way, 12 when caught and 10 when away, and Risk reads it for later stops. An
// escape also costs the driver some rating and the car 4 points of condition.
std::string StopChase(const TaxiStop& stop, bool escaped) {
    const auto open = Held(S->taxiStops, stop);
    if (!open) return {};
    KeepOutcome();
    if (!escaped) {
        AddHeat(12);
        return Impound(*open, open->fine);
    }
    S->statTaxiEscapes++;
    AddHeat(10);
    if (const auto car = Release(*open)) {
        car->driverRating = std::max(1.0f, car->driverRating - 0.05f);
        car->cond = std::max(5.0f, car->cond - 4);
    }
    AddXp(15);
    return {};
}

void TickStops(double now) {
    // Goes through a copy, because Follow removes stops from the list; the copy also keeps each
    // one alive while it is being settled.
    for (auto stops = S->taxiStops; !stops.empty(); stops.pop_back())
        if (stops.back()->id != *fleeingStop) Follow(*stops.back(), now);
    // A mark left without its stop would keep TaxiPolice from ever stopping this car again.
    for (auto& car : S->cars)
        if (car->taxiStopped && !StopFor(*car)) car->taxiStopped = false;
}

}  // namespace Game
