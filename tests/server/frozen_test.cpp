// Whose deals are frozen moves no value to others, on whatever road. Each new route belongs into one of the
// lists.
#include <set>

#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Trade/Showroom.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireBrand.h"
#include "Net/Wire/WireCases.h"
#include "Net/Wire/WireEstate.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlates.h"
#include "Net/Wire/WirePlayerCard.h"
#include "Net/Wire/WireStocks.h"
#include "staff_here.h"

namespace {

using Names = std::set<std::string>;

// Between players, or on the way to them
const Names deals = {
    "/api/brand/buy",
    "/api/cases/buy",
    "/api/cases/sell",
    "/api/chat/gift",
    "/api/club/deposit",
    "/api/club/pay",
    "/api/club/salaries",
    "/api/estate/act",
    "/api/market",
    "/api/market/{}/bump",
    "/api/market/{}/buy",
    "/api/market/{}/edit",
    "/api/market/{}/fav",
    "/api/market/{}/offer",
    "/api/market/{}/price",
    "/api/market/{}/remove",
    "/api/notary",
    "/api/notary/{}/accept",
    "/api/notary/{}/cancel",
    "/api/notary/{}/decline",
    "/api/offers/{}/accept",
    "/api/offers/{}/decline",
    "/api/offers/{}/pay",
    "/api/pauction",
    "/api/pauction/{}/bid",
    "/api/pauction/{}/cancel",
    "/api/races",
    "/api/races/{}/join",
    "/api/races/{}/start",
    "/api/rynok/sell",
    "/api/rynok/{}/buy",
    "/api/rynok/{}/cancel",
    "/api/stocks/ipo",
    "/api/stocks/{}/bump",
    "/api/stocks/{}/buy",
    "/api/stocks/{}/buyback",
    "/api/stocks/{}/cancel",
    "/api/stocks/{}/dividend",
    "/api/stocks/{}/emit",
    "/api/stocks/{}/liquidate",
    "/api/stocks/{}/logo",
    "/api/stocks/{}/payout",
    "/api/stocks/{}/policy",
    "/api/stocks/{}/rename",
    "/api/stocks/{}/sell",
    "/api/stocks/{}/squeeze",
    "/api/stocks/{}/vote",
    "/api/transfer",
};

// His own business, or what he gets back. Leaving a club and its ranks are, unless others get at its money
// so.
const Names others = {
    "/api/antibot",
    "/api/auth/guest",
    "/api/auth/login",
    "/api/bp/claim",
    "/api/bp/gift",
    "/api/brand",
    "/api/brand/boost",
    "/api/brand/factory",
    "/api/brand/factory/sell",
    "/api/brand/logo",
    "/api/brand/model",
    "/api/brand/produce",
    "/api/brand/rush",
    "/api/brand/sell",
    "/api/broadcasts/seen",
    "/api/call/answer",
    "/api/call/end",
    "/api/call/start",
    "/api/cases/open",
    "/api/cases/unsell",
    "/api/celebrate",
    "/api/charity/donate",
    "/api/chat",
    "/api/chat/clear",
    "/api/chat/cleardeals",
    "/api/chat/delete",
    "/api/chat/delmany",
    "/api/chat/edit",
    "/api/chat/photo",
    "/api/chat/react",
    "/api/chat/report",
    "/api/chat/voice",
    "/api/club/biz",
    "/api/club/bonus",
    "/api/club/bump",
    "/api/club/edit",
    "/api/club/inactive",
    "/api/club/levelup",
    "/api/club/logo",
    "/api/club/request",
    "/api/clubs",
    "/api/clubs/dissolve",
    "/api/clubs/leave",
    "/api/clubs/rank",
    "/api/clubs/{}/cancel",
    "/api/clubs/{}/join",
    "/api/event",
    "/api/fest/seen",
    "/api/frames/select",
    "/api/gcall/invite",
    "/api/gcall/join",
    "/api/gcall/leave",
    "/api/gcall/start",
    "/api/gifts/niva",
    "/api/groups/add",
    "/api/groups/admin",
    "/api/groups/create",
    "/api/groups/edit",
    "/api/groups/kick",
    "/api/groups/leave",
    "/api/groups/owner",
    "/api/gs/case/drop",
    "/api/gs/case/finish",
    "/api/gs/case/take",
    "/api/gs/cancel",
    "/api/gs/duty",
    "/api/gs/finish",
    "/api/gs/join",
    "/api/gs/leave",
    "/api/gs/plate",
    "/api/gs/promote",
    "/api/inbox/claim",
    "/api/jail/state",
    "/api/lots/spawn",
    "/api/lots/{}/bid",
    "/api/lots/{}/buynow",
    "/api/lots/{}/comment",
    "/api/me/credentials",
    "/api/me/delete",
    "/api/me/events",
    "/api/me/nick",
    "/api/me/password",
    "/api/me/photo",
    "/api/me/snapshot",
    "/api/me/terms",
    "/api/ops/check",
    "/api/plates/custom",
    "/api/plates/issue",
    "/api/plates/release",
    "/api/plates/sync",
    "/api/promo/redeem",
    "/api/races/{}/leave",
    "/api/rate/claim",
    "/api/rate/mark",
    "/api/ref/enter",
    "/api/reviews",
    "/api/save",
    "/api/sim/close",
    "/api/sim/issue",
    "/api/sim/primary",
    "/api/social",
    "/api/start/claim",
    "/api/support/report",
    "/api/territory/cancel",
    "/api/territory/start",
    "/api/tutor/done",
    "/api/upg/car",
    "/api/upg/spin",
    "/api/wallet/sync",
    "/api/war/boost",
    "/api/war/car",
    "/api/war/declare",
    "/api/war/tap",
    "/api/works/create",
    "/api/works/liquidate",
    "/api/works/shift/cancel",
    "/api/works/shift/finish",
    "/api/works/{}/logo",
    "/api/works/{}/manage",
    "/api/works/{}/review",
    "/api/works/{}/shift",
    "/api/works/{}/tender",
};

}  // namespace

