// What the player waits for: a heavy page is built, laid out and turned into geometry; then it stands still.
// The graphics driver's own time is not counted.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "Engine/App.h"
#include "Engine/Canvas.h"
#include "Engine/ScrollView.h"
#include "UI/Ui.h"

using namespace Engine;

namespace {

// A list in a scrolling window, as every app has one.
ObjectRef Content() {
    static ObjectRef content = [] {
        App::Options options;
        options.screen = options.audio = false;
        options.stepped = true;
        options.dataFolder = options.cacheFolder = std::filesystem::temp_directory_path() / "page_bench";
        App::Start(options);
        U::InitFont();
        auto screen = Object::Create("Screen");
        screen->Add<Canvas>()->MakeRoot(10, {430, 932});
        auto viewport = U::Stretch(U::New("Viewport", screen));
        viewport->Add<RectClip>();
        auto list = U::New("Content", viewport);
        list->rect.SetPivot({0.5f, 1});
        list->rect.SetAnchors({0, 1}, {1, 1});
        list->rect.SetOffsets({0, 0}, {0, 0});
        U::VL(list, 12, 16, 16, 16, 16);
        U::FitV(list);
        auto scroll = screen->Add<ScrollView>();
        scroll->content = list;
        scroll->viewport = viewport;
        return list;
    }();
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

void Frame() { App::Step(1 / 60.0f); }

void BuildPage(benchmark::State& state) {
    for (auto _ : state) {
        U::Clear(Content());
        Build(static_cast<int>(state.range(0)));
        Frame();
    }
    state.counters["objects"] = App::LastFrame().objects;
}

void SteadyPage(benchmark::State& state) {
    U::Clear(Content());
    Build(static_cast<int>(state.range(0)));
    Frame();
    Frame();
    for (auto _ : state) Frame();
}

void Options(benchmark::internal::Benchmark* b) {
    b->Arg(100)->Unit(benchmark::kMillisecond)->Repetitions(9)->ReportAggregatesOnly();
}

}  // namespace

BENCHMARK(BuildPage)->Apply(Options);
BENCHMARK(SteadyPage)->Apply(Options);
