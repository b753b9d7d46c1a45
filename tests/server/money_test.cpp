// Hundreds of purchases over a bad line while phones and servers die at any moment. In the end the player
// holds exactly what the server has sold him, and has paid exactly for that.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Payments.h"
#include "Game/Registration.h"
#include "Game/Save.h"
#include "Net/PaidOps.h"
#include "Net/Session.h"
#include "actors.h"
#include "fault_proxy.h"
#include "server/GameServer.h"

namespace fs = std::filesystem;
using namespace Engine;

namespace {

constexpr int64_t StartMoney = 1'000'000'000;

struct Purchase {
    std::string key;  // by which the phone knows it
    FIELDS(key)
};

// The server, with a shop ---------------------------------------------------------------------------------

void AddShop(Server::Routes& routes) {
    routes.Post<Purchase, NRes>("/api/test/buy", [](Server::Call& call, const Purchase& order, NRes&) {
        if (call.paid % 7 == 0) throw Server::Refuse("Раскупили");
        call.db.Run("INSERT INTO sold(key, price) VALUES(?, ?)", order.key, call.paid);
    });
}

int Shop(const std::vector<std::string>& words) {
    Log::SetQuiet(true);
    Server::Options options;
    options.folder = words[0];
    options.port = *Strings::ToInt(words[1]);
    options.moreRoutes = AddShop;
    Server::GameServer server(options);
    server.db.Script("CREATE TABLE IF NOT EXISTS sold(key TEXT NOT NULL, price INTEGER NOT NULL)");
    Files::WriteSafely(options.folder + "/public.key", server.PublicKey());
    server.Run();
    return 0;
}
const bool shopKnown = Actors::Add("shop", Shop);

// The phone, with a player who buys without end ("buy"), or settles and leaves ("leave"), or buys one thing
// for a price and dies at a step on the disk ("700:3")
// ----------------------------------------

void Keep(const std::string& key) {
    Game::S->tenderHist.push_back(key);
    Game::Save();
}

void Buy(int& open, int64_t price) {
    const auto key = Crypto::Guid();
    open++;
    Game::S->account -= price;
    Net::PostPaid<NRes>("/api/test/buy", Purchase{key}, price, "Возврат: лавка",
                        Net::Callback<NRes>([key, &open](auto reply) {
                            open--;
                            if (reply->ok) Keep(key);
                        }),
                        key);
}

bool AllSettled() {
    return Net::Ready() && Game::S->paidOps.empty() &&
           !Strings::Contains(Prefs::Text("vendaro_paid_pending"), "\"op\":");
}

void DieAt(int64_t step) {
    Files::SetFault([left = std::make_shared<std::atomic<int64_t>>(step)](auto, auto&) {
        if (--*left == 0) _exit(9);
        return true;
    });
}

int Phone(const std::vector<std::string>& words) {
    const auto last = Strings::Split(words[3], ":");
    std::optional<int64_t> price = Strings::ToInt(last[0]);  // of the one thing still to buy
    const bool leaves = price || words[3] == "leave";
    Log::SetQuiet(true);
    App::Options options;
    options.screen = options.audio = false;
    options.stepped = true;
    options.dataFolder = words[0];
    options.cacheFolder = words[0] + "/cache";
    if (!App::Start(options)) return 1;
    Prefs::Set("vendaro_server", "http://127.0.0.1:" + words[1]);
    Prefs::Set("server_key", Files::Read(words[2] + "/public.key").value_or(""));
    Net::Start();
    Game::Load();
    if (!Game::S->registered) {
        Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
        Game::S->account = StartMoney;
        Game::SaveNow();
    }
    Net::Recover.Add(Keep);
    Net::Init();
    int open = 0;
    for (int left = 100000; left > 0 && !(leaves && !price && !open && AllSettled()); left--) {
        App::Step(1 / 60.0f);
        usleep(100);
        if (!leaves && open < 3 && Net::Ready() && Game::R.Next(4) == 0) Buy(open, Game::R.Range(100, 1000));
        if (price && AllSettled()) {
            DieAt(*Strings::ToInt(last[1]));
            Buy(open, *std::exchange(price, {}));
        }
    }
    const bool settled = AllSettled();
    App::Stop();
    Game::SaveNow();
    return settled ? 0 : 3;
}
const bool phoneKnown = Actors::Add("phone", Phone);

int FreePort() {
    return *Strings::ToInt(TinyServer([](Connection&) {}).Port());
}

struct Sold {
    std::vector<std::string> keys;
    int64_t money = 0;
};
Sold Sales(const std::string& folder) {
    Server::Database db(folder + "/server.db");
    Sold sold;
    for (auto row = db.Find("SELECT key, price FROM sold ORDER BY key"); row; row.Next()) {
        sold.keys.push_back(row.Text(0));
        sold.money += row.Number(1);
    }
    return sold;
}

class Money : public testing::Test {
  protected:
    using ActorPtr = std::unique_ptr<Actor>;
    using Words = std::vector<std::string>;

