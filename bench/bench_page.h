// A list in a scrolling window, as every app has one.
#pragma once
#include <benchmark/benchmark.h>

#include <chrono>

#include "Engine/ScrollView.h"
#include "UI/Ui.h"
#include "bench_stage.h"

inline Engine::Ref<Engine::Object> ScrollingList(const std::string& name) {
    auto screen = OpenScreen(name);
    U::InitFont();
    auto viewport = U::Stretch(U::New("Viewport", screen));
    viewport->Add<Engine::RectClip>();
    auto list = U::New("Content", viewport);
    list->rect.SetPivot({0.5f, 1});
    list->rect.SetAnchors({0, 1}, {1, 1});
    list->rect.SetOffsets({0, 0}, {0, 0});
    U::VL(list, 12, 16, 16, 16, 16);
    U::FitV(list);
    auto scroll = screen->Add<Engine::ScrollView>();
    scroll->content = list;
    scroll->viewport = viewport;
    return list;
}

// How long a page takes to be built anew and to be on the screen
inline void MeasurePage(benchmark::State& state, Engine::Ref<Engine::Object> content, const Theme& theme,
                        const Ui::Build& page) {
    auto build = [&] {
        U::Clear(content);
        Ui ui(content, theme);
        ui.Refresh = [] {};
        page(ui);
    };
    build();  // the first time pictures are painted and letters drawn
    Engine::App::Step(1 / 60.0f, true);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        build();
        const std::chrono::duration<double> built = std::chrono::steady_clock::now() - start;
        Engine::App::Step(1 / 60.0f, true);
        state.SetIterationTime(built.count() + Engine::App::LastFrame().frameMs / 1000);
    }
    state.counters["objects"] = Engine::App::LastFrame().objects;
}
