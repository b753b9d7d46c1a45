// Brands of players: what is registered, designed, built and sold, and that no figure of a phone is believed.
#include "Game/Cars/CustomCars.h"
#include "Game/Chance/Wheel.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Showroom.h"
#include "Net/Trade/Notary.h"
#include "Net/Wire/WireBrand.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlayerCard.h"
#include "Net/Wire/WirePlayers.h"
#include "Net/Wire/WireWallet.h"
#include "Net/Wire/WireWheel.h"
#include "staff_here.h"

namespace {

// Anna has the level and the company that a brand requires, and Boris starts without them. The
// helpers act for Anna and pay the right price unless told otherwise, so a test that expects a
// refusal changes one thing. Where waiting would take too long, tests write into the server's
// tables.
struct Brands : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    void SetUp() override {
        anna.Post("/api/me/snapshot", NSnapReq{.level = 100, .bizForm = 3, .docs = "{}", .garage = "{}"});
    }

    // The name is sent as it is, and a wrong sum can be given to see it refused.
    NBrandsRes Register(const std::string& name, int64_t paid = CustomCars::BrandFee) {
        return anna.Pay<NBrandsRes>("/api/brand", NBrandReq{.name = name, .color = "#E8C766"}, paid);
    }
    // The kinds differ in pace: kind 0 builds one car an hour, kind 1 four and the default kind 2
    // sixteen.
    NBrandsRes Factory(int32_t kind = 2) {
        return anna.Pay<NBrandsRes>("/api/brand/factory", NBFactoryReq{.kind = kind},
                                    CustomCars::FactoryOf(kind).price);
    }
    // Puts the first model of the showroom on sale under Anna's brand. The newest model is the
    // last in the list. After a refusal it returns a blank one, so the test reports the error
    // instead of reading what isn't there.
    NBModel Resell() {
        const auto reply = anna.Post<NBrandsRes>("/api/brand/model",
                                                 NBModelReq{.baseModel = Game::ShowroomModels().front()});
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.ok ? reply.mine->models.back() : NBModel();
    }
    // Registers the brand by itself, so a test must not call Register before it: each player may
    // have one. The key is read from the table because the server makes it, and it is the one row
    // there.
    std::string Design() {  // its key
        Register("Волга");
        const NBModelReq wish{
            .name = "Атлант", .cls = 1, .engine = 1, .quality = 1, .limit = 100, .colors = {4}};
        const auto reply = anna.Pay<NBrandsRes>("/api/brand/model", wish, 42'600'000);
        EXPECT_TRUE(reply.ok) << reply.error;
        return server.Data().Find("SELECT key FROM brand_models").Text(0);
    }
    NBrandsRes Produce(const NBModel& model, int32_t qty) {
        return anna.Pay<NBrandsRes>("/api/brand/produce", NBProduceReq{model.id, qty}, model.cost * qty);
    }
    // Gives the newest model and takes for granted that Anna has a brand.
    NBModel Mine() { return anna.Get<NBrandsRes>("/api/brands").mine->models.back(); }
    // Adds up all letters, whatever they are for, so the expected sums must include everything the
    // test has sold.
    int64_t Waiting(FakePhone& who) {
        int64_t sum = 0;
        for (auto& item : who.Get<NInboxRes>("/api/inbox").items) sum += item.amount;
        return sum;
    }
};

TEST_F(Brands, NeedACompanyAndItsPrice) {
    EXPECT_FALSE(Register("Волга", 1).ok);
    EXPECT_FALSE(boris.Pay<NBrandsRes>("/api/brand", NBrandReq{.name = "Кама"}, CustomCars::BrandFee).ok);
    EXPECT_FALSE(Register("В").ok);
    const auto reply = Register(" Вол|га ");
    // Spaces at the ends are cut off and the separator becomes a space, so " Вол|га " is
    // registered as "Вол га".
    ASSERT_TRUE(reply.ok) << reply.error;
    EXPECT_EQ(reply.mine->name, "Вол га") << "the separator of a car's key is no part of a name";
    EXPECT_FALSE(Register("Вторая").ok) << "one each";
    // Now Boris has a company too, so what stops him is the name: it differs from Anna's just in
    // capitals.
    boris.Post("/api/me/snapshot", NSnapReq{.level = 100, .bizForm = 3, .docs = "{}", .garage = "{}"});
    EXPECT_FALSE(boris.Pay<NBrandsRes>("/api/brand", NBrandReq{.name = "вол ГА"}, CustomCars::BrandFee).ok);
}

