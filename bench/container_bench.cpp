// What shipping containers cost: a page of them at rest, and one whose doors open. The graphics driver's own
// time is not counted.
#include <benchmark/benchmark.h>

#include "UI/Reveal/Container3D.h"
#include "bench_page.h"

using namespace Engine;

namespace {

ObjectRef Page(int containers) {
    static const ObjectRef content = ScrollingList("container_bench");
    U::Clear(content);
    for (int i = 0; i < containers; i++) {
        auto box = U::New("Box3D", content)->Add<Container3D>();
        box->Setup(i % 4, i % 2 == 0);
        U::LE(box, 150);
    }
    return content;
}

double Frame() {
    App::Step(1 / 60.0f, true);
    return App::LastFrame().frameMs / 1000;
}

void ContainersSway(benchmark::State& state) {
    Page(6);
    for (auto _ : state) state.SetIterationTime(Frame());
}

void DoorsOpen(benchmark::State& state) {
    auto box = Page(1)->Child(0)->Get<Container3D>();
    for (auto _ : state) {
        box->open = std::fmod(box->open + 0.01f, 1.0f);
        box->MarkMesh();
        state.SetIterationTime(Frame());
    }
}

}  // namespace

BENCHMARK(ContainersSway)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(600);
BENCHMARK(DoorsOpen)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(600);
