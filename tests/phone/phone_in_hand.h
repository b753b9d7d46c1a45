// A phone in hand: every test begins with a new registered player, an empty folder and the lock screen.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "Game/Registration.h"
#include "Game/Save.h"
#include "UI/Driver/Driver.h"
#include "UI/Driver/ScreenReader.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/SheetView.h"

class PhoneInHand : public testing::Test {
  protected:
    void SetUp() override {
        std::filesystem::remove_all(Folder());
        std::filesystem::create_directories(Folder());
        static const bool started = StartEngine();
        ASSERT_TRUE(started);
        Engine::Prefs::Load();
        Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
        Game::S->notes.clear();
        Game::S->notify138 = true;  // notes of all apps are shown
        Game::SaveNow();
        Phone::Start();
        driver.Wait(0.1);
    }
    void TearDown() override {
        if (Phone::I) Phone::I->object().Destroy();
        driver.Wait(0);
        Game::SaveNow();  // nothing of this player is written later
        Phone::BackHook = {};
    }

    void Unlock() {
        Phone::I->Unlock();
        driver.Wait(0.6);
    }
    // A page of the test's own, on top of an open app.
    void OpenPage(Ui::Build build, AppId app = AppId::Garage) {
        Phone::I->OpenApp(app);
        driver.Wait(0.6);
        Phone::I->View()->Push("Проба", std::move(build));
        driver.Wait(0.6);
    }
    ObjectRef Named(const std::string& name) { return ScreenReader::FindName(name); }
    float Y(const std::string& name) { return Named(name)->rect.Position().y; }

    Driver driver;

  private:
    static std::string Folder() {
        return std::filesystem::temp_directory_path() / ("phone_test." + std::to_string(getpid()));
    }
    static bool StartEngine() {
        Engine::App::Options options;
        options.screen = options.audio = false;
        options.stepped = true;
        options.dataFolder = Folder();
        options.cacheFolder = Folder() + "/cache";
        Engine::Log::SetQuiet(true);
        std::atexit([] {
            Engine::App::Stop();
            std::filesystem::remove_all(Folder());
        });
        return Engine::App::Start(options);
    }
};