TEST_F(Brands, DesignsAreCalculatedHereAndTheirKeyIsTheOnlyOne) {
    Register("Волга");
    // Cost, price, value and acceleration are claims of the phone. They are absurd on purpose, and
    // none of them may be found in the reply: the price of 7, for one, comes back as 4,380,000.
    NBModelReq wish{.name = "Атлант",
                    .cls = 1,
                    .engine = 1,
                    .quality = 1,
                    .limit = 100,
                    .cost = 1,
                    .price = 7,
                    .value = 900'000'000'000,
                    .colors = {4},
                    .accel = 0.1f};
    // The fee is calculated by the server as well: 1 rouble is refused, 42,600,000 is accepted.
    EXPECT_FALSE(anna.Pay<NBrandsRes>("/api/brand/model", wish, 1).ok);
    const auto reply = anna.Pay<NBrandsRes>("/api/brand/model", wish, 42'600'000);
    ASSERT_TRUE(reply.ok) << reply.error;
    const auto& model = reply.mine->models.back();
    EXPECT_EQ(model.cost, 2'300'000);
    EXPECT_EQ(model.value, 3'980'000);
    EXPECT_EQ(model.price, 4'380'000);
    EXPECT_EQ(model.hp, 245);
    EXPECT_NEAR(model.accel, 6.5f, 0.05f);
    EXPECT_EQ(model.top, 250);
    EXPECT_EQ(model.handling, 54);
    EXPECT_FALSE(anna.Pay<NBrandsRes>("/api/brand/model", wish, 42'600'000).ok) << "the same name";

    auto offer = [&](const std::string& key) {
        return anna.Post<NListingsRes>(
            "/api/market", NListReq{.price = 3'000'000, .car = NewCarJson(7, R"(,"cm":")" + key + "\"")});
    };
    const auto real = server.Data().Find("SELECT key FROM brand_models").Text(0);
    // A key carries the value of its design in plain digits, so a phone could write a larger one.
    // Here 3,980,000 becomes 150,000,000, and the server has to notice that it has no such key. If
    // the value of the design changes, find no longer meets these digits and replace throws.
    auto forged = real;
    forged.replace(forged.find("3980000"), 7, "150000000");
    EXPECT_FALSE(offer(forged).ok);
    // This key is well formed, but no brand has registered it.
    EXPECT_FALSE(offer("B7M12|6|3|800|45000000|2026|2.90|340|88|Заря|Молния").ok);
    const auto offered = offer(real);
    ASSERT_TRUE(offered.ok) << offered.error;
    const auto seen = boris.Get<NListingsRes>("/api/market");
    ASSERT_EQ(seen.listings.size(), 1u);
    EXPECT_EQ(seen.listings[0].cm, real);

    // The wheel takes cars that the wallet has reported, so car 8 is reported first.
    NWalletReq report;
    report.cars.push_back({.id = 8, .m = -1, .y = 2026, .c = 100});
    anna.Post<NWalletRes>("/api/wallet/sync", report);
    auto spin = [&](const std::string& key) {
        const int64_t value = Game::UpgMarket(CustomCars::Index(key), 2026, 100, 0);
        // Looks for the first car that can be won and is within reach of the stake. The loop has
        // no end of its own: it relies on there being such a car.
        int32_t target = 0;
        while (!Game::CanBeWon(target) || !Game::InReach(value, Game::TargetValue(target))) target++;
        // The chance is worked out from the same key that is sent. So with the forged one the
        // figures agree with each other, and the refusal is due to the key.
        const float chance = Game::CarChance(value, 0, Game::TargetValue(target), false);
        return anna.Pay<NUpgRes>("/api/upg/car",
                                 NUpgReq{.target = target, .cars = {8}, .seen = chance, .designs = {key}}, 0);
    };
    EXPECT_FALSE(spin(forged).ok);
    EXPECT_TRUE(spin(real).ok) << "the wheel takes it for what it is worth";
}

