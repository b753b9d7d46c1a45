// What a page in the metal skin costs while light moves over it. The graphics driver's own time is not
// counted.
#include <benchmark/benchmark.h>

#include "UI/Lux.h"
#include "bench_page.h"

using namespace Engine;

namespace {

// The list is static and cleared first, so a second call replaces the cards of the first and the
// page keeps its size.
void Build(int cards) {
    static const ObjectRef content = ScrollingList("skin_bench");
    U::Clear(content);
    const LuxMetal& m = LuxMetal::Gold;
    Ui ui(content, Theme::Make("#B98A3A", "#6B4E16", "#2A1D06").Luxe(&m, "#16140F", "#070606"));
    Lux::Hero(ui, m, ui.T.luxTop, ui.T.luxBottom, m.mid, "Клуб", "Золотой зал", "Для владельцев", m.mid);
    for (int i = 0; i < cards; i++) {
        Ui card = Lux::Box(ui, m, 18, ui.T.luxTop, ui.T.luxBottom);
        card.W("Lada Vesta №" + std::to_string(i), 17, U::Wt::SemiBold);
        Lux::KV(card, "Цена", std::to_string(700 + i) + " 000 ₽");
        Lux::WideButton(card, "Купить", m, [] {}, {.h = 46});
    }
}

// Returns seconds, because SetIterationTime takes seconds while frameMs is in milliseconds: a
// frame of 8 ms comes back as 0.008.
double Frame() {
    App::Step(1 / 60.0f, true);
    return App::LastFrame().frameMs / 1000;
}

void BuildMetalPage(benchmark::State& state) {
    for (auto _ : state) {
        auto start = std::chrono::steady_clock::now();
        Build(30);
        // The clock is read before Frame() runs, so the frame enters the sum once, through its own
        // figure, and not a second time through the wall clock.
        std::chrono::duration<double> built = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(built.count() + Frame());
    }
    state.counters["objects"] = App::LastFrame().objects;
}

void LightMoves(benchmark::State& state) {
    Build(30);
    // The first frame after a build is stepped outside the loop, so what it costs to show a new
    // page stays out of the measured frames.
    Frame();
    for (auto _ : state) state.SetIterationTime(Frame());
    // The counters hold the figures of the last frame only, not a mean over the iterations.
    state.counters["draws"] = App::LastFrame().drawCalls;
    state.counters["batches"] = App::LastFrame().batches;
}

}  // namespace

BENCHMARK(BuildMetalPage)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(100);
BENCHMARK(LightMoves)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(100);
