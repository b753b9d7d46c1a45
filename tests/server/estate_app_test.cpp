// The app of commercial real estate in the player's phone, with a real server and Anna's firm beside his.
#include "Apps/Estate/EstateApp.h"
#include "Net/Sync/Snapshot.h"
#include "Net/Trade/Works.h"
#include "phone_here.h"

namespace {

// Gives the player enough money and a region, and the helpers that most tests start with. A firm
// must be known to the server before it sells him a building, which is why Buy founds one first.
class EstateHere : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        // Set after the base has prepared the game. The region is the one whose offers Buy and
        // Anna ask for.
        Game::S->account = 5'000'000'000;
        Game::S->region = 0;
    }
    // Sends the form of the firm with a snapshot and waits until it is in the server's table; a
    // purchase sent earlier could still be refused for want of a firm.
    void FoundFirm() {
        Game::S->bizForm = 2;
        NetGame::Snapshot();
        ASSERT_TRUE(Soon([&] { return Data("SELECT bizForm FROM accounts WHERE id = ?", player) == 2; }));
        Game::S->bizForm = 2;
    }
    int64_t Data(const char* sql, int64_t id) { return server.Data().Find(sql, id).Number(0); }
    // Waits a second after opening, so that taps do not meet a screen that is still moving.
    void Open(int tab) {
        Phone::I->OpenApp(AppId::Estate);
        Phone::I->OpenTab(tab);
        driver.Wait(1);
    }
    // A small building for the player's own firm: a warehouse of class C, or another
    void Buy(int32_t type = 0, int32_t cls = 0) {
        FoundFirm();
        // The price is taken from Anna's view of the same offers, so that the request names
        // exactly what the server asks.
        const auto offers = anna.Get<NEstateRes>("/api/estate?region=0").offers;
        const int64_t price =
            std::ranges::find_if(offers, [=](auto& o) { return o.type == type && o.cls == cls; })->price;
        bool bought = false;
        // Calls the app's own action without tapping through the screens. The callback runs once
        // the purchase has gone through.
        EstateApp::Act({.price = price, .type = type, .region = 0, .cls = cls, .act = "buy"}, price,
                       "Покупка", [&] { bought = true; });
        ASSERT_TRUE(Soon([&] { return bought; }));
    }
    // Anna's firm has a warehouse where the player lives, for sale and for rent.
    NEstate AnnasWarehouse() {
        // Her firm is founded by a snapshot too, with form 3, as she has no game behind her, only
        // requests.
        EXPECT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.bizForm = 3, .docs = "=", .garage = "="}).ok);
        const auto offer = anna.Get<NEstateRes>("/api/estate?region=0").offers.at(6);
        // Repeats class, size and price of the offer she has just read, and pays that same price.
        const NEstateReq buy{
            .price = offer.price, .type = 0, .region = 0, .cls = offer.cls, .size = offer.size, .act = "buy"};
        auto e = anna.Pay<NEstateRes>("/api/estate/act", buy, offer.price).mine.at(0);
        const NEstateReq sell{.id = e.id, .price = e.value, .on = true, .act = "list"};
        // At the lowest rent and for 30 days; the test of leaving early reckons with both.
        const NEstateReq let{
            .id = e.id, .rent = e.rentMin, .days = 30, .kind = NEstateReq::Rent, .on = true, .act = "list"};
        anna.Post<NEstateRes>("/api/estate/act", sell);
        // The answer to the second listing shows the building with both offers in it.
        return anna.Post<NEstateRes>("/api/estate/act", let).mine.at(0);
    }
};

}  // namespace

TEST_F(EstateHere, WithoutAFirmThePlayerOnlyLooks) {
    Open(EstateApp::ExchangeTab);
    EXPECT_TRUE(Sees("Нужна фирма"));
    EXPECT_TRUE(Sees("Объектов на продаже нет"));
    Shot("estate_no_firm");
    Open(EstateApp::BuyTab);
    EXPECT_TRUE(Sees("Склад"));
    Shot("estate_buy_no_firm");
    driver.Swipe({215, 800}, {215, 200}, 0.3);
    driver.Wait(1);
    // The button is there without a firm, but must not lead to the question whether to buy.
    driver.Tap("Купить готовый");
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("Купить здание?"));
}