// In another program the row of a design is another car.
const std::string OtherDesign = "B77M99|6|3|800|45000000|2026|2.90|340|88|Заря|Молния";

TEST_F(Brands, OthersAreToldTheKeyOfACarAndNeverItsRow) {
    // This row belongs to another design in this process. The car below is sent with the row and
    // with the real key, which contradict each other, and the server has to go by the key.
    const int32_t row = CustomCars::Index(OtherDesign);
    const auto key = Design();
    auto car = [&] { return NewCarJson(row, R"(,"cm":")" + key + "\""); };
    // Takes listings, deals of the past and contracts alike: each must show -1 for the row, and
    // the key.
    auto expectKey = [&](auto& shown) {
        EXPECT_EQ(shown.model, -1);
        EXPECT_EQ(shown.cm, key);
    };
    const auto offered = anna.Post<NListingsRes>("/api/market", NListReq{.price = 3'000'000, .car = car()});
    ASSERT_TRUE(offered.ok) << offered.error;
    expectKey(*offered.listing);
    const auto listing = "/api/market/" + std::to_string(offered.listing->id);

    auto found = [&](const std::string& models) {
        return boris.Get<NListingsRes>("/api/market?take=9&models=" + models).listings.size();
    };
    // The car must be found by the mark for any design and also by a row beyond the ordinary
    // models. It must not pass for model 7, nor for -1, the value that stands in for its row.
    auto expectFound = [&] {
        EXPECT_EQ(found("7," + std::to_string(NListing::AnyDesign)), 1u);
        EXPECT_EQ(found(std::to_string(row)), 1u) << "an older phone's row of some design";
        EXPECT_EQ(found("7"), 0u);
        EXPECT_EQ(found("-1"), 0u);
    };
    expectFound();
    // The stored deal gets a row again during a restart, and the search has to answer as it did
    // before.
    server.Restart(0, [&] { server.Data().Run("UPDATE deals SET model = ?", row); });  // as older ones did
    expectFound();

    anna.Post(listing + "/bump");
    const auto advert = boris.Get<NChatRes>("/api/chat?channel=global").messages.at(0);
    // In the chat the fields are named otherwise: cm is the row, which must be -1, and cid is the
    // key.
    EXPECT_EQ(advert.cm, -1);
    EXPECT_EQ(advert.cid, key);

    boris.Pay<NRes>(listing + "/buy", NOfferReq{3'000'000}, 3'000'000);
    // The deal is in the history of both, and neither side may be shown the row.
    for (auto* phone : {&anna, &boris}) {
        const auto history = phone->Get<NHistoryRes>("/api/market/history").deals;
        ASSERT_EQ(history.size(), 1u);
        expectKey(history[0]);
    }

    // The contract names no price, so the notary's fee is the one for 0.
    const NNotaryReq contract{.to = boris.id, .car = car()};
    const auto signing = anna.Pay<NNotaryRes>("/api/notary", contract, NetGame::NotaryFee(0));
    ASSERT_TRUE(signing.ok) << signing.error;
    expectKey(*signing.deal);
    expectKey(boris.Get<NNotaryRes>("/api/notary").incoming.at(0));
}

