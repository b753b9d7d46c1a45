// PhoneOnline: a registered player and a scripted server (link_server.h), without a screen.
#pragma once
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "Game/Registration.h"
#include "Game/Save.h"
#include "Net/Channels.h"
#include "Net/Link.h"
#include "Net/Runner.h"
#include "Net/Session.h"
#include "Net/Versions.h"
#include "UI/Driver/Driver.h"
#include "link_server.h"
#include "phone/engine_once.h"

class PhoneOnline : public testing::Test {
  protected:
    void SetUp() override {
        std::filesystem::remove_all(TestFolder());
        std::filesystem::create_directories(TestFolder());
        Engine::Prefs::Load();
        Engine::Prefs::Set("vendaro_server", server.Url());
        Engine::Prefs::Set("server_key", LinkServer::PublicKey());
        Net::VersionInfo = nullptr;
        Net::Maintenance = Net::UpdateRequired = Net::Moved = Net::Banned = false;
        Net::LastError.clear();
        Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
        Game::S->notes.clear();
        Game::S->notify138 = true;
        Game::S->account = 10000;
        Game::SaveNow();
        static const bool once = (Net::Start(), true);
        (void)once;
        Sec::Forget();
        Net::Init();
    }
    void TearDown() override {
        NetRunner::I->object().Destroy();
        driver.Wait(0);
        Game::SaveNow();
    }
    void LogIn() {
        Net::Login();
        ASSERT_TRUE(driver.WaitFor([] { return Net::Ready(); }));
    }
    // What a request comes to, by its route.
    Net::Reply<NRes> Ask(const std::string& path, const char* method = "GET") {
        Net::Reply<NRes> answer;
        auto request = Net::MakeRequest<NRes>(method, path, Net::Callback<NRes>([&](auto r) { answer = r; }));
        Net::Send(request);
        EXPECT_TRUE(driver.WaitFor([&] { return answer != nullptr; }));
        return answer;
    }

    LinkServer server;
    Driver driver;
};
