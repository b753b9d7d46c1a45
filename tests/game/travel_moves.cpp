// Moves of a random life: journeys, cars on carriers, and a home in another city.
#include "Game/Cars/CarState.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Transit.h"
#include "Game/Transport/Travel.h"
#include "random_life.h"

using namespace Game;

namespace {

// Its papers are in order, and it stands where he is.
void ReadyForTheRoad() {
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
});

}  // namespace
