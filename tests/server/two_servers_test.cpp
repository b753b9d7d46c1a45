// Two servers: one at home, and one that friends run. On each the player has a game of its own, and none of them is
// ever lost or mixed with the other.
#include "Engine/App.h"
#include "Engine/Microphone.h"
#include "Engine/Resources.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Net/Link/Channels.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/ServerFolders.h"
#include "Net/Sync/Social.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/NetTrade.h"
#include "Net/Trade/Transfers.h"
#include "UI/Chat/Outbox.h"
#include "UI/Chat/TgChat.h"
#include "UI/Music/MyMusic.h"
#include "UI/Music/RadioPlayer.h"
#include "UI/Voice/VoiceAudio.h"
#include "fault_proxy.h"
#include "phone_here.h"
#include "server/Players/Players.h"
#include "source_file.h"

namespace {

class TwoServers : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        ASSERT_TRUE(Soon([] { return CloudSave::MaySync(); }));
    }
    void TearDown() override {
        Engine::Files::SetFault({});
        PhoneHere::TearDown();
    }
    // As the program does at its start. False: it stays with the last one.
    bool Open(const std::string& url, const std::string& key = "") {
        ServerFolders::GoTo(url, key);
        driver.Wait(0.1);
        AccountGate::Excuse();
        Phone::I->Unlock();
        return Net::BaseUrl() == url;
    }
    bool Plays() {
        return Soon([] { return CloudSave::MaySync() && Game::S->listsKnown; });
    }
    void GoTo(RunningServer& to) {
        ASSERT_TRUE(Open(to.Url()));
        ASSERT_TRUE(Plays());
        ASSERT_EQ(World(to), ServerFolders::DataIn(Game::S->server));
    }
    // The same one over the network: there others may listen, and answer.
    static std::string Afar(const std::string& url) {
        setenv("no_proxy", "0.0.0.0", 1);
        return Engine::Strings::Replace(url, "127.0.0.1", "0.0.0.0");
    }
    static std::string World(RunningServer& of) {
        return of.Data().Find("SELECT value FROM settings WHERE key = 'world'").Text(0);
    }
    bool Upload() {
        std::string answer = "-";
        CloudSave::UploadInTheEnd([&](auto& error) { answer = error; });
        return Soon([&] { return answer != "-"; }) && answer.empty();
    }
    // The game that he has at home moves to another folder. In its place is one that no server has let in yet.
    void FirstGameIsOf(RunningServer& other, const std::string& address, const std::string& lastName) {
        using namespace Engine;
        const auto first = Files::Home(), home = first + "/guest/home";
        ASSERT_TRUE(Game::SaveNow() && Prefs::Save() && Files::MakeFolder(home));
        for (auto* file : {"/vendaro_save.json", "/prefs.json"})
            ASSERT_TRUE(Files::Copy(first + file, home + file));
        const std::vector<ServerFolders::Server> known = {{.folder = "guest/home",
                                                           .key = server.PublicKey(),
                                                           .data = World(server),
                                                           .addresses = {server.Url()}},
                                                          {.key = other.PublicKey(), .addresses = {address}}};
        Files::Write(first + "/servers.json", Json::Write(known));
        for (auto* his : {"vendaro_device", "vendaro_save_player"}) Prefs::Delete(his);
        Game::ResetGame();
        Game::Register(lastName, "Максим", "Игоревич", 0, 0, "");
    }
    static void Earn(int64_t amount) { Game::Receive(amount, "Перевод от Анна Орлова"); }

    RunningServer friends;
};

}  // namespace

TEST_F(TwoServers, EachHasAGameOfItsOwn) {
    const auto phone = Net::DeviceId(), photo = std::string("/avatar.jpg");
    Engine::Files::Write(Engine::Files::Data() + photo, "no picture");
    Engine::Prefs::Set("kb_words", "мурзилка");
    for (const bool sameNumber : {false, true}) {
        RunningServer other(-3600);  // few clocks are right
        std::optional<FakePhone> boris;
        if (sameNumber) boris.emplace(other, "Борис");  // as Anna is the first at home
        int64_t home = Game::Money(), there = home;
        for (int round = 1; round < 3; round++) {
            GoTo(other);
            EXPECT_EQ(Net::Me->id == player, sameNumber);
            EXPECT_NE(Net::DeviceId(), phone) << "by it the host could log in at home";
            EXPECT_EQ(Game::Money(), there) << "he brings his game along, and finds it again";
            EXPECT_TRUE(Engine::Files::Exists(Engine::Files::Data() + photo));
            EXPECT_EQ(Engine::Prefs::Text("kb_words"), "мурзилка");
            Earn(1000 * round);  // the last minutes are on his phone alone
            there = Game::Money();

            GoTo(server);
            EXPECT_EQ(Net::Me->id, player);
            EXPECT_EQ(Game::Money(), home);
            Earn(10 * round);
            home = Game::Money();
        }
    }
}

