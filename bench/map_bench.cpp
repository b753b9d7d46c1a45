// The map of the country: opened, at rest, dragged by a finger, and growing and shrinking under the wheel.
#include <benchmark/benchmark.h>

#include <chrono>

#include "Apps/Maps/MapsApp.h"
#include "Engine/Input.h"
#include "Game/Player/Registration.h"
#include "bench_page.h"

using namespace Engine;

namespace {

void BuildPage() {
    static const ObjectRef content = [] {
        auto list = ScrollingList("map_bench");
        Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
        return list;
    }();
    U::Clear(content);
    Ui ui(content, ::Theme::Default());
    MapsApp().Build(ui);
}

void OpenMap(benchmark::State& state) {
    BuildPage();  // the first time pictures are painted and letters drawn
    App::Step(1 / 60.0f, true);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        BuildPage();
        const std::chrono::duration<double> built = std::chrono::steady_clock::now() - start;
        App::Step(1 / 60.0f, true);
        state.SetIterationTime(built.count() + App::LastFrame().frameMs / 1000);
    }
}
BENCHMARK(OpenMap)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);

// `move` does something before each frame, told its number.
void Frames(benchmark::State& state, void (*move)(int)) {
    BuildPage();
    for (int i = 0; i < 60; i++) App::Step(1 / 60.0f, true);
    double worst = 0;
    int frame = 0;
    for (auto _ : state) {
        move(frame++);
        App::Step(1 / 60.0f, true);
        const double ms = App::LastFrame().frameMs;
        worst = std::max(worst, ms);
        state.SetIterationTime(ms / 1000);
    }
    Input::FeedPointer(0, {}, false);
    state.counters["slowest_frame_ms"] = worst;
}

constexpr Vec2 Middle{500, 1800};

void Drag(int frame) {
    const auto way = static_cast<float>(frame % 120 < 60 ? frame % 60 : 60 - frame % 60);
    Input::FeedPointer(0, Middle + Vec2{way * 5, way * 3}, true);
}
void Zoom(int frame) { Input::FeedWheel(Middle, frame % 100 < 50 ? 0.5f : -0.5f); }

BENCHMARK_CAPTURE(Frames, AtRest, [](int) {})
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(300);
BENCHMARK_CAPTURE(Frames, Dragged, Drag)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);
BENCHMARK_CAPTURE(Frames, Zoomed, Zoom)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);

}  // namespace
