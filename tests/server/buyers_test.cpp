// The market's own buyers: who plays alone sells his cars, once each, and nobody makes money out of nothing
// by it.
#include "Game/Trade/Buyers.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlates.h"
#include "Net/Wire/WirePlayerCard.h"
#include "staff_here.h"

namespace Server {
// Declared by hand so that the test route below can run a pass of the buyers on the server's own
// Call, database included.
void LookAtListings(Call& call);
}

namespace {

// So many of them look at every listing, one after the other.
void AddLooks(Server::Routes& routes) {
    routes.Post<NCountRes, NRes>("/api/test/look", [](Server::Call& call, const NCountRes& wish, NRes&) {
        for (int32_t i = 0; i <= wish.count; i++) {
            // Pulls the due time of every listing, in seconds, down to 1 at most, so that none has
            // to wait its turn. It belongs inside the loop, because the passes follow each other
            // far faster than listings fall due.
            call.db.Run("UPDATE listing_looks SET next = min(next, 1)");
            Server::LookAtListings(call);
        }
    });
}

// Anna sells and Boris is the other real player. The server stands first among the members because
// both phones are built on it; AddLooks gives it the route that Look calls.
struct StrangeBuyers : testing::Test {
    RunningServer server{0, AddLooks};
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    // Asks the game itself for the value, after replacing the region in the JSON with the one
    // given, so that a test can set its price as a percentage of it.
    static int64_t ValueOf(const std::string& json, int32_t region = 0) {
        auto car = *Engine::Json::Read<Car>(json);
        car.region = region;
        return Game::Value(car);
    }
    int64_t List(const std::string& car, int64_t price) {
        const auto reply = anna.Post<NListingsRes>("/api/market", NListReq{.price = price, .car = car});
        // A refusal is recorded as a failure, yet the test goes on with 0 instead of following the
        // listing of a refused reply.
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.ok ? reply.listing->id : 0;
    }
    void Look(int32_t times) {
        NCountRes wish;
        wish.count = times;
        EXPECT_TRUE(anna.Post("/api/test/look", wish).ok);
    }
    bool Sold(int64_t listing) {
        // The deal is found under the listing's id. Asking for a stranger's name as well keeps a
        // sale to a real player from passing for one to the market's own buyers.
        return bool(server.Data().Find("SELECT 1 FROM deals WHERE id = ? AND status = 2 AND stranger != ''",
                                       listing));
    }
    // Takes it off the market, for the next one
    bool SellsAt(const std::string& car, int64_t price) {
        const auto listing = List(car, price);
        // One look without a sale proves little, so many are taken: only after 300 does false
        // count as a price that these buyers won't pay.
        Look(300);
        const bool sold = Sold(listing);
        if (!sold) anna.Post("/api/market/" + std::to_string(listing) + "/remove");
        return sold;
    }
    std::vector<NInbox> Inbox() { return anna.Get<NInboxRes>("/api/inbox").items; }
};

TEST_F(StrangeBuyers, TakeACarOnceAndItsPlateIsFree) {
    const auto car =
        NewCarJson(7, R"(,"registered":true,"plateNum":"А777АА","plateReg":"77","keepPlate":false)");
    anna.Post<NPlateSyncRes>("/api/plates/sync", NPlateSyncReq{{{.k = "А777АА|77", .car = true}}});
    server.Data().Run("UPDATE plates SET bought = 1");
    // Five percent above the value, rounded down to whole thousands by integer division: a value
    // of 1,234,567 gives 1,296,295 and then 1,296,000.
    const int64_t price = ValueOf(car) * 105 / 100 / 1000 * 1000, listing = List(car, price);
    Look(300);
    ASSERT_TRUE(Sold(listing));
    const auto inbox = Inbox();
    ASSERT_EQ(inbox.size(), 1u);
    EXPECT_EQ(inbox[0].kind, "sale");
    EXPECT_TRUE(inbox[0].title.ends_with(NInbox::OfMarket))
        << "by this the phone knows that he has earned it";
    EXPECT_EQ(inbox[0].amount, price);
    EXPECT_EQ(inbox[0].refId, listing);
    EXPECT_FALSE(inbox[0].payload.empty());
    // Neither more looks nor a restart may repeat the sale or its message, so the inbox has to
    // stay at one entry through both.
    Look(300);
    server.Restart();
    Look(300);
    EXPECT_EQ(Inbox().size(), 1u);
    EXPECT_NE(anna.Post<NListingsRes>("/api/market", NListReq{.price = price, .car = car}).error, "")
        << "it is gone";
    // The key joins plateNum and plateReg with a bar. Boris can be issued the plate only if it
    // didn't stay with Anna or with the car that is gone.
    EXPECT_TRUE(boris.Post<NPlateIssueRes>("/api/plates/issue", NPlateIssueReq{{{.k = "А777АА|77"}}}).ok);

    const auto history = anna.Get<NHistoryRes>("/api/market/history").deals;
    ASSERT_EQ(history.size(), 1u);
    // A stranger has no player id, so the buyer is 0 and only the nick tells who it was. The inbox
    // message carries the same name in its payload.
    EXPECT_EQ(history[0].buyer, 0);
    EXPECT_EQ(history[0].buyerNick, inbox[0].payload);
    EXPECT_EQ(history[0].dealPrice, price);
    EXPECT_EQ(boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player->deals, 1);

    SignIn(server, boris, 1);
    const auto log = boris.Get<NStaffPlayerRes>("/api/qel/admin/player?q=" + std::to_string(anna.id)).log;
    EXPECT_EQ(std::ranges::count(log, CarHistory, &NStaffLog::nick), 1)
        << "the staff sees that it isn't lost";
    EXPECT_TRUE(server.Data().Find("SELECT 1 FROM journal WHERE kind = 'market' AND text LIKE 'Продажа: %'"));
}

TEST_F(StrangeBuyers, PayWhatTheCarIsWorthToThem) {
    const auto usual = NewCarJson();
    const int64_t value = ValueOf(usual);
    // Rounded up to whole thousands this time: a value of 1,234,567 gives 1,308,641, and with 999
    // added before the division 1,309,000. Together with the refusal at 109 percent this pins the
    // limit from both sides.
    EXPECT_TRUE(SellsAt(NewCarJson(), (value * 106 / 100 + 999) / 1000 * 1000));
    EXPECT_FALSE(SellsAt(NewCarJson(), value * 109 / 100));
    // The import time is in seconds, hence the division. Being fresh lifts the limit: 117 percent
    // sells here, while the usual car was refused at 109.
    EXPECT_TRUE(SellsAt(NewCarJson(7, R"(,"importedAt":)" + std::to_string(Engine::Clock::UtcMs() / 1000)),
                        value * 117 / 100))
        << "a fresh import";
    // A property is stored by its index in Data::Props, so the position of the first one with
    // effect 1 serves as its type in the garage below.
    const auto type = std::ranges::find(Data::Props(), 1, &PropType::effect) - Data::Props().begin();
    const auto garage = R"({"propList":[{"type":)" + std::to_string(type) + R"(,"region":0}]})";
    // Nothing takes the premises away again, so the cases after this one run with them too.
    ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.docs = "=", .garage = garage}).ok);
    EXPECT_TRUE(SellsAt(NewCarJson(), value * 111 / 100)) << "premises for selling cars";

    const auto bus = std::ranges::find(Data::Cars(), CarModel::Bus, &CarModel::kind) - Data::Cars().begin();
    // The price is kept very low so that a refusal speaks about the kind of car and not about what
    // is asked for it.
    EXPECT_FALSE(SellsAt(NewCarJson(int32_t(bus)), 10'000));
    const int64_t asNew = Data::Cars()[7].p1;
    const std::string dealers = R"(,"year":2026,"cond":100,"dealer":true)";
    // For a dealer's car the limit follows the model's p1: with a p1 of 1,000,000 it is refused at
    // 950,000 and taken at 940,000. So buying from the dealer and selling to strangers earns
    // nothing.
    EXPECT_FALSE(SellsAt(NewCarJson(7, dealers), asNew * 95 / 100));
    EXPECT_TRUE(SellsAt(NewCarJson(7, dealers), asNew * 94 / 100));
}

TEST_F(StrangeBuyers, ComeWhenAPriceHasFallen) {
    const auto car = NewCarJson();
    const auto listing = List(car, ValueOf(car) * 2);
    Look(300);
    ASSERT_FALSE(Sold(listing));
    const NListEditReq cheaper{.price = ValueOf(car)};
    ASSERT_EQ(anna.Post<NListingsRes>("/api/market/" + std::to_string(listing) + "/edit", cheaper).error, "");
    constexpr int64_t soon = 600;  // seconds: one for a dear car would take longer
    // This has to be checked before the next Look, whose route pulls the time down by itself and
    // would hide an edit that left it far away.
    EXPECT_LT(server.Data().Find("SELECT next FROM listing_looks").Number(0),
              Engine::Clock::UtcMs() / 1000 + soon);
    Look(300);
    EXPECT_TRUE(Sold(listing));
}

TEST_F(StrangeBuyers, LeaveAloneWhatIsPromised) {
    const auto car = NewCarJson();
    // Both are cheap enough to sell at once, so only the promise to Boris can hold the buyers off:
    // a personal price on one, an accepted offer on the other.
    const auto personal = List(car, 50'000), accepted = List(NewCarJson(), 50'000);
    ASSERT_TRUE(anna.Post<NListingsRes>("/api/market/" + std::to_string(personal) + "/price",
                                        NOfferReq{.price = 40'000, .buyer = boris.id})
                    .ok);
    boris.Post("/api/market/" + std::to_string(accepted) + "/offer", NOfferReq{45'000});
    // The offer was made just before, so the highest id in the table is his.
    ASSERT_TRUE(anna.Post("/api/offers/" +
                          std::to_string(server.Data().Find("SELECT max(id) FROM offers").Number(0)) +
                          "/accept")
                    .ok);
    Look(300);
    EXPECT_TRUE(Inbox().empty());
    boris.Post("/api/me/delete");
    Look(300);
    EXPECT_TRUE(Sold(personal)) << "nobody else could ever have it";

    const auto old = List(NewCarJson(), 50'000);
    // Boris is deleted by now, so this row promises the car to nobody who exists. It is written
    // past the server's own routes, and after a restart it must no longer hold the listing back.
    server.Data().Run("INSERT INTO personal_prices VALUES(?, ?, 40000, 1)", old, boris.id);
    server.Restart();
    Look(300);
    EXPECT_TRUE(Sold(old)) << "an older server kept the price of one who has gone";
}

TEST_F(StrangeBuyers, TheTownHearsOfGreatThingsOnceAMinute) {
    auto told = [&] {
        std::vector<std::string> lines;
        for (auto& message : boris.Get<NChatRes>("/api/chat?channel=news").messages)
            lines.push_back(message.text);
        return lines;
    };
    auto event = [&](const std::string& text) {
        EXPECT_TRUE(anna.Post("/api/me/events", NEventsReq{{{.time = 1, .text = text}}}).ok);
    };
    const auto rare = std::ranges::find(Data::Cars(), 1, &CarModel::excl);
    const auto opened = "Открыл контейнер (Европа): " + rare->name + ", 2024 — редкая";
    event(opened);
    EXPECT_TRUE(told().empty()) << "there was none";
    CargoBox box;
    box.model = int32_t(rare - Data::Cars().begin());
    // The claim of a rare find is believed only when the player's inbox has a box with that model,
    // which is why the same story was met with silence above.
    server.Data().Run(
        "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload, claimed) VALUES(?, 1, 5, 0, "
        "'box', '', ?, 1)",
        anna.id, Engine::Json::Write(box));
    // One more mark makes the text differ from the first, so that it can't be taken for a repeat
    // of the event already sent.
    event(opened + "!");
    EXPECT_EQ(told(), std::vector{"Анна Орлов достаёт из контейнера " + rare->name});

    auto sell = [&] {
        // The first model with a p1 above 20 million that also has a spawn above 0; its index is
        // what NewCarJson needs.
        const auto dear = std::ranges::find_if(
            Data::Cars(), [](auto& car) { return car.p1 > 20'000'000 && car.spawn > 0; });
        const auto listing =
            List(NewCarJson(int32_t(dear - Data::Cars().begin()), R"(,"year":2024)"), 6'000'000);
        EXPECT_TRUE(boris
                        .Pay<NListingsRes>("/api/market/" + std::to_string(listing) + "/buy",
                                           NOfferReq{6'000'000}, 6'000'000)
                        .ok);
    };
    sell();
    EXPECT_EQ(told().size(), 1u) << "in the same minute";
    // The 70 seconds carry the next sale past the minute in which the town hears no second piece
    // of news.
    server.Restart(70);
    sell();
    ASSERT_EQ(told().size(), 2u);
    EXPECT_TRUE(told().back().starts_with("ReruDuvo: "));
}

TEST_F(StrangeBuyers, SomeFindOutAWoundBackOdometer) {
    int cut = 0, whole = 0;
    for (int i = 0; i < 60; i++) {
        // Each round sells one car, and its deal is the newest by id. A buyer who finds out pays
        // ten percent less, 45,000 instead of 50,000; no other sum may appear.
        ASSERT_TRUE(SellsAt(NewCarJson(7, R"(,"odoCut":60000)"), 50'000));
        const int64_t paid = server.Data().Find("SELECT dealPrice FROM deals ORDER BY id DESC").Number(0);
        (paid == 50'000 ? whole : cut)++;
        EXPECT_TRUE(paid == 50'000 || paid == 45'000) << paid;
    }
    // It is left to chance who finds out, so the bounds are wide: of 60 sales at least 31 must be
    // paid in full and at least 3 cut.
    EXPECT_GT(whole, 30);
    EXPECT_GT(cut, 2);
}

}  // namespace
