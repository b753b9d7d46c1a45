// What the player waits for: a heavy page is built, laid out and turned into geometry; then it stands still.
// The graphics driver's own time is not counted.
#include <benchmark/benchmark.h>

#include <chrono>

#include "UI/Ui.h"
#include "bench_page.h"

using namespace Engine;

namespace {

ObjectRef Content() {
    static const ObjectRef content = ScrollingList("page_bench");
    return content;
}

void Build(int rows) {
    Ui ui(Content(), Theme::Default());
    for (int i = 0; i < rows; i++) {
        Ui card = ui.In(ui.Card());
        card.W("Lada Vesta №" + std::to_string(i), 17, U::Wt::SemiBold);
        card.Sub("Один владелец, обслуживалась у дилера, зимняя резина в подарок, торг возможен у капота");
        card.KV("Цена", std::to_string(700 + i) + " 000 ₽");
        card.Button("Купить", [] {});
    }
}

// A whole frame on the screen, without the time that drawing takes, in seconds.
double Frame() {
    App::Step(1 / 60.0f, true);
    return App::LastFrame().frameMs / 1000;
}

void BuildPage(benchmark::State& state) {
    for (auto _ : state) {
        auto start = std::chrono::steady_clock::now();
        U::Clear(Content());
        Build(static_cast<int>(state.range(0)));
        std::chrono::duration<double> built = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(built.count() + Frame());
    }
    state.counters["objects"] = App::LastFrame().objects;
    state.counters["meshes"] = App::LastFrame().meshes;
}

// Nothing happens but a value that counts on.
void SteadyPage(benchmark::State& state) {
    U::Clear(Content());
    Build(static_cast<int>(state.range(0)));
    auto value = Ui(Content()->Child(0), Theme::Default()).Label("0");
    Frame();
    for (int i = 0; auto _ : state) {
        value->SetText(std::to_string(++i));
        state.SetIterationTime(Frame());
    }
}

void Options(benchmark::internal::Benchmark* b) {
    b->Arg(100)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40)->Repetitions(5);
    b->ReportAggregatesOnly();
}

}  // namespace

BENCHMARK(BuildPage)->Apply(Options);
BENCHMARK(SteadyPage)->Apply(Options);
