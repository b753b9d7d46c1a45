// Two servers: one at home, and one that friends run. On each the player has a game of its own, and none of them is
// ever lost or mixed with the other.
#include "Engine/Files.h"
#include "Engine/Strings.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Player/Registration.h"
#include "Net/Link/Channels.h"
#include "Net/Link/DeviceIds.h"
#include "Net/Link/PaidOps.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/LeftGames.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/Transfers.h"
#include "UI/Chat/Outbox.h"
#include "link/link_server.h"
#include "password_login.h"
#include "phone_here.h"
#include "server/Players/Passwords.h"
#include "server/Players/Players.h"

namespace {

class TwoServers : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        ASSERT_TRUE(Soon([] { return CloudSave::MaySync() && Game::S->listsKnown; }));
    }
    void TearDown() override {
        Engine::Files::SetFault({});
        PhoneHere::TearDown();
    }
    // The game is closed, and started again with another server.
    void StartWith(const std::string& url, const std::string& key) {
        NetRunner::I->object().Destroy();
        driver.Wait(0);
        Engine::Prefs::Set("vendaro_server", url);
        Engine::Prefs::Set("server_key", key);
        Net::Me = nullptr;
        Net::Moved = false;
        Net::World.clear();
        Sec::Forget();
        Net::Init();
    }
    void StartWith(RunningServer& to) { StartWith(to.Url(), to.PublicKey()); }
    static std::string World(RunningServer& of) {
        return of.Data().Find("SELECT value FROM settings WHERE key = 'world'").Text(0);
    }
    bool Plays(RunningServer& at) {
        return Soon([&, world = World(at)] {
            const auto known = ":" + world.substr(0, 64) + (world.empty() ? "" : ".");
            return CloudSave::MaySync() && Game::S->listsKnown &&
                   Engine::Strings::Contains(Game::S->server, known);
        });
    }
    void GoTo(RunningServer& to) {
        StartWith(to);
        ASSERT_TRUE(Plays(to));
    }
    bool Upload() {
        std::string answer = "-";
        CloudSave::UploadInTheEnd([&](auto& error) { answer = error; });
        return Soon([&] { return answer != "-"; }) && answer.empty();
    }
    static int64_t GamesLeft() {
        return std::ranges::count_if(Engine::Files::List(Engine::Files::Data()),
                                     [](auto& name) { return name.starts_with("vendaro_save.left-"); });
    }
    static void Earn(int64_t amount) { Game::Receive(amount, "Перевод от Анна Орлова"); }

    RunningServer friends;
};

}  // namespace

