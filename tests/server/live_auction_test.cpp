// The live auction as its players live it: who may do what, and whose the money is at every step.
#include "Game/Cars/CarFacts.h"
#include "Game/Model.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireLots.h"
#include "Net/Wire/WireMarket.h"
#include "fake_phone.h"

namespace {

// Runs auctions among three phones on a real server and checks who may bid or cancel, what is
// shown to whom and where car and money end up. A test usually puts up Anna's car with PutUp, lets
// others Bid, ends the auction with Hammer and then reads the inboxes, through which the server
// hands out cars and money. The lot that PutUp returns is a copy from that moment; how it stands
// later must be asked with Seen.
struct LiveAuction : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};

    // more is pasted into the car's JSON, so it has to begin with a comma.
    static NPLotReq Offer(const std::string& more = "") {
        NPLotReq r{.minutes = 15, .value = 900'000'000'000};  // nobody believes that
        r.car = NewCarJson(7, more);
        return r;
    }
    // Puts a car of Anna's up.
    NPLot PutUp(const std::string& more = "") {
        auto reply = anna.Post<NPLotsRes>("/api/pauction", Offer(more));
        EXPECT_TRUE(reply.lot) << reply.error;
        // A refusal is already noted as a failure; the empty lot lets the test go on without
        // reading a reply that is not there.
        return reply.lot ? *reply.lot : NPLot();
    }
    static std::string Path(const NPLot& lot, const char* action) {
        return "/api/pauction/" + std::to_string(lot.id) + "/" + action;
    }
    // Pays exactly what it bids. The result is the server's error, and an empty one means that the
    // bid stands.
    static std::string Bid(FakePhone& who, const NPLot& lot, int64_t amount) {
        return who.Pay<NPLotsRes>(Path(lot, "bid"), NPBidReq{amount}, amount).error;
    }
    static NPLot Seen(FakePhone& who, const NPLot& lot) {
        for (auto& l : who.Get<NPLotsRes>("/api/pauction").lots)
            if (l.id == lot.id) return l;
        // A lot that is not in the list comes back empty, with a status that no bid has touched.
        return {};
    }
    static std::vector<NInbox> Inbox(FakePhone& phone) { return phone.Get<NInboxRes>("/api/inbox").items; }
    void Hammer(const NPLot& lot) {
        // Moves the end of all lots into the past and leaves the closing to the server itself.
        server.Data().Run("UPDATE live_lots SET ends = 1");
        // Asks every 10 ms, for a minute or more. It gives up without a failure, so the caller has
        // to check the outcome.
        for (int i = 0; i < 6000 && Seen(anna, lot).status == NPLot::Running; i++) usleep(10'000);
    }
};

}  // namespace

// Prices depend on the region, and a server has no player of its own to take it from.
TEST_F(LiveAuction, BearsACarFromNowhere) {
    ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.region = -1, .docs = "=", .garage = "="}).ok);
    const auto usual = PutUp(R"(,"region":-1,"mods":5,"modsValue":60000)");
    // Absurd values for the parts must not drive up the price: it has to stay below twice that of
    // the usual car.
    const auto forged = Offer(R"(,"region":-9,"stage":2000000000,"tEng":2000000000,"tTurbo":2000000000)");
    // Boris offers this one, as Anna already has a lot running and may have just one.
    EXPECT_LT(boris.Post<NPLotsRes>("/api/pauction", forged).lot->value, 2 * usual.value);
    NSpawnReq ofState{.region = -1, .secret = R"({"model":7,"year":2012,"region":-1})", .duration = 60};
    for (ofState.kind = 0; ofState.kind < 2; ofState.kind++)
        EXPECT_TRUE(anna.Post("/api/lots/spawn", ofState).ok);
}

