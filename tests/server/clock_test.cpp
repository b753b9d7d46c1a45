// The machine's clock may be wrong for a while.
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Chance/Wheel.h"
#include "Game/Company/Shares.h"
#include "Game/Race/Tracks.h"
#include "Game/Trade/Showroom.h"
#include "Game/War/Battles.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ServerClock.h"
#include "Net/Trade/Notary.h"
#include "Net/Trade/Transfers.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireBrand.h"
#include "Net/Wire/WireEstate.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireLots.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireRace.h"
#include "Net/Wire/WireService.h"
#include "Net/Wire/WireStocks.h"
#include "Net/Wire/WireWallet.h"
#include "Net/Wire/WireWar.h"
#include "Net/Wire/WireWheel.h"
#include "Net/Wire/WireWorks.h"
#include "fake_phone.h"
#include "fault_proxy.h"
#include "found_club.h"
#include "phone_here.h"
#include "server/Works/WorkTypes.h"
#include "soon.h"

// Its clock was ahead by that. A server believes it after ten minutes, and each start counts as one.
static void SetRight(RunningServer& server, double ahead, const std::function<void()>& meanwhile = [] {}) {
    // Restart takes a shift relative to the present setting, so -ahead cancels what the test put
    // in before. The callback goes to this first restart, which lets a test change the stored data
    // or the host's clock together with the correction.
    server.Restart(-ahead, meanwhile);
    // These restarts shift nothing. Each counts as one of the ten minutes after which the server
    // believes its new time.
    for (int minute = 0; minute < 10; minute++) server.Restart();
}