TEST_F(Brands, AGarageTellsOnlyKeysThatABrandHasOnRecord) {
    const int32_t row = CustomCars::Index(OtherDesign);
    const auto key = Design();
    // Three cars: one with a key on record, one with a key that no brand has, and one with a bare
    // row. The second stays in the garage, but its key is emptied, so others aren't told of a
    // design that doesn't exist.
    const NGarage told{.cars = {{.id = 8, .model = -1, .year = 2026, .cm = key},
                                {.id = 9, .model = -1, .year = 2026, .cm = OtherDesign},
                                {.id = 10, .model = row, .year = 2026}}};  // by an older phone
    boris.Post("/api/me/snapshot", NSnapReq{.level = 20, .docs = "=", .garage = Engine::Json::Write(told)});
    const auto profile = anna.Get<NPlayerRes>("/api/players/" + std::to_string(boris.id));
    const auto cars = Engine::Json::Read<NGarage>(profile.player->garage)->cars;
    ASSERT_EQ(cars.size(), 3u);
    EXPECT_EQ(cars[0].cm, key);
    EXPECT_EQ(cars[1].cm, "");

    // The staff's phone sends what it was told back as it came.
    SignIn(server, anna, 6);
    // Confiscates a car by the id, model and year that the profile has shown, then reads the
    // command in Boris's newest letter, as his phone would get it.
    auto take = [&](const NCar& car) {
        const NStaffPlayerReq request{.player = boris.id,
                                      .car = car.id,
                                      .action = "delcar",
                                      .reason = "Обман",
                                      .model = car.model,
                                      .year = car.year};
        const auto reply = anna.Post<NStaffPlayerRes>("/api/qel/admin/player", request);
        EXPECT_TRUE(reply.ok) << reply.error;
        const auto order = boris.Get<NInboxRes>("/api/inbox").items.back().payload;
        return Engine::Json::Read<NAdminCmd>(order);
    };
    EXPECT_EQ(take(cars[0])->cm, key);
    EXPECT_EQ(take(cars[2])->model, row) << "his older phone knows the car by it";
    const auto journal =
        server.Data()
            .Find(
                "SELECT group_concat(text, '; ') FROM (SELECT text FROM staff_journal WHERE whom = ? ORDER BY id)",
                boris.id)
            .Text(0);
    // The server can name the first car by its key. A bare row means nothing to it, so the journal
    // has "?" there.
    EXPECT_EQ(journal, "Изъята Волга Атлант, 2026 · Обман; Изъята ?, 2026 · Обман");
}

// A lineup holds 60 models. A new one gets in when another is off sale and has no cars left, and
// it takes the place of that one.
TEST_F(Brands, InAFullLineupAModelOffTheShowMakesRoom) {
    constexpr size_t most = 60;
    Register("Волга");
    const auto& rows = Game::ShowroomModels();
    auto add = [&](size_t row) {
        return anna.Post<NBrandsRes>("/api/brand/model", NBModelReq{.baseModel = rows.at(row)});
    };
    for (size_t row = 0; row < most; row++) ASSERT_TRUE(add(row).ok);
    EXPECT_FALSE(add(most).ok);

    const auto models = anna.Get<NBrandsRes>("/api/brands").mine->models;
    // Both are taken off sale at their old price, and just one of them then gets a car in stock.
    for (size_t i : {3, 5})
        anna.Post("/api/brand/model",
                  NBModelReq{.id = models[i].id, .price = models[i].price, .onSale = false});
    server.Data().Run("UPDATE brand_models SET stock = 1 WHERE id = ?", models[3].id);
    // Model 5 is off sale and empty, so it goes and the number stays at 60. Model 3 has a car in
    // stock and must remain.
    const auto changed = add(most);
    ASSERT_TRUE(changed.ok) << changed.error;
    EXPECT_EQ(changed.mine->models.size(), most);
    EXPECT_EQ(std::ranges::count(changed.mine->models, models[3].id, &NBModel::id), 1) << "one is in stock";
    EXPECT_EQ(std::ranges::count(changed.mine->models, models[5].id, &NBModel::id), 0);
    // Nothing is left to make room: model 3 still has its car, and the others are on sale.
    EXPECT_FALSE(add(most + 1).ok);
}

