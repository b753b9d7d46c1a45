// PhoneHere: the game itself, with a registered player, against a real server, and another player beside it.
#pragma once
#include "Net/Link/LiveSocket.h"
#include "Net/Sync/Inbox.h"
#include "Start/Apps.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/WhatsNew.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"
#include "fake_phone.h"
#include "link/connected_phone.h"

class PhoneHere : public ConnectedPhone {
  protected:
    void SetUp() override {
        Connect(Url(), server.PublicKey(), [](GameState& s) {
            s.level = 20;
            s.account = 10'000'000;
        });
        Engine::Prefs::Set("vendaro_terms", 2);
        AccountGate::Excuse();
        WhatsNew::MarkSeen();
        StartPhone();
        ASSERT_TRUE(Soon([] { return Net::Ready() && Net::Realtime(); }));  // from here on it hears all news
        player = Net::Me->id;
        Phone::I->Unlock();
        driver.Wait(1);
    }
    virtual std::string Url() { return server.Url(); }  // as his phone knows it
    void TearDown() override {
        Phone::I->object().Destroy();
        ConnectedPhone::TearDown();
    }
    // What the server pushes comes in real time, and on a busy machine the phone's own has passed before.
    bool Soon(const std::function<bool()>& condition) {
        for (int pause = 0; pause < 10; pause++, usleep(500'000))
            if (ConnectedPhone::Soon(condition)) return true;
        return false;
    }
    bool Sees(const std::string& text) {
        return Soon([&] { return driver.Sees(text); });
    }
    void ScrollTo(const std::string& text, float by = -200) {
        constexpr int longest = 100;
        const Engine::Vec2 finger{215, by < 0 ? 700.0f : 300.0f};
        for (int i = 0; i < longest && !driver.Sees(text); i++)
            driver.Swipe(finger, finger + Engine::Vec2{0, by}, 0.3);
        ASSERT_TRUE(driver.Sees(text)) << text;
    }
    void Shot(const std::string& name) {
        driver.Wait(1);
        if (auto* folder = std::getenv("SHOTS")) driver.Shot(std::string(folder) + "/" + name + ".png");
    }
    void Order(std::vector<std::string> words) { Server::GiveOrder(server.Folder(), words); }
    // Puts an item into the player's inbox and waits until his phone has applied it.
    void Deliver(const std::string& kind, const std::string& title, int64_t amount,
                 const std::string& payload = "", int64_t refId = 0) {
        Post(kind, title, amount, payload, refId);
        EmptyInbox();
    }
    void Post(const std::string& kind, const std::string& title, int64_t amount,
              const std::string& payload = "", int64_t refId = 0) {
        server.Data().Run(
            "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) VALUES(?, 1, ?, ?, ?, ?, ?)",
            player, amount, refId, kind, title, payload);
    }
    void EmptyInbox() {
        NetGame::PollInbox();
        ASSERT_TRUE(Soon([&] {
            return Game::S->inboxPending.empty() &&
                   !server.Data().Find("SELECT 1 FROM inbox WHERE claimed = 0 AND owner = ?", player);
        }));
        driver.Wait(0.2);
    }
    static const Note& Newest() { return *Game::S->notes.at(0); }

    RunningServer server;
    FakePhone anna{server, "Анна"};
    int64_t player = 0;  // his account
};
