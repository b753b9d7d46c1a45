// Hundreds of purchases over a bad line while phones and servers die at any moment. In the end the player
// holds exactly what the server has sold him, and has paid exactly for that.
#include <algorithm>

#include "Engine/Crypto.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Registration.h"
#include "Net/Link/PaidOps.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"
#include "Net/Wire/WireInbox.h"
#include "mortals.h"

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
        if (call.Paid() % 7 == 0) throw Server::Refuse("Раскупили");
        call.db.Run("INSERT INTO sold(key, price) VALUES(?, ?)", order.key, call.Paid());
    });
    routes.Post<NEmpty, NRes>("/api/test/gift", [](Server::Call& call, const NEmpty&, NRes&) {
        for (int64_t amount : {1000, 100}) Server::Deliver(call, call.me, "money", "Подарок", amount);
    });
}

int Shop(const Words& words) {
    return Serve(words, AddShop,
                 "CREATE TABLE IF NOT EXISTS sold(key TEXT NOT NULL, price INTEGER NOT NULL)");
}
const bool shopKnown = Actors::Add("shop", Shop);

// The phone, with a player who buys without end ("buy"), or settles and leaves ("leave"), or buys one thing
// for a price and dies at a step on the disk ("700:3") ----------------------------------------------------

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

void Register() {
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    Game::S->account = StartMoney;
    Game::SaveNow();
}

int Phone(const Words& words) {
    const auto last = Strings::Split(words[3], ":");
    std::optional<int64_t> price = Strings::ToInt(last[0]);  // of the one thing still to buy
    const bool leaves = price || words[3] == "leave";
    if (!SwitchOn(words, Register)) return 1;
    Net::Recover.Add(Keep);
    int open = 0;
    while (Alive() && !(leaves && !price && !open && AllSettled())) {
        Live();
        if (!leaves && open < 3 && Net::Ready() && Game::R.Next(4) == 0) Buy(open, Game::R.Range(100, 1000));
        if (price && AllSettled()) {
            DieAt(*Strings::ToInt(last[1]));
            Buy(open, *std::exchange(price, {}));
        }
    }
    return SwitchOff(AllSettled());
}
const bool phoneKnown = Actors::Add("phone", Phone);

// Another one, whose player takes all that is in his inbox, then is given money, takes that and leaves. He
// may die at a step on the disk after he has got it.
int Receiver(const Words& words) {
    if (!SwitchOn(words, Register)) return 1;
    bool asking = false, empty = false, given = false;
    auto look = [&](auto inbox) {
        asking = false;
        empty = inbox->ok && inbox->items.empty() && Game::S->inboxPending.empty();
    };
    for (int moment = 0; Alive() && !(given && empty); moment++) {
        Live();
        if (asking || moment % 100 || !CloudSave::MaySync()) continue;
        asking = true;
        if (std::exchange(empty, false)) {
            given = true;
            DieAt(*Strings::ToInt(words[3]));
            Net::Post<NRes>("/api/test/gift", NEmpty(), [&](auto) { asking = false; });
        } else {
            NetGame::PollInbox();
            Net::Get<NInboxRes>("/api/inbox", look);
        }
    }
    return SwitchOff(empty);
}
const bool receiverKnown = Actors::Add("receiver", Receiver);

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

class Money : public Mortals {
  protected:
    Money() : Mortals("shop", "phone") {}
    ActorPtr TakePhone(const std::string& how) { return Mortals::TakePhone("phone", line, {how}); }

    // Everything is settled: the player holds what he was sold, and has paid for that.
    void CheckBooks() {
        const auto sold = Sales(serverFolder);
        const auto record = RecordOf("phone");
        auto held = record.tenderHist;
        std::ranges::sort(held);
        EXPECT_EQ(held, sold.keys);
        EXPECT_EQ(record.account, StartMoney - sold.money);
    }

    FaultProxy line{port};
};

class Gifts : public Mortals {
  protected:
    Gifts() : Mortals("shop", "receiver") {}
};

}  // namespace

TEST_F(Money, IsNeitherLostNorDoubledWhateverDies) {
    ASSERT_EQ(TakePhone("leave")->Wait(), 0) << Complaints();  // he has his money before the trouble begins
    Random chance(3);
    line.faults = 15;
    int phones = 0, shops = 0;
    bool alive = true;
    for (size_t sold = 0; alive && (sold < 300 || phones < 25); sold = Sales(serverFolder).keys.size()) {
        auto phone = TakePhone("buy");
        usleep(Life(chance, int64_t(sold)));
        if (chance.Next(4) == 0) {
            alive = server->Kill();
            shops++;
            usleep(useconds_t(chance.Range(0, 100'000)));
            server = OpenServer();
            usleep(useconds_t(chance.Range(0, 300'000)));
        }
        alive = phone->Kill() && alive;
        phones++;
    }
    line.faults = 0;
    const bool settled = alive && TakePhone("leave")->Wait() == 0;
    ASSERT_TRUE(settled) << Complaints();

    CheckBooks();
    std::printf("%zu purchases, %d phones and %d servers killed, %d faults on the line\n",
                Sales(serverFolder).keys.size(), phones, shops, line.done.load());
}

// Each phone settles what the one before it left open, then buys and dies one step later.
TEST_F(Money, SurvivesThePhonesDeathAtEveryStepOnTheDisk) {
    ASSERT_EQ(TakePhone("leave")->Wait(), 0) << Complaints();
    for (std::string price : {"701:", "700:"}) {  // the second is refused
        int step = 1, end;
        while ((end = TakePhone(price + std::to_string(step))->Wait()) == 9) step++;
        EXPECT_EQ(end, 0) << Complaints();
        EXPECT_GT(step, 10);
        CheckBooks();
    }
}

TEST_F(Gifts, ComeOnceThoughThePhoneDiesAtAnyStepOnTheDisk) {
    FaultProxy line(port);
    int step = 1, end;
    while ((end = TakePhone("phone", line, {std::to_string(step)})->Wait()) == 9) step++;
    ASSERT_EQ(end, 0) << Complaints();
    EXPECT_GT(step, 10);
    Server::Database db(serverFolder + "/server.db");
    EXPECT_EQ(RecordOf("phone").account, StartMoney + db.Find("SELECT sum(amount) FROM inbox").Number(0));
    EXPECT_FALSE(db.Find("SELECT 1 FROM inbox WHERE claimed = 0"));
}