TEST_F(Brands, ABatchIsBuiltOnceAndPlayersBuyFromIt) {
    Register("Волга");
    const auto model = Resell();
    // A resold car costs the dealer 88 % of the table's price: 880,000 of 1,000,000.
    EXPECT_EQ(model.cost, Data::Cars()[size_t(model.baseModel)].p1 * 88 / 100);
    EXPECT_FALSE(Produce(model, 2).ok) << "no factory yet";
    ASSERT_TRUE(Factory().ok);
    ASSERT_TRUE(Produce(model, 2).ok);
    EXPECT_EQ(Mine().queued, 2);
    EXPECT_EQ(Mine().stock, 0);
    const int64_t factory = anna.Get<NBrandsRes>("/api/brands").mine->factories[0].id;
    // The factory can't be sold while the two cars are on its conveyor.
    EXPECT_FALSE(anna.Post<NBrandsRes>("/api/brand/factory/sell", NBFactoryReq{.id = factory}).ok);
    // At 16 cars an hour two of them take seven and a half minutes, so a quarter of an hour is
    // enough for both.
    anna.Post<NBrandsRes>("/api/brand/boost");  // 15 minutes: both are done
    EXPECT_EQ(Mine().stock, 2);
    EXPECT_EQ(Mine().made, 2);

    const auto brand = anna.Get<NBrandsRes>("/api/brands").mine->id;
    const NBBuyReq wish{brand, model.id, model.price};
    EXPECT_FALSE(anna.Pay<NBrandsRes>("/api/brand/buy", wish, model.price).ok) << "from oneself";
    EXPECT_FALSE(boris.Pay<NBrandsRes>("/api/brand/buy", wish, model.price - 1).ok);
    // The second request repeats the number of the first operation. It is answered as a success
    // but sells nothing more: one car is left of two, and the journal has a single pair of
    // entries.
    const auto op = FakePhone::NewOp();
    EXPECT_TRUE(boris.Pay<NBrandsRes>("/api/brand/buy", wish, model.price, op).ok);
    EXPECT_TRUE(boris.Pay<NBrandsRes>("/api/brand/buy", wish, model.price, op).ok) << "asked once more";
    const auto told = server.Data()
                          .Find(
                              "SELECT group_concat(amount) FROM (SELECT amount FROM journal WHERE kind = "
                              "'market' ORDER BY amount)")
                          .Text(0);
    EXPECT_EQ(told, std::to_string(-model.price) + "," + std::to_string(model.price))
        << "both sides, for the staff";
    EXPECT_EQ(Mine().stock, 1);
    // The seller pays 13 % of the profit, not of the price: with a cost of 880,000 and a price of
    // 1,000,000 it is 15,600 of 120,000, and 984,400 arrive.
    const int64_t profit = model.price - model.cost;
    EXPECT_EQ(Waiting(anna), model.price - profit * 13 / 100);
}

TEST_F(Brands, WithAnotherFactoryAllOnTheConveyorIsReadySooner) {
    server.resting = true;  // what is ready stays to be seen
    Register("Волга");
    const auto model = Resell();
    // Compares the seconds left for each batch, with a minute's tolerance for the time the test
    // itself takes. A failed ASSERT leaves this lambda and not the test.
    auto expectLeft = [](const NBrandsRes& reply, std::vector<int64_t> seconds) {
        ASSERT_TRUE(reply.ok) << reply.error;
        ASSERT_EQ(reply.mine->queue.size(), seconds.size());
        for (size_t i = 0; i < seconds.size(); i++)
            EXPECT_NEAR(double(reply.mine->queue[i].readyAt - reply.now), double(seconds[i]), 60) << i;
    };
    Factory(1);
    // At 4 cars an hour, 8 take two hours. The 16 ordered after them wait for these and then take
    // four hours more.
    expectLeft(Produce(model, 8), {7200});
    expectLeft(Produce(model, 16), {7200, 7200 + 14400});
    // The larger factory sets the pace; the two aren't added up. At 16 an hour 8 cars take 1800 s,
    // while 20 an hour would make it 1440 s.
    const auto built = Factory(2);  // 16 cars an hour instead of 4
    expectLeft(built, {1800, 1800 + 3600});
    const int64_t ready = built.now;
    // The first batch is declared ready while the second keeps its end, 5400 s from now. So the
    // second has all of these 5400 s ahead of it, and at a quarter of the pace they become 21,600
    // s, which is 7200 + 14,400.
    server.Data().Run("UPDATE brand_batches SET readyAt = ? WHERE qty = 8", ready);
    const auto sold =
        anna.Post<NBrandsRes>("/api/brand/factory/sell", NBFactoryReq{.id = built.mine->factories.back().id});
    expectLeft(sold, {0, 7200 + 14400});
    EXPECT_EQ(sold.mine->queue[0].readyAt, ready) << "it was ready, and stays so";

    // Fifty cars that one shop began before larger factories helped it
    server.Data().Run("UPDATE brand_batches SET qty = 50, readyAt = ? WHERE qty = 16", sold.now + 50 * 3600);
    server.Data().Run("DELETE FROM brand_batches WHERE qty = 8");
    ASSERT_TRUE(Factory(0).ok);
    expectLeft(
        anna.Post<NBrandsRes>("/api/brand/factory/sell", NBFactoryReq{.id = sold.mine->factories[0].id}),
        {50 * 3600});
}

