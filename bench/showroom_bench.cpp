// The showroom's catalogue: 24 tiles under its filters.
#include <benchmark/benchmark.h>

#include <chrono>

#include "Apps/Showroom/ShowroomApp.h"
#include "Game/Player/Registration.h"
#include "bench_page.h"

using namespace Engine;

static void Catalogue(benchmark::State& state) {
    static const ObjectRef content = ScrollingList("showroom_bench");
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    auto build = [] {
        U::Clear(content);
        Ui ui(content, ShowroomApp::th);
        ShowroomApp::Catalog(ui);
    };
    build();  // the first time pictures are painted and letters drawn
    App::Step(1 / 60.0f, true);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        build();
        const std::chrono::duration<double> built = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(built.count());
        App::Step(1 / 60.0f, true);
    }
    state.counters["objects"] = App::LastFrame().objects;
}
BENCHMARK(Catalogue)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
