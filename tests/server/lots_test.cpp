// The state's auctions: who may bid, who wins, and that they go on whatever happens to a player.
#include "Game/Trade/Lots.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Records.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireLots.h"
#include "fake_phone.h"
#include "soon.h"

namespace {

using Engine::Strings::Contains;

// Each test has a server of its own with two players. Their phones go through the public requests,
// while the database is read for what phones are not shown and written to bring about an end or a
// bot's turn without waiting.
class Lots : public testing::Test {
  protected:
    static NLotsRes All(FakePhone& phone) { return phone.Get<NLotsRes>("/api/lots?kind=0"); }
    // A lot that this phone isn't shown comes back empty, with id 0; tests use that to say that it
    // is gone or hidden.
    static NLot Find(FakePhone& phone, int64_t id) {
        for (auto& lot : All(phone).lots)
            if (lot.id == id) return lot;
        return {};
    }
    template <class Body = NEmpty>
    static NLotsRes Do(FakePhone& phone, int64_t lot, const std::string& what, const Body& body = {}) {
        return phone.Post<NLotsRes>("/api/lots/" + std::to_string(lot) + "/" + what, body);
    }
    // Proposes a car; the server says what it costs. None when it is refused. The server's own first cars are of
    // cheaper models.
    static constexpr int32_t Model = 7;
    NLot Put(FakePhone& maker, Lot lot = {.model = Model}, NSpawnReq r = {}) {
        r.secret = Engine::Json::Write(lot);
        // The two halves contradict each other on purpose: the car that is meant stands in secret,
        // while pub claims model 99 in perfect state. What the server then shows tells which one
        // it went by.
        r.pub = Engine::Json::Write(Lot{.model = 99, .cond = 100});
        if (!maker.Post("/api/lots/spawn", r).ok) return {};
        // The answer to a proposal isn't used for the id: the newest lot of this maker is looked
        // up, and then read as the maker's own phone sees it.
        return Find(maker,
                    server.Data().Find("SELECT max(id) FROM lots WHERE maker = ?", maker.id).Number(0));
    }
    // An end in the distant past. The lot isn't closed by this but by the server when it next
    // looks, so tests wait for finished afterwards.
    void RunOut(int64_t lot) { server.Data().Run("UPDATE lots SET ends = 1 WHERE id = ?", lot); }

    // The server stands before the phones because they are built with it, and members are built in
    // the order of their declaration.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};
};

}  // namespace