// A resold model may be priced from 94 % to 100 % of its value: for one worth 1,000,000, both
// 1,000,001 and 930,000 are refused. Within these limits a lower price must sell more.
TEST_F(Brands, TheDearerTheFewerBuy) {
    Register("Волга");
    Factory();
    const auto model = Resell();
    auto price = [&](int64_t price) {
        return anna.Post<NBrandsRes>("/api/brand/model",
                                     NBModelReq{.id = model.id, .price = price, .onSale = true});
    };
    EXPECT_FALSE(price(model.value + 1).ok);
    EXPECT_FALSE(price(model.value * 93 / 100).ok);
    auto soldAt = [&](int64_t asked) {
        EXPECT_TRUE(price(asked).ok);
        // Each rush starts from the same stock with nobody waiting, and the time of the last one
        // is wiped, or the limit of one in ten minutes would refuse it.
        server.Data().Run("UPDATE brand_models SET stock = 1000, waiting = 0");
        server.Data().Run("UPDATE brands SET rushAt = 0");
        return anna.Post<NBrandsRes>("/api/brand/rush").sold;
    };
    const int32_t dear = soldAt(model.value), fair = soldAt(model.value * 95 / 100);
    EXPECT_GT(dear, 0);
    EXPECT_GT(fair, dear);
    EXPECT_EQ(soldAt(model.value * 94 / 100), 1000) << "a bargain finds a buyer at once";
    EXPECT_FALSE(anna.Post<NBrandsRes>("/api/brand/rush").ok) << "once in ten minutes";
    // Three rushes have sold cars by now, and their income lies in one unclaimed letter.
    const auto sold = anna.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(sold.size(), 1u) << "one sum, however many buy";
    // Taken, and delivered again to an older copy of her record: the one she has may know it already.
    anna.Post<NInboxRes>("/api/inbox/claim", NClaimReq{.ids = {sold[0].id}});
    server.Data().Run("UPDATE inbox SET claimed = 0");
    // The new sale must open a second letter. If it were added to the first, a phone that has
    // already taken that one would miss the difference.
    soldAt(model.value * 94 / 100);
    const auto both = anna.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(both.size(), 2u);
    EXPECT_EQ(both[0].amount, sold[0].amount);
}

// A design of one's own may be given a wild price, so demand has to be the limit. One car and one
// waiting customer would make a sale at an ordinary price; here there must be neither a sale nor a
// letter.
TEST_F(Brands, WhoeverWaitedForACarDoesNotPayAnyPrice) {
    Register("Волга");
    const NBModelReq design{
        .name = "Атлант", .cls = 1, .engine = 1, .quality = 1, .limit = 100, .colors = {4}};
    ASSERT_TRUE(anna.Pay<NBrandsRes>("/api/brand/model", design, 42'600'000).ok);
    const NBModelReq dear{.id = Mine().id, .price = 900'000'000'000'000, .onSale = true};
    ASSERT_TRUE(anna.Post<NBrandsRes>("/api/brand/model", dear).ok);
    server.Data().Run("UPDATE brand_models SET stock = 1, waiting = 1");
    EXPECT_EQ(anna.Post<NBrandsRes>("/api/brand/rush").sold, 0);
    EXPECT_EQ(Waiting(anna), 0);
}

