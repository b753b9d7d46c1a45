// Moves of a random life: journeys, cars on carriers, a home in another city, and passengers.
#include "Game/Cars/CarState.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Fuel.h"
#include "Game/Transport/Rides.h"
#include "Game/Transport/Transit.h"
#include "Game/Transport/Travel.h"
#include "random_life.h"

using namespace Game;

namespace {

// Its papers are in order, and it stands where he is.
void ReadyForTheRoad() {
    // A car that is unregistered, busy or already where he is stays as it is, even if its
    // insurance has run out. The others are brought to him in good condition, insured for 50,000
    // seconds and free of tax debt.
    for (auto& car : S->cars) {
        if (!car->registered || Busy(*car) || car->region == Location()) continue;
        car->region = Location();
        car->cond = 90;
        car->osagoUntil = Now() + 50000;
        car->taxDebt = 0;
    }
}

const Moves travel({
    {"get the cars ready for the road", [] { return ReadyForTheRoad(), ""; }},
    {"drive to another city", [] { return StartTravel(R.Next(130), ByCar, Any(S->cars), 0); }},
    {"take a taxi to another city", [] { return StartTravel(R.Next(130), ByTaxi, nullptr, R.Next(4)); }},
    {"send a car to another region", [] { return StartTransit(*Any(S->cars), R.Next(130)); }},
    {"move home", [] { return MoveHome(R.Next(10) ? Any(S->props)->region : R.Next(130)); }},
    {"change the city", [] { return ChangeCity(R.Next(130)); }},
    {"fill the tank", [] { return Refuel(*Any(S->cars), R.Next(5), static_cast<float>(R.Next(60))); }},
    {"a snack", [] { return Cafe(R.Next(3)); }},
    {"wash a car", [] { return Wash(*Any(S->cars)); }},
    {"drive a passenger",
     [] {
         // The refusal is ignored about one time in ten, so TaxoRide is also tried with a car that
         // TaxoCheck turned down.
         auto car = Any(S->cars);
         if (auto why = TaxoCheck(*car); !why.empty() && R.Next(10)) return why;
         TaxoRide(*car, 1 + R.Next(11), R.Next(2) > 0, 3 + R.Next(3));
         return Refusal();
     }},
    {"a shift on the line",
     [] {
         // One move does both: a car on shift ends it, and another begins one if TaxoCheck has
         // nothing against it. The answer is empty when a shift ended or began.
         auto car = Any(S->cars);
         if (OnShift(*car)) return EndShift(*car), Refusal();
         auto why = TaxoCheck(*car);
         if (why.empty()) BeginShift(*car);
         return why;
     }},
});

}  // namespace