TEST_F(TwoServers, AFirstVisitMayBeCutOffAtAnyStep) {
    Earn(5000);
    const int64_t money = Game::Money();
    for (int step = 0, ready = false; !ready; step++) {
        Engine::Files::SetFault([left = std::make_shared<std::atomic<int>>(step)](auto, auto& path) {
            return path.find("/guest/") == path.npos || (*left)-- > 0;
        });
        ready = Open(friends.Url());
        Engine::Files::SetFault({});
        EXPECT_EQ(Game::Money(), money) << step;
        GoTo(server);
        EXPECT_EQ(Game::Money(), money) << step;
    }
    GoTo(friends);
    EXPECT_EQ(Game::Money(), money);
    // With a full disk he stays, and so does what he has earned since.
    Earn(100);
    Engine::Files::SetFault([](auto, auto&) { return false; });
    EXPECT_FALSE(Open(server.Url()));
    Engine::Files::SetFault({});
    EXPECT_EQ(Game::Money(), money + 100);
}

TEST_F(TwoServers, AServerIsKnownAtAnyAddress) {
    Earn(5000);
    const int64_t money = Game::Money();
    const auto isHimself = [&](const std::string& address, const std::string& key, int64_t who, int64_t has) {
        ASSERT_TRUE(Open(address, key));
        ASSERT_TRUE(Plays());
        EXPECT_EQ(Net::Me->id, who) << address;
        EXPECT_EQ(Game::Money(), has) << address;
    };
    isHimself(Afar(server.Url()), "", player, money);
    isHimself(Engine::Strings::Replace(server.Url(), "127.0.0.1", "localhost"), "", player, money);
    // That of this machine may also lose its key, or begin anew: then he brings it the only game there is.
    server.Restart(0, [&] { server.Data().Run("DELETE FROM server_key"); });
    isHimself(server.Url(), "", player, money);
    for (auto& world : {std::string("another"), World(server)}) {
        server.Data().Run("UPDATE settings SET value = ? WHERE key = 'world'", world);
        isHimself(server.Url(), "", player, money);
    }
    // He gets the key together with the news that the address is another one. He needn't name it again.
    FaultProxy door(friends.Port());
    ASSERT_TRUE(Open(Afar("http://127.0.0.1:" + door.Port())));
    ASSERT_TRUE(Plays());
    const auto guest = Net::Me->id;
    isHimself(server.Url(), "", player, money);
    isHimself(Afar(friends.Url()), friends.PublicKey(), guest, money);
    const auto folder = Engine::Files::Data();
    Earn(100);
    isHimself(server.Url(), "", player, money);
    for (auto* lost : {"/prefs.json", "/prefs.json.bak"}) Engine::Files::Remove(folder + lost);
    isHimself(Afar(friends.Url()), "", guest, money + 100);
}

// Each user of the machine has his own server, at the first port that is free that evening. His father's may be there today.
TEST_F(TwoServers, ThoseOfTwoUsersMayChangePorts) {
    FaultProxy first(friends.Port()), second(server.Port());
    const auto swapped = [&](bool yes) {
        GoTo(server);  // the game is closed meanwhile
        first.LeadTo((yes ? server : friends).Port());
        second.LeadTo((yes ? friends : server).Port());
    };
    const auto plays = [this](FaultProxy& at, RunningServer& on, int64_t money) {
        ASSERT_TRUE(Open("http://127.0.0.1:" + at.Port()));
        ASSERT_TRUE(Plays());
        EXPECT_EQ(ServerFolders::DataIn(Game::S->server), World(on));
        EXPECT_EQ(Game::Money(), money);
    };
    const auto fathersPlayers = [this] {
        return friends.Data().Find("SELECT count(*) FROM accounts WHERE device <> ''").Number(0);
    };
    plays(second, server, Game::Money());
    Earn(5000);
    const int64_t money = Game::Money();
    swapped(true);
    plays(first, server, money);
    EXPECT_EQ(fathersPlayers(), 0);
    plays(second, friends, money);  // he joins it on purpose
    Earn(100);
    swapped(false);
    plays(second, server, money);
    plays(first, friends, money + 100);
    EXPECT_EQ(fathersPlayers(), 1);
}

