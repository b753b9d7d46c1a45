// The company's heaviest page: all 128 regions of the country.
#include <benchmark/benchmark.h>

#include <chrono>

#include "Apps/Biz/BizApp.h"
#include "Engine/Files.h"
#include "Game/Company/Forms.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Player/Registration.h"
#include "bench_page.h"

using namespace Engine;

static void Regions(benchmark::State& state) {
    static const ObjectRef content = ScrollingList("company_bench");
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    Game::S->bizForm = Game::LimitedCompany;
    for (int32_t region = 0; region < 20; region++) Game::RB(region).office = true;
    auto build = [] {
        U::Clear(content);
        Ui ui(content, BizApp::th);
        BizApp::Regions(ui);
    };
    build();  // the first time pictures are painted and letters drawn
    App::Step(1 / 60.0f, true);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        build();
        const std::chrono::duration<double> built = std::chrono::steady_clock::now() - start;
        App::Step(1 / 60.0f, true);
        state.SetIterationTime(built.count() + App::LastFrame().frameMs / 1000);
    }
    state.counters["objects"] = App::LastFrame().objects;
}
BENCHMARK(Regions)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