// The roads are taken from the server itself, not from a list kept here, so a new POST route fails
// this test until it stands in one of the two sets. Most handlers are swapped for a bare yes: a
// refusal then can only come from the check in front of them, and the requests need no real deals
// or goods.
TEST(Frozen, MoveNothingToOthersOnAnyRoad) {
    // Filled by the callback while the server is being built, and read further down once it is up.
    Names there;
    RunningServer server(0, [&](Server::Routes& all) {
        all.ForEach([&](Server::Routes::Route& route) {
            // These are left out before their name is noted, so neither set has to list them.
            if (route.method != "POST" || route.before.starts_with("/api/qel/")) return;
            // A route with an argument is stored in two halves. "/api/market/" and "/buy" become
            // "/api/market/{}/buy", which is how the sets spell it.
            const auto name = route.before + (route.hasArg ? "{}" : "") + route.after;
            there.insert(name);
            // These two look at it themselves; of the others only the door is tried.
            if (name != "/api/transfer" && name != "/api/chat/gift" && !name.starts_with("/api/auth/"))
                route.handler = [](auto&, auto&) { return std::string(R"({"ok":true})"); };
        });
    });
    FakePhone anna(server, "Анна");
    // Written straight into the table, without the staff action. Nothing else that comes with a
    // freeze happens here; the mark alone has to close the doors.
    server.Data().Run("UPDATE accounts SET frozen = 1, frozenWhy = 'Проверка' WHERE id = ?", anna.id);
    for (auto& name : there) {
        // Two booleans that must differ: a name in neither set fails, and so does a name in both.
        EXPECT_NE(deals.contains(name), others.contains(name))
            << "does it move value between players? " << name;
        // "/api/market/{}/buy" is called as "/api/market/1/buy". No content is given, so the two
        // handlers that were kept have to name the freeze before they complain of anything else.
        const auto answer = anna.Post<NRes>(Engine::Strings::Replace(name, "{}", "1"));
        // It works both ways: a deal has to be refused with this word, and a route of the other
        // set must not mention it. The stem without an ending, compared in lower case, fits every
        // form in which the messages use it.
        EXPECT_EQ(Engine::Strings::Contains(Engine::Strings::Lower(answer.error), "заморожен"),
                  deals.contains(name))
            << name << ": " << answer.error;
    }
}