// What a server calls its data, every user of the machine can ask it: his father's may say the same of itself. So ./play
// leads to that one as to a friend's.
TEST_F(TwoServers, AnotherUsersServerDoesNotPassForHisOwn) {
    GoTo(server);
    const auto atHome = Net::DeviceId();
    friends.Data().Run("UPDATE settings SET value = ? WHERE key = 'world'", World(server));
    ASSERT_TRUE(Open(Afar(friends.Url())));
    ASSERT_TRUE(Plays());
    EXPECT_NE(Net::DeviceId(), atHome) << "by it the other one could log in at home";
}

TEST_F(TwoServers, AnUpdateKnowsAKeyThatAMessengerHadWrapped) {
    const auto address = Afar(friends.Url()), key = friends.PublicKey();
    ASSERT_TRUE(Open(address, std::string(key).insert(76, "\r\n")));  // older versions kept it so
    const auto folder = Engine::Files::Data();
    ASSERT_TRUE(Open(address, key));
    EXPECT_EQ(Engine::Files::Data(), folder);
    EXPECT_EQ(Sec::ServerKey(), key);
}

// As when an older server's data came back without the key's file
TEST_F(TwoServers, AFriendMayLoseHisServersKeyAndFindItAgain) {
    ASSERT_TRUE(Open(Afar(friends.Url())));
    ASSERT_TRUE(Plays());
    const int64_t guest = Net::Me->id;
    const auto key = friends.Data().Find("SELECT pem FROM server_key").Text(0);
    for (const bool found : {false, true}) {
        Earn(5000);
        ASSERT_TRUE(Upload());
        const int64_t money = Game::Money();
        friends.Restart(0, [&] {
            auto data = friends.Data();
            data.Run("DELETE FROM server_key");
            if (found) data.Run("INSERT INTO server_key VALUES(1, ?)", key);
        });
        ASSERT_TRUE(Open(Afar(friends.Url())));
        ASSERT_TRUE(Plays());
        EXPECT_EQ(Net::Me->id, guest) << found;
        EXPECT_EQ(Game::Money(), money) << found;
    }
}

// The friend's machine is lost. Who has played there since the backup goes on with his newest game.
TEST_F(TwoServers, ABackupIsAllThatAFriendsServerNeeds) {
    ASSERT_TRUE(Open(Afar(friends.Url()), friends.PublicKey()));
    ASSERT_TRUE(Plays());
    ASSERT_TRUE(Upload());
    const auto folder = friends.Folder(), copy = folder + ".copy", key = friends.PublicKey();
    friends.Data().Run("VACUUM INTO ?", copy);
    const int64_t guest = Net::Me->id;
    Earn(5000);
    const int64_t money = Game::Money();
    GoTo(server);
    friends.Restart(0, [&] {
        for (auto& name : Engine::Files::List(folder)) Engine::Files::Remove(folder + "/" + name);
        Engine::Files::Rename(copy, folder + "/server.db");
    });
    EXPECT_EQ(friends.PublicKey(), key);
    ASSERT_TRUE(Open(Afar(friends.Url())));
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Net::Me->id, guest);
    EXPECT_EQ(Game::Money(), money);
}

TEST_F(TwoServers, AnotherOneMayTakeTheAddressWhileHePlays) {
    FaultProxy door(server.Port());
    const auto here = "http://127.0.0.1:" + door.Port();
    for (auto& address : {here, Afar(here)}) {
        ASSERT_TRUE(Open(address));
        ASSERT_TRUE(Plays());
        Earn(5000);
        const int64_t home = Game::Money();
        std::optional<int64_t> there;  // his money among friends
        for (auto* to : {&friends, &server, &friends, &server}) {
            door.LeadTo(to->Port());
            Net::Reconnect();
            const auto arrived = [&] {
                return CloudSave::MaySync() && ServerFolders::DataIn(Game::S->server) == World(*to);
            };
            ASSERT_TRUE(driver.WaitFor(arrived, 60)) << address;
            if (to == &server) {
                EXPECT_EQ(Game::Money(), home) << address;
                continue;
            }
            if (there) EXPECT_EQ(Game::Money(), *there) << address;
            Earn(100);
            there = Game::Money();
        }
    }
}

