// The live auction on the player's phone, with a real server and another player at it. With SHOTS=DIR in the
// environment it leaves pictures there.
#include "Apps/LiveAuction/LiveAuctionApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/RuleTables.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Chat/TgChat.h"
#include "game/add_car.h"
#include "phone_here.h"

namespace {

using App = LiveAuctionApp;

// Three hands move these tests: driver works the phone's screen, anna and the boris of a test
// speak to the server by requests of their own, and server.Data() changes the database where
// waiting for a price or an end would take too long. What is changed there goes past the phone, so
// it shows only after the phone has asked again.
class LiveHall : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        Game::S->garage = 3;
        Open();
    }
    void Open() {
        Phone::I->OpenApp(AppId::LiveAuction);
        driver.Wait(1);
    }
    // The assertion leaves only this helper, not the test that called it: after a missing text the
    // test goes on, and the first failure is the one to read.
    void Tap(const std::string& text) {
        ASSERT_TRUE(Sees(text)) << text;
        driver.Tap(text);
        driver.Wait(0.6);
    }
    static std::shared_ptr<Car> AddCar() {
        return ::AddCar({.model = 7, .year = 2012, .mileage = 50'000, .cond = 60});
    }
    static std::shared_ptr<Car> AddPlated() {
        const auto car = AddCar();
        car->registered = true;
        car->plateNum = "В777ВВ", car->plateReg = "77";
        return car;
    }
    // The numbers run А100АА, А101АА and so on, so no plate is added twice and none is the В777ВВ
    // of AddPlated.
    static void FillReserve() {
        for (int i = 0; !Game::ReserveFull(); i++)
            Game::AddPlate({"А" + std::to_string(100 + i) + "АА", "77"});
    }
    // Anna puts a car up; it begins at 400 000 and rises by 20 000.
    NPLot AnnasLot() {
        NPLotReq r{.minutes = 15, .value = 1'000'000};
        r.car = NewCarJson();
        auto lot = *anna.Post<NPLotsRes>("/api/pauction", r).lot;
        // Neither update has a WHERE, so they reach every deal and live lot there is. The lot that
        // is returned was read before them: its id and title hold, but its price and step may
        // differ from what the phone then shows.
        server.Data().Run("UPDATE deals SET price = 400000");
        server.Data().Run("UPDATE live_lots SET step = 20000");
        return lot;
    }
    void LeaveSeconds(int64_t seconds) {
        // The end is set for every live lot. The server doesn't announce a change made in its
        // database, so the phone's list is made stale by hand and gets a second to load again;
        // that second is gone from the time left.
        server.Data().Run("UPDATE live_lots SET ends = ?", App::Now() + seconds);
        App::data.Expire();
        driver.Wait(1);
    }
};

}  // namespace