TEST_F(EstateHere, HeBuysBuildsLetsAndCollects) {
    FoundFirm();
    Open(EstateApp::BuyTab);
    ASSERT_TRUE(Sees("Склад"));
    Shot("estate_buy");
    driver.Swipe({215, 800}, {215, 200}, 0.3);
    driver.Wait(1);
    Shot("estate_buy2");
    driver.Tap("Купить готовый");
    driver.Wait(1);
    Shot("estate_buy_ask");
    driver.Tap("Подписать ЭЦП");
    ASSERT_TRUE(Sees("Склад №1")) << "the own objects are shown";
    // The account goes on moving while the game runs, so only nine tenths of the price paid are
    // demanded as missing.
    EXPECT_LT(Game::S->account,
              5'000'000'000 - Data("SELECT amount * 9 / 10 FROM estate_payments WHERE player = ?", player));
    // The second building is ordered, not bought ready, to have one under construction beside a
    // finished one.
    Open(EstateApp::BuyTab);
    driver.Swipe({215, 800}, {215, 200}, 0.3);
    driver.Wait(1);
    driver.Tap("Построить");
    driver.Wait(1);
    driver.Tap("Начать");
    ASSERT_TRUE(Sees("Стройка: готово через"));
    Shot("estate_mine");

    driver.Tap("Управлять");
    ASSERT_TRUE(Sees("Госконтракт"));
    Shot("estate_manage");
    driver.Swipe({215, 800}, {215, 200}, 0.3);
    Shot("estate_manage2");
    driver.Swipe({215, 800}, {215, 200}, 0.3);
    Shot("estate_manage3");
    // Back to the top of the sheet, where the contract with the state is signed.
    driver.Swipe({215, 200}, {215, 800}, 0.3);
    driver.Swipe({215, 200}, {215, 800}, 0.3);
    driver.Wait(2);
    driver.Tap("Подписать");
    ASSERT_TRUE(Sees("Расторгнуть госконтракт"));
    Shot("estate_contract");
    // Closes the sheet for managing, which would otherwise lie over the tab opened next.
    Phone::I->OpenSheets().back()->Close(true);

    // Passes the time of 30 * 300 at once: enough for income to gather and for the second building
    // to be finished.
    server.Restart(30 * 300);
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    Open(EstateApp::MineTab);
    ASSERT_TRUE(Sees("Забрать доход"));
    EXPECT_EQ(Phone::BadgeCount(AppId::Estate), 1);
    Shot("estate_income");
    const int64_t before = Game::S->account;
    driver.Tap("Забрать доход");
    ASSERT_TRUE(Soon([&] { return Game::S->account > before; }));
    // The badge stands for income that waits, so it goes with the collecting.
    EXPECT_TRUE(Soon([] { return Phone::BadgeCount(AppId::Estate) == 0; }));
    EXPECT_TRUE(driver.Sees("Свободен — сдайте его")) << "the second one is built";
}

TEST_F(EstateHere, FirmsTradeWithEachOther) {
    // Must be on offer before he opens the exchange, and is kept for its id and rent.
    const auto warehouse = AnnasWarehouse();
    FoundFirm();
    Open(EstateApp::ExchangeTab);
    ASSERT_TRUE(Sees("Анна Орлов"));
    Shot("estate_exchange");
    Open(EstateApp::LeasesTab);
    Shot("estate_leases_none");
    driver.Tap("Найти помещение на бирже");
    ASSERT_TRUE(Sees("Арендовать"));
    driver.Wait(1);
    Shot("estate_exchange_rent");
    driver.Tap("Арендовать · ");
    driver.Wait(1);
    Shot("estate_rent_ask");
    driver.Tap("Подписать");
    // Asks the server's table and not the screen: the lease counts once the tenant is written
    // there.
    ASSERT_TRUE(
        Soon([&] { return Data("SELECT tenant FROM premises WHERE id = ?", warehouse.id) == player; }));
    // Taken after the rent has been paid, so that the rise below is only what comes back.
    const int64_t left = Game::S->account;
    Open(EstateApp::LeasesTab);
    ASSERT_TRUE(Sees("пока ничего не даёт"));
    Shot("estate_leases");
    driver.Tap("Расторгнуть договор");
    driver.Wait(1);
    Shot("estate_leave_ask");
    driver.Tap("Расторгнуть");
    ASSERT_TRUE(Sees("Аренды нет"));
    // Half of 30 days would be 15 days of rent. Asking for more than 14 leaves room for what else
    // moves the account.
    EXPECT_TRUE(Soon([&] { return Game::S->account > left + warehouse.rentMin * 14; })) << "half of the rent";
}

TEST_F(EstateHere, HeNamesItAndOffersItToOthers) {
    Buy();
    Open(EstateApp::MineTab);
    ASSERT_TRUE(Sees("Управлять"));
    driver.Tap("Управлять");
    ASSERT_TRUE(Sees("Госконтракт"));
    driver.Wait(1);
    // Tapped by its place, as the field has no text of its own to look for.
    const Engine::Vec2 nameField{215, 372};
    driver.Tap(nameField);
    // Typed after the name that is there already, which gives "Склад №1 у порта" below.
    driver.Type(" у порта");
    driver.Tap("Готово");
    ASSERT_TRUE(Sees("Сохранить название"));
    Shot("estate_name");
    driver.Tap("Сохранить название");
    ASSERT_TRUE(Sees("Название сохранено"));
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Сохранить название"); }));

    driver.Swipe({215, 800}, {215, 200}, 0.3);
    driver.Wait(2);
    driver.Tap("Выставить на продажу");
    driver.Wait(1);
    Shot("estate_price");
    for (char digit : std::string("20000000")) driver.Tap(std::string(1, digit));
    // 20 000 000 less 3 % is 19 400 000.
    EXPECT_TRUE(driver.Sees("Вы получите 19 400 000 ₽")) << "the exchange has its share";
    auto& s = *Game::S;
    // An overdue debt of 400 000 with the property arrested takes exactly that much more: 19 400
    // 000 - 400 000 = 19 000 000.
    s.loans = {std::make_shared<Loan>(Loan{.remaining = 400'000, .overdue = 400'000, .overdueDays = 9})};
    s.arrested = true;
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Вы получите 19 000 000 ₽")) << "and the bailiffs theirs";
    // Cleared before confirming, so that the sale itself is tried without bailiffs.
    s.arrested = false;
    s.loans.clear();
    driver.Tap("Подтвердить");
    ASSERT_TRUE(Sees("Выставлен за 20 000 000 ₽"));
    Shot("estate_offered");
    // Anna has to see it under its new name; that he sees it himself would not show that the
    // server has it.
    const auto offered = anna.Get<NEstateRes>("/api/estate/market").market;
    ASSERT_EQ(offered.size(), 1u);
    EXPECT_EQ(offered[0].name, "Склад №1 у порта");
    driver.Tap("Снять с продажи");
    EXPECT_TRUE(Sees("Выставить на продажу"));
    EXPECT_TRUE(anna.Get<NEstateRes>("/api/estate/market").market.empty());
}

// All bonuses together end at 10 %, and premises that others use add nothing.
TEST_F(EstateHere, ABuildingPromisesHisBusinessWhatItReallyAdds) {
    constexpr int32_t warehouse = 0, shop = 2, bestClass = 3;  // they would add 1 % and twice 6 %
    Order({"business", std::to_string(player), "2", "Зёрна"});
    Works::Ask("/api/works", {});
    ASSERT_TRUE(Soon([] { return !Works::Mine().mine.empty(); }));
    // The order decides who gets the bonus: the first shop takes 6 of the 10 %, the second the 4
    // that are left, and nothing remains for the warehouse.
    Buy(shop, bestClass);
    Buy(shop, bestClass);
    Buy(warehouse);
    Open(EstateApp::MineTab);
    ASSERT_TRUE(Sees("работает на вашу фирму: +6% к выручке"));
    EXPECT_TRUE(driver.Sees("работает на вашу фирму: +4% к выручке"));
    EXPECT_TRUE(driver.Sees("Свободен — сдайте его, чтобы получать доход"));
    EXPECT_FALSE(driver.Sees("+1% к бизнесу"));
    Shot("estate_bonus");
    // Looks at another shop in the tab for buying, where the whole 10 % are used up and a further
    // one would add nothing.
    EstateApp::choice->type = shop;
    Open(EstateApp::BuyTab);
    ScrollTo("Бонус бизнесу");
    EXPECT_TRUE(driver.Sees("уже наибольший"));
    Shot("estate_no_bonus");

    // Let to the state, the first shop adds nothing. The second then counts with 6 and the
    // warehouse with 1, so 10 - 7 = 3 % are left for a new one.
    EstateApp::Act({.id = 1, .days = 10, .act = "lease_state"});
    EXPECT_TRUE(Sees("+3% к выручке")) << "all that is left for another shop";
    Open(EstateApp::MineTab);
    EXPECT_TRUE(driver.Sees("+1% к бизнесу"));
    EXPECT_FALSE(driver.Sees("+4% к бизнесу")) << "the second shop adds all of its 6 now, the first nothing";
}

TEST_F(EstateHere, EachExtensionSaysWhatItAdds) {
    Buy();
    Open(EstateApp::MineTab);
    ASSERT_TRUE(Sees("Управлять"));
    driver.Tap("Управлять");
    // Each step adds a quarter of the first area, so it is less in proportion to what is there:
    // 1.25 / 1 is +25%, 1.5 / 1.25 is +20%, 1.75 / 1.5 is about +17% and 2 / 1.75 about +14%.
    for (auto* more : {"+25%", "+20%", "+17%", "+14%"}) {
        ASSERT_TRUE(Sees(std::string("Расширить площадь ") + more));
        // Read anew in each round, so that the cost sent is the one the server last told for the
        // present size.
        const auto building = EstateApp::data.Last()->mine.at(0);
        EstateApp::Act(
            {.id = building.id, .price = building.areaCost, .kind = NEstateReq::Area, .act = "upgrade"},
            building.areaCost, "Недвижимость: расширение");
    }
    // After the fourth step the area has doubled, and the offer gives way to this line.
    EXPECT_TRUE(Sees("Площадь расширена до предела"));
}
