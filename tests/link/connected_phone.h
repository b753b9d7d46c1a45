// ConnectedPhone: the engine with a registered player whose phone knows a server. What kind of server, and
// how much of the phone is there, is up to those who build on it: PhoneOnline and PhoneHere.
#pragma once
#include "Engine/Prefs.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "Start/Driver/Driver.h"
#include "phone/engine_once.h"

class ConnectedPhone : public testing::Test {
  protected:
    void Connect(const std::string& url, const std::string& publicKey,
                 const std::function<void(GameState&)>& enrich) {
        Engine::Prefs::Save();  // nothing writes into the folder while it goes
        std::filesystem::remove_all(TestFolder());
        std::filesystem::create_directories(TestFolder());
        Engine::Prefs::Load();
        Engine::Prefs::Set("vendaro_server", url);
        Engine::Prefs::Set("server_key", publicKey);
        // What the test before it has left
        Net::VersionInfo = nullptr;
        Net::Maintenance = Net::UpdateRequired = Net::Moved = Net::Banned = false;
        Net::LastError.clear();
        Net::World.clear();
        Sec::Forget();

        Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
        Game::S->tutor = 99;  // no mentor stands in the way
        enrich(*Game::S);
        Game::SaveNow();
        static const bool once = (Net::Start(), true);
        (void)once;
    }
    void TearDown() override {
        NetRunner::I->object().Destroy();
        driver.Wait(0);
        Game::SaveNow();
    }
    bool Soon(const std::function<bool()>& condition) { return driver.WaitFor(condition); }

    Driver driver;
};