TEST_F(TwoServers, WhoTellsAnotherKeyEachTimeDoesNotFillTheDisk) {
    ASSERT_TRUE(Open(Afar(friends.Url())));
    for (int i = 0; i < 12; i++) {
        Game::S->server = ServerFolders::ThisServer();  // he has let him in
        ServerFolders::Heard({.publicKey = Engine::Crypto::Base64(Engine::Crypto::RandomBytes(256))});
        driver.Wait(31);
    }
    EXPECT_LT(Engine::Files::List(Engine::Files::Home() + "/guest").size(), 7);
}

// He calls himself by the name of the other, his visitor by the same number, and gives back what he likes.
TEST_F(TwoServers, NoHostReachesTheGameOnTheOther) {
    FakePhone boris(friends, "Борис");
    friends.Data().Run("UPDATE settings SET value = ? WHERE key = 'world'", World(server));
    ASSERT_TRUE(Upload());
    Earn(5000);
    const int64_t home = Game::Money();
    const auto playedOn = Game::S->server;
    ASSERT_TRUE(Open(Afar(friends.Url()), friends.PublicKey()));
    ASSERT_TRUE(Plays());
    ASSERT_EQ(Net::Me->id, player);
    ASSERT_TRUE(Upload());
    auto given = std::move(*Engine::Json::Read<GameState>(Engine::Json::Write(*Game::S)));
    given.account = 1;
    given.server = playedOn;
    friends.Data().Run("UPDATE saves SET at = at + 86400, data = ?",
                       CloudSave::Pack(Engine::Json::Write(given)));
    CloudSave::RestoreNow("");
    ASSERT_TRUE(Soon([] { return CloudSave::MaySync() && Game::S->account == 1; }));
    GoTo(server);
    EXPECT_EQ(Game::Money(), home);

    // One evening another one stands where he was given a key: nobody types the password of that account for him.
    FaultProxy door(friends.Port());
    const auto address = Afar("http://127.0.0.1:" + door.Port());
    ASSERT_TRUE(Open(address, friends.PublicKey()));
    ASSERT_TRUE(Plays());
    const auto folder = Engine::Files::Data();
    door.LeadTo(server.Port());
    ASSERT_TRUE(Open(address));
    driver.Wait(60);
    EXPECT_EQ(Engine::Files::Data(), folder);
    EXPECT_FALSE(Net::Me);
    // Once he has been given that one's key, too, both may take turns there.
    ASSERT_TRUE(Open(address, server.PublicKey()));
    for (auto* to : {&friends, &server}) {
        door.LeadTo(to->Port());
        ASSERT_TRUE(Open(address));
        EXPECT_TRUE(Plays());
        EXPECT_EQ(Engine::Files::Data() == folder, to == &friends);
    }
}

// He is still himself at home, and begins anew there where he was deleted, also if he closes the game before.
TEST_F(TwoServers, DeletedOnOneHeKeepsHisGameOnTheOther) {
    Earn(5000);
    const int64_t home = Game::Money();
    GoTo(friends);
    const auto guest = Net::Me->id;
    Server::GiveOrder(friends.Folder(), {"delete", std::to_string(guest)});
    EXPECT_TRUE(Sees("Профиль удалён"));
    ASSERT_TRUE(Open(friends.Url()));
    EXPECT_FALSE(Game::S->registered);
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    ASSERT_TRUE(Plays());
    EXPECT_NE(Net::Me->id, guest);
    GoTo(server);
    EXPECT_EQ(Net::Me->id, player);
    EXPECT_EQ(Game::Money(), home);
}

