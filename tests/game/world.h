// A world of its own for every test: an empty data folder, a clock that moves by hand, a new player in
// Moscow.
#pragma once
#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>

#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "add_car.h"
#include "luck.h"

class World : public testing::Test {
  protected:
    World() {
        char name[] = "/tmp/vendaro_test_XXXXXX";
        folder = mkdtemp(name);
        Engine::Log::SetQuiet(true);
        Engine::Files::SetFolders(folder + "/data", folder + "/cache");
        Engine::Prefs::Load();
        Hooks::ServerNow = [this] { return now; };
        Hooks::IsVip = [this] { return vip; };
        Game::Register("Иванов", "Пётр", "Ильич", 3, 0, "");
        Game::S->notifyFines = true;
    }
    ~World() override {
        Hooks::ServerNow = [] { return Engine::Clock::Utc(); };
        Hooks::IsVip = [] { return false; };
        Engine::Files::SetFault(nullptr);
        Game::SaveNow();  // no save is under way when the folder goes
        std::filesystem::remove_all(folder);
    }

    static std::shared_ptr<Car> AddCar(int32_t model = 0) { return ::AddCar({.model = model, .cond = 85}); }
    static std::string LastNote() {
        return Game::S->notes.empty() ? "" : Game::S->notes[0]->title + ": " + Game::S->notes[0]->text;
    }

    double now = 1.8e9;
    bool vip = false;
    std::string folder;
};
