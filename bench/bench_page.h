// A list in a scrolling window, as every app has one.
#pragma once
#include "Engine/ScrollView.h"
#include "UI/U.h"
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