// A friend's first evening: the server is off, a firewall stands there, or it gets his login and he no answer. He plays on at
// home, tries once more, and is let in after a week.
TEST_F(TwoServers, AServerGetsTheGameThatHeHasWhenItLetsHimIn) {
    const auto accounts = [&] {
        return friends.Data().Find("SELECT count(*) FROM accounts WHERE device <> ''").Number(0);
    };
    FaultProxy door(friends.Port());
    const auto there = Afar("http://127.0.0.1:" + door.Port());
    for (const bool off : {true, false, true}) {
        door.LeadTo(off ? 1 : friends.Port());
        door.LoseAnswersTo("/api/auth/guest");
        ASSERT_TRUE(Open(there, friends.PublicKey()));
        if (!off) ASSERT_TRUE(Soon([&] { return accounts() == 1; }));
        driver.Wait(10);
        EXPECT_TRUE(driver.Sees("Нет подключения"));
        GoTo(server);
        Earn(5000);
        Engine::Files::Write(Engine::Files::Data() + "/avatar.jpg", std::to_string(Game::Money()));
    }
    const int64_t money = Game::Money();
    door.LeadTo(1);
    ASSERT_TRUE(Open(there));  // he waits there until it runs
    EXPECT_FALSE(Plays());
    door.LoseAnswersTo("");
    door.LeadTo(friends.Port());
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Game::Money(), money);
    EXPECT_EQ(Engine::Files::Read(Engine::Files::Data() + "/avatar.jpg"), std::to_string(money));
    EXPECT_EQ(accounts(), 1) << "it had heard him before";
    // From now on each game goes its own way.
    Earn(100);
    GoTo(server);
    Earn(5000);
    ASSERT_TRUE(Open(there));
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Game::Money(), money + 100);
}

// He tries one friend's server with the other one's key: neither has let him in.
TEST_F(TwoServers, NorDoesATryWithAWrongKeyHoldHisGame) {
    RunningServer other;
    ASSERT_TRUE(Open(Afar(other.Url()), friends.PublicKey()));
    driver.Wait(1);
    EXPECT_FALSE(Net::Me);
    for (auto* to : {&other, &friends}) {
        GoTo(server);
        Earn(5000);
        const int64_t money = Game::Money();
        ASSERT_TRUE(Open(Afar(to->Url()), to->PublicKey()));
        ASSERT_TRUE(Plays());
        EXPECT_EQ(Game::Money(), money);
    }
}

// Tonight that server is off where he was long ago. They meet on another one.
TEST_F(TwoServers, NorIsAnOldGameThePresentOneWhereNobodyLetsHimIn) {
    const auto there = friends.Url();
    GoTo(friends);
    GoTo(server);
    Earn(5000);
    const int64_t money = Game::Money();
    friends.Restart(0, [&] { ASSERT_TRUE(Open(there)); });
    RunningServer next;
    GoTo(next);
    EXPECT_EQ(Game::Money(), money);
}

// Both friends' key files are called public.key. He mixes them up before he has ever been at either, or after that.
TEST_F(TwoServers, NorIsItWhereHeHasNamedItsKeyByMistake) {
    for (const bool before : {true, false}) {
        RunningServer one, other;
        const auto mixThemUp = [&] {
            ASSERT_TRUE(Open(Afar(other.Url()), one.PublicKey()));
            driver.Wait(1);
            EXPECT_FALSE(Net::Me);
        };
        if (before) mixThemUp();
        ASSERT_TRUE(Open(Afar(one.Url()), one.PublicKey()));
        ASSERT_TRUE(Plays());
        GoTo(server);
        Earn(5000);
        const int64_t money = Game::Money();
        if (!before) mixThemUp();
        ASSERT_TRUE(Open(Afar(other.Url()), other.PublicKey()));
        ASSERT_TRUE(Plays());
        EXPECT_EQ(Game::Money(), money) << before;
        GoTo(server);
    }
}

// The key of his friends' next server comes before it runs. He tries it at once, and plays on where they are.
TEST_F(TwoServers, TheNextServerAtAnAddressGetsTheGameOfTheLastOne) {
    RunningServer next;
    FaultProxy door(friends.Port());
    const auto there = Afar("http://127.0.0.1:" + door.Port());
    for (const int runs : {friends.Port(), 1, friends.Port()}) {
        door.LeadTo(runs);
        ASSERT_TRUE(Open(there, (runs == 1 ? next : friends).PublicKey()));
        driver.Wait(1);
        if (runs == 1) continue;
        ASSERT_TRUE(Plays());
        Earn(5000);
    }
    const int64_t money = Game::Money();
    GoTo(server);
    door.LeadTo(next.Port());
    ASSERT_TRUE(Open(there, next.PublicKey()));
    ASSERT_TRUE(Soon([&] { return ServerFolders::DataIn(Game::S->server) == World(next); }));
    EXPECT_EQ(Game::Money(), money);
}

