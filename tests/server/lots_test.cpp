// The state's auctions: who may bid, who wins, and that they go on whatever happens to a player.
#include <algorithm>

#include "Game/Records.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireLots.h"
#include "fake_phone.h"

namespace {

class Lots : public testing::Test {
  protected:
    static NLotsRes All(FakePhone& phone) { return phone.Get<NLotsRes>("/api/lots?kind=0"); }
    static NLot Find(FakePhone& phone, int64_t id) {
        for (auto& lot : All(phone).lots)
            if (lot.id == id) return lot;
        return {};
    }
    template <class Body = NEmpty>
    static NLotsRes Do(FakePhone& phone, int64_t lot, const std::string& what, const Body& body = {}) {
        return phone.Post<NLotsRes>("/api/lots/" + std::to_string(lot) + "/" + what, body);
    }
    static bool Soon(const std::function<bool()>& condition) {
        for (int i = 0; i < 6000 && !condition(); i++) usleep(10'000);
        return condition();
    }
    int64_t Put(FakePhone& maker, int32_t model = 3) {
        Lot lot;
        lot.model = model;
        lot.cond = 40;
        NSpawnReq r{.start = 100'000, .step = 5'000, .buyNow = 400'000, .duration = 300};
        r.secret = Engine::Json::Write(lot);
        r.pub = Engine::Json::Write(Lot{.model = 99, .cond = 100});
        if (!maker.Post("/api/lots/spawn", r).ok) return 0;
        return server.Data().Find("SELECT max(id) FROM lots WHERE maker = ?", maker.id).Number(0);
    }
    void RunOut(int64_t lot) { server.Data().Run("UPDATE lots SET ends = 1 WHERE id = ?", lot); }

    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};
};

}  // namespace

TEST_F(Lots, ANewPlayerFindsCarsThatHeCanWin) {
    ASSERT_TRUE(Soon([&] { return All(anna).lots.size() >= 3; }));
    for (auto& lot : All(anna).lots) {
        EXPECT_LE(lot.start, 30'000);
        EXPECT_EQ(Engine::Json::Read<Lot>(lot.pub)->cond, -1);
        EXPECT_EQ(lot.secret, "");
        RunOut(lot.id);
    }
    EXPECT_TRUE(Soon([&] { return std::ranges::count(All(anna).lots, false, &NLot::finished) == 3; }));
}

TEST_F(Lots, TheHighestBidWinsAlsoAfterARestart) {
    const int64_t lot = Put(anna);
    EXPECT_EQ(Engine::Json::Read<Lot>(Find(boris, lot).pub)->model, 3);  // what is shown is what is won
    EXPECT_TRUE(Do(anna, lot, "bid", NBidReq{100'000}).ok);
    EXPECT_EQ(Do(anna, lot, "bid", NBidReq{110'000}).error, "Ваша ставка уже лидирует");
    EXPECT_FALSE(Do(boris, lot, "bid", NBidReq{104'999}).ok);
    EXPECT_TRUE(Do(boris, lot, "bid", NBidReq{105'000}).ok);
    server.Restart();
    EXPECT_EQ(Find(anna, lot).leader, boris.id);
    RunOut(lot);
    ASSERT_TRUE(Soon([&] { return Find(anna, lot).finished; }));
    EXPECT_FALSE(Do(anna, lot, "bid", NBidReq{200'000}).ok);
    EXPECT_TRUE(anna.Get<NInboxRes>("/api/inbox").items.empty());
    const auto won = boris.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(won.size(), 1u);
    EXPECT_EQ(won[0].kind, "lot");
    EXPECT_EQ(won[0].amount, 105'000);
    EXPECT_EQ(won[0].refId, lot);

    const int64_t next = Put(anna);
    EXPECT_TRUE(Do(anna, next, "bid", NBidReq{100'000}).ok);
    EXPECT_TRUE(Do(boris, next, "buynow").ok);
    EXPECT_FALSE(Do(anna, next, "buynow").ok);
    EXPECT_EQ(boris.Get<NInboxRes>("/api/inbox").items.size(), 2u);
    EXPECT_EQ(Put(anna, 100'000), 0) << "no such car";
}

TEST_F(Lots, TheAuctionGoesOnWhenALeaderDeletesHisAccount) {
    const int64_t left = Put(anna), other = Put(anna);
    EXPECT_TRUE(Do(boris, left, "bid", NBidReq{100'000}).ok);
    EXPECT_TRUE(Do(anna, other, "bid", NBidReq{100'000}).ok);
    EXPECT_TRUE(boris.Post("/api/me/delete").ok);
    RunOut(left);
    RunOut(other);
    EXPECT_TRUE(Soon([&] { return Find(anna, left).finished && Find(anna, other).finished; }));
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox").items.size(), 1u);
}

TEST_F(Lots, AWipedPlayerWinsNothingWithHisOldMoney) {
    const int64_t lot = Put(anna);
    EXPECT_TRUE(Do(anna, lot, "bid", NBidReq{100'000}).ok);
    EXPECT_TRUE(Do(boris, lot, "bid", NBidReq{300'000}).ok);
    EXPECT_EQ(Server::GiveOrder(server.Folder(), {"wipe", std::to_string(boris.id)}),
              "The player begins anew");
    EXPECT_EQ(Find(anna, lot).leader, 0);
    EXPECT_TRUE(Do(anna, lot, "bid", NBidReq{100'000}).ok) << "the lot begins anew";
}

// Whoever proposes a container must not know what is in it, and it can only be won by bidding.
TEST_F(Lots, WhatIsInAContainerIsDecidedByTheServer) {
    CargoBox box{.origin = 3, .model = 0, .year = 1980};
    NSpawnReq r{.kind = 1, .start = 100'000, .step = 5'000, .buyNow = 400'000, .duration = 300};
    r.secret = Engine::Json::Write(box);
    ASSERT_TRUE(anna.Post("/api/lots/spawn", r).ok);
    const auto shown = anna.Get<NLotsRes>("/api/lots?kind=1").lots.at(0);
    EXPECT_EQ(Engine::Json::Read<CargoBox>(shown.pub)->model, -1);
    EXPECT_EQ(shown.secret, "");
    EXPECT_EQ(Do(boris, shown.id, "buynow").error, "Выкупа нет: только торги");
    EXPECT_TRUE(Do(boris, shown.id, "bid", NBidReq{105'000}).ok);
    RunOut(shown.id);
    ASSERT_TRUE(Soon([&] { return !boris.Get<NInboxRes>("/api/inbox").items.empty(); }));
    const auto won = boris.Get<NInboxRes>("/api/inbox").items.at(0);
    EXPECT_EQ(won.kind, "box");
    EXPECT_EQ(won.amount, 105'000);
    EXPECT_GE(Engine::Json::Read<CargoBox>(won.payload)->year, 2018);

    box.origin = 7;
    r.secret = Engine::Json::Write(box);
    EXPECT_FALSE(anna.Post("/api/lots/spawn", r).ok);
}