// Her phone has told of her garage before, and is switched off meanwhile.
TEST_F(LiveAuction, HerProfileDoesNotTellWhatOnlyTheSellerKnows) {
    const auto offer = Offer();
    NGarage garage;
    garage.cars = {{.id = 5, .model = 3}, {.model = 7, .cond = 60, .value = 500'000}};
    // The car in the garage gets the id of the one on offer, by which the server can tell that
    // they are the same.
    garage.cars[1].id = Engine::Json::Read<Car>(offer.car)->id;
    ASSERT_TRUE(
        anna.Post("/api/me/snapshot", NSnapReq{.docs = "=", .garage = Engine::Json::Write(garage)}).ok);
    const auto shown = [&](FakePhone& who) {
        const auto profile = who.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player;
        return Engine::Json::Read<NGarage>(profile->garage).value_or(NGarage()).cars.size();
    };
    EXPECT_EQ(shown(boris), 2u);
    const auto lot = anna.Post<NPLotsRes>("/api/pauction", offer).lot;
    ASSERT_TRUE(lot);
    // While the car is up, others see one car less, or the profile would give away its condition
    // and value. Anna still sees both.
    EXPECT_EQ(shown(boris), 1u);
    EXPECT_EQ(shown(anna), 2u);
    ASSERT_TRUE(anna.Post<NPLotsRes>(Path(*lot, "cancel")).ok);
    EXPECT_EQ(shown(boris), 2u);
}

TEST_F(LiveAuction, TheHighestBidderGetsTheCarAndAllOthersTheirMoney) {
    const auto lot = PutUp();
    EXPECT_GE(lot.start, lot.value * 3 / 10);
    EXPECT_LE(lot.start, lot.value * 8 / 10);
    EXPECT_EQ(lot.ends - lot.created, 15 * 60);
    EXPECT_NE(Bid(anna, lot, lot.start), "") << "her own car";
    EXPECT_NE(Bid(boris, lot, lot.start - 1), "");
    // The bid names the full price, but only 1 is paid.
    EXPECT_NE(boris.Pay<NPLotsRes>(Path(lot, "bid"), NPBidReq{lot.start}, 1).error, "") << "not the money";
    EXPECT_EQ(Bid(boris, lot, lot.start), "");
    EXPECT_NE(Bid(boris, lot, lot.start * 2), "") << "he leads already";
    EXPECT_NE(Bid(vera, lot, lot.start + lot.step - 1), "");
    EXPECT_EQ(Bid(vera, lot, lot.start + lot.step), "");
    EXPECT_NE(anna.Post(Path(lot, "cancel")).error, "") << "there are bids";

    auto items = Inbox(boris);
    // One item only: the refused bids left nothing in his inbox, and being outbid brought back his
    // single payment.
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].kind, "money");
    EXPECT_EQ(items[0].amount, lot.start);
    EXPECT_TRUE(items[0].title.starts_with("Возврат: "));

    Hammer(lot);
    EXPECT_NE(Bid(boris, lot, lot.start * 3), "");
    items = Inbox(vera);
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].kind, "car");
    EXPECT_EQ(items[0].amount, lot.start + lot.step);
    // The winner gets the whole car, including what was hidden from bidders.
    EXPECT_EQ(Engine::Json::Read<Car>(items[0].payload)->mileage, 50'000);
    items = Inbox(anna);
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].kind, "sale");
    EXPECT_EQ(items[0].amount, lot.start + lot.step);
    EXPECT_EQ(items[0].refId, lot.id);
    EXPECT_TRUE(items[0].title.starts_with("Аукцион"));
    // His money came back when he was outbid, so the end of the auction must not send it again.
    EXPECT_EQ(Inbox(boris).size(), 1u);
    EXPECT_EQ(anna.Get<NHeldRes>("/api/deals/held/" + std::to_string(lot.id)).state, "sold");
}

TEST_F(LiveAuction, AllAreToldTheSameButTheSeller) {
    const auto lot = PutUp();
    for (auto* who : {&boris, &anna, &vera}) {
        const auto seen = Seen(*who, lot);
        const bool own = who == &anna;
        EXPECT_EQ(seen.start, lot.start);
        EXPECT_EQ(seen.value, own ? lot.value : 0);
        EXPECT_EQ(seen.cond, own ? 60 : -1);
        EXPECT_EQ(seen.car, own ? lot.car : "");
        // own counts as 1 or 0 here: the seller gets her lot, the others an empty list.
        EXPECT_EQ(who->Get<NPLotsRes>("/api/pauction?held").lots.size(), own) << "all that a phone compares";
    }
    EXPECT_EQ(Bid(boris, lot, lot.start), "");
    // The list was read a moment ago, and the new price must show nevertheless.
    EXPECT_EQ(Seen(vera, lot).current, lot.start) << "in the same second";
    EXPECT_TRUE(anna.Post("/api/me/delete").ok);
    EXPECT_EQ(Seen(vera, lot).status, NPLot::Withdrawn);
}

TEST_F(LiveAuction, OnlyABidInTheLastMinuteProlongsIt) {
    const auto lot = PutUp();
    EXPECT_EQ(Bid(boris, lot, lot.start), "");
    EXPECT_EQ(Seen(anna, lot).ends, lot.ends);
    // Of the 900 seconds some 50 are left, so the next bid falls into the last minute and adds 3
    // seconds.
    server.Data().Run("UPDATE live_lots SET ends = ends - 850");
    EXPECT_EQ(Bid(vera, lot, lot.start * 2), "");
    EXPECT_EQ(Seen(anna, lot).ends, lot.ends - 850 + 3);
}

TEST_F(LiveAuction, ACarThatNobodyWantsComesBack) {
    auto lot = PutUp();
    EXPECT_NE(anna.Post<NPLotsRes>("/api/pauction", Offer()).error, "") << "one at a time";
    EXPECT_EQ(anna.Get<NHeldRes>("/api/deals/held/" + std::to_string(lot.id)).state, "open");
    EXPECT_NE(boris.Post(Path(lot, "cancel")).error, "");
    EXPECT_EQ(anna.Post(Path(lot, "cancel")).error, "");
    EXPECT_NE(anna.Post(Path(lot, "cancel")).error, "") << "a second time";
    EXPECT_NE(Bid(boris, lot, lot.start), "");
    // After the cancellation she may offer again. This lot runs out without a bid, so the two
    // returns below come from two different ways to end.
    lot = PutUp();
    Hammer(lot);
    EXPECT_EQ(Seen(anna, lot).status, NPLot::NoBids);
    const auto items = Inbox(anna);
    ASSERT_EQ(items.size(), 2u);
    for (auto& item : items) EXPECT_EQ(item.kind, "return");
    EXPECT_EQ(items[1].refId, lot.id);
}

