// What the first start paints: all icons and all app icons.
#include <benchmark/benchmark.h>

#include <thread>

#include "Core/PictureByName.h"
#include "Engine/Worker.h"

namespace {

// Times how long the paintings of a kind take to become pixels, on one thread or spread over the
// workers. The paintings are looked up here before the timed loop, so the lookup does not count.
// Each key that PictureKeys lists must have a painting, since the result is dereferenced at once.
std::vector<Painting> Of(const std::string& kind) {
    std::vector<Painting> paintings;
    for (const std::string& key : PictureKeys(kind)) paintings.push_back(*PictureOf(kind, key));
    return paintings;
}

void OneThread(benchmark::State& state, const char* kind) {
    auto paintings = Of(kind);
    for (auto _ : state)
        for (const Painting& painting : paintings) benchmark::DoNotOptimize(painting.Canvas().ToPixels());
}
BENCHMARK_CAPTURE(OneThread, Icons, "icon")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OneThread, AppIcons, "app")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OneThread, Wallpapers, "wall")->Unit(benchmark::kMillisecond);  // all sixteen

void AllOnWorkers(benchmark::State& state) {
    auto paintings = Of("icon");
    for (const Painting& painting : Of("app")) paintings.push_back(painting);
    for (auto _ : state) {
        std::vector<Engine::Job<Engine::Pixels>> jobs;
        // The jobs hold references into paintings, which stays unchanged until each job has been
        // waited for and taken.
        for (const Painting& painting : paintings)
            jobs.push_back(Engine::Worker::Start([&] { return painting.Canvas().ToPixels(); }));
        for (auto& job : jobs) {
            while (!job.Done()) std::this_thread::yield();
            benchmark::DoNotOptimize(job.Take());
        }
    }
}
BENCHMARK(AllOnWorkers)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