TEST_F(LiveHall, ABidCostsAtOnceAndComesBackWhenItIsBeaten) {
    const auto lot = AnnasLot();
    EXPECT_TRUE(Sees("торги вслепую"));
    EXPECT_TRUE(Sees("рынок скрыт"));
    Tap("СТАРТОВАЯ ЦЕНА");
    EXPECT_TRUE(Sees("Стартовая цена — ставок пока нет"));
    Tap("Сделать ставку");
    EXPECT_TRUE(Sees("Минимум 400 000 ₽"));

    // The opening bid is 400 000, so 390 000 leaves exactly the 10 000 that the message names. The
    // cash would cover it many times over and must not help.
    Game::S->account = 390'000;
    Game::S->cash = 9'000'000;  // does not count here
    Tap("400 тыс ₽");
    EXPECT_TRUE(Sees("На счёте не хватает 10 000 ₽"));

    Game::S->account = 1'000'000;
    Tap("400 тыс ₽");
    EXPECT_TRUE(Sees("Ставка 400 000 ₽?"));
    driver.Tap("Поставить");
    EXPECT_TRUE(Sees("✓ Ваша ставка лидирует"));
    // 1 000 000 less the bid of 400 000: the money goes when the bid is made, not when the lot is
    // won.
    EXPECT_EQ(Game::S->account, 600'000);
    Shot("live_lot_led");

    FakePhone boris(server, "Борис");
    // 420 000 is the lowest bid that beats 400 000 with a step of 20 000, and the next one has to
    // be 440 000, which is what the button offers below.
    ASSERT_TRUE(
        boris.Pay<NPLotsRes>("/api/pauction/" + std::to_string(lot.id) + "/bid", NPBidReq{420'000}, 420'000)
            .ok);
    EXPECT_TRUE(Sees("Ставка Борис Орлов"));
    EXPECT_TRUE(Sees("440 тыс ₽"));
    // The refund comes from the server some time after the rival's bid, so it has to be waited
    // for. All of the 400 000 comes back.
    EXPECT_TRUE(Soon([] { return Game::S->account == 1'000'000; }));
    Shot("live_lot_beaten");
    Phone::I->Back();
    EXPECT_TRUE(Sees("Вас перебили"));
    Shot("live_beaten");
}

TEST_F(LiveHall, WhoDoesNotSeeTheLotHearsThatHeIsOutbid) {
    const auto lot = AnnasLot();
    FakePhone boris(server, "Борис");
    int64_t price = 380'000;
    // One round: the player bids, Boris outbids him, and the answer is whether a note told him so.
    // The price goes on from round to round: 400 000 and 420 000 in the first, 440 000 and 460 000
    // in the second. Clearing the notes first keeps an earlier round from answering for this one,
    // and the account is filled up so that no round fails for lack of money.
    auto told = [&] {
        Game::S->notes.clear();
        Game::S->account = 1'000'000;
        NetGame::BidLive(lot, price += 20'000, [](auto& refusal) { EXPECT_EQ(refusal, ""); });
        // The player's bid must be stored before Boris makes his. Otherwise Boris could come
        // first, and nobody would be outbid.
        EXPECT_TRUE(
            Soon([&] { return server.Data().Find("SELECT max(amount) FROM live_bids").Number(0) == price; }));
        price += 20'000;
        boris.Pay<NPLotsRes>("/api/pauction/" + std::to_string(lot.id) + "/bid", NPBidReq{price}, price);
        EXPECT_TRUE(Soon([] { return Game::S->account == 1'000'000; }));
        return std::ranges::any_of(Game::S->notes,
                                   [](auto& note) { return note->title == "Вашу ставку перебили"; });
    };
    EXPECT_FALSE(told()) << "he looks at the lots";
    Tap("Выставить");
    EXPECT_TRUE(told());
    Tap("Лоты");
    Tap(lot.title);
    EXPECT_TRUE(Sees("История ставок"));
    EXPECT_FALSE(told()) << "he looks at this very lot";
    *App::pageOf = lot.id + 1;
    // The page of another lot doesn't count as looking at this one, so the note is due again.
    EXPECT_TRUE(told());
    *App::pageOf = lot.id;
    TgChat::Open("global", "Общий чат");
    EXPECT_TRUE(told()) << "he talks";
}

TEST_F(LiveHall, WhoseLotWentWithItsSellerLeadsNoMore) {
    const auto lot = AnnasLot();
    // The account is compared with what it was before the bid, so the whole 400 000 has to come
    // back when the seller is gone.
    const int64_t money = Game::S->account;
    NetGame::BidLive(lot, 400'000, [](auto& refusal) { EXPECT_EQ(refusal, ""); });
    Tap("Мои");
    EXPECT_TRUE(Sees("Вы лидируете"));
    anna.Post("/api/me/delete");
    EXPECT_TRUE(Soon([&] { return Game::S->account == money; }));
    App::data.Expire();
    EXPECT_TRUE(Sees("Лот ушёл"));
    EXPECT_FALSE(driver.Sees("Вы лидируете"));
}

TEST_F(LiveHall, AFullReserveLeavesTheChoiceWhatHappensToThePlate) {
    AddPlated();
    FillReserve();
    Tap("Выставить");
    Tap("Можно выставить");
    Tap("Начать торги");
    EXPECT_TRUE(Sees("Резерв номеров полон"));
    // The refusal comes before anything is given away: the car is still in the garage, and only
    // after the switch has been turned does the same button put it up.
    EXPECT_EQ(Game::S->cars.size(), 1u);
    driver.TapName("Toggle");
    Tap("Начать торги");
    EXPECT_TRUE(Soon([] { return Game::S->cars.empty(); }));
}

TEST_F(LiveHall, AKeptPlateStaysAlsoWhenTheReserveFillsMeanwhile) {
    const auto car = AddPlated();
    NetGame::PutUp(*car, 500'000, 30, [](auto& refusal) { EXPECT_EQ(refusal, ""); });
    // The reserve had room when the car was put up and is filled straight after, before the driver
    // has waited for anything. The plate must find its place even in a full reserve.
    FillReserve();
    EXPECT_TRUE(Soon([] { return Game::S->cars.empty(); }));
    EXPECT_TRUE(Game::HasPlate("В777ВВ", "77"));
}

TEST_F(LiveHall, WhatIsTypedStaysWhileOthersBid) {
    const auto lot = AnnasLot();
    Tap("СТАРТОВАЯ ЦЕНА");
    Tap("Своя сумма, ₽");
    driver.Type("450000");
    FakePhone boris(server, "Борис");
    boris.Pay<NPLotsRes>("/api/pauction/" + std::to_string(lot.id) + "/bid", NPBidReq{440'000}, 440'000);
    EXPECT_TRUE(Sees("Ставка Борис Орлов"));
    EXPECT_TRUE(Sees("440 000 ₽"));
    // Time for more updates from the server to redraw the page while the field is still open; the
    // typed 450 000 must outlive them.
    driver.Wait(2);
    driver.Tap("Готово");
    EXPECT_TRUE(Sees("450 000"));
    Tap("Сделать ставку");
    // Boris's 440 000 and a step of 20 000 make 460 000. The typed 450 000 was enough for the
    // opening price but is too little now, so the offer must not come from the price at which the
    // page was opened.
    EXPECT_TRUE(Sees("Минимум 460 000 ₽")) << "by the bids of now";
    Tap("460 тыс ₽");
    driver.Tap("Поставить");
    EXPECT_TRUE(Sees("✓ Ваша ставка лидирует"));
}

TEST_F(LiveHall, TheLastMinuteIsRed) {
    AnnasLot();
    ASSERT_TRUE(Sees("СТАРТОВАЯ ЦЕНА"));
    auto alarm = [] { return bool(ScreenReader::FindName("Alarm")); };
    // 75 and 50 lie on both sides of a minute, with enough room that the second spent in
    // LeaveSeconds doesn't carry the first one across.
    LeaveSeconds(75);
    EXPECT_FALSE(alarm());
    LeaveSeconds(50);
    EXPECT_TRUE(alarm());
    Shot("live_last_minute");
    // An end in the distant past makes the lot due at once; the server closes it by itself, which
    // shows as a status other than 0.
    server.Data().Run("UPDATE live_lots SET ends = 1");
    ASSERT_TRUE(Soon([&] { return server.Data().Find("SELECT status FROM deals").Number(0) != 0; }));
    EXPECT_TRUE(Sees("Ставок не было"));
    EXPECT_TRUE(Sees("Сейчас торгов нет"));
}

TEST_F(LiveHall, OneOwnCarAtATimeAndItComesBack) {
    AddCar();
    AddCar()->stolen = true;
    AddCar();
    Tap("Выставить");
    EXPECT_TRUE(Sees("Машина в угоне"));
    Shot("live_sell");
    Tap("Можно выставить");
    Tap("Начать торги");
    EXPECT_TRUE(Sees("Лот выставлен — торги идут!"));
    EXPECT_TRUE(Sees("Ваш лот"));
    // The three cars are only divided differently: two in the garage and one in netHeld while the
    // lot runs. Taking it back makes it three and none.
    EXPECT_EQ(Game::S->cars.size(), 2u);
    EXPECT_EQ(Game::S->netHeld.size(), 1u);
    EXPECT_TRUE(App::OneLot().starts_with("У вас уже идут торги за «Lada Priora, 2012»"));
    driver.Tap("Выставить");
    EXPECT_TRUE(Sees("Сначала дождитесь конца своих торгов"));
    Shot("live_sell_waits");
    Tap("Ваша машина уже на торгах");
    Tap("Снять с торгов");
    driver.Tap("Снять");
    EXPECT_TRUE(Soon([] { return Game::S->cars.size() == 3; }));
    EXPECT_TRUE(Game::S->netHeld.empty());
    EXPECT_TRUE(Sees("Можно выставить")) << "the lot's page has closed";
}

TEST_F(LiveHall, AnOlderCopyOfTheGameBringsNoSecondCar) {
    auto& s = *Game::S;
    // An id that no other test has used: the phone remembers which deals have ended.
    server.Data().Run("INSERT INTO sqlite_sequence(name, seq) VALUES('deals', 1000)");
    // The car is written down before it is sold, so that an older state can be rebuilt below: the
    // car in the garage again and nothing in netHeld, while the server still has the lot.
    const auto before = Engine::Json::Write(*AddCar());
    NetGame::PutUp(*s.cars[0], 500'000, 30, [](auto&) {});
    ASSERT_TRUE(Soon([&] { return s.cars.empty(); }));
    s.netHeld.clear();
    s.cars.push_back(std::make_shared<Car>(*Engine::Json::Read<Car>(before)));
    // Asking the server for its deals must bring the phone back in line: the restored car leaves
    // the garage and is held for the lot, instead of being there twice.
    NetGame::LoadDeals();
    NetGame::PollInbox();
    EXPECT_TRUE(Soon([&] { return s.cars.empty(); }));
    EXPECT_EQ(s.netHeld.size(), 1u);
}

TEST_F(LiveHall, OrdersAndRebuildsByWhatMatters) {
    NPLotsRes list;
    list.ok = true;
    auto add = [&](int64_t id, int64_t start, int64_t current, int32_t bids, int64_t created, int64_t ends) {
        NPLot l{.id = id, .created = created, .ends = ends, .start = start, .current = current};
        l.bids = bids;
        list.lots.push_back(l);
    };
    add(1, 300'000, 0, 0, 10, 500);
    add(2, 100'000, 250'000, 5, 30, 400);
    add(3, 100'000, 250'000, 2, 20, 300);
    App::data.Take(std::make_shared<NPLotsRes>(list));
    // One order for each sort from 0 to 4. The ends rise in the order 3, 2, 1; bids and times of
    // creation both fall in the order 2, 3, 1. Lot 1 has no bid and a start of 300 000, while 2
    // and 3 stand at 250 000 each, so 1, 3, 2 fits the price from the top, with the sooner end
    // first among equals.
    const std::vector<int64_t> orders[] = {{3, 2, 1}, {1, 3, 2}, {2, 3, 1}, {2, 3, 1}, {3, 2, 1}};
    for (App::choice->sort = 0; App::choice->sort < 5; App::choice->sort++) {
        std::vector<int64_t> ids;
        for (auto& l : App::Sorted(App::All())) ids.push_back(l->id);
        EXPECT_EQ(ids, orders[App::choice->sort]) << App::choice->sort;
    }
    // The choice is shared by the whole app and the loop has left it at 5, which is none of the
    // orders tested.
    App::choice->sort = 0;

    // A new name of a seller or leader leaves the signature as it was, while one more bid changes
    // it.
    const auto before = App::Sig(list);
    list.lots[0].sellerNick = list.lots[1].leaderNick = "Другой";
    EXPECT_EQ(App::Sig(list), before);
    list.lots[1].bids++;
    EXPECT_NE(App::Sig(list), before);

    // A plate needs its full number and a region: blanks around it are dropped, but with a letter
    // or the region missing LotPlate gives no car, which counts as "" below.
    const std::pair<const char*, const char*> plates[] = {
        {"А001АА 77", "А001АА"}, {" А001АА 77 ", "А001АА"}, {"А001А 77", ""}, {"А001АА", ""}, {"", ""}};
    for (auto& [text, number] : plates) {
        NPLot l;
        l.plate = text;
        const auto car = App::LotPlate(l);
        EXPECT_EQ(car ? car->plateNum : "", number) << text;
    }
}