// What she had offered or staked before is hers again, once, and her friend gets none of it.
TEST(Frozen, HaveBackWhatAFriendCouldStillTake) {
    // Anna puts one thing on each road, Boris is the friend who tries to take them, and Vera is
    // both the staff member who freezes and an honest bidder.
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис"), vera(server, "Вера");
    SignIn(server, vera, 6);
    const auto hers = std::to_string(anna.id);
    const auto number = [&](const std::string& sql) { return server.Data().Find(sql).Number(0); };
    // By the staff route, not by the table as in the test above, because giving things back
    // belongs to that action. An ASSERT in a lambda leaves the lambda alone; the test itself would
    // go on.
    const auto freeze = [&] {
        const NStaffPlayerReq request{.player = anna.id, .action = "freeze", .reason = "Проверка"};
        ASSERT_EQ(vera.Post("/api/qel/admin/player", request).error, "");
    };

    // Gathered while the deals are open and tried after the freeze. The exact price is kept with
    // each path, so that a wrong sum cannot be the reason for a refusal.
    std::vector<std::pair<std::string, int64_t>> offers;  // what he could take, and its price
    // A new car at each call, so the two listings below do not compete for one.
    const auto list = [&] {
        NListReq listing{.price = 1000};
        listing.car = NewCarJson();
        return "/api/market/" + std::to_string(anna.Post<NListingsRes>("/api/market", listing).listing->id);
    };
    offers.emplace_back(list() + "/buy", 1000);
    // A second listing takes the longer way: an offer of 900 for a car of 1000, accepted by her,
    // which leaves Boris with the right to pay. It is offer 1 because the database is new.
    ASSERT_TRUE(boris.Post(list() + "/offer", NOfferReq{900}).ok);
    ASSERT_TRUE(anna.Post("/api/offers/1/accept").ok);
    offers.emplace_back("/api/offers/1/pay", 900);
    // The contract names no price, so Boris would accept it for 0; the 3000 below are what she
    // pays to have it drawn up.
    NNotaryReq gift{.to = boris.id};
    gift.car = NewCarJson();
    const auto contract = anna.Pay<NNotaryRes>("/api/notary", gift, 3000).deal;
    ASSERT_TRUE(contract);
    offers.emplace_back("/api/notary/" + std::to_string(contract->id) + "/accept", 0);
    // Her phone reports the plate first, under one key, "М777ММ|77". The sale then names the same
    // plate by its two parts, the number and the region.
    anna.Post("/api/plates/sync", NPlateSyncReq{.items = {{"М777ММ|77", 4, false}}});
    ASSERT_TRUE(anna.Post("/api/rynok/sell", NPlateSellReq{"М777ММ", "77", 1000}).ok);
    offers.emplace_back("/api/rynok/1/buy", 1000);

    // The firm goes straight into the tables with 100 shares, all of them hers. After she offers
    // 60, the freeze has to bring her back to 100 with none on offer.
    server.Data().Run(
        "INSERT INTO companies(founder, owner, name, ticker, color, shares, price, open, created, moved) "
        "VALUES(?1, ?1, 'Ромашка', 'АННА', '', 100, 700, 700, 1, 1)",
        anna.id);
    server.Data().Run("INSERT INTO holdings VALUES(1, ?, 100, 0)", anna.id);
    ASSERT_TRUE(anna.Post("/api/stocks/1/sell", NStockReq{.qty = 60, .price = 70}).ok);
    // The order gives her one case. It goes on sale below, so a count of 1 at the end means that
    // it came back, and came back once.
    Server::GiveOrder(server.Folder(), {"cases", hers, "1"});
    const std::string kind = anna.Get<NCasesRes>("/api/cases").cases.at(0).id;
    ASSERT_TRUE(anna.Post("/api/cases/sell", NCaseReq{.id = kind, .price = 1'000'000}).ok);

    NPLotReq put{.minutes = 60};
    put.car = NewCarJson();
    const auto wreck = *boris.Post<NPLotsRes>("/api/pauction", put).lot;
    // Pays exactly what it bids and returns the error text, which is empty when the bid stands.
    const auto bid = [&](FakePhone& who, const NPLot& lot, int64_t amount) {
        return who
            .Pay<NPLotsRes>("/api/pauction/" + std::to_string(lot.id) + "/bid", NPBidReq{amount}, amount)
            .error;
    };
    // Two auctions, seen from both sides. In Boris's she outbids Vera with 900 million, which the
    // freeze must give back. In her own Boris has bid, and that one is to go on.
    ASSERT_EQ(bid(vera, wreck, wreck.start), "");
    ASSERT_EQ(bid(anna, wreck, 900'000'000), "");
    put.car = NewCarJson();
    const auto own = *anna.Post<NPLotsRes>("/api/pauction", put).lot;
    ASSERT_EQ(bid(boris, own, own.start), "");

    // The second freeze finds nothing left to return. If it returned things again, the inbox below
    // would show them twice.
    for (int twice = 0; twice < 2; twice++) freeze();
    for (auto& [path, price] : offers) EXPECT_FALSE(boris.Pay<NRes>(path, NEmpty(), price).ok) << path;
    // These two stand apart from the list because they need a request that names the order or the
    // lot.
    EXPECT_FALSE(boris.Pay<NRes>("/api/stocks/1/buy", NStockReq{.order = 1, .qty = 1, .price = 70}, 70).ok);
    EXPECT_FALSE(boris.Pay<NRes>("/api/cases/buy", NCaseReq{.lot = 1, .price = 1'000'000}, 1'000'000).ok);
    std::string back;
    for (auto& item : anna.Get<NInboxRes>("/api/inbox").items)
        back += item.kind + (item.amount ? " " + std::to_string(item.amount) : "") + ", ";
    // Three cars come back, from the two listings and the contract, then her bid and the plate.
    // The car in her own auction is not among them, and neither are the shares and the case: these
    // go back to where they are counted below.
    EXPECT_EQ(back, "return, return, return, money 900000000, plate, ");
    // Only a holding with nothing on offer is found here, so this checks both the 100 shares and
    // that the 60 were released.
    EXPECT_EQ(number("SELECT qty FROM holdings WHERE offered = 0 AND player = " + hers), 100);
    EXPECT_EQ(number("SELECT count FROM cases WHERE player = " + hers), 1);
    // The starting price was far too low while her 900 million stood. That it is taken again shows
    // that her bid is gone from the lot, not merely paid back.
    EXPECT_EQ(bid(vera, wreck, wreck.start), "") << "it begins anew";
    // Her own auction outlives the freeze. Boris has already bid the start, so Vera offers twice
    // that.
    EXPECT_EQ(bid(vera, own, own.start * 2), "") << "others bid for hers in the open";
}

