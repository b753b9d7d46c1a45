// The showroom's catalogue: 24 tiles under its filters.
#include <benchmark/benchmark.h>

#include "Apps/Showroom/ShowroomApp.h"
#include "Game/Player/Registration.h"
#include "bench_page.h"

using namespace Engine;

// Google Benchmark may call this function more than once, so the list is static and made only by
// the first call, while the registration runs each time.
static void Catalogue(benchmark::State& state) {
    static const ObjectRef content = ScrollingList("showroom_bench");
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    MeasurePage(state, content, ShowroomApp::th, ShowroomApp::Catalog);
}
BENCHMARK(Catalogue)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
