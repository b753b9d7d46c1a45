// ConnectedPhone: the engine with a registered player whose phone knows a server. What kind of server, and
// how much of the phone is there, is up to those who build on it: PhoneOnline and PhoneHere.
#pragma once
#include "Engine/Files.h"
#include "Engine/Prefs.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Session.h"
#include "Start/Driver/Driver.h"
#include "phone/engine_once.h"

class ConnectedPhone : public testing::Test {
  protected:
    void Connect(const std::string& url, const std::string& publicKey,
                 const std::function<void(GameState&)>& enrich) {
        Engine::Prefs::Save();  // nothing writes into the folder while it goes
        std::filesystem::remove_all(TestFolder());
        Engine::Files::SetGame("");
        Engine::Prefs::Load();
        Engine::Prefs::Set("vendaro_server", url);
        Engine::Prefs::Set("server_key", publicKey);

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
    // The same server has another address.
    static void ReachAt(const std::string& url) {
        Engine::Prefs::Set("vendaro_server", url);
        Net::Reconnect();
    }
    bool Soon(const std::function<bool()>& condition) { return driver.WaitFor(condition); }

    Driver driver;
};