// Nothing is lost when the copy of a second try is cut off, nor is he let in with half of it.
TEST_F(TwoServers, ASecondTryMayBeCutOffAtAnyStep) {
    const auto there = Afar("http://127.0.0.1:1");
    for (int step = 0, ready = false; !ready; step++) {
        ASSERT_TRUE(Open(there));
        GoTo(server);
        Earn(100);
        const int64_t money = Game::Money();
        Engine::Files::SetFault([left = std::make_shared<std::atomic<int>>(step)](auto, auto& path) {
            return path.find("/guest/") == path.npos || (*left)-- > 0;
        });
        ready = Open(there);
        Engine::Files::SetFault({});
        EXPECT_EQ(Game::Money(), money) << step;
        ASSERT_TRUE(Open(there));
        EXPECT_EQ(Game::Money(), money) << step;
        GoTo(server);
        EXPECT_EQ(Game::Money(), money) << step;
    }
}

// He has closed the first page at home, and registers among friends. Their server hears him, but he gets no answer.
TEST_F(TwoServers, WhoBeginsAmongFriendsInVainGoesOnAtHome) {
    for (auto* his : {"vendaro_device", "vendaro_save_player"}) Engine::Prefs::Delete(his);
    Game::ResetGame();
    FaultProxy door(friends.Port());
    door.LoseAnswersTo("/api/auth/guest");
    const auto there = Afar("http://127.0.0.1:" + door.Port());
    ASSERT_TRUE(Open(there, friends.PublicKey()));
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    const auto id = [](RunningServer& on) {
        return on.Data().Find("SELECT device FROM accounts ORDER BY id DESC").Text(0);
    };
    ASSERT_TRUE(Soon([&] { return !id(friends).empty(); }));
    GoTo(server);
    EXPECT_NE(id(server), id(friends)) << "by it their host could log in at home";
    Earn(5000);
    const int64_t home = Net::Me->id, money = Game::Money();

    door.LoseAnswersTo("");
    ASSERT_TRUE(Open(there));
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Game::Money(), money);
    EXPECT_EQ(friends.Data().Find("SELECT count(*) FROM accounts").Number(0), 1) << "it had heard him before";
    Earn(100);
    GoTo(server);
    EXPECT_EQ(Net::Me->id, home);
    EXPECT_EQ(Game::Money(), money);
}

// Earlier versions left his first game with their server then, and he had a copy of it at home.
TEST_F(TwoServers, AnUpdateKnowsWhereHeHadBegunInVain) {
    const auto there = Afar(friends.Url());
    const double began = Game::S->startTime;
    FirstGameIsOf(friends, there, "Орлов");
    Game::S->startTime = began;
    GoTo(server);
    EXPECT_EQ(Net::Me->id, player);
    Earn(5000);
    const int64_t money = Game::Money();
    ASSERT_TRUE(Open(there));
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Game::Money(), money);
    Earn(100);
    GoTo(server);
    EXPECT_EQ(Game::Money(), money);
}

TEST_F(TwoServers, WhoHasBegunAnewStaysTheNewOneWhenHeClosesTheGameAtOnce) {
    const auto there = Afar(friends.Url());
    FirstGameIsOf(friends, there, "Петров");
    GoTo(server);
    ASSERT_TRUE(Open(there));
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Game::S->lastName, "Петров");
}

// As who has built the game at home, and begins among friends. He has tried their server before it ran.
TEST_F(TwoServers, HeBringsHisGameToAFirstPage) {
    const auto there = friends.Url();
    friends.Restart(0, [&] {
        ASSERT_TRUE(Open(there));
        GoTo(server);
    });
    Game::ResetGame();
    for (auto* his : {"vendaro_device", "vendaro_save_player"}) Engine::Prefs::Delete(his);
    ASSERT_TRUE(Open(there));
    EXPECT_EQ(Engine::Files::Data(), Engine::Files::Home()) << "with the phone's settings";
    EXPECT_FALSE(Game::S->registered);
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    ASSERT_TRUE(Plays());
    Earn(5000);
    const int64_t money = Game::Money();
    GoTo(server);
    EXPECT_EQ(Game::Money(), money);
}