TEST_F(Lots, ANewPlayerFindsCarsThatHeCanWin) {
    ASSERT_TRUE(Soon([&] { return All(anna).lots.size() >= 3; }));
    for (auto& lot : All(anna).lots) {
        EXPECT_LE(lot.start, 30'000);
        // -1 stands in the public half in place of the real condition, and secret is empty: the
        // list doesn't tell a bidder what he would find out by winning.
        EXPECT_EQ(Engine::Json::Read<Lot>(lot.pub)->cond, -1);
        EXPECT_EQ(lot.secret, "");
        RunOut(lot.id);
    }
    EXPECT_TRUE(Soon([&] { return std::ranges::count(All(anna).lots, false, &NLot::finished) == 3; }));
}

// The server's own first cars, too, leave room for others of their model.
TEST_F(Lots, NoThirdCarOfAModelIsPutUp) {
    ASSERT_TRUE(Soon([&] { return All(anna).lots.size() >= 3; }));
    // The server rests before its lots are read and deleted, so that it puts up no new ones in
    // between.
    server.resting = true;
    server.PassSecond();
    // Every other model gets two running lots below, so this is the only one with room left. The
    // server may fill that room with two, but a third one would show up as a group whose count
    // isn't 2.
    const auto only = Engine::Json::Read<Lot>(All(anna).lots.at(0).pub)->model;
    auto data = server.Data();
    data.Run("DELETE FROM lots");
    for (int32_t model = 0; Data::Has(Data::Cars(), model); model++)
        for (int i = 0; model != only && i < 2; i++)
            data.Run(
                "INSERT INTO lots(kind, created, ends, current, start, step, buyNow, botMax, region, pub, secret, "
                "owner, maker) VALUES(0, 1, 9000000000, 900000, 900000, 1, 0, 0, -1, ?1, ?1, 0, 0)",
                Engine::Json::Write(Lot{.model = model}));
    server.resting = false;
    // Several turns, so that a limit that holds only within one turn would be noticed.
    for (int i = 0; i < 3; i++) server.PassSecond();
    const auto third = data.Find(
        "SELECT pub ->> 'model' AS offered, count(*) FROM lots GROUP BY offered HAVING count(*) != 2");
    EXPECT_FALSE(third) << third.Number(1) << " of model " << third.Number(0);
}

TEST_F(Lots, TheHighestBidWinsAlsoAfterARestart) {
    const auto lot = Put(anna);
    EXPECT_EQ(Engine::Json::Read<Lot>(lot.pub)->model, Model);  // what is shown is what is won
    // The first bid may equal the start; from then on each has to add a step. That is why start -
    // 1 and next - 1 are refused and the amounts one rouble higher are taken.
    EXPECT_FALSE(Do(anna, lot.id, "bid", NBidReq{lot.start - 1}).ok);
    EXPECT_TRUE(Do(anna, lot.id, "bid", NBidReq{lot.start}).ok);
    const int64_t next = lot.start + lot.step;
    // Even a sufficient bid is refused from the one who leads already, so nobody drives up his own
    // price.
    EXPECT_EQ(Do(anna, lot.id, "bid", NBidReq{next}).error, "Ваша ставка уже лидирует");
    EXPECT_FALSE(Do(boris, lot.id, "bid", NBidReq{next - 1}).ok);
    EXPECT_TRUE(Do(boris, lot.id, "bid", NBidReq{next}).ok);
    server.Restart();
    // The leader has to come from the database, since nothing else outlives the restart.
    EXPECT_EQ(Find(anna, lot.id).leader, boris.id);
    RunOut(lot.id);
    ASSERT_TRUE(Soon([&] { return Find(anna, lot.id).finished; }));
    EXPECT_FALSE(Do(anna, lot.id, "bid", NBidReq{next * 2}).ok);
    // The beaten player gets nothing, not even a message; the winner's item carries his own bid as
    // the price and the id of the lot.
    EXPECT_TRUE(anna.Get<NInboxRes>("/api/inbox").items.empty());
    const auto won = boris.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(won.size(), 1u);
    EXPECT_EQ(won[0].kind, "lot");
    EXPECT_EQ(won[0].amount, next);
    EXPECT_EQ(won[0].refId, lot.id);

    const auto another = Put(anna);
    EXPECT_TRUE(Do(anna, another.id, "bid", NBidReq{another.start}).ok);
    // A buyout goes over the head of the one who leads and closes the sale at once, so a second
    // buyout fails.
    EXPECT_TRUE(Do(boris, another.id, "buynow").ok);
    EXPECT_FALSE(Do(anna, another.id, "buynow").ok);
    EXPECT_EQ(boris.Get<NInboxRes>("/api/inbox").items.size(), 2u);
}

// Otherwise one wins a dear car for two roubles, or holds ten lots for an hour at a price that nobody pays.
TEST_F(Lots, TheServerSaysWhatACarCosts) {
    // One absurdly low price and one absurdly high: every price in the proposal is set to it, and
    // the same bounds must hold for both.
    for (int64_t price : {2LL, 999'000'000'000'000LL}) {
        Lot car{.model = Model, .startPrice = price, .good = price, .region = 4};
        const auto lot = Put(anna, car, {.start = price, .step = price, .buyNow = price, .botMax = price});
        const auto shown = *Engine::Json::Read<Lot>(lot.pub);
        // The price of the model in its year, times the region's factor, times the factor for the
        // state of its papers.
        const auto fair = static_cast<double>(Data::Cars()[Model].PriceFor(shown.year) *
                                              Data::Regions()[4].coef * Game::PtsK(shown.pts));
        // The start lies between about 22 and 33 percent of the fair price, give or take a step
        // for rounding, and the buyout between 85 and 115 percent. For a fair price of 400 000
        // that is 87 600 to 132 400 and 340 000 to 460 000.
        EXPECT_NEAR(double(lot.start), 0.275 * fair, 0.056 * fair + double(lot.step));
        EXPECT_NEAR(double(lot.buyNow), fair, 0.15 * fair);
        EXPECT_LE(lot.step, lot.start);
        EXPECT_EQ(shown.startPrice, lot.start);
        EXPECT_NEAR(double(shown.good), fair, 2);
        // The ceiling for bids lies between 2.9 and 3.1 times the fair price, as the bid of 2.9
        // below is accepted.
        EXPECT_FALSE(Do(boris, lot.id, "bid", NBidReq{int64_t(3.1 * fair)}).ok) << "nobody would pay that";
        // Whoever offers the buyout price or more is pointed to the buyout, as long as there is
        // one. A bid one rouble below it passes and takes the buyout away, and after that bids may
        // go beyond it.
        EXPECT_TRUE(Contains(Do(boris, lot.id, "bid", NBidReq{lot.buyNow}).error, "дешевле выкупа"));
        EXPECT_TRUE(Do(boris, lot.id, "bid", NBidReq{lot.buyNow - 1}).ok);
        EXPECT_TRUE(Do(anna, lot.id, "bid", NBidReq{int64_t(2.9 * fair)}).ok)
            << "it is not on offer any more";
    }
    // Three ways to name a model that can't be had: one that the table marks as not offered, one
    // past its end and one before its start. If the table had no such mark, the first would also
    // be an index past the end.
    const auto never = std::ranges::find_if(Data::Cars(), [](auto& m) { return m.spawn <= 0; });
    for (int32_t model : {int32_t(never - Data::Cars().begin()), 100'000, -1})
        EXPECT_EQ(Put(anna, {.model = model}).id, 0) << model;
}

// Everybody reads the list of lots every few seconds: whatever one phone proposes, it stays short and the game's own.
TEST_F(Lots, OfAProposalNothingButNumbersIsShown) {
    // Long enough that a single text taken over from the proposal would fill most of the 30 000
    // bytes that the whole list is allowed below.
    const std::string words(20'000, 'x');
    Lot car{.model = Model, .color = 1'000'000, .leader = words, .note = words, .result = words};
    car.comments.push_back(std::make_shared<LotComment>(LotComment{.text = words}));
    const CargoBox box{.origin = 3, .size = 1'000'000, .ship = words, .port = words, .leader = words};
    int taken[2] = {};
    // Each round proposes a car and a container. The counts at the end are the places that one
    // player gets: two for cars of the same model and six for containers.
    for (int i = 0; i < 30; i++)
        for (int32_t kind : {0, 1})
            taken[kind] += anna.Post("/api/lots/spawn", NSpawnReq{.kind = kind,
                                                                  .pub = words,
                                                                  .secret = kind ? Engine::Json::Write(box)
                                                                                 : Engine::Json::Write(car),
                                                                  .duration = 1})
                               .ok;
    ASSERT_EQ(taken[0], 2) << "the other places are for other models";
    ASSERT_EQ(taken[1], 6);
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    for (int32_t kind : {0, 1}) {
        const auto all = boris.Get<NLotsRes>("/api/lots?kind=" + std::to_string(kind));
        EXPECT_LT(Engine::Json::Write(all).size(), 30'000);
        // The proposals asked for a duration of 1. If the server went by that, each lot would soon
        // be over and its place free for the next.
        for (auto& lot : all.lots) EXPECT_GT(lot.ends, now + 60) << "none makes way for the next one";
    }
    auto data = server.Data();
    auto kept = [&](int32_t kind) {
        // Read from the database, because a text left in secret wouldn't be seen in the list of
        // lots.
        return data.Find("SELECT secret FROM lots WHERE maker = ? AND kind = ?", anna.id, kind).Text(0);
    };
    const auto shown = *Engine::Json::Read<Lot>(kept(0));
    EXPECT_LT(shown.note.size(), 200);
    EXPECT_EQ(shown.leader + shown.result, "");
    EXPECT_TRUE(shown.comments.empty());
    EXPECT_LT(shown.color, 100);
    EXPECT_EQ(Engine::Json::Read<CargoBox>(kept(1))->port, "Склад «Почта» → ваш город");
}

// Else whoever has proposed a car knows what nobody may see, and one script fills the auction with wrecks.
TEST_F(Lots, NobodyChoosesWhatStateACarIsIn) {
    // Each of these values would be wrong for a car that the server has made up, so any that is
    // taken over shows in the checks below.
    const Lot wreck{.year = 1, .mileage = 5, .cond = 3, .pts = Car::NoTitle};
    int taken = 0, withoutTitle = 0;
    for (int32_t i = 0; i < 9; i++) {
        Lot proposed = wreck;
        // Three proposals for each of three models, as i / 3 gives 0, 0, 0, 1, 1, 1, 2, 2, 2. The
        // third of each is refused because two are running already, which leaves six cars to look
        // at.
        proposed.model = Model + i / 3;
        const auto lot = Put(anna, proposed);
        EXPECT_EQ(lot.id == 0, i % 3 == 2) << "two of a model";
        if (!lot.id) continue;
        taken++;
        const auto& model = Data::Cars()[size_t(proposed.model)];
        const auto car = *Engine::Json::Read<Lot>(
            server.Data().Find("SELECT secret FROM lots WHERE id = ?", lot.id).Text(0));
        EXPECT_EQ(car.model, proposed.model);
        EXPECT_GE(car.year, model.y0);
        EXPECT_LE(car.year, model.y1);
        EXPECT_NE(car.cond, wreck.cond);
        EXPECT_GE(car.mileage, 1200);
        withoutTitle += car.pts == Car::NoTitle;
    }
    // If the wish were followed, all six would come without a title.
    EXPECT_LT(withoutTitle, taken);
}

// Nobody outbids him there: of a lot that his phone could make up, each car would be his for 1,000 roubles.
TEST_F(Lots, OfHisLessonsAPlayerHasFiveCheapCarsAtMost) {
    // The dearest car that is offered at all; models that aren't offered count as 0 and so can't
    // be picked. Whatever the phone asks for, the lesson must still be a cheap one.
    const auto dear =
        std::ranges::max_element(Data::Cars(), {}, [](auto& m) { return m.spawn > 0 ? m.p1 : 0; });
    const Lot wanted{.model = int32_t(dear - Data::Cars().begin())};
    int won = 0;
    for (int i = 0; i < 8; i++) {
        const auto lesson = Put(anna, wanted, {.tutor = true});
        if (!lesson.id) continue;
        const auto car = *Engine::Json::Read<Lot>(lesson.pub);
        EXPECT_TRUE(lesson.mine && car.tutor);
        // A lesson is shown to its own player alone, which is why nobody can outbid him there.
        EXPECT_EQ(Find(boris, lesson.id).id, 0);
        EXPECT_LE(lesson.start, 40'000);
        EXPECT_LE(Data::Cars()[size_t(car.model)].PriceFor(car.year), 130'000);
        // Each lesson is bought at once, so that none stays open and takes the place of the next.
        // Of eight proposals five end in a car and the rest are refused.
        won += Do(anna, lesson.id, "buynow").ok;
    }
    EXPECT_EQ(won, 5);
    // The limit must not be counted from lots that are still listed, or it would begin anew once
    // they are gone.
    server.Restart(1000);
    EXPECT_EQ(Put(anna, wanted, {.tutor = true}).id, 0) << "nor when the old lots are forgotten";
}

// Else the mentor sends whoever has spent his money to work, and no number of shifts brings him to the first bid.
TEST_F(Lots, LessonsFollowTheMoneyThatIsLeft) {
    auto lessons = [&](int64_t purse) {
        // Three proposals, as that is how many lessons a player has at a time. What counts is the
        // list afterwards: lessons that still suit the purse stay, and those that have become too
        // dear must have made way.
        for (int i = 0; i < 3; i++) Put(anna, {}, {.tutor = true, .purse = purse});
        auto lots = All(anna).lots;
        std::erase_if(lots, [](auto& lot) { return !lot.mine; });
        return lots;
    };
    int64_t first = 0;
    // The purse shrinks and then grows again. 1000 is the lowest limit, so 900 and 0 ask for the
    // same thing and the lesson found at 900 has to be still there at 0.
    for (const int64_t purse : {40'000, 3000, 900, 0, 40'000}) {
        const auto lots = lessons(purse);
        ASSERT_EQ(lots.size(), 3u) << purse;
        for (auto& lot : lots) EXPECT_LE(lot.start, std::max<int64_t>(purse, 1000));
        if (purse == 900) first = lots[0].id;
        if (purse == 0) EXPECT_EQ(lots[0].id, first) << "cheaper ones there are not";
    }
    // At 30 000 the lot is far too dear for a purse of 1000 and would have to go, if his own bid
    // didn't keep it.
    EXPECT_TRUE(Do(anna, first, "bid", NBidReq{30'000}).ok);
    EXPECT_EQ(lessons(1000)[0].id, first) << "he has bid there";
}

TEST_F(Lots, BotsBidAndOnlookersTalkHoweverManyPlay) {
    anna.Listen();
    boris.Listen();
    const auto lot = Put(anna);
    auto hurry = [&] {
        // The bots' turn is set to now and not to long ago, since they make up for time that has
        // passed and would place many bids at once. Onlookers get a time in the past and are
        // simply due.
        server.Data().Run("UPDATE lots SET nextBot = ?, nextWord = 1", Engine::Clock::UtcMs() / 1000);
    };
    auto count = [&](const char* what) {  // asked here: a phone that asked so often would be refused
        return server.Data().Find(what, lot.id).Number(0);
    };
    // The comma runs hurry before each look: after a bid or a word the server sets a new time,
    // which would otherwise have to be waited for.
    ASSERT_TRUE(Soon([&] { return hurry(), count("SELECT count(*) FROM lot_comments WHERE lot = ?") > 2; }));
    EXPECT_EQ(Find(boris, lot.id).comments[0].player, 0);
    ASSERT_TRUE(Soon([&] { return hurry(), count("SELECT bids FROM lots WHERE id = ?") > 2; }));
    const int64_t limit = server.Data().Find("SELECT botMax FROM lots WHERE id = ?", lot.id).Number(0);
    // About three seconds in which the bots are due again and again, far more turns than they'd
    // have in that time, and still they stop at botMax.
    for (int i = 0; i < 100; i++, usleep(30'000)) hurry();
    EXPECT_LE(Find(boris, lot.id).current, limit);
}

// On one's own machine the server ends with the game. In the morning each lot stands where it would if he had stayed.
TEST_F(Lots, NobodyWinsByClosingTheGame) {
    // Row i belongs to lots[i]: four cars and then a container. In the first row time is the
    // limit: eleven bids fit into the last 160 seconds, about one every 15. In the second it is
    // money: after five steps half a step is left, too little for a sixth. The last has time for
    // eleven and money for seven, so it gets seven.
    struct {
        const char* bots;
        int64_t steps;  // that they have gone beyond his bid; 0: it is his
    } const cases[] = {
        {"nextBot = ends - 160, botMax = start + 50 * step", 11},
        {"nextBot = ends - 160, botMax = start + 5 * step + step / 2", 5},
        {"nextBot = ends - 160, botMax = start + step - 1", 0},  // dear enough
        {"nextBot = ends, botMax = start + 50 * step", 0},       // the next one would have come too late
        {"nextBot = ends - 160, botMax = start + 7 * step", 7},
    };
    // Nothing may bid before the rows above are written into the lots.
    server.resting = true;
    std::vector<NLot> lots;
    for (int32_t i = 0; i < 4; i++) lots.push_back(Put(anna, {.model = Model + i}));
    ASSERT_TRUE(anna.Post("/api/lots/spawn",
                          NSpawnReq{.kind = 1, .secret = Engine::Json::Write(CargoBox{.origin = 3})})
                    .ok);
    lots.push_back(anna.Get<NLotsRes>("/api/lots?kind=1").lots.at(0));
    // With his bid at the start, the current price later tells the number of steps directly: start
    // + steps * step.
    for (auto& lot : lots) EXPECT_TRUE(Do(boris, lot.id, "bid", NBidReq{lot.start}).ok);
    // No player bids here. The bots don't make up for anything on such a lot, and it ends without
    // a bid.
    const auto ignored = Put(anna, {.model = Model + 4});
    // The rows are written in the course of the restart, before the server works again; only then
    // is it allowed to catch up.
    server.Restart(1000, [&] {
        for (size_t i = 0; i < lots.size(); i++)
            server.Data().Run("UPDATE lots SET " + std::string(cases[i].bots) + " WHERE id = ?", lots[i].id);
        server.resting = false;
    });
    server.PassSecond();
    auto data = server.Data();
    for (size_t i = 0; i < lots.size(); i++) {
        const auto& lot = lots[i];
        const auto now = data.Find("SELECT current, leader, finished FROM lots WHERE id = ?", lot.id);
        EXPECT_EQ(now.Number(0), lot.start + cases[i].steps * lot.step) << i;
        // A leading bot is stored as 0, so the leader is either nobody's id or that of Boris.
        EXPECT_EQ(now.Number(1), cases[i].steps ? 0 : boris.id) << i;
        if (!cases[i].steps) EXPECT_TRUE(now.Number(2)) << i;
    }
    EXPECT_TRUE(data.Find("SELECT 1 FROM lots WHERE id = ? AND finished AND bids = 0", ignored.id));
}

TEST_F(Lots, BotsThatHaveRestedGoOnWhereTheyWouldBe) {
    const auto lot = Put(anna);
    server.Restart(200, [&] {
        // The bots are due from 40 seconds after the lot began, and the restart leaves 200 behind
        // it, so they have about 160 seconds to make up. The end is far off and the limit high, so
        // that neither cuts them short.
        server.Data().Run(
            "UPDATE lots SET ends = created + 100000, nextBot = created + 40, botMax = start + 50 * step");
    });
    server.PassSecond();
    auto data = server.Data();
    EXPECT_TRUE(data.Find("SELECT 1 FROM lots WHERE id = ? AND bids = 0", lot.id)) << "nobody looks";
    boris.Listen();
    ASSERT_TRUE(Soon([&] { return data.Find("SELECT 1 FROM lots WHERE id = ? AND bids > 0", lot.id); }));
    const auto first = data.Find("SELECT amount FROM lot_bids WHERE lot = ? ORDER BY id", lot.id);
    // The very first bid already stands ten steps or more above the start: the missed bids are
    // made up in one leap instead of being placed one by one.
    EXPECT_GE(first.Number(0), lot.start + 10 * lot.step);
}

// The page of a car names its seller, and the bids below it come from people of the same names.
TEST_F(Lots, NoBotBidsForItsOwnCarOrOutbidsItself) {
    auto data = server.Data();
    // A hundred sellers, so that many of the names a bot can have also belong to a seller. A step
    // of 1 between 1000 and 9000 leaves room for all the bids, and the end is far away.
    for (int32_t seller = 0; seller < 100; seller++)
        data.Run(
            "INSERT INTO lots(kind, created, ends, current, start, step, buyNow, botMax, region, pub, secret, "
            "owner, maker) VALUES(0, 1, 9000000000, 1000, 1000, 1, 0, 9000, -1, '', ?, 0, 0)",
            Engine::Json::Write(Lot{.model = Model, .sellerSeed = seller}));
    for (int bids = 0; bids < 4; bids++) {
        data.Run("UPDATE lots SET nextBot = ?", Engine::Clock::UtcMs() / 1000);
        server.PassSecond();
    }
    int bids = 0;
    // lag gives the name of the bid before in the same lot, or an empty one for the first. botMax
    // = 9000 picks out the lots made above from those that the server has put up itself.
    for (auto row = data.Find("SELECT nick, lag(nick, 1, '') OVER (PARTITION BY lot ORDER BY lot_bids.id), "
                              "secret FROM lot_bids JOIN lots ON lots.id = lot WHERE botMax = 9000");
         row; row.Next(), bids++) {
        EXPECT_NE(row.Text(0), row.Text(1));
        EXPECT_NE(row.Text(0), Game::SellerOf(*Engine::Json::Read<Lot>(row.Text(2))));
    }
    // A hundred lots in four turns make 400 bids if each gets one per turn. With too few the
    // comparisons above would prove little.
    EXPECT_GE(bids, 300);
}

// He pays only for what arrives, and may have no money at all.
TEST_F(Lots, NobodyWinsAllOfThem) {
    std::vector<NLot> lots;
    for (int i = 0; i < 7; i++) lots.push_back(Put(anna, {.model = Model + i}));
    // Boris leads lots 0, 2 and 4 and has bought 1 and 3. Both kinds count, so his five places are
    // taken.
    for (int i = 0; i < 5; i++)
        EXPECT_TRUE(i % 2 ? Do(boris, lots[i].id, "buynow").ok
                          : Do(boris, lots[i].id, "bid", NBidReq{lots[i].start}).ok);
    // The lot counted already when he only led it, so buying it takes no further place.
    EXPECT_TRUE(Do(boris, lots[0].id, "buynow").ok) << "he leads there already";
    EXPECT_FALSE(Do(boris, lots[5].id, "bid", NBidReq{lots[5].start}).ok);
    EXPECT_FALSE(Do(boris, lots[5].id, "buynow").ok);
    // Anna takes lot 2 from him, which leaves four; with the bid on lot 5 he is at five again, and
    // lot 6 is refused.
    EXPECT_TRUE(Do(anna, lots[2].id, "buynow").ok);
    EXPECT_TRUE(Do(boris, lots[5].id, "bid", NBidReq{lots[5].start}).ok) << "he was beaten";
    EXPECT_FALSE(Do(boris, lots[6].id, "buynow").ok);
    const auto lesson = Put(boris, {}, {.tutor = true});
    // He is at his limit here, so a lesson takes none of the five places.
    EXPECT_TRUE(Do(boris, lesson.id, "bid", NBidReq{lesson.start}).ok);
    server.Restart(430);
    ASSERT_TRUE(Soon([&] { return Find(anna, lots[6].id).finished; }));
    server.Restart(700);
    // Once the old lots are removed, what he won there no longer counts and he may buy again.
    ASSERT_TRUE(Soon([&] { return !Find(anna, lots[6].id).id; }));
    const auto next = Put(anna);
    EXPECT_TRUE(Do(boris, next.id, "buynow").ok);
}

TEST_F(Lots, TheAuctionGoesOnWhenALeaderDeletesHisAccount) {
    // The second lot shows that closing goes on past the one whose leader is gone. Anna's single
    // item is for that one; she doesn't inherit the other.
    const auto left = Put(anna), other = Put(anna);
    EXPECT_TRUE(Do(boris, left.id, "bid", NBidReq{left.start}).ok);
    EXPECT_TRUE(Do(anna, other.id, "bid", NBidReq{other.start}).ok);
    EXPECT_TRUE(boris.Post("/api/me/delete").ok);
    RunOut(left.id);
    RunOut(other.id);
    EXPECT_TRUE(Soon([&] { return Find(anna, left.id).finished && Find(anna, other.id).finished; }));
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox").items.size(), 1u);
}

TEST_F(Lots, AWipedPlayerWinsNothingWithHisOldMoney) {
    const auto lot = Put(anna);
    EXPECT_TRUE(Do(anna, lot.id, "bid", NBidReq{lot.start}).ok);
    EXPECT_TRUE(Do(boris, lot.id, "bid", NBidReq{lot.start * 2}).ok);
    EXPECT_EQ(Server::GiveOrder(server.Folder(), {"wipe", std::to_string(boris.id)}),
              "The player begins anew");
    // The lot doesn't fall back to Anna, though she was second: it has no leader, and its price is
    // the start again, as her bid of exactly that amount shows.
    EXPECT_EQ(Find(anna, lot.id).leader, 0);
    EXPECT_TRUE(Do(anna, lot.id, "bid", NBidReq{lot.start}).ok) << "the lot begins anew";
}

// Whoever proposes a container must not know what is in it, and it can only be won by bidding.
TEST_F(Lots, WhatIsInAContainerIsDecidedByTheServer) {
    // The proposal names the contents, and r the prices. Of these wishes neither the year nor the
    // start may come true: the start is at least 100 000 instead of 2, and the car that is won is
    // from 2018 or later instead of 1980.
    CargoBox box{.origin = 3, .model = 0, .year = 1980};
    NSpawnReq r{.kind = 1, .start = 2, .step = 1, .buyNow = 3};
    r.secret = Engine::Json::Write(box);
    ASSERT_TRUE(anna.Post("/api/lots/spawn", r).ok);
    const auto shown = anna.Get<NLotsRes>("/api/lots?kind=1").lots.at(0);
    // -1 means that the contents aren't told. They come with the winner's item, in its payload.
    EXPECT_EQ(Engine::Json::Read<CargoBox>(shown.pub)->model, -1);
    EXPECT_EQ(shown.secret, "");
    EXPECT_EQ(Do(boris, shown.id, "buynow").error, "Выкупа нет: только торги");
    EXPECT_GE(shown.start, 100'000) << "and what it costs";
    EXPECT_TRUE(Do(boris, shown.id, "bid", NBidReq{shown.start}).ok);
    RunOut(shown.id);
    ASSERT_TRUE(Soon([&] { return !boris.Get<NInboxRes>("/api/inbox").items.empty(); }));
    const auto won = boris.Get<NInboxRes>("/api/inbox").items.at(0);
    EXPECT_EQ(won.kind, "box");
    EXPECT_EQ(won.amount, shown.start);
    EXPECT_GE(Engine::Json::Read<CargoBox>(won.payload)->year, 2018);

    // An origin that the server doesn't accept makes it refuse the whole proposal, rather than
    // choose another one.
    box.origin = 7;
    r.secret = Engine::Json::Write(box);
    EXPECT_FALSE(anna.Post("/api/lots/spawn", r).ok);
}
