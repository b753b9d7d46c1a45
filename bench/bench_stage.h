// The engine without a window, and the screens that benchmarks put their things on.
#pragma once
#include <filesystem>
#include <string>

#include "Engine/App.h"
#include "Engine/Canvas.h"
#include "Engine/Log.h"

// Starts the engine; `name` tells the benchmark's folder from others.
inline Engine::Ref<Engine::Object> OpenScreen(const std::string& name) {
    Engine::App::Options options;
    options.screen = options.audio = false;
    options.stepped = true;
    options.dataFolder = options.cacheFolder = (std::filesystem::temp_directory_path() / name).string();
    Engine::Log::SetQuiet(true);
    Engine::App::Start(options);
    auto screen = Engine::Object::Create("Screen");
    screen->Add<Engine::Canvas>()->MakeRoot(10, {430, 932});
    return screen;
}