// Once all games lay in one folder, and before that there was one for all servers.
TEST_F(TwoServers, AnUpdateKeepsEachAccountAndItsGame) {
    const auto was = [](RunningServer& on) { return Sec::Kid(on.PublicKey()) + ":" + World(on) + ".sign"; };
    const auto forgetFolders = [] {
        Engine::Files::RemoveFolder(Engine::Files::Home() + "/guest");
        Engine::Files::Remove(Engine::Files::Home() + "/servers.json");
    };
    GoTo(friends);
    Earn(5000);
    const int64_t guest = Net::Me->id, there = Game::Money();
    Game::S->server = was(friends);
    const NSaveRes left{.data = CloudSave::Pack(Game::Signed(Engine::Json::Write(*Game::S)))};
    GoTo(server);
    const int64_t home = Game::Money();
    const auto file = Engine::Files::Home() + "/vendaro_save.left-1.json";
    Engine::Files::Write(file, Engine::Json::Write(left));
    Game::S->server = was(server);
    // After he had begun anew among friends the phone had another id, and noted that of home.
    Engine::Prefs::Set("vendaro_device_" + Sec::Kid(server.PublicKey()), Net::DeviceId());
    Engine::Prefs::Set("vendaro_device", "the one among friends");
    forgetFolders();
    EXPECT_EQ(ServerFolders::LastAddress(), server.Url()) << "who names none goes where he was";
    GoTo(friends);
    EXPECT_EQ(Net::Me->id, guest);
    EXPECT_EQ(Game::Money(), there);
    GoTo(server);
    EXPECT_EQ(Net::Me->id, player);
    EXPECT_EQ(Game::Money(), home);

    // All servers were told the same id of the phone. He has played among friends last.
    Engine::Files::Remove(file);
    friends.Data().Run("UPDATE accounts SET device = ? WHERE id = ?", Sec::DeviceHash(Net::DeviceId()),
                       guest);
    ASSERT_TRUE(Upload());
    Earn(5000);
    Game::S->server = was(friends);
    Game::S->player = guest;
    forgetFolders();
    GoTo(server);
    EXPECT_EQ(Net::Me->id, player);
    EXPECT_EQ(Game::Money(), home) << "as he has left it there";
    GoTo(friends);
    EXPECT_EQ(Net::Me->id, guest);
    EXPECT_EQ(Game::Money(), home + 5000);
}

// Once they had one folder, and one id of the phone, at an address where they took turns.
TEST_F(TwoServers, AnUpdateTellsThoseAtOneAddressApart) {
    FaultProxy door(friends.Port());
    const auto address = Afar("http://127.0.0.1:" + door.Port());
    ASSERT_TRUE(Open(address));
    ASSERT_TRUE(Plays());
    const int64_t guest = Net::Me->id, there = Game::Money();
    const auto id = Net::DeviceId();
    server.Data().Run("UPDATE accounts SET device = ? WHERE id = ?", Sec::DeviceHash(id), player);
    Engine::Prefs::Set("device_before", "one from a still older version");
    auto known = Engine::Json::Read<std::vector<ServerFolders::Server>>(
        *Engine::Files::Read(Engine::Files::Home() + "/servers.json"));
    known->resize(1);
    Engine::Files::Write(Engine::Files::Home() + "/servers.json", Engine::Json::Write(*known));
    ASSERT_TRUE(Upload());

    door.LeadTo(server.Port());
    ASSERT_TRUE(Open(address));
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Net::Me->id, player);
    EXPECT_NE(Net::DeviceId(), id);
    door.LeadTo(friends.Port());
    ASSERT_TRUE(Open(address));
    ASSERT_TRUE(Plays());
    EXPECT_EQ(Net::Me->id, guest);
    EXPECT_EQ(Game::Money(), there);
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

