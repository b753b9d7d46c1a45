// Moves of a random life: journeys, cars on carriers, and a home in another city.
#include "Game/Transport/Transit.h"
#include "Game/Transport/Travel.h"
#include "random_life.h"

using namespace Game;

namespace {

const Moves travel({
    {"drive to another city", [] { return StartTravel(R.Next(130), ByCar, Any(S->cars), 0); }},
    {"take a taxi to another city", [] { return StartTravel(R.Next(130), ByTaxi, nullptr, R.Next(4)); }},
    {"send a car to another region", [] { return StartTransit(*Any(S->cars), R.Next(130)); }},
    {"move home", [] { return MoveHome(R.Next(10) ? Any(S->props)->region : R.Next(130)); }},
    {"change the city", [] { return ChangeCity(R.Next(130)); }},
});

}  // namespace
