// Moves of a random life: taxis with their papers and drivers, and the police that stops them.
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/RoadStops.h"
#include "Game/Transport/TaxiDrivers.h"
#include "Game/Transport/TaxiLicense.h"
#include "Game/Transport/TaxiPark.h"
#include "Game/Transport/TaxiZones.h"
#include "random_life.h"

using namespace Game;

namespace {

// A sole trader whose cars are fit for the line, all but their licence.
void PrepareTaxis() {
    S->bizForm = std::max<int32_t>(S->bizForm, SoleTrader);
    S->fines.clear();
    for (auto& car : S->cars) {
        if (Busy(*car) || !car->registered) continue;
        car->year = std::max(car->year, OldestTaxi);
        car->cond = 90;
        car->osagoUntil = Now() + 50000;
        car->taxDebt = 0;
        if (R.Next(2)) car->color = TaxiClassOf(*car) < 3 ? Yellow : TaxiBlack;
    }
}

// One that lacks nothing but its licence gets that: few cars of a random life have everything at once.
std::shared_ptr<Car> ForTheLine() {
    for (auto& car : S->cars)
        if (TaxiCheck(*car).empty()) return car->taxiLic = true, car;
    return Any(S->cars);
}

Refusal Hire() {
    auto car = ForTheLine();
    if (R.Next(2)) return StartTaxi(*car);
    const auto applicant = Pick(TaxiApplicants(*car));
    return StartTaxi(*car, &applicant);
}

Refusal TakeOff() {
    auto car = Any(S->cars);
    if (car->state != CarState::Taxi || !Has(S->cars, *car) || R.Next(3)) return "refused";
    return RecallTaxi(*car);
}

Refusal BeStopped() {
    auto car = Any(S->cars);
    if (car->state != CarState::Taxi || !Has(S->cars, *car)) return "refused";
    return TaxiPolice(*car, 6000, R.Next(2)) ? "" : "refused";
}

Refusal Bribe() {
    bool taken = false;
    const auto text = StopBribe(*Any(S->taxiStops), taken);
    return taken ? "" : text + "refused";
}

const Moves taxis({
    {"get the cars ready for the taxi park", [] { return PrepareTaxis(), ""; }},
    {"wrap a car for the taxi park", [] { return TaxiWrap(*Any(S->cars), Pick(std::vector{0, 1, 12, 5})); }},
    {"buy a taxi licence", [] { return BuyTaxiLicense(*Any(S->cars)); }},
    {"put a taxi on the line", Hire},
    {"take a taxi off the line", TakeOff},
    {"send a taxi where it is wanted", [] { return SendToZone(*Any(S->cars), Zones(S->region).front()); }},
    {"a taxi is stopped by the police", BeStopped},
    {"pay a stopped taxi's fine", [] { return StopPay(*Any(S->taxiStops)); }, true},
    {"settle it with the inspector", Bribe, true},
    {"flee from the police in a taxi", [] { return StopChase(*Any(S->taxiStops), R.Next(2)); }, true},
});

}  // namespace