TEST_F(LiveAuction, OnlyTheSellerKnowsWhatTheCarIsLike) {
    // Left open after keepPlate, so that each offer can add true or false.
    const std::string plated = R"(,"registered":true,"plateNum":"А001АА","plateReg":"77","keepPlate":)";
    auto lot = PutUp(plated + "false");
    EXPECT_EQ(lot.cond, 60);
    auto car = *Engine::Json::Read<Car>(lot.car);
    // The price depends on the region, and the server takes that of the seller. Without this line
    // the two values could differ.
    car.region = 0;  // Anna's
    EXPECT_EQ(lot.value, Game::Value(car)) << "whatever her phone says";
    const auto seen = Seen(boris, lot);
    EXPECT_EQ(seen.title, "Lada Priora, 2012");
    EXPECT_EQ(seen.plate, "А001АА 77");
    // Unknown is below zero, since 0 could be taken for a real condition.
    EXPECT_LT(seen.cond, 0);
    EXPECT_EQ(seen.value, 0);
    EXPECT_EQ(seen.car, "");
    anna.Post(Path(lot, "cancel"));
    // A plate that the seller keeps is not shown with the lot.
    EXPECT_EQ(PutUp(plated + "true").plate, "");
}

TEST_F(LiveAuction, WhoLeavesTheGameTakesNobodysMoneyAlong) {
    auto lot = PutUp();
    EXPECT_EQ(Bid(boris, lot, lot.start), "");
    // The leader is gone, yet his bid is already paid, so the seller still gets her money.
    boris.Post("/api/me/delete");
    Hammer(lot);
    EXPECT_EQ(Inbox(anna).at(0).amount, lot.start);
    lot = PutUp();
    EXPECT_EQ(Bid(vera, lot, lot.start), "");
    // The other way round: the lot is withdrawn and the leader gets his money back.
    anna.Post("/api/me/delete");
    EXPECT_EQ(Inbox(vera).at(0).amount, lot.start);
    EXPECT_EQ(Seen(vera, lot).status, NPLot::Withdrawn);
}

TEST_F(LiveAuction, WhoBeginsAnewWinsNothingWithHisOldMoney) {
    const auto lot = PutUp();
    EXPECT_EQ(Bid(vera, lot, lot.start), "");
    EXPECT_EQ(Bid(boris, lot, lot.start * 2), "");
    EXPECT_EQ(Server::GiveOrder(server.Folder(), {"wipe", std::to_string(boris.Login().player->id)}),
              "The player begins anew");
    // With the leader wiped the lot has no leader at all. Vera's earlier bid does not come back to
    // life, as she got her money when she was outbid; so she may bid the starting price again.
    EXPECT_EQ(Seen(anna, lot).leader, 0);
    EXPECT_EQ(Bid(vera, lot, lot.start), "") << "from the start again";
    Hammer(lot);
    EXPECT_EQ(Inbox(vera).back().kind, "car");
    EXPECT_EQ(Inbox(anna).back().amount, lot.start);
    const auto items = Inbox(boris);
    // Just the wipe: his bid is not paid back, or he would begin anew with old money.
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].kind, "wipe");
}

TEST_F(LiveAuction, EverybodyHearsWhatConcernsHim) {
    // They listen before anything happens. Hear hands out one message after another, so the order
    // of the checks for a phone is the order in which it is told.
    for (auto* phone : {&anna, &boris, &vera}) phone->Listen();
    const auto lot = PutUp();
    // For the new lot the seller hears something else than the others do.
    EXPECT_EQ(anna.Hear().type, "pauctionbid");
    EXPECT_EQ(boris.Hear().app, "LiveAuction");
    EXPECT_EQ(vera.Hear().type, "pauction");
    Bid(boris, lot, lot.start);
    for (auto* phone : {&anna, &boris, &vera}) EXPECT_EQ(phone->Hear().type, "pauctionbid");
    Bid(vera, lot, lot.start * 2);
    EXPECT_EQ(boris.Hear().type, "inbox");
    EXPECT_EQ(boris.Hear().title, "Вашу ставку перебили");
    EXPECT_EQ(anna.Hear().type, "pauctionbid");
}

TEST_F(LiveAuction, WhoWasOutbidWhileAwayHearsOfItWhenHeIsBack) {
    const auto lot = PutUp();
    EXPECT_EQ(Bid(boris, lot, lot.start), "");
    EXPECT_EQ(Bid(vera, lot, lot.start * 2), "");
    // Connects only after he was outbid, so the server must have kept the note for him.
    boris.Listen();
    const auto note = boris.Hear();
    EXPECT_EQ(note.type + " " + note.app + " " + note.title, "notify LiveAuction Вашу ставку перебили");
}
