// Mortals: tests in which the server and the phones are programs of their own (actors.h). Any of them may die
// at any moment; whoever takes its place goes on with what lies in its folder.
//
//     int Shop(const Words& words) { return Serve(words, AddShop); }
//     int Buyer(const Words& words) {
//         if (!SwitchOn(words, Register)) return 1;
//         while (Alive() && ...) Live();
//         return SwitchOff(allIsWell);
//     }
//     const bool known = Actors::Add("shop", Shop) && Actors::Add("buyer", Buyer);
#pragma once
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Http.h"
#include "Engine/Json.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Save/Save.h"
#include "Net/Link/Session.h"
#include "actors.h"
#include "fault_proxy.h"
#include "free_port.h"
#include "quiet_hour.h"
#include "server/GameServer.h"
#include "soon.h"

using Words = std::vector<std::string>;

// The server. Words: its folder and port.
inline int Serve(const Words& words, std::function<void(Server::Routes&)> moreRoutes,
                 const char* moreTables = "") {
    Engine::Log::SetQuiet(true);
    Server::Options options;
    options.folder = words[0];
    options.port = *Engine::Strings::ToInt(words[1]);
    options.processorTime = 1000;
    options.clockAhead = ToQuietHour;
    options.moreRoutes = std::move(moreRoutes);
    // Phones whose hours pass in seconds ask far more often than real ones: they would use up their requests,
    // and what waits for an answer might never get one.
    Server::GameServer* here = nullptr;
    options.regularly = [&here](double, auto& work) {
        here->limits = Server::RateLimits();
        work();
    };
    Server::GameServer server(options);
    here = &server;
    server.db.Script(moreTables);
    Engine::Files::WriteSafely(options.folder + "/public.key", server.PublicKey());
    server.Run();
    return 0;
}

// A phone. Words: its folder, the port of its line, the server's folder, and whatever the test adds.
inline bool SwitchOn(const Words& words, const std::function<void()>& registerPlayer) {
    Engine::Log::SetQuiet(true);
    Engine::App::Options options;
    options.screen = options.audio = false;
    options.stepped = true;
    options.dataFolder = words[0];
    options.cacheFolder = words[0] + "/cache";
    if (!Engine::App::Start(options)) return false;
    Engine::Clock::UseSteps(Engine::Clock::Utc() + ToQuietHour);
    Game::R = Engine::Random();  // all copies of a program begin with the same luck
    Engine::Prefs::Set("vendaro_server", "http://127.0.0.1:" + words[1]);
    Engine::Prefs::Set("server_key", Engine::Files::Read(words[2] + "/public.key").value_or(""));
    Net::Start();
    Game::Load();
    if (!Game::S->registered) registerPlayer();
    Net::Init();
    return true;
}
// For a moment, of so many seconds. While an answer is on its way, no more time passes for the phone than for
// the server: on a busy machine the phone would else give up long before an answer can be there.
inline void Live(float frame = 1 / 60.0f) {
    using Clock = std::chrono::steady_clock;
    static Clock::time_point last = Clock::now();
    const auto now = Clock::now();
    const std::chrono::duration<float> passed = now - std::exchange(last, now);
    Engine::App::Step(Engine::Http::Idle() ? frame : std::min(frame, passed.count()));
    usleep(100);
}
// After three hours of its own time a phone has had its chance.
inline bool Alive() { return Engine::Clock::Now() < 10'000; }
// This program ends at its so many-th step on the disk, with code 9.
inline void DieAt(int64_t step) {
    Engine::Files::SetFault([left = std::make_shared<std::atomic<int64_t>>(step)](auto, auto&) {
        if (--*left == 0) _exit(9);
        return true;
    });
}
inline int SwitchOff(bool settled) {
    Engine::App::Stop();
    Game::SaveNow();
    return settled ? 0 : 3;
}

class Mortals : public testing::Test {
  protected:
    using ActorPtr = std::unique_ptr<Actor>;

    Mortals(std::string serverPart, std::string phonePart)
        : serverPart_(std::move(serverPart)), phonePart_(std::move(phonePart)) {}
    void SetUp() override {
        std::filesystem::create_directories(serverFolder);
        server = OpenServer();
        ASSERT_TRUE(Soon([&] { return std::filesystem::exists(serverFolder + "/public.key"); }));
    }
    void TearDown() override {
        server.reset();
        if (!HasFailure()) std::filesystem::remove_all(folder);
    }

    ActorPtr OpenServer() {
        return std::make_unique<Actor>(serverPart_, Words{serverFolder, std::to_string(port)}, log);
    }
    ActorPtr TakePhone(const std::string& owner, const FaultProxy& line, const Words& more) {
        Words words{folder + "/" + owner, line.Port(), serverFolder};
        words.insert(words.end(), more.begin(), more.end());
        return std::make_unique<Actor>(phonePart_, words, log);
    }
    // How long the next one lives, in microseconds. On a busy machine phones take longer to get to work: until
    // in most lives something happens, they become longer.
    useconds_t Life(Engine::Random& chance, int64_t happened) {
        patience_ = happened > before_ ? std::max(1.0, patience_ * 0.95) : patience_ * 1.2;
        before_ = happened;
        if (patience_ > 100) throw std::runtime_error("nothing happens any more\n" + Complaints());
        return useconds_t(patience_ * chance.Range(50'000, 700'000));
    }
    GameState RecordOf(const std::string& owner) const {
        auto record = Engine::Json::Read<GameState>(
            Engine::Files::Read(folder + "/" + owner + "/vendaro_save.json").value_or(""));
        EXPECT_TRUE(record) << owner;
        return record ? std::move(*record) : GameState();
    }
    std::string Complaints() const { return Engine::Files::Read(log).value_or(""); }

    const std::string folder = [] {
        char name[] = "/tmp/mortals_XXXXXX";
        return std::string(mkdtemp(name));
    }();
    const std::string serverFolder = folder + "/server", log = folder + "/log";
    const FreePort door;
    const int port = door.port;
    ActorPtr server;

  private:
    const std::string serverPart_, phonePart_;
    int64_t before_ = 0;
    double patience_ = 1;
};
