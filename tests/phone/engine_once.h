// The engine, started once for all tests of this program: off-screen, with time that moves by steps.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "UI/Keyboard/Spell.h"
#include "luck.h"
#include "quiet_hour.h"
#include "soon.h"
#include "source_file.h"

inline std::string TestFolder() {
    return std::filesystem::temp_directory_path() / ("phone_test." + std::to_string(getpid()));
}

// The keyboard's real lists take long to read under sanitizers, and change with the machine.
inline void LearnFewWords() {
    Engine::Resources::SetFolder(SourceFile("tests/phone/fixtures"));
    Spell::Warm();
    Spell::Learn("мурзилка");  // while the lists are still being read
    ASSERT_TRUE(Soon(Spell::Ready));
    EXPECT_TRUE(Spell::Known("мурзилка"));
    Spell::ForgetAll();
    Engine::Resources::SetFolder("");
}

class RunningEngine : public testing::Environment {
    void SetUp() override {
        Engine::App::Options options;
        options.screen = options.audio = false;
        options.stepped = true;
        options.dataFolder = TestFolder();
        options.cacheFolder = TestFolder() + "/cache";
        Engine::Log::SetQuiet(true);
        ASSERT_TRUE(Engine::App::Start(options));
        Engine::Clock::UseSteps(QuietHour);
        LearnFewWords();
    }
    void TearDown() override {
        Engine::App::Stop();
        std::filesystem::remove_all(TestFolder());
    }
};
inline testing::Environment* const runningEngine = testing::AddGlobalTestEnvironment(new RunningEngine);
