// The showcase of dealers: fifty brands with two cars each.
#include <benchmark/benchmark.h>

#include <ctime>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Game/Player/Registration.h"
#include "Game/Trade/Showroom.h"
#include "bench_page.h"

using namespace Engine;

// Of this thread alone: pictures are read beside it.
static double ThreadSeconds() {
    // This clock counts processor time, so waiting adds nothing. A single reading means little;
    // only the difference of two taken on the same thread is used.
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

static void Dealers(benchmark::State& state) {
    // Static, so the engine starts once however often this function is run, and the lambda `build`
    // can use it without a capture.
    static const ObjectRef content = ScrollingList("brand_bench");
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    auto all = std::make_shared<NBrandsRes>();
    all->ok = true;
    for (int64_t id = 1; id <= 50; id++) {
        NBrand brand{.id = id, .owner = id, .ownerNick = "Пётр", .company = "Заря", .name = "Волга"};
        brand.models.push_back({.id = 1,
                                .cost = 1,
                                .price = 4'380'000,
                                .value = 3'980'000,
                                .name = "Атлант",
                                .body = int32_t(id % 8),
                                .hp = 245,
                                .limit = 100,
                                .stock = 3,
                                .colors = {4}});
        // Indexes 1 to 50 are read without a check, so the showroom must list at least 51 models.
        brand.models.push_back({.baseModel = Game::ShowroomModels()[size_t(id)],
                                .id = 2,
                                .price = 2'000'000,
                                .value = 2'000'000,
                                .name = "Лада",
                                .stock = 2});
        all->brands.push_back(std::move(brand));
    }
    MyBrandApp::data.Take(all);
    auto build = [] {
        U::Clear(content);
        Ui ui(content, MyBrandApp::th);
        MyBrandApp::Showcase(ui);
    };
    // Three builds with 160 frames after each are 480 steps, or eight seconds of engine time,
    // before anything is measured.
    for (int warm = 0; warm < 3; warm++) {  // the first time pictures are painted and letters drawn
        build();
        for (int frame = 0; frame < 160; frame++) App::Step(1 / 60.0f, true);
    }
    double worst = 0;  // of the frames in which the rest follows
    for (auto _ : state) {
        auto took = [](auto&& run) {
            const double start = ThreadSeconds();
            run();
            return ThreadSeconds() - start;
        };
        // Only the build becomes the iteration's time. The 150 frames after it go into `worst`
        // alone, which in five iterations is the maximum of 750 frames.
        state.SetIterationTime(took(build));
        for (int frame = 0; frame < 150; frame++)
            worst = std::max(worst, took([] { App::Step(1 / 60.0f, true); }));
    }
    state.counters["worst frame ms"] = worst * 1000;
}
// Without manual time the 150 frames would be reported as part of each build.
BENCHMARK(Dealers)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);