// Who has accepted her price can sell his car to others.
TEST(Frozen, KeepNobodysCarWaitingForTheirMoney) {
    // Boris sells, Anna is the buyer who gets frozen after he has said yes, and Vera steps in as
    // the next buyer.
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис"), vera(server, "Вера");
    SignIn(server, vera, 6);
    NListReq listing{.price = 90'000};
    listing.car = NewCarJson();
    const auto path =
        "/api/market/" + std::to_string(boris.Post<NListingsRes>("/api/market", listing).listing->id);
    // Before the offer is made, so that its message finds him listening.
    boris.Listen();
    ASSERT_TRUE(anna.Post(path + "/offer", NOfferReq{80'000}).ok);
    // This takes the first message off the line; otherwise the next Hear would return it in place
    // of the one about the freeze.
    EXPECT_EQ(boris.Hear().title, "Предложение цены");
    ASSERT_TRUE(boris.Post("/api/offers/1/accept").ok);
    const NStaffPlayerReq freeze{.player = anna.id, .action = "freeze", .reason = "Проверка"};
    ASSERT_EQ(vera.Post("/api/qel/admin/player", freeze).error, "");
    EXPECT_EQ(boris.Hear().title, "Покупатель не сможет заплатить");
    // Vera pays the listed 90'000, not the 80'000 he had agreed to. The accepted offer must not
    // keep the car from her.
    EXPECT_EQ(vera.Pay<NRes>(path + "/buy", NOfferReq{90'000}, 90'000).error, "");
}

// Her firm goes on without her deals: its premises and its new cars are no way round.
TEST(Frozen, SellNeitherPremisesNorNewCars) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис"), vera(server, "Вера");
    SignIn(server, vera, 6);
    // Both get the same standing, so that later Boris is refused for her freeze and not for a firm
    // too small to buy.
    for (auto* firm : {&anna, &boris})
        firm->Post("/api/me/snapshot", NSnapReq{.level = 100, .bizForm = 3, .docs = "=", .garage = "="});
    const auto premises = anna.Get<NEstateRes>("/api/estate?region=3").offers.at(0);
    const auto act = [](FakePhone& who, const NEstateReq& act, int64_t paid) {
        return who.Pay<NEstateRes>("/api/estate/act", act, paid);
    };
    const auto mine =
        act(anna, {.price = premises.price, .type = premises.type, .region = 3, .act = "buy"}, premises.price)
            .mine.at(0);
    // Three quarters of what she paid: 1'000'000 gives 750'000. The multiplication stands first
    // because 3 / 4 alone is 0 in whole numbers.
    const int64_t half = premises.price * 3 / 4;
    const NEstateReq sale{.id = mine.id, .price = half, .kind = NEstateReq::Sale, .on = true, .act = "list"};
    ASSERT_EQ(anna.Post<NEstateRes>("/api/estate/act", sale).error, "");
    ASSERT_EQ(anna.Pay<NBrandsRes>("/api/brand", NBrandReq{.name = "Волга", .color = "#E8C766"},
                                   CustomCars::BrandFee)
                  .error,
              "");
    ASSERT_EQ(
        anna.Post<NBrandsRes>("/api/brand/model", NBModelReq{.baseModel = Game::ShowroomModels()[0]}).error,
        "");
    // The stock is set by hand, so nothing has to be produced first. With five cars there, a
    // refusal cannot mean that they are sold out.
    server.Data().Run("UPDATE brand_models SET stock = 5, onSale = 1");
    const auto car = anna.Get<NBrandsRes>("/api/brands").mine->models.at(0);

    const NStaffPlayerReq freeze{.player = anna.id, .action = "freeze", .reason = "Проверка"};
    ASSERT_EQ(vera.Post("/api/qel/admin/player", freeze).error, "");
    // The premises were taken off sale by the freeze, so Boris hears that they are no longer sold
    // and not that she is frozen.
    EXPECT_EQ(act(boris, {.id = mine.id, .price = half, .act = "buy_player"}, half).error,
              "Объект уже не продаётся");
    // The same purchase is tried before and after the unfreezing; nothing but her state differs
    // between the two.
    const auto buy = [&] {
        return boris.Pay<NBrandsRes>("/api/brand/buy", NBBuyReq{1, car.id, car.price}, car.price).error;
    };
    EXPECT_EQ(buy(), "Сделки этого дилерского центра заморожены администрацией");
    ASSERT_EQ(
        vera.Post("/api/qel/admin/player", NStaffPlayerReq{.player = anna.id, .action = "unfreeze"}).error,
        "");
    // Unlike the premises, the new cars were only kept from sale: she does not put them up again,
    // and yet he can buy.
    EXPECT_EQ(buy(), "");
}

// Her listing is made in the usual way and then brought into the state such a server would leave:
// a frozen owner, and a deal that still stands open. The start that follows has to find it and
// send the car back.
TEST(Frozen, AnOlderServerLeftTheirOffersOpen) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    NListReq listing{.price = 1000};
    listing.car = NewCarJson();
    const auto path =
        "/api/market/" + std::to_string(anna.Post<NListingsRes>("/api/market", listing).listing->id);
    server.Restart(0, [&] {
        server.Data().Run("UPDATE accounts SET frozen = 1 WHERE id = ?", anna.id);
        // With this mark gone the server cannot take the return for already done.
        server.Data().Run("DELETE FROM settings WHERE key = 'frozen_offers_back'");
    });
    // Both halves matter: the friend gets nothing, and the car is in her inbox and not lost with
    // the listing.
    EXPECT_FALSE(boris.Pay<NRes>(path + "/buy", NOfferReq{1000}, 1000).ok);
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox").items.at(0).kind, "return");
}
