// A company with 300 vehicles: 24 buses, 18 lorries, all others tractor units. What a tick costs while they
// work and when all are paid at once, what the dispatcher needs to send them out, and how long his page takes
// to open.
#include <benchmark/benchmark.h>

#include <chrono>

#include "Apps/VodivOvod/LogisticApp.h"
#include "Apps/VodivOvod/VodivOvodApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Company/Forms.h"
#include "Game/Hooks.h"
#include "Game/Player/Life.h"
#include "Game/Player/Registration.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/Dispatch.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Trips.h"
#include "bench_page.h"

using namespace Engine;

namespace {

// Measures a transport company on a clock that is moved by hand: `now` is what the server time
// hook returns, and it moves only where a benchmark adds to it. Found makes a new player with the
// whole fleet, and SendAll then puts the vehicles to work. The benchmarks time ticks, dispatching,
// the building of pages and the frames of a moving map on top of that. They share the game state,
// the clock and one scrolling list, so each calls Found first. The clock isn't set back between
// them.
double now = 1.8e9;

// Adds vehicles to the player's present ones. Their osagoUntil of 1e10 lies far beyond `now`,
// which starts at 1.8e9, so that date isn't reached during a run.
void Buy(const std::string& model, int count) {
    for (int i = 0; i < count; i++)
        Game::S->cars.push_back(std::make_shared<Car>(Car{.id = Game::NextId(),
                                                          .model = Game::ModelByName(model),
                                                          .year = 2020,
                                                          .cond = 100,
                                                          .registered = true,
                                                          .plateNum = "А123ВС",
                                                          .plateReg = "77",
                                                          .osagoUntil = 1e10}));
}

const ObjectRef& Content() {
    static const ObjectRef content = ScrollingList("fleet_bench");
    return content;
}

void Found() {
    // Called for its effect: the first call starts the engine before any game state is made.
    Content();
    // The hook reads the variable anew at each call, so adding to `now` is enough to move the
    // time. It is set before the player is registered, so that whatever asks from then on gets
    // this clock.
    Hooks::ServerNow = [] { return now; };
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    Game::S->bizForm = Game::LimitedCompany;
    Game::S->depots.assign(15, 2);
    Buy("МАЗ-203", 24);
    Buy("КАМАЗ-65115", 18);
    Buy("Volvo FH", 258);
    Game::S->autoTrips = false;
}

void SendAll() {
    // The comma drops the result of RefreshContracts, and the loop goes on for as long as
    // DispatchAll sends somebody. Contracts are refreshed before each round, and the first round
    // that sends nobody ends it.
    while (Game::RefreshContracts(now, 80), Game::DispatchAll(false) > 0) {
    }
}

void Tick(benchmark::State& state) {
    Found();
    SendAll();
    // Puts the end of each trip 1e9 seconds away. At a quarter of a second per tick nobody arrives
    // during the measurement, and the load stays the same.
    for (auto& car : Game::S->cars)
        if (Game::OnTrip(*car)) car->busyUntil = now + 1e9;
    for (auto _ : state) {
        now += 0.25;
        Game::Tick();
    }
}
BENCHMARK(Tick)->Unit(benchmark::kMicrosecond);

// Ten seconds of all lines; with `trips` all of them arrive, too.
void Pay(benchmark::State& state, bool trips) {
    Found();
    double worst = 0;
    for (auto _ : state) {
        // Restored in each round, so that wear from earlier rounds can't change who is sent.
        for (auto& car : Game::S->cars) car->cond = 100;
        SendAll();
        // This tick isn't timed. It takes up what the dispatching left to do, before the times of
        // pay are set below.
        now += 0.25;
        Game::Tick();
        for (auto& car : Game::S->cars) {
            // With `trips` the end is 5 seconds away and the clock then moves by 10, so all are
            // overdue at the timed tick. Otherwise it is out of reach. Setting taxiLastPay to
            // `now` leaves exactly those ten seconds since the last pay.
            car->busyUntil = now + (trips ? 5 : 1e9);
            car->taxiLastPay = now;
        }
        now += 10;
        const auto start = std::chrono::steady_clock::now();
        Game::Tick();
        const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(took.count());
        worst = std::max(worst, took.count() * 1e6);
    }
    state.counters["worst_us"] = worst;
}
BENCHMARK_CAPTURE(Pay, Lines, false)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(100);
BENCHMARK_CAPTURE(Pay, LinesAndTrips, true)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(100);

void Dispatch(benchmark::State& state) {
    Found();
    for (auto _ : state) {
        // Everyone is made idle again, or later rounds would find few vehicles to send. This and
        // the new contracts stay outside the timing, which covers a single call of DispatchAll,
        // not the loop of SendAll.
        for (auto& car : Game::S->cars) car->state = CarState::Idle;
        Game::RefreshContracts(now, 80);
        const auto start = std::chrono::steady_clock::now();
        Game::DispatchAll(false);
        const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(took.count());
    }
}
BENCHMARK(Dispatch)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(100);

void CountryMap(Ui& ui) {
    // A copy of the list, so that erasing from it leaves the player's fleet whole. The vehicles
    // themselves are shared, not copied.
    auto trips = Game::S->cars;
    std::erase_if(trips, [](auto& car) { return !Game::OnTrip(*car); });
    LogisticApp::TripMap(ui, trips);
}

void Page(benchmark::State& state, void (*page)(Ui&)) {
    Found();
    SendAll();
    MeasurePage(state, Content(), VodivOvodApp::th, page);
}
BENCHMARK_CAPTURE(Page, Dispatcher, LogisticApp::Dispatcher)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(40);
BENCHMARK_CAPTURE(Page, CountryMap, CountryMap)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(40);
BENCHMARK_CAPTURE(Page, Trips, LogisticApp::Trips)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(40);
BENCHMARK_CAPTURE(Page, Lines, LogisticApp::Lines)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(40);
// Both pages go into the same Ui, one below the other, and are timed as one. The lambda captures
// nothing, as it must to become a plain function pointer.
BENCHMARK_CAPTURE(Page, Depots, [](Ui& ui) { VodivOvodApp::Depots(ui), VodivOvodApp::Fleet(ui); })
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(40);

// 258 of them on their way across the country
void MapInMotion(benchmark::State& state) {
    Found();
    SendAll();
    // The list is shared, and the benchmark before may have left its page in it. The map is then
    // built just once, and the loop measures frames alone.
    U::Clear(Content());
    Ui ui(Content(), VodivOvodApp::th);
    CountryMap(ui);
    double worst = 0;
    for (auto _ : state) {
        // The server's clock moves by the same sixtieth of a second as the frame, so 300 frames
        // show five seconds of the journey at its true speed.
        now += 1 / 60.0;
        App::Step(1 / 60.0f, true);
        state.SetIterationTime(App::LastFrame().frameMs / 1000);
        worst = std::max(worst, static_cast<double>(App::LastFrame().frameMs));
    }
    state.counters["slowest_frame_ms"] = worst;
}
BENCHMARK(MapInMotion)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);

}  // namespace
