// The taxi park's own page, with 60 cars on the line and as many in the garage.
#include <benchmark/benchmark.h>

#include "Apps/Taxi/TaxiApp.h"
#include "Game/Company/Forms.h"
#include "Game/Player/Registration.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/RoadStops.h"
#include "Game/Transport/TaxiPark.h"
#include "bench_page.h"

using namespace Engine;

static void AddCars(int32_t stops) {
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    Game::S->bizForm = Game::SoleTrader;
    Game::S->props.push_back(std::make_shared<Prop>(Prop{.id = Game::NextId(), .type = 14}));  // his own park
    // Odd numbers go on the line and even ones stay idle, which makes 60 of each.
    for (int32_t i = 0; i < 120; i++) {
        auto car = std::make_shared<Car>();
        car->id = Game::NextId();
        car->model = i % 90;
        car->year = 2018;
        car->cond = 85;
        car->taxiLic = true;
        car->state = i % 2 ? CarState::Taxi : CarState::Idle;
        car->driver = "Иван Петров";
        car->driverRating = 4.5f;
        // The insurance ends far beyond any time the benchmarks reach, so it does not run out in
        // the middle of a measurement.
        car->osagoUntil = Game::Now() + 1e9;
        Game::S->cars.push_back(car);
        // Only odd cars are stopped, hence the doubled limit: with 40 stops these are cars 1, 3
        // and so on to 79, and with 0 none. There are 60 cars on the line, so a larger number
        // would stop no more than 60.
        if (i % 2 && i < 2 * stops) Game::TaxiPolice(*car, 1e9, false);
    }
}

static void MapTab(benchmark::State& state) {
    static const ObjectRef content = ScrollingList("taxi_bench");
    // The argument is the number of stopped cars, 0 or 40 as registered below.
    AddCars(static_cast<int32_t>(state.range(0)));
    MeasurePage(state, content, TaxiApp::th, TaxiApp::MapTab);
}
BENCHMARK(MapTab)
    ->ArgName("stops")
    ->Arg(0)
    ->Arg(40)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(40);

// All 60 are paid in the same tick.
static void Payday(benchmark::State& state) {
    AddCars(0);
    // The clock is read once and then moved on by 10 in each iteration, so every tick sees the
    // same step however fast the loop runs. After 2000 iterations it is 20,000 ahead, well within
    // the insurance.
    double now = Game::Now();
    for (auto _ : state) {
        now += 10;
        for (auto& car : Game::S->cars)
            if (car->state == CarState::Taxi) Game::TickTaxi(*car, now);
        // Stops left by a tick are wiped outside the measured time. Otherwise they would carry
        // over, and later iterations would start from a different state than the first.
        state.PauseTiming();
        for (auto& car : Game::S->cars) car->taxiStopped = false;
        Game::S->taxiStops.clear();
        state.ResumeTiming();
    }
}
BENCHMARK(Payday)->Unit(benchmark::kMicrosecond)->Iterations(2000);
