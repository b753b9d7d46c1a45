// The model of a player who owns a lot: 300 cars at work, 20 flats, a company in all regions, a full ledger.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "Engine/Files.h"
#include "Engine/Json.h"
#include "Engine/Log.h"
#include "Game/Company/Forms.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace {

// Fills Game::S with one rich player and times the model on it: single ticks, a long catch-up, new
// plate offers, saving and loading. The ServerNow hook reads this variable, so game time moves
// only when a benchmark adds to it, and it is not set back between benchmarks. Each benchmark
// calls BuildPlayer first, directly or through Fatten.
double now = 1.8e9;

void BuildPlayer() {
    // A static local is initialised once per process, so the folders and the clock hook are set on
    // the first call only, before Register runs.
    static const bool once = [] {
        const auto folder = std::filesystem::temp_directory_path() / "vendaro_bench";
        Engine::Log::SetQuiet(true);
        Engine::Files::SetFolders(folder / "data", folder / "cache");
        Hooks::ServerNow = [] { return now; };
        return true;
    }();
    (void)once;
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    Game::S->account = 1000000000;
    for (int i = 0; i < 300; i++) {
        auto car = std::make_shared<Car>();
        car->id = Game::NextId();
        car->model = i % 218;
        car->year = Data::Cars()[car->model].y1;
        car->cond = 85;
        car->state = static_cast<CarState>(i % 8);
        car->registered = true;
        // Far out of reach: at 60,000 a round, CatchUpOf200Days would need more than 16,000 rounds
        // to get there.
        car->busyUntil = now + 1e9;
        car->plateNum = "А123ВС";
        car->plateReg = "77";
        Game::S->cars.push_back(car);
    }
    for (int i = 0; i < 20; i++) {
        auto prop = std::make_shared<Prop>();
        prop->id = Game::NextId();
        prop->type = i % 8;
        prop->rented = true;
        Game::S->props.push_back(prop);
    }
    Game::S->bizForm = Game::LimitedCompany;
    Game::S->bizManager = 0;
    for (int32_t region = 0; region < std::ssize(Data::Regions()); region++)
        Game::RB(region).office = region % 4 == 0;
    for (int i = 0; i < 60; i++) Game::AddTxn("Покупка запчастей", -100, false);
}

void Tick(benchmark::State& state) {
    BuildPlayer();
    for (auto _ : state) {
        now += 0.25;
        Game::Tick();
    }
}
BENCHMARK(Tick)->Unit(benchmark::kMicrosecond);

void CatchUpOf200Days(benchmark::State& state) {
    BuildPlayer();
    for (auto _ : state) {
        now += 200 * 300;
        Game::Tick();
    }
}
BENCHMARK(CatchUpOf200Days)->Unit(benchmark::kMillisecond);

// Happens within a tick, every four minutes.
void NewOffersOfPlates(benchmark::State& state) {
    BuildPlayer();
    for (auto _ : state) Game::RefreshBlack(now);
}
BENCHMARK(NewOffersOfPlates)->Unit(benchmark::kMicrosecond);

// Grows the record to two megabytes.
void Fatten() {
    BuildPlayer();
    // Each check writes the whole record as JSON, and each round adds one ride to each car, so the
    // size ends at 2,000,000 bytes or just above. Without cars nothing would grow and the loop
    // would not end.
    while (Engine::Json::Write(*Game::S).size() < 2000000)
        for (auto& car : Game::S->cars) car->rides.push_back("Красная площадь → Шереметьево, 1 240 ₽");
}

// What a frame loses to a save; the rest happens on a worker.
void SaveOf2MbOnTheMainThread(benchmark::State& state) {
    Fatten();
    for (auto _ : state) {
        Game::Save();
        state.PauseTiming();
        // Runs with the timer stopped, so that only the call to Save counts.
        Game::SaveNow();
        state.ResumeTiming();
    }
}
BENCHMARK(SaveOf2MbOnTheMainThread)->Unit(benchmark::kMillisecond);

void SaveOf2MbToTheDisk(benchmark::State& state) {
    Fatten();
    for (auto _ : state) Game::SaveNow();
}
// Real time, because the processor time of this thread would leave out waiting for the disk.
BENCHMARK(SaveOf2MbToTheDisk)->Unit(benchmark::kMillisecond)->UseRealTime();

void LoadOf2Mb(benchmark::State& state) {
    Fatten();
    Game::SaveNow();
    for (auto _ : state) Game::Load();
}
BENCHMARK(LoadOf2Mb)->Unit(benchmark::kMillisecond);

}  // namespace