// The last minutes on each are only on the phone when he leaves it.
TEST_F(TwoServers, EachHasAGameOfItsOwn) {
    for (const bool sameNumber : {false, true}) {
        RunningServer other(-3600);  // few clocks are right
        std::optional<FakePhone> boris;
        if (sameNumber) boris.emplace(other, "Борис");  // as Anna is the first at home
        Game::S->cars.push_back(Game::NewCar(3, 2012, 0, 50'000, 60));
        int64_t home = Game::Money(), there = home;
        for (int round = 0; round < 3; round++) {
            StartWith(other.Url(), round == 1 ? "" : other.PublicKey());
            ASSERT_TRUE(Plays(other)) << "with its key or without";
            EXPECT_EQ(Net::Me->id == player, sameNumber);
            EXPECT_EQ(Game::Money(), there) << "he brings his game along, and finds it again";
            EXPECT_EQ(Game::S->cars.size(), round ? 0u : 1u);
            Game::S->cars.clear();
            if (round == 1) ASSERT_TRUE(Upload());
            Earn(1000 + round);
            there = Game::Money();
            const auto photo = Engine::Files::Data() + "/avatar.jpg";
            Engine::Files::Write(photo, "as his friends see him");

            GoTo(server);
            EXPECT_FALSE(Engine::Files::Exists(photo));
            EXPECT_EQ(Net::Me->id, player);
            EXPECT_EQ(Game::Money(), home);
            EXPECT_EQ(Game::S->cars.size(), 1u);
            if (round == 1) ASSERT_TRUE(Upload());
            Earn(10 + round);
            home = Game::Money();
        }
        Game::S->cars.clear();
    }
}

// The line breaks, the power fails, or he closes the game: at each step of the way.
TEST_F(TwoServers, AnInterruptedChangeLosesNothing) {
    FakePhone boris(friends, "Борис");
    GoTo(friends);
    Earn(5000);
    const int64_t there = Game::Money();
    GoTo(server);
    int64_t home = Game::Money();
    for (int frames : {1, 3, 10, 30, 100, 300}) {
        Earn(frames);
        Game::SaveNow();
        home += frames;
        StartWith(friends);
        for (int i = 0; i < frames; i++) driver.Wait(0.016);
        Game::Load();  // as after a power cut
        GoTo(server);
        EXPECT_EQ(Game::Money(), home) << frames;
    }
    GoTo(friends);
    EXPECT_EQ(Game::Money(), there);
}

// Its data know no sign yet, and get a new one.
TEST_F(TwoServers, ABackupFromBeforeTheUpdateLosesNoGameThatWaits) {
    ASSERT_TRUE(Upload());
    for (int visit = 0; visit < 2; visit++) {
        Earn(5000);
        const int64_t home = Game::Money();
        GoTo(friends);
        server.Data().Run("UPDATE settings SET value = ? WHERE key = 'worldSecret'", visit);
        GoTo(server);
        EXPECT_EQ(Game::Money(), home);
        EXPECT_EQ(GamesLeft(), 1) << "only that among friends still waits";
    }
}

// The phone has lost his game, he puts off the question whether he wants it back, and goes away once more.
TEST_F(TwoServers, AGameThatWasLostStillComesBackAfterAVisit) {
    ASSERT_TRUE(Upload());
    Game::ResetGame();
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    StartWith(server);
    ASSERT_TRUE(Soon([] { return CloudSave::Conflict; }));
    GoTo(friends);
    StartWith(server);
    ASSERT_TRUE(Soon([] { return CloudSave::Conflict; }));
    CloudSave::RestoreNow("");
    EXPECT_TRUE(Soon([] { return CloudSave::MaySync() && Game::S->level == 20; }));
}

// The first visit: his phone has written that there is no copy yet, and no longer whose game it has.
TEST_F(TwoServers, AFirstVisitThatWasNotSavedLosesNothing) {
    ASSERT_TRUE(Upload());
    Earn(5000);
    Game::SaveNow();
    const int64_t home = Game::Money();
    Engine::Files::SetFault([](auto, auto& path) { return path.find("vendaro_save.json") == path.npos; });
    StartWith(friends);
    ASSERT_TRUE(Soon([] { return CloudSwitch::Owner() > 0; }));
    Game::SaveNow();
    Engine::Files::SetFault({});
    Game::Load();  // as after a power cut
    GoTo(friends);
    GoTo(server);
    EXPECT_EQ(Game::Money(), home);
}

// As older versions have written it, and before the first login
TEST_F(TwoServers, WhoNeverGoesAwayKeepsHisRecord) {
    ASSERT_TRUE(Upload());
    const auto key = Sec::Kid(server.PublicKey());
    for (auto& known : {std::string(), key, key + ":", key + ":" + World(server)}) {
        Earn(5000);
        const int64_t money = Game::Money();
        const int32_t record = Game::recordNumber;
        Game::S->server = known;
        StartWith(server);
        ASSERT_TRUE(Plays(server));
        EXPECT_EQ(Game::Money(), money) << known;
        EXPECT_EQ(Game::recordNumber, record) << known;
    }
}

TEST_F(TwoServers, WithoutRoomTheGameStaysForItsOwnServer) {
    GoTo(friends);
    GoTo(server);
    Earn(5000);
    const int64_t home = Game::Money();
    Game::SaveNow();
    Engine::Files::SetFault([](auto, auto& path) { return path.find("vendaro_save.left-") == path.npos; });
    StartWith(friends);
    EXPECT_TRUE(Sees("на телефоне нет места"));
    driver.Wait(60);
    EXPECT_FALSE(CloudSave::MaySync());
    EXPECT_FALSE(Hooks::Online()) << "no day passes in it meanwhile";
    EXPECT_EQ(Game::Money(), home);
    Engine::Files::SetFault({});
    GoTo(server);
    EXPECT_EQ(Game::Money(), home);
}

// On another phone, or by a copy that the staff has given back
TEST_F(TwoServers, WhatWentOnMeanwhileHolds) {
    for (const bool byStaff : {false, true}) {
        ASSERT_TRUE(Upload());
        Earn(5000);
        GoTo(friends);
        auto record = std::move(*Engine::Json::Read<GameState>(Engine::Json::Write(*Game::S)));
        record.account = 777 + byStaff;
        const auto copy = CloudSave::Pack(Engine::Json::Write(record));
        if (byStaff) {
            driver.Wait(2);  // the server tells by the second what came first
            server.Data().Run("INSERT INTO old_saves(account, at, level, data) VALUES(?, 1, 20, ?)", player,
                              copy);
            Order({"restore", std::to_string(player),
                   server.Data().Find("SELECT max(id) FROM old_saves").Text(0)});
        } else {
            server.Data().Run("UPDATE saves SET at = at + 86400, data = ?", copy);
        }
        StartWith(server);
        EXPECT_TRUE(Soon([&] { return CloudSave::MaySync() && Game::S->account == record.account; }));
    }
}

// He has closed the game before the answer was there.
TEST_F(TwoServers, ACopyThatHisPhoneHasNotHeardOfHidesNothing) {
    ASSERT_TRUE(Upload());
    CloudSave::SetLastAt(CloudSave::LastAt() - 60);
    Earn(5000);
    const int64_t home = Game::Money();
    GoTo(friends);
    GoTo(server);
    EXPECT_EQ(Game::Money(), home);
}

TEST_F(TwoServers, ItsAccountMayMoveToAnotherPhoneMeanwhile) {
    const std::string password = "кот-и-пёс", own = std::to_string(player);
    ASSERT_TRUE(Upload());
    server.Data().Run("UPDATE accounts SET password = ?", Server::Passwords::Hash(password));
    GoTo(friends);
    ASSERT_TRUE(Upload());
    const auto isMoved = [&] {
        StartWith(server);
        return Soon([] { return Net::Moved; });
    };
    for (const int64_t next : {player, anna.id}) {  // she has no copy yet
        ASSERT_TRUE(anna.Post<NMeRes>("/api/auth/login", NLoginReq{own, password, "his other phone"}).ok);
        Earn(5000);
        const int64_t there = Game::Money();
        ASSERT_TRUE(isMoved());
        GoTo(friends);
        EXPECT_EQ(Game::Money(), there) << "that one has not moved";
        Earn(5000);
        ASSERT_TRUE(isMoved());
        LogInByPassword(std::to_string(next), password);
        ASSERT_TRUE(Plays(server));
        EXPECT_EQ(Net::Me->id, next);
        GoTo(friends);
        EXPECT_EQ(Game::Money(), there + 5000);
    }
}

// His other phone went on with it, and he visited friends with this one. Back at home the login's answer is lost.
TEST_F(TwoServers, AnInterruptedLoginBringsNoGameFromBefore) {
    const std::string password = "кот-и-пёс", own = std::to_string(player);
    ASSERT_TRUE(Upload());
    server.Data().Run("UPDATE accounts SET password = ?", Server::Passwords::Hash(password));
    ASSERT_TRUE(anna.Post<NMeRes>("/api/auth/login", NLoginReq{own, password, "his other phone"}).ok);
    auto record = std::move(*Engine::Json::Read<GameState>(Engine::Json::Write(*Game::S)));
    record.account = 777;
    server.Data().Run("UPDATE saves SET data = ?", CloudSave::Pack(Engine::Json::Write(record)));
    GoTo(friends);
    StartWith(server);
    ASSERT_TRUE(Soon([] { return Net::Moved; }));
    CloudSwitch::Trying();
    ASSERT_TRUE(anna.Post<NMeRes>("/api/auth/login", NLoginReq{own, password, Net::DeviceId()}).ok);
    server.Restart(0, [this] {
        CloudSwitch::Failed(false);
        driver.Wait(5);  // nobody answers his phone's next question either
    });
    ASSERT_TRUE(Plays(server));
    EXPECT_EQ(Game::S->account, 777);
}

// One server is the same wherever it is reached, and with whatever key. One that has begun anew is another: he brings it
// the only game there is.
TEST_F(TwoServers, AServerIsKnownByItsData) {
    Earn(5000);
    const int64_t money = Game::Money();
    const int32_t record = Game::recordNumber;
    const auto key = server.PublicKey();
    const auto car = Game::NewCar(3, 2012, 0, 50'000, 60);
    Game::S->cars = {car};
    Net::SyncWallet([] {});
    ASSERT_TRUE(Soon([&] { return car->sn > 0; }));
    const auto number = car->sn;
    for (auto& [host, withKey] :
         {std::pair{"127.0.0.1", ""}, {"localhost", key.c_str()}, {"127.0.0.1", key.c_str()}}) {
        StartWith(Engine::Strings::Replace(server.Url(), "127.0.0.1", host), withKey);
        ASSERT_TRUE(Plays(server));
        EXPECT_EQ(Game::recordNumber, record);
        EXPECT_EQ(Game::S->cars.at(0)->sn, number) << "one car, one number";
    }
    const auto backup = World(server);
    for (auto& world : {std::string("another"), backup}) {
        server.Data().Run("UPDATE settings SET value = ? WHERE key = 'world'", world);
        Net::Reconnect();
        ASSERT_TRUE(Plays(server));
        EXPECT_EQ(Game::Money(), money);
    }
}

TEST_F(TwoServers, WhoGetsAnotherKeyKeepsHisAccountAndHisGame) {
    Earn(5000);
    const int64_t home = Game::Money();
    const auto isHimself = [&](RunningServer& at, int64_t who, int64_t money) {
        ASSERT_TRUE(Plays(at));
        EXPECT_EQ(Net::Me->id, who);
        EXPECT_EQ(Game::Money(), money);
    };
    // The server of this machine has lost its own.
    Engine::Files::Remove(server.Folder() + "/server_key.pem");
    server.Restart();
    StartWith(server);
    isHimself(server, player, home);

    // He has visited friends before they gave him theirs.
    setenv("no_proxy", "0.0.0.0", 1);
    const auto open = Engine::Strings::Replace(friends.Url(), "127.0.0.1", "0.0.0.0");
    StartWith(open, "");
    ASSERT_TRUE(Plays(friends));
    Earn(100);
    const int64_t there = Game::Money(), guest = Net::Me->id;
    GoTo(server);
    StartWith(open, friends.PublicKey());
    isHimself(friends, guest, there);

    // An older ./play gave him that of his own server for one of another folder.
    const auto id = Net::DeviceId();
    for (auto& place : {friends.PublicKey(), friends.Url()})
        Engine::Prefs::Delete("vendaro_device_" + Sec::Fingerprint(place));
    Engine::Prefs::Set("vendaro_device", id);
    Game::S->server = Sec::Kid(server.PublicKey()) + ":" + World(friends);
    StartWith(friends.Url(), "");
    isHimself(friends, guest, there);
    GoTo(server);
    isHimself(server, player, home);
}

TEST_F(TwoServers, TooOldToNameTheirDataAreKnownByTheirKeys) {
    FakePhone boris(friends, "Борис");
    for (auto* old : {&server, &friends})
        old->Data().Run("UPDATE settings SET value = '' WHERE key = 'world'");
    StartWith(server);
    ASSERT_TRUE(Soon([] { return CloudSave::MaySync() && Game::S->server.ends_with(":"); }));
    Earn(5000);
    const int64_t home = Game::Money();
    GoTo(friends);
    Earn(5000);
    GoTo(server);
    EXPECT_EQ(Game::Money(), home);
}

// What the record was last played on, and which server is there now
TEST_F(TwoServers, ARecordBelongsToTheServerThatProvesIt) {
    const auto key = server.PublicKey(), id = Sec::Kid(key), other = Sec::Kid("another"), none = Sec::Kid("");
    struct Case {
        std::string last, key, world;
        bool elsewhere;
    };
    const Case cases[] = {
        {"", key, "home.1a", false},  // the first server, or an older record
        {id + ":home.1a", key, "home.1a", false},
        {id + ":home.1a", "", "home.1a", false},   // reached without its key
        {id + ":home.1a", key, "home.2b", false},  // as another player
        {id + ":home.1a", key, "anew.1a", true},
        {id + ":home.1a", key, "", false},  // before the login
        {other + ":home.1a", key, "", true},
        // A guest's own server knows the name, but not the sign.
        {id + ":home.1a", "", "home.2b", true},
        {id + ":home.1a", "", "home.", true},
        {other + ":home.", key, "home.1a", true},
        {other + ":", key, "home.1a", true},
        // From before servers had signs, when all without a key had one id
        {id + ":home", key, "home.1a", false},
        {other + ":home", key, "home.1a", true},
        {other + ":home", "", "home.1a", false},  // ./play had a wrong key for a server of another folder
        {id, key, "home.1a", false},
        {other, key, "home.1a", true},
        {none, "", "home.1a", false},
        // A server without a sign is known by its key, or its address.
        {id + ":home.", key, "home.", false},
        {other + ":home.", key, "home.", true},
    };
    const auto record = Game::S->server, world = Net::World;
    for (auto& row : cases) {
        Game::S->server = row.last;
        Engine::Prefs::Set("server_key", row.key);
        Net::World = row.world;
        EXPECT_EQ(LeftGames::Elsewhere(), row.elsewhere) << row.last << " at " << row.world;
    }
    Game::S->server = record;
    Engine::Prefs::Set("server_key", key);
    Net::World = world;
}

// Whoever runs one may have been a guest on the other. His own calls itself by its name, and the game that it gives back
// says that it was played there, or nowhere.
TEST_F(TwoServers, NoHostReachesTheGameOnTheOther) {
    FakePhone boris(friends, "Борис");  // so the player has the same number on both
    EXPECT_EQ(boris.Login().world, World(friends)) << "older phones know a server by that alone";
    friends.Data().Run("UPDATE settings SET value = ? WHERE key = 'world'", World(server));
    ASSERT_TRUE(Upload());
    Earn(5000);
    const int64_t home = Game::Money();
    const auto old =
        Sec::Kid(server.PublicKey()) + ":" + World(server);  // as a version without signs wrote it
    Game::S->server = old;
    for (auto& playedOn : {std::string(1 << 20, 'x'), old, std::string()}) {
        GoTo(friends);
        ASSERT_EQ(Net::Me->id, player);
        ASSERT_TRUE(Upload());
        auto given = std::move(*Engine::Json::Read<GameState>(Engine::Json::Write(*Game::S)));
        given.account++;
        given.server = playedOn;
        friends.Data().Run("UPDATE saves SET at = at + 86400, data = ?",
                           CloudSave::Pack(Engine::Json::Write(given)));
        std::string answer = "-";
        CloudSave::Restore([&](auto& error) { answer = error; });
        ASSERT_TRUE(Soon([&] { return answer != "-"; }));
        EXPECT_EQ(Game::S->account, given.account);
        GoTo(server);  // before he has logged in there once more
        EXPECT_EQ(Game::Money(), home) << playedOn.substr(0, 20);
    }
    Engine::Prefs::Save();
    EXPECT_LT(Engine::Files::Size(Engine::Files::Data() + "/prefs.json"), 100'000);
}

// He has listened on the way to the other one: his own calls itself by its name, and gives its sign.
TEST_F(TwoServers, NoHostWhoListensPassesForAnother) {
    setenv("no_proxy", "0.0.0.0", 1);
    const auto open = [](RunningServer& to) {
        return Engine::Strings::Replace(to.Url(), "127.0.0.1", "0.0.0.0");
    };
    FakePhone boris(friends, "Борис");  // so the player has the same number on both
    for (auto* heard : {"world", "worldSecret"})
        friends.Data().Run("UPDATE settings SET value = ? WHERE key = ?",
                           server.Data().Find("SELECT value FROM settings WHERE key = ?", heard).Text(0),
                           heard);
    StartWith(open(server), server.PublicKey());
    ASSERT_TRUE(Plays(server));
    Earn(5000);
    const int64_t home = Game::Money();
    StartWith(open(friends), friends.PublicKey());
    ASSERT_TRUE(Plays(friends));
    driver.Wait(5);
    ASSERT_EQ(Net::Me->id, player);
    Earn(100);
    StartWith(open(server), server.PublicKey());
    ASSERT_TRUE(Plays(server));
    driver.Wait(5);
    EXPECT_EQ(Game::Money(), home);
}

// In the words by which the phone tells itself that there is no copy yet
TEST_F(TwoServers, AHostWhoRefusesHisCopyTakesNoGame) {
    LinkServer host;
    host.routes["/api/save"] = [](auto&) {
        return LinkServer::Reply{Engine::Json::Write(NRes{.error = CloudSave::NoCopy})};
    };
    ASSERT_TRUE(Upload());
    Earn(5000);
    const int64_t home = Game::Money();
    StartWith(host.Url(), LinkServer::PublicKey());
    ASSERT_TRUE(Soon([&] { return !host.Seen("/api/save").empty(); }));
    driver.Wait(5);
    GoTo(server);
    EXPECT_EQ(Game::Money(), home);
}

TEST_F(TwoServers, AHostWhoseServerIsAlwaysAnotherOneFillsNoDiskAndPushesNoGameOut) {
    for (int visit = 0; visit < 2; visit++) {
        Earn(5000);
        const int64_t home = Game::Money();
        GoTo(friends);
        for (int i = 0; i < 6; i++) {
            const auto world = std::to_string(visit) + std::string(1000, static_cast<char>('a' + i));
            friends.Data().Run("UPDATE settings SET value = ? WHERE key = 'world'", world);
            Net::Reconnect();
            ASSERT_TRUE(Soon([&] {
                return CloudSave::MaySync() && Game::S->server == LeftGames::ThisServer() &&
                       Engine::Strings::Contains(Game::S->server, world.substr(0, 10));
            }));
        }
        EXPECT_LE(GamesLeft(), 5);
        GoTo(server);
        EXPECT_EQ(Game::Money(), home);
    }
}

// By it the host could log in elsewhere as his visitor.
TEST_F(TwoServers, EachIsToldAnotherIdOfThePhone) {
    const auto home = Net::DeviceId();
    GoTo(friends);
    const auto there = Net::DeviceId(), guest = std::to_string(Net::Me->id);
    EXPECT_NE(there, home);
    GoTo(server);
    EXPECT_EQ(Net::DeviceId(), home);
    EXPECT_EQ(Net::Me->id, player);

    // The address can be changed in the game, too.
    StartWith(server.Url(), "");
    ASSERT_TRUE(Plays(server));
    EXPECT_EQ(Net::DeviceId(), home);
    RunningServer next;
    Net::SetUrl(next.Url());
    ASSERT_TRUE(Plays(next));
    EXPECT_NE(Net::DeviceId(), home);

    // Older versions had one for all, and noted it for each server that he left.
    friends.Data().Run("UPDATE accounts SET device = ? WHERE id = ?", Server::DeviceHash(home), guest);
    const std::string one = "vendaro_device";
    for (auto* updatedAt : {&server, &friends}) {
        GoTo(*updatedAt);
        Game::S->device = home;
        for (auto* at : {&server, &friends}) {
            for (auto& place : {at->Url(), at->PublicKey()})
                Engine::Prefs::Delete(one + "_" + Sec::Fingerprint(place));
            if (at != updatedAt) Engine::Prefs::Set(one + "_" + Sec::Kid(at->PublicKey()), home);
        }
        Engine::Prefs::Set(one, home);
        RunningServer stranger;
        GoTo(stranger);
        EXPECT_NE(Net::DeviceId(), home);
        GoTo(friends);
        EXPECT_EQ(std::to_string(Net::Me->id), guest);
        GoTo(server);
        EXPECT_EQ(Net::Me->id, player);
    }
}

TEST_F(TwoServers, HisNameOnOneIsNoChangeOfNameOnTheOther) {
    GoTo(friends);
    Game::S->firstName = "Макс";
    Net::Reconnect();
    ASSERT_TRUE(Plays(friends));
    GoTo(server);
    const auto renamed = [](RunningServer& on) {
        return on.Data().Find("SELECT max(renamed) FROM accounts").Number(0);
    };
    EXPECT_EQ(renamed(server), 0);
    EXPECT_EQ(Net::Me->name.find("Макс "), std::string::npos);
    GoTo(friends);
    EXPECT_NE(Net::Me->name.find("Макс "), std::string::npos) << Net::Me->name;
}

// He is still himself at home, whether he hears of it there or at his next visit.
TEST_F(TwoServers, DeletedOnOneHeKeepsHisGameOnTheOther) {
    GoTo(friends);
    const auto guest = Net::Me->id;
    GoTo(server);
    ASSERT_TRUE(Upload());
    Earn(5000);
    const int64_t home = Game::Money();
    Server::GiveOrder(friends.Folder(), {"delete", std::to_string(guest)});
    StartWith(friends);
    EXPECT_TRUE(Sees("Профиль удалён"));
    ASSERT_TRUE(Plays(friends));
    EXPECT_NE(Net::Me->id, guest);
    driver.Tap("Понятно");

    Server::GiveOrder(friends.Folder(), {"delete", std::to_string(Net::Me->id)});
    EXPECT_TRUE(Sees("Профиль удалён"));
    EXPECT_FALSE(Game::S->registered);
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    StartWith(server);
    ASSERT_TRUE(Soon([] { return CloudSave::Conflict; }));
    CloudSave::RestoreNow("");
    ASSERT_TRUE(Soon([&] { return CloudSave::MaySync() && Game::Money() == home; })) << Game::Money() - home;
    EXPECT_EQ(Net::Me->id, player);
}

// Also the host, whose ./play has no key for a server of another folder
TEST_F(TwoServers, WhoBeginsAnewAmongFriendsKeepsHisGameAtHome) {
    Earn(5000);
    const int64_t home = Game::Money();
    for (const auto& key : {friends.PublicKey(), std::string()}) {
        StartWith(friends.Url(), key);
        ASSERT_TRUE(Plays(friends));
        std::string answer = "-";
        Net::DeleteAccount([&](auto& error) { answer = error; });
        ASSERT_TRUE(Soon([&] { return answer.empty(); }));
        Game::ResetGame();
        Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
        ASSERT_TRUE(Plays(friends));
        EXPECT_LT(Game::Money(), home);
        GoTo(server);
        EXPECT_EQ(Game::Money(), home);
        EXPECT_EQ(Net::Me->id, player);
    }
}

// What he brings along is not tied up in what he had begun at home. There it goes on.
TEST_F(TwoServers, WhatWasUnderWayEndsWhereItBegan) {
    const auto said = [](RunningServer& on) {
        return bool(on.Data().Find("SELECT 1 FROM messages WHERE body LIKE '%Привет всем дома%'"));
    };
    for (const bool sameNumber : {false, true}) {
        RunningServer other;
        std::optional<FakePhone> boris;
        if (sameNumber) boris.emplace(other, "Борис");
        const int64_t money = Game::Money();
        Game::S->cars.push_back(Game::NewCar(3, 2012, 0, 50'000, 60));
        ASSERT_EQ(NetGame::ListOnline(*Game::S->cars[0], 100'000, ""), "");
        ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
        const auto listing = std::to_string(Game::S->netHeld[0]->listing);
        server.Data().Script(
            "DELETE FROM messages;"
            "CREATE TRIGGER no_transfer BEFORE INSERT ON transfers BEGIN SELECT RAISE(ABORT, 'trouble'); END;"
            "CREATE TRIGGER no_message BEFORE INSERT ON messages BEGIN SELECT RAISE(ABORT, 'trouble'); END");
        NetGame::Transfer("", anna.id, 1'000'000, "", [](auto&, auto) {});
        ASSERT_TRUE(Sees("повторяем операцию"));
        TgChat::Queue("global", "Привет всем дома!");

        GoTo(other);
        EXPECT_TRUE(Soon([&] { return Game::Money() == money; })) << Game::Money() - money;
        EXPECT_TRUE(Soon([] { return Game::S->netHeld.empty() && Game::S->cars.size() == 1; }));
        driver.Wait(10);
        EXPECT_FALSE(said(other));

        server.Data().Script("DROP TRIGGER no_transfer; DROP TRIGGER no_message");
        const auto route = "/api/market/" + listing + "/buy";
        ASSERT_TRUE(anna.Pay<NListingsRes>(route, NOfferReq{100'000}, 100'000).ok);
        GoTo(server);
        EXPECT_TRUE(Soon([&] { return Game::Money() == money + 100'000; })) << Game::Money() - money;
        EXPECT_TRUE(Soon([] { return Game::S->netHeld.empty() && Game::S->paidOps.empty(); }));
        EXPECT_TRUE(Game::S->cars.empty());
        EXPECT_TRUE(Soon([&] { return said(server); }));
    }
}