// However many designs there are, most money goes to one: that which earns most. So whoever changes a price loses
// no more than that design brought.
TEST_F(Brands, CustomersWantTheDesignThatEarnsMost) {
    Register("Волга");
    std::vector<int64_t> ids;
    for (const char* name : {"Атлант", "Борей", "Вихрь"}) {
        // The three designs are equal but for the name, so price, cost and stock decide between
        // them.
        const NBModelReq design{
            .name = name, .cls = 1, .engine = 1, .quality = 1, .limit = 5000, .colors = {4}};
        const int64_t rnd = CustomCars::RnD(CustomCars::UnitCost(0, 1, 1, 1));
        ASSERT_TRUE(anna.Pay<NBrandsRes>("/api/brand/model", design, rnd).ok);
        ids.push_back(Mine().id);
    }
    const int64_t value = Mine().value;
    // The server's own work of each second is stopped, and the pass that may be under way is let
    // out, so that no customers come except those of the rushes.
    server.resting = true;
    server.PassSecond();
    auto data = server.Data();
    // Each change states both price and sale, so a model that was taken off returns to sale with
    // the next change that doesn't say otherwise.
    auto change = [&](size_t which, int64_t price, bool onSale = true) {
        const NBModelReq wish{.id = ids[which], .price = price, .onSale = onSale};
        EXPECT_TRUE(anna.Post<NBrandsRes>("/api/brand/model", wish).ok);
    };
    using Came = std::vector<int64_t>;  // customers of each, in hundredths
    // Clears what earlier rushes have left and counts anew. A customer is either served, in sold,
    // or still a fraction in waiting; the sum of both is demand, so 2 sold and 0.5 waiting give
    // 250.
    auto rush = [&] {
        data.Run("UPDATE brand_models SET waiting = 0, sold = 0");
        data.Run("UPDATE brands SET rushAt = 0");
        EXPECT_TRUE(anna.Post<NBrandsRes>("/api/brand/rush").ok);
        Came came;
        for (auto row = data.Find("SELECT round(100 * (sold + waiting)) FROM brand_models ORDER BY id"); row;
             row.Next())
            came.push_back(row.Number(0));
        return came;
    };
    // At its value a design draws 10 million roubles in the quarter of an hour that a rush brings.
    const int64_t all = (1'000'000'000 + value / 2) / value, tenth = (100'000'000 + value / 2) / value;
    data.Run("UPDATE brand_models SET stock = 100");
    // With equal earnings the first design is the favourite.
    for (size_t i : {0, 1, 2}) change(i, value);
    EXPECT_EQ(rush(), (Came{all, tenth, tenth})) << "one of them, when they cost the same";
    // Ten roubles more in price are ten more in profit, and that is enough to move the crowd.
    change(1, value + 10);
    EXPECT_EQ(rush(), (Came{tenth, all, tenth})) << "the one that brings more";
    // The cost rises by 20 and the price is up by 10, so the design earns 10 less than the others
    // and loses its place.
    data.Run("UPDATE brand_models SET cost = cost + 20 WHERE id = ?", ids[1]);
    EXPECT_EQ(rush(), (Came{all, tenth, tenth})) << "it is the dearest, and brings less";
    data.Run("UPDATE brand_models SET cost = cost - 20 WHERE id = ?", ids[1]);
    // At 125 % of its value one in six still wants it, at 70 % two come for each.
    change(1, value * 5 / 4);
    EXPECT_EQ(rush(), (Came{all, tenth / 6, tenth})) << "too dear a one doesn't keep them from the others";
    // At 70 % it draws more people but earns less on each car, so the first must keep its full
    // demand.
    change(1, value * 7 / 10);
    EXPECT_EQ(rush()[0], all) << "nor does a cheap one take them away";
    change(1, value + 10);
    // With a single car it can't serve the crowd, though it would earn most on that car.
    data.Run("UPDATE brand_models SET stock = 1 WHERE id = ?", ids[1]);
    EXPECT_EQ(rush(), (Came{all, tenth, tenth})) << "nor one that is nearly sold out";
    data.Run("UPDATE brand_models SET stock = 100 WHERE id = ?", ids[1]);
    change(2, 2 * value);
    EXPECT_EQ(rush(), (Came{tenth, all, 0})) << "nobody wants one at such a price";
    // The second is off sale and the third still costs twice its value, so the first is left with
    // all and the others with none.
    change(1, value, false);
    EXPECT_EQ(rush(), (Came{all, 0, 0}));
    // Now the first is empty and the second is back at its value; the third is still too dear to
    // take a share.
    data.Run("UPDATE brand_models SET stock = 0 WHERE id = ?", ids[0]);
    change(1, value);
    EXPECT_EQ(rush(), (Came{0, all, 0})) << "the others are sold out";

    auto waiting = [&] { return data.Find("SELECT waiting FROM brand_models WHERE id = ?", ids[1]).Real(0); };
    change(1, value / 2);
    // Somebody almost ready to buy stays when the price falls from a half to a third of the value.
    // A rise to the full value sends him away, or customers gathered cheaply could be sold to
    // dearly.
    data.Run("UPDATE brand_models SET waiting = 0.9 WHERE id = ?", ids[1]);
    change(1, value / 3);
    EXPECT_EQ(waiting(), 0.9);
    change(1, value);
    EXPECT_EQ(waiting(), 0) << "a low price lures nobody to a high one";
}

TEST_F(Brands, ASoldCentreLeavesItsCarsAndPaysOnce) {
    Register("Волга");
    Factory(0);
    const auto model = Resell();
    server.Data().Run("UPDATE brand_models SET stock = 3");
    ASSERT_TRUE(anna.Post<NBrandsRes>("/api/brand/sell").ok);
    // Asked again, the server agrees but pays nothing: the sum below has the centre in it once.
    EXPECT_TRUE(anna.Post<NBrandsRes>("/api/brand/sell").ok);
    // Half of the fee and of the factory's 120 million come back, and the cars in stock at their
    // full cost. With a fee of 50 million that is 85 million and three cars.
    EXPECT_EQ(Waiting(anna), (CustomCars::BrandFee + 120'000'000) / 2 + 3 * model.cost);
    EXPECT_FALSE(anna.Get<NBrandsRes>("/api/brands").mine);
    EXPECT_TRUE(boris.Get<NBrandsRes>("/api/brands").brands.empty());
    EXPECT_FALSE(boris.Pay<NBrandsRes>("/api/brand/buy", NBBuyReq{1, model.id, model.price}, model.price).ok);
    EXPECT_TRUE(Register("Кама").ok) << "who sold may begin anew";
}

TEST_F(Brands, NamesAreTakenByLookAndByCars) {
    // Each time Boris first gets the level and the company, so a refusal can be put down to the
    // name. The underscore is there because register is a reserved word.
    auto register_ = [&](const std::string& name) {
        boris.Post("/api/me/snapshot", NSnapReq{.level = 100, .bizForm = 3, .docs = "=", .garage = "="});
        return boris
            .Pay<NBrandsRes>("/api/brand", NBrandReq{.name = name, .color = "#E8C766"}, CustomCars::BrandFee)
            .ok;
    };
    ASSERT_TRUE(Register("ВОЛГА 1").ok);
    EXPECT_FALSE(register_("BOЛГA 1")) << "some letters are Latin";
    // One digit makes another name, so it is the likeness of letters that is refused above and not
    // the common word.
    EXPECT_TRUE(register_("ВОЛГА 2"));
    // Boris gives up his brand, as he could have no second one and the last check would then fail
    // him for that reason.
    boris.Post<NBrandsRes>("/api/brand/sell");
    // Anna sells a brand that has a model but hasn't built a car, so its name is free again.
    Resell();
    anna.Post<NBrandsRes>("/api/brand/sell");
    ASSERT_TRUE(Register("ВОЛГА 1").ok) << "no car bears the name";
    Resell();
    // Now a car of the brand counts as built. The name stays taken after the sale, since cars that
    // bear it may still be about.
    server.Data().Run("UPDATE brand_models SET made = 1");
    anna.Post<NBrandsRes>("/api/brand/sell");
    EXPECT_FALSE(register_("ВОЛГА 1"));
}

}  // namespace
