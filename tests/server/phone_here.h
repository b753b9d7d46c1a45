// PhoneHere: the game itself, with a registered player, against a real server, and another player beside it.
#pragma once
#include <thread>

#include "Engine/Prefs.h"
#include "Game/Registration.h"
#include "Game/Save.h"
#include "Net/AccountGate.h"
#include "Net/Inbox.h"
#include "Net/Runner.h"
#include "Net/Session.h"
#include "UI/Driver/Driver.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"
#include "fake_phone.h"
#include "phone/engine_once.h"

class PhoneHere : public testing::Test {
  protected:
    void SetUp() override {
        std::filesystem::remove_all(TestFolder());
        std::filesystem::create_directories(TestFolder());
        Engine::Prefs::Load();
        Engine::Prefs::Set("vendaro_server", server.Url());
        Engine::Prefs::Set("server_key", server.PublicKey());
        Engine::Prefs::Set("vendaro_terms", 2);
        AccountGate::Excuse();
        Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
        Game::S->level = 20;
        Game::S->account = 10'000'000;
        Game::SaveNow();
        Net::Start();
        Phone::Start();
        ASSERT_TRUE(Soon([] { return Net::Ready(); }));
        Phone::I->Unlock();
        driver.Wait(1);
    }
    void TearDown() override {
        Phone::I->object().Destroy();
        NetRunner::I->object().Destroy();
        driver.Wait(0);
        Game::SaveNow();
    }
    bool Soon(const std::function<bool()>& condition) { return driver.WaitFor(condition); }
    bool Sees(const std::string& text) {
        return Soon([&] { return driver.Sees(text); });
    }
    void Shot(const std::string& name) {
        driver.Wait(1);
        if (auto* folder = std::getenv("SHOTS")) driver.Shot(std::string(folder) + "/" + name + ".png");
    }
    void Order(std::vector<std::string> words) { Server::GiveOrder(server.Folder(), words); }
    // Puts an item into the player's inbox and waits until his phone has applied it.
    void Deliver(const std::string& kind, const std::string& title, int64_t amount,
                 const std::string& payload = "", int64_t refId = 0) {
        server.Data().Run(
            "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) VALUES(?, 1, ?, ?, ?, ?, ?)",
            Net::Me->id, amount, refId, kind, title, payload);
        EmptyInbox();
    }
    void EmptyInbox() {
        NetGame::PollInbox();
        ASSERT_TRUE(Soon([&] {
            return Game::S->inboxPending.empty() &&
                   server.Data().Find("SELECT count(*) FROM inbox WHERE claimed = 0").Number(0) == 0;
        }));
        driver.Wait(0.2);
    }
    static const Note& Newest() { return *Game::S->notes.at(0); }

    RunningServer server;
    FakePhone anna{server, "Анна"};
    Driver driver;
};