// Each numbers its lots and players by itself.
TEST_F(TwoServers, NumbersOfTheOneMeanNothingOnTheOther) {
    FakePhone boris(friends, "Борис");
    static constexpr int64_t lot = 77;
    const auto putUp = [](RunningServer& on, int32_t model) {
        on.Data().Run("DELETE FROM lots");
        on.Data().Run(
            "INSERT INTO lots(id, kind, created, ends, current, start, step, buyNow, botMax, region, pub, secret, "
            "owner, maker) VALUES(?1, 0, 1, 9000000000, 900000, 900000, 1, 0, 0, -1, ?2, ?2, 0, 0)",
            lot, Engine::Json::Write(Lot{.model = model, .year = 2010}));
    };
    const auto seesLot = [this](int32_t model) {
        NetTrade::Kick(NetTrade::Cars);
        return Soon([model] {
            const auto seen = Game::ById(Game::S->lots, int32_t(lot));
            return seen && seen->model == model;
        });
    };
    const auto hasPapers = [&](RunningServer& on) {
        return Soon([&] {
            return !on.Data().Find("SELECT docs FROM papers WHERE account = ?", player).Text(0).empty();
        });
    };
    putUp(server, 7);
    putUp(friends, 9);
    EXPECT_TRUE(seesLot(7));
    EXPECT_TRUE(hasPapers(server));
    TgChat::Hide(lot);  // a message
    GoTo(friends);
    ASSERT_EQ(Net::Me->id, player);
    EXPECT_TRUE(seesLot(9));
    EXPECT_TRUE(hasPapers(friends));
    EXPECT_FALSE(TgChat::Hidden(lot));
}

// An answer comes in the last moment, while all workers are busy: they would find another folder when they come to it.
TEST_F(TwoServers, WhatIsSavedAsHeLeavesStaysThere) {
    GoTo(friends);
    Earn(5000);
    const int64_t there = Game::Money();
    GoTo(server);
    const auto folder = Engine::Files::Data();
    std::atomic<bool> busy = true;
    ServerFolders::GoTo(friends.Url());
    for (int i = 0; i < 8; i++)
        Engine::Worker::Start([&busy] {
            while (busy) usleep(1000);
            return true;
        });
    Earn(100);
    const int64_t home = Game::Money();
    Game::Save();
    for (int i = 0; i < 100 && Engine::Files::Data() == folder; i++) Engine::App::Step(1 / 60.0f);
    busy = false;
    driver.Wait(0.1);
    EXPECT_EQ(Game::Money(), there);
    AccountGate::Excuse();
    GoTo(server);
    EXPECT_EQ(Game::Money(), home);
}

TEST_F(TwoServers, HeHearsRecordsAndCountsOnTheOneWhereHeIs) {
    const auto song = SourceFile("tests/engine/fixtures/tone.ogg"), assets = TestFolder() + "/assets";
    const auto put = [&](const std::string& folder, const std::string& name) {
        return Engine::Files::MakeFolder(folder) && Engine::Files::Copy(song, folder + "/" + name);
    };
    ASSERT_TRUE(put(assets + "/VendaroRadio", "hit.bytes"));
    Engine::Resources::SetFolder(assets);  // for the servers
    Engine::Microphone::Speak(song);
    RunningServer other;
    FakePhone boris(friends, "Борис");
    friends.Data().Run("INSERT INTO models_owned(account, model) VALUES(?, 0)", boris.id);
    for (auto* on : {&friends, &other, &friends}) {
        GoTo(*on);
        EXPECT_FALSE(VoiceAudio::Recording());
        EXPECT_TRUE(Soon([&] { return Net::CarCount(0) == (on == &friends); }));
        const NRadioStation here{.id = "hit", .urls = {on->Url() + "/radio/hit"}};
        EXPECT_TRUE(Soon([&] {
            RadioPlayer::LoadList();
            const auto hit = RadioPlayer::Find("hit");
            return hit && hit->urls == here.urls;
        }));
        EXPECT_TRUE(RadioPlayer::State == RadioPlayer::St::Off || RadioPlayer::Current->urls == here.urls);
        RadioPlayer::Play(here);
        VoiceAudio::StartRecording({}, {});
        EXPECT_TRUE(Soon(VoiceAudio::Recording));
        RadioPlayer::LoadList(true);  // the answer is still on its way as he goes over
    }
    // His own music is the same everywhere, and plays on.
    EXPECT_TRUE(put(Engine::Files::Home() + "/mymusic", "1.ogg"));
    MyMusic::Forget();
    MyMusic::Play(0);
    EXPECT_TRUE(Soon(MyMusic::Playing));
    GoTo(other);
    driver.Wait(1);
    EXPECT_TRUE(MyMusic::Playing());
    EXPECT_EQ(RadioPlayer::State, RadioPlayer::St::Off);
    MyMusic::Stop();
    Engine::Microphone::Speak("");
    Engine::Resources::SetFolder("");
}