    void SetUp() override {
        fs::create_directories(shopFolder);
        shop = OpenShop();
        while (!fs::exists(shopFolder + "/public.key")) usleep(1000);
    }
    void TearDown() override {
        shop.reset();
        if (!HasFailure()) fs::remove_all(folder);
    }
    ActorPtr OpenShop() {
        return std::make_unique<Actor>("shop", Words{shopFolder, std::to_string(port)}, log);
    }
    ActorPtr TakePhone(const std::string& how) {
        return std::make_unique<Actor>("phone", Words{phoneFolder, line.Port(), shopFolder, how}, log);
    }

    // Everything is settled: the player holds what he was sold, and has paid for that.
    void CheckBooks() {
        const auto sold = Sales(shopFolder);
        const auto record = Json::Read<GameState>(*Files::Read(phoneFolder + "/vendaro_save.json"));
        ASSERT_TRUE(record);
        auto held = record->tenderHist;
        std::ranges::sort(held);
        EXPECT_EQ(held, sold.keys);
        EXPECT_EQ(record->account, StartMoney - sold.money);
    }

    const std::string folder = [] {
        char name[] = "/tmp/money_test_XXXXXX";
        return std::string(mkdtemp(name));
    }();
    const std::string shopFolder = folder + "/shop", phoneFolder = folder + "/phone", log = folder + "/log";
    const int port = FreePort();
    FaultProxy line{port};
    ActorPtr shop;
};

}  // namespace

TEST_F(Money, IsNeitherLostNorDoubledWhateverDies) {
    Random chance(3);
    line.faults = 15;
    int phones = 0, shops = 0;
    bool alive = true;
    for (size_t sold = 0; alive && (sold < 300 || phones < 25); sold = Sales(shopFolder).keys.size()) {
        auto phone = TakePhone("buy");
        usleep(useconds_t(chance.Range(50'000, 700'000)));
        if (chance.Next(4) == 0) {
            alive = shop->Kill();
            shops++;
            usleep(useconds_t(chance.Range(0, 100'000)));
            shop = OpenShop();
            usleep(useconds_t(chance.Range(0, 300'000)));
        }
        alive = phone->Kill() && alive;
        phones++;
    }
    line.faults = 0;
    const bool settled = alive && TakePhone("leave")->Wait() == 0;
    ASSERT_TRUE(settled) << Files::Read(log).value_or("");

    CheckBooks();
    std::printf("%zu purchases, %d phones and %d servers killed, %d faults on the line\n",
                Sales(shopFolder).keys.size(), phones, shops, line.done.load());
}

// Each phone settles what the one before it left open, then buys and dies one step later.
TEST_F(Money, SurvivesThePhonesDeathAtEveryStepOnTheDisk) {
    ASSERT_EQ(TakePhone("leave")->Wait(), 0) << Files::Read(log).value_or("");
    for (std::string price : {"701:", "700:"}) {  // the second is refused
        int step = 1, end;
        while ((end = TakePhone(price + std::to_string(step))->Wait()) == 9) step++;
        EXPECT_EQ(end, 0) << Files::Read(log).value_or("");
        EXPECT_GT(step, 10);
        CheckBooks();
    }
}