// Things with an end are made in the future: a club, auctions, a listing and the server's own
// lots. After the correction their ends must lie near the present, or each would stand still for
// 400 days.
TEST(Clock, ThatWasAheadForAMomentStopsNothing) {
    // 400 days are 34,560,000 seconds, so a time left uncorrected can't be mistaken for one that
    // is merely a little late.
    constexpr double ahead = 400 * 24 * 3600;
    RunningServer server(ahead);
    FakePhone anna(server, "Анна");
    anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
    ASSERT_TRUE(FoundClub(anna, {.name = "Клуб", .tag = "КЛ"}).ok);
    ASSERT_TRUE(anna.Post<NPLotsRes>("/api/pauction", NPLotReq{.car = NewCarJson()}).ok);
    ASSERT_TRUE(anna.Post<NListingsRes>("/api/market", NListReq{.price = 500'000, .car = NewCarJson()}).ok);
    // The queries below need rows in the lots table, and the server makes lots in its own time, so
    // the test waits for the first.
    ASSERT_TRUE(Soon([&] { return !anna.Get<NLotsRes>("/api/lots?kind=0").lots.empty(); }))
        << "the server makes some";

    server.PassSecond();
    SetRight(server, ahead);
    server.PassSecond();
    // The shift is back at zero here, so the test's own clock and the server's agree and stored
    // seconds can be compared with it directly.
    const int64_t now = Engine::Clock::UtcMs() / 1000, hour = 3600;
    // Each query takes the greatest value of its column, so a single row left in the future is
    // enough to fail.
    for (auto* ends :
         {"SELECT max(dayEnds) FROM clubs", "SELECT max(ends) FROM lots", "SELECT max(nextBot) FROM lots",
          "SELECT max(ends) FROM live_lots", "SELECT max(next) FROM listing_looks"}) {
        // A zero fails as well as a late end, so a table must hold a real time. The upper bound is
        // the longest wait of an hour, with a minute for the test itself.
        const int64_t end = server.Data().Find(ends).Number(0);
        EXPECT_TRUE(end > 0 && end <= now + hour + 60) << ends;
    }
}

// The same jump, but the stored row latest_minute is gone when the server starts again. It has to
// notice from the rest of its data that times lie too far ahead.
TEST(Clock, ThatWasAheadUnderAnOlderServerStopsNothing) {
    constexpr double ahead = 400 * 24 * 3600, hour = 3600;
    RunningServer server(ahead);
    FakePhone anna(server, "Анна");
    // Converted to double because it is compared with Clock::Utc(), which counts seconds with
    // fractions.
    const auto lotsEnd = [&] { return double(server.Data().Find("SELECT max(ends) FROM lots").Number(0)); };
    ASSERT_TRUE(Soon([&] { return lotsEnd() > 0; }));
    // The row is deleted during the first restart, the one that sets the clock back. The ten that
    // follow run as usual and may write it again.
    SetRight(server, ahead, [&] { server.Data().Run("DELETE FROM settings WHERE key = 'latest_minute'"); });
    EXPECT_LT(lotsEnd(), Engine::Clock::Utc() + 2 * hour);
}

// A shift, its pay and a case under investigation are begun while the clock is ahead. Setting it
// right must move their times by as much as the clock, so that each lasts as long as it would
// have.
TEST(Clock, ThatWasAheadKeepsNobodyWaitingInHisService) {
    constexpr double ahead = 400 * 24 * 3600;
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    // The career comes from an order given on the server's folder, so neither player has to earn
    // it through requests.
    const auto serve = [&](FakePhone& who, const char* service) {
        Server::GiveOrder(server.Folder(), {"career", std::to_string(who.id), service});
    };
    // The default of -1 is for actions that name no duty, such as the cancel at the end.
    const auto act = [](FakePhone& who, const std::string& what, int32_t duty = -1) {
        return who.Post<NGsRes>("/api/gs/" + what, NGsReq{.k = duty});
    };
    constexpr int32_t racket = 2;
    // Here the server starts at the right time and jumps ahead afterwards, so both accounts are
    // older than the jump. The phones log in again after each jump before they ask for anything.
    server.Restart(ahead);
    for (auto* phone : {&anna, &boris}) phone->Login();
    serve(anna, "opg");
    serve(boris, "mvd");
    ASSERT_TRUE(act(anna, "duty", racket).ok);
    // Anna's duty must be running by now, because Boris takes the case that it has brought. These
    // times are kept as the server told them, still on the clock that is ahead.
    const auto begun = anna.Get<NGsRes>("/api/gs");
    ASSERT_TRUE(boris.Post<NGsRes>("/api/gs/case/take", NGsCaseReq{begun.cases.at(0).id}).ok);

    SetRight(server, ahead);
    for (auto* phone : {&anna, &boris}) phone->Login();
    // Subtracting ahead puts the start of the shift on the right clock, so passed is the real time
    // since then. With a start at T + 34,560,000 and now at T + 12 it is 12.
    const int64_t now = Engine::Clock::UtcMs() / 1000, passed = now - (begun.dutyFrom - int64_t(ahead));
    const auto state = anna.Get<NGsRes>("/api/gs");
    // Compares what is left now with the whole span at the beginning. They differ by the time that
    // has passed, with two seconds to spare: if 12 have passed, a span of 600 may show between 586
    // and 614 left.
    const auto lastsAsBefore = [&](int64_t until, int64_t before) {
        EXPECT_NEAR(double(until - now), double(before - begun.dutyFrom), double(passed + 2));
    };
    lastsAsBefore(state.dutyAt, begun.dutyAt);
    lastsAsBefore(state.payAt, begun.payAt);
    lastsAsBefore(state.gateAt, begun.gateAt);
    lastsAsBefore(state.cases.at(0).until, begun.cases[0].until);
    // Boris took the case just after the shift began, so its start serves for his too and the
    // expected span comes to ArrestTime.
    lastsAsBefore(boris.Get<NGsRes>("/api/gs").caseAt, begun.dutyFrom + NGsCase::ArrestTime);
    // Cancelling the shift must still find its case, so the correction may not part the two when
    // it moves their times.
    act(anna, "cancel");
    EXPECT_EQ(anna.Get<NGsRes>("/api/gs").cases.at(0).status, NGsCase::Dropped) << "it was that shift's";
}

// A shift at a business, its accountant's next payout and the last call for workers are all stored
// as times. None may stay in the future once the clock is right.
TEST(Clock, ThatWasAheadKeepsNoWorkerAndNoAccountantWaiting) {
    constexpr double ahead = 400 * 24 * 3600;
    RunningServer server(ahead);
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    for (auto* phone : {&anna, &boris})
        phone->Post("/api/me/snapshot", NSnapReq{.level = 50, .bizForm = 1, .docs = "=", .garage = "="});
    const auto& type = Server::TypeOfWork(2);
    const auto shop =
        anna.Pay<NWorksRes>("/api/works/create", NWorkReq{.type = type.id, .name = "Кофе"}, type.Price());
    ASSERT_TRUE(shop.work) << shop.error;
    const auto path = "/api/works/" + std::to_string(shop.work->id);
    // The accountant costs four tenths of the business. Multiplying before dividing matters in
    // whole numbers, where 4 / 10 alone would be 0: a price of 250,000 gives 100,000.
    ASSERT_TRUE(anna.Pay<NWorksRes>(path + "/manage?a=buy_acc", NWorkReq(), type.Price() * 4 / 10).ok);
    ASSERT_TRUE(anna.Post<NWorksRes>(path + "/manage?a=bump", NWorkReq()).ok);
    ASSERT_TRUE(boris.Post<NWorksRes>(path + "/shift").ok);

    SetRight(server, ahead);
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    // One business and one shift were made, so the first row already holds the time in question.
    const auto latest = [&](const char* of) { return server.Data().Find(of).Number(0); };
    // Boris began before the correction, so his shift can't end later than a full one begun now.
    EXPECT_LE(latest("SELECT ends FROM work_shifts"), now + type.secs);
    EXPECT_LE(latest("SELECT accountantAt FROM works"), now + 30 * 60) << "he pays out each half an hour";
    EXPECT_LE(latest("SELECT bumpedAt FROM works"), now) << "its vacancies can be told of again";
}

// One building is under construction and another is leased while the clock is ahead. Both must
// finish in their own time afterwards, and the rent of days already paid may not be paid again.
TEST(Clock, ThatWasAheadKeepsNobodyWaitingForBuildingsAndTheirRent) {
    constexpr double ahead = 400 * 24 * 3600;
    constexpr int64_t gameDay = 300, term = 10;
    RunningServer server(ahead);
    FakePhone anna(server, "Анна");
    anna.Post("/api/me/snapshot", NSnapReq{.level = 50, .bizForm = 2, .docs = "=", .garage = "="});
    // The price goes into the request as well as into the payment, so both name the same sum. An
    // error fails the test with the name of the action.
    const auto act = [&](NEstateReq what, int64_t paid = 0) {
        what.price = paid;
        const auto done = anna.Pay<NEstateRes>("/api/estate/act", what, paid);
        EXPECT_EQ(done.error, "") << what.act;
        return done;
    };
    const auto offer = anna.Get<NEstateRes>("/api/estate?region=3").offers.at(0);
    // The order of these purchases matters below: the building still to be built is at index 0 of
    // mine, the ready one at index 1.
    act({.type = offer.type, .region = 3, .build = true, .act = "buy"}, offer.build);
    const auto ready = act({.type = offer.type, .region = 3, .act = "buy"}, offer.price).mine.back().id;
    act({.id = ready, .days = term, .act = "lease_state"});
    // Four game days are 1200 seconds. With the term of ten days, this leaves six of the lease.
    server.Restart(4 * gameDay);
    anna.Login();
    const int64_t income = anna.Get<NEstateRes>("/api/estate").mine.at(1).accrued;
    EXPECT_GT(income, 0);
    // Collecting empties what has accrued, so the sum at the end contains just the days that
    // follow.
    act({.id = ready, .act = "collect"});

    // The four days were added to the shift on top of ahead, so both are taken back to reach the
    // host's time.
    SetRight(server, ahead + 4 * gameDay);
    anna.Login();
    const auto now = anna.Get<NEstateRes>("/api/estate");
    EXPECT_LE(now.mine.at(0).readyAt, now.now + offer.days * gameDay);
    // Six days of 300 seconds remain, so the lease may run at most 1800 seconds from now.
    EXPECT_LE(now.mine.at(1).leaseTill, now.now + (term - 4) * gameDay) << "four days are paid";
    // The longer of the two spans is waited for, so the construction and the lease are both over.
    server.Restart(double(std::max<int64_t>(offer.days, term) * gameDay));
    anna.Login();
    const auto later = anna.Get<NEstateRes>("/api/estate");
    EXPECT_EQ(later.mine.at(0).readyAt, 0);
    // A quarter of the first income is one day's rent. If four days brought 4000, the last six
    // bring 6000; a lease begun anew would bring 10,000.
    EXPECT_EQ(later.mine.at(1).accrued, income / 4 * (term - 4));
}

// A battle is announced while the clock is ahead. It must take place in a near window once the
// clock is right, end normally and leave room for the next one.
TEST(Clock, ThatWasAheadStopsNoWarOfClubs) {
    constexpr double ahead = 400 * 24 * 3600;
    constexpr int32_t town = 92, other = 93;
    RunningServer server(ahead);
    FakePhone anna(server, "Анна"), boris(server, "Борис"), vera(server, "Вера");
    const auto found = [](FakePhone& who, const std::string& tag) {
        who.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
        return FoundClub(who, {.name = "Клуб " + tag, .tag = tag, .joinMode = 0}).club->id;
    };
    // Moves the clock on by so many seconds, logs everybody in again and returns the war as Anna
    // sees it. With 0 it is merely a fresh look.
    const auto pass = [&](double seconds) {
        server.Restart(seconds);
        for (auto* phone : {&anna, &boris, &vera}) phone->Login();
        server.PassSecond();
        return anna.Get<NWarView>("/api/war");
    };
    const auto north = found(anna, "NORTH"), south = found(boris, "SOUTH");
    Server::GiveOrder(server.Folder(), {"city", std::to_string(town), south});
    Server::GiveOrder(server.Folder(), {"city", std::to_string(other), north});
    const auto declare = [](FakePhone& who, int32_t city) {
        return who.Pay<NWarRes>("/api/war/declare", NWarDeclareReq{city}, NWarDeclareReq::Price).error;
    };
    // A battle is announced when the clock is set right.
    ASSERT_EQ(declare(anna, town), "");
    // Seconds until a battle is announced, and one more to be past that moment. If now is 1000,
    // the notice 600 and the next window after 1600 begins at 3000, this gives 1401, and the clock
    // lands on 2401.
    const auto untilNext = [](int64_t now) {
        return double(War::NextWindow(now + War::Announced) - War::Announced - now + 1);
    };
    const double first = untilNext(anna.Get<NWarView>("/api/war").now);
    ASSERT_EQ(pass(first).phase, NWarView::Announced);
    // Vera joins after the first battle is announced. The end of the test checks that she has a
    // side in the second.
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    ASSERT_TRUE(boris.Post<NTerrRes>("/api/territory/start", NTerrStartReq{town, 0}).ok);

    // The step to the announcement was added to the shift, so it is taken back together with
    // ahead.
    SetRight(server, ahead + first);
    const auto right = pass(0);
    // The battle may start no later than the first window that leaves a minute from now, instead
    // of one 400 days away.
    EXPECT_LE(right.start, War::NextWindow(right.now + 60));
    EXPECT_LE(boris.Get<NTerrRes>("/api/territory").run.end, right.now + 10 * 60);
    EXPECT_EQ(pass(double(right.start - right.now + 1)).phase, NWarView::Running);
    EXPECT_EQ(pass(War::Length + War::LastTaps).phase, NWarView::Over);

    // The next one has its window, and whoever has joined meanwhile fights.
    ASSERT_EQ(declare(boris, other), "");
    const auto next = pass(untilNext(anna.Get<NWarView>("/api/war").now));
    EXPECT_EQ(next.phase, NWarView::Announced);
    // A greater id proves that this is a new battle and not the corrected one shown again.
    EXPECT_GT(next.id, right.id);
    EXPECT_GT(vera.Get<NWarView>("/api/war").mySide, 0);
}

// What is paid for while it is ahead: a batch of cars, a race, a contract, and shares.
TEST(Clock, ThatWasAheadKeepsNothingBackThatIsPaidFor) {
    constexpr double ahead = 400 * 24 * 3600;
    constexpr int32_t model = 5, factory = 2, cars = 50;
    RunningServer server(ahead);
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    for (auto* phone : {&anna, &boris}) {
        phone->Post("/api/me/snapshot",
                    NSnapReq{.level = 100, .bizForm = 3, .bizIncome = 1000, .docs = "=", .garage = "="});
        NWalletReq garage;
        garage.cars = {{.id = 1, .m = model, .y = 2005, .c = 100}};
        phone->Post<NWalletRes>("/api/wallet/sync", garage);
    }
    // Pays the sum with the request and expects no refusal. Unlike an assertion that ends the
    // test, a failure here names the path and lets the rest go on.
    const auto pay = [](FakePhone& who, const std::string& path, const auto& request, int64_t sum) {
        const auto paid = who.Pay<NRes>("/api/" + path, request, sum);
        EXPECT_EQ(paid.error, "") << path;
    };
    pay(anna, "brand", NBrandReq{.name = "Волга", .color = "#E8C766"}, CustomCars::BrandFee);
    pay(anna, "brand/factory", NBFactoryReq{.kind = factory}, CustomCars::FactoryOf(factory).price);
    const auto resold =
        anna.Post<NBrandsRes>("/api/brand/model", NBModelReq{.baseModel = Game::ShowroomModels().front()})
            .mine->models.at(0);
    pay(anna, "brand/produce", NBProduceReq{resold.id, cars}, resold.cost * cars);
    // Two places, so the race is full as soon as Boris joins.
    NRaceReq race{.max = 2, .bet = 100'000};
    race.car = std::make_shared<NRacer>();
    // The racer is described with the figures of its own model, the same one that both garages
    // were given above.
    const Perf perf = Game::BasePerf(model);
    race.car->model = model;
    race.car->hp = perf.hp, race.car->accel = perf.accel, race.car->top = perf.top;
    race.car->handling = perf.handling;
    pay(anna, "races", race, race.bet);
    pay(boris, "races/1/join", race, race.bet);
    // Boris does nothing about this contract, so it runs out after a day and the car comes back in
    // a letter.
    NNotaryReq contract{.to = boris.id, .price = 100'000};
    contract.car = NewCarJson();
    pay(anna, "notary", contract, NetGame::NotaryFee(contract.price));
    NGroupReq present{.who = boris.id, .amount = 1000};
    present.channel = "dm:" + std::to_string(anna.id) + ":" + std::to_string(boris.id);
    pay(anna, "chat/gift", present, present.amount);
    const NIpoReq company{.name = "Ромашка", .ticker = "АННА", .shares = 1000, .price = 720, .sell = 600};
    pay(anna, "stocks/ipo", company, Game::Shares::ListingFee);
    ASSERT_TRUE(anna.Post<NStocksRes>("/api/stocks/1/policy", NStockReq{.pct = 0.5f}).ok);
    const auto offer = boris.Get<NStocksRes>("/api/stocks/1").company->asks.at(0);
    // 400 shares at 720 cost 288,000. The purchase is the trade after which the price has to rest.
    pay(boris, "stocks/1/buy", NStockReq{.order = offer.id, .qty = 400, .price = 720}, 400 * 720);
    constexpr int64_t profit = 5000;
    pay(anna, "stocks/1/payout", NStockReq{.amount = profit}, profit);
    server.Restart();
    for (auto* phone : {&anna, &boris}) phone->Login();
    // A second payout after a restart. Both must arrive, which is why twice the profit is expected
    // below.
    pay(anna, "stocks/1/payout", NStockReq{.amount = profit}, profit);

    SetRight(server, ahead);
    EXPECT_LE(server.Data().Find("SELECT moved FROM companies").Number(0),
              Engine::Clock::UtcMs() / 1000 + 3600)
        << "its price moves an hour after the last trade";
    // A day and a second: enough for the unsigned contract to run out, and by then the cars and
    // the race must be done too.
    server.Restart(24 * 3600 + 1);
    server.PassSecond();
    // The text goes straight after FROM, so it may bring its own WHERE.
    const auto count = [&](const std::string& of) {
        return server.Data().Find("SELECT count(*) FROM " + of).Number(0);
    };
    EXPECT_EQ(count("brand_batches"), 0) << "the cars are built";
    EXPECT_EQ(count("inbox WHERE title = 'Заезд: выигрыш'"), 1);
    EXPECT_EQ(count("inbox WHERE kind = 'return'"), 1) << "nobody has signed the contract within a day";
    // The sum runs over the letters of all shareholders, so it must equal both payouts, 10,000,
    // however the shares are divided.
    EXPECT_EQ(server.Data().Find("SELECT sum(amount) FROM inbox WHERE title LIKE 'Дивиденды%'").Number(0),
              2 * profit);
    anna.Login();
    // The same present once more: the one given while the clock was ahead may not keep Anna from
    // giving another.
    pay(anna, "chat/gift", present, present.amount);
}

// The advert raises the chance once in a while. A use recorded in the future must not block the
// next one, yet the limit has to work again right after it.
TEST(Clock, ThatWasAheadLetsAdvertsRaiseTheChanceAtTheWheel) {
    constexpr double ahead = 400 * 24 * 3600;
    RunningServer server(ahead);
    FakePhone anna(server, "Анна");
    const auto spin = [&] {
        // The request states the chance that the player has seen, worked out with the game's own
        // functions for a double stake and an advert.
        const NUpgReq wish{
            .stake = 100'000, .mult = 2, .ad = true, .seen = Game::WithAdvert(Game::MoneyChance(2, false))};
        return anna.Pay<NUpgRes>("/api/upg/spin", wish, wish.stake).error;
    };
    EXPECT_EQ(spin(), "");
    // A single restart without the ten minutes, so the next spin has to be possible at once.
    server.Restart(-ahead);
    anna.Login();
    EXPECT_EQ(spin(), "");
    EXPECT_NE(spin(), "") << "once in a while";
}

// With an empty battery it begins years ago, until the network tells the time.
TEST(Clock, ThatIsBehindForAMomentEndsNothing) {
    constexpr double behind = 400 * 24 * 3600;
    RunningServer server;
    FakePhone anna(server, "Анна");
    anna.Post("/api/me/snapshot", NSnapReq{.level = 100, .bizForm = 3, .docs = "=", .garage = "="});
    const auto offer = anna.Get<NEstateRes>("/api/estate?region=3").offers.at(0);
    const auto act = [&](NEstateReq what, int64_t paid) {
        what.price = paid;
        const auto done = anna.Pay<NEstateRes>("/api/estate/act", what, paid);
        EXPECT_EQ(done.error, "") << what.act;
        return done.mine.empty() ? 0 : done.mine.back().id;
    };
    act({.type = offer.type, .region = 3, .build = true, .act = "buy"}, offer.build);
    const auto ready = act({.type = offer.type, .region = 3, .act = "buy"}, offer.price);
    act({.id = ready, .days = 10, .act = "lease_state"}, 0);
    const NBrandReq brand{.name = "Волга", .color = "#E8C766"};
    EXPECT_TRUE(anna.Pay<NBrandsRes>("/api/brand", brand, CustomCars::BrandFee).ok);
    Server::GiveOrder(server.Folder(), {"career", std::to_string(anna.id), "army"});
    ASSERT_TRUE(anna.Post<NGsRes>("/api/gs/duty", NGsReq{.k = 0}).ok);
    server.PassSecond();

    const auto last = [&](const char* of) { return server.Data().Find(of).Number(0); };
    const auto* customers = "SELECT served FROM brands";
    // The ends of the construction, the lease and the shift. Their order is the order of the
    // values in before.
    const auto until = {"SELECT max(readyAt) FROM premises", "SELECT max(leaseTill) FROM premises",
                        "SELECT dutyTo FROM careers"};
    const int64_t served = last(customers);
    std::vector<int64_t> before;
    for (auto* end : until) before.push_back(last(end));
    // One start counts as one minute, far from the ten that would make the server accept this
    // time.
    server.Restart(-behind);
    server.PassSecond();
    EXPECT_GE(last(customers), served) << "else those of hours would come at once";
    server.Restart(behind);
    // Equality is exact here: an end moved by even a second would show that the wrong time was
    // used. The iterator walks through the old values in step with the queries.
    for (auto known = before.begin(); auto* end : until) EXPECT_EQ(last(end), *known++) << end;
}

using HostsClock = PhoneHere;

// Here the host's clock itself jumps under a running server. The lots must come back to the
// present even though the war's own correction is made to fail.
TEST_F(HostsClock, StopsNothingWhenItIsAheadForSomeSeconds) {
    constexpr double ahead = 400 * 24 * 3600, hour = 3600;
    // Sleep moves the clock that the test and the server go by, and a negative number sets it
    // back.
    const auto set = [&](double by) {
        Engine::Clock::Sleep(by);
        server.PassSecond();
    };
    const auto lotsEndIn = [&] {
        return double(server.Data().Find("SELECT max(ends) FROM lots").Number(0)) - Engine::Clock::Utc();
    };
    ASSERT_TRUE(Soon([&] { return lotsEndIn() > 0; }));
    // The row has to be written before the trigger exists, since the trigger would reject this
    // insert too. The greatest possible time is one that surely needs correcting.
    server.Data().Run("INSERT OR REPLACE INTO settings(key, value) VALUES('war_window', ?)", INT64_MAX);
    server.Data().Run(
        "CREATE TRIGGER one_fails BEFORE INSERT ON settings WHEN new.key = 'war_window' "
        "BEGIN SELECT RAISE(ABORT, 'no war'); END");
    set(ahead);
    set(-ahead);
    EXPECT_LT(lotsEndIn(), 2 * hour) << "what one feature can't do keeps no other from it";
    set(ahead);
    // The shift of the server stays as it is; the host's clock is set back during the restart
    // instead.
    SetRight(server, 0, [&] { Engine::Clock::Sleep(-ahead); });
    EXPECT_LT(lotsEndIn(), 2 * hour) << "it was off again within the minute";
}

// Some are set back by minutes every hour. The market's buyers look at the dearest cars once in days.
TEST_F(HostsClock, KeepsWhatRightlyWaitsWhenItIsSetBack) {
    FakePhone anna(server, "Анна");
    const NListReq tooDear{.price = 500'000, .car = NewCarJson()};  // somebody looks each quarter of an hour
    ASSERT_EQ(anna.Post<NListingsRes>("/api/market", tooDear).error, "");
    server.PassSecond();
    auto data = server.Data();
    const auto look = [&] { return data.Find("SELECT next FROM listing_looks").Number(0); };
    // Read before the ten minutes are added, so it must outlast both the step forward and the step
    // back.
    const int64_t nextLook = look();
    Engine::Clock::Sleep(600);
    server.PassSecond();
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    // The company is written directly, resting for another 3000 seconds. After the clock goes back
    // by 120 it has 3120 to wait, still less than the hour a trade allows.
    data.Run(
        "INSERT INTO companies(founder, owner, name, ticker, color, shares, price, open, created, moved) "
        "VALUES(?1, ?1, 'Ромашка', 'АННА', '', 1000, 720, 720, ?2, ?2 + 3000)",
        anna.id, now);
    data.Run("INSERT OR REPLACE INTO settings(key, value) VALUES('war_window', ?)", now + 300);
    Engine::Clock::Sleep(-120);
    server.PassSecond();
    EXPECT_EQ(look(), nextLook);
    EXPECT_EQ(data.Find("SELECT moved FROM companies").Number(0), now + 3000) << "it rests after a trade";
    EXPECT_EQ(data.Find("SELECT value FROM settings WHERE key = 'war_window'").Number(0), now + 300)
        << "it is announced";
}

// A phone that knows the server's time must learn it anew when the server jumps by an hour or a
// year, in either direction, and stay signed in.
TEST_F(HostsClock, KeepsNobodyOutWhenItIsSetRight) {
    setenv("no_proxy", "0.0.0.0", 1);
    ReachAt(Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    // The phone's idea of the server's time, less the host's, should be the shift. With the server
    // an hour ahead, a difference of 3600.4 leaves 0.4, within the five seconds allowed.
    const auto knowsTime = [&] {
        return Net::Ready() && std::abs(ServerClock::Now() - Engine::Clock::Utc() - server.ClockAhead()) < 5;
    };
    ASSERT_TRUE(Soon(knowsTime));
    const double hour = 3600, year = 365 * 24 * hour;
    // The shifts add up, so each pair returns to the host's time: the server stands at plus an
    // hour, zero, plus a year and zero.
    for (const double by : {hour, -hour, year, -year}) {
        server.Restart(by);
        Net::RefreshMe();
        EXPECT_TRUE(driver.WaitFor(knowsTime, 3)) << by;
        driver.Wait(61);  // a reply that fails its check brings a new login once a minute
    }
}

// After a lost answer the machine has slept: the server opens no second letter before the phone knows the time.
TEST_F(HostsClock, LosesNoPaymentAndMakesNoneTwice) {
    setenv("no_proxy", "0.0.0.0", 1);
    FaultProxy line(server.Port());
    ReachAt("http://0.0.0.0:" + line.Port());
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    // The request still gets through, so the server acts on it while the phone is left not
    // knowing.
    line.LoseAnswersTo("/api/transfer");
    bool answered = false;
    NetGame::Transfer("", anna.id, 1'000'000, "", [&](auto& refusal, auto) {
        EXPECT_EQ(refusal, "");
        answered = true;
    });
    const auto received = [&] { return anna.Get<NInboxRes>("/api/inbox").items.size(); };
    // The money has reached Anna before the phone has heard of it, which is the state that a
    // careless retry would turn into a second payment.
    ASSERT_TRUE(Soon([&] { return received() == 1; }));
    // Puts the phone's notion of the server's time an hour back, as if the machine had slept that
    // long.
    ServerClock::Sync(ServerClock::Now() - 3600, 0, true);
    line.LoseAnswersTo("");
    ASSERT_TRUE(Soon([&] { return answered; }));
    EXPECT_EQ(received(), 1u);
    // One payment of 1,000,000 leaves this; a second charge would leave 8,000,000.
    EXPECT_EQ(Game::S->account, 9'000'000);
}
