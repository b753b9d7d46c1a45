// The app of commercial real estate in the player's phone, with a real server and Anna's firm beside his.
#include "Apps/Estate/EstateApp.h"
#include "Net/Sync/Snapshot.h"
#include "phone_here.h"

namespace {

class EstateHere : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        Game::S->account = 5'000'000'000;
        Game::S->region = 0;
    }
    void FoundFirm() {
        Game::S->bizForm = 2;
        NetGame::Snapshot();
        ASSERT_TRUE(Soon([&] { return Data("SELECT bizForm FROM accounts WHERE id = ?", player) == 2; }));
        Game::S->bizForm = 2;
    }
    int64_t Data(const char* sql, int64_t id) { return server.Data().Find(sql, id).Number(0); }
    void Open(int tab) {
        Phone::I->OpenApp(AppId::Estate);
        Phone::I->OpenTab(tab);
        driver.Wait(1);
    }
    // A warehouse for the player's own firm
    void BuyWarehouse() {
        FoundFirm();
        const int64_t price = anna.Get<NEstateRes>("/api/estate?region=0").offers.at(0).price;
        bool bought = false;
        EstateApp::Act({.price = price, .type = 0, .region = 0, .act = "buy"}, price, "Покупка",
                       [&] { bought = true; });
        ASSERT_TRUE(Soon([&] { return bought; }));
    }
    // Anna's firm has a warehouse where the player lives, for sale and for rent.
    NEstate AnnasWarehouse() {
        EXPECT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.bizForm = 3, .docs = "=", .garage = "="}).ok);
        const auto offer = anna.Get<NEstateRes>("/api/estate?region=0").offers.at(6);
        const NEstateReq buy{
            .price = offer.price, .type = 0, .region = 0, .cls = offer.cls, .size = offer.size, .act = "buy"};
        auto e = anna.Pay<NEstateRes>("/api/estate/act", buy, offer.price).mine.at(0);
        const NEstateReq sell{.id = e.id, .price = e.value, .on = true, .act = "list"};
        const NEstateReq let{
            .id = e.id, .rent = e.rentMin, .days = 30, .kind = NEstateReq::Rent, .on = true, .act = "list"};
        anna.Post<NEstateRes>("/api/estate/act", sell);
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
    EXPECT_LT(Game::S->account,
              5'000'000'000 - Data("SELECT amount * 9 / 10 FROM estate_payments WHERE player = ?", player));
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
    driver.Swipe({215, 200}, {215, 800}, 0.3);
    driver.Swipe({215, 200}, {215, 800}, 0.3);
    driver.Wait(2);
    driver.Tap("Подписать");
    ASSERT_TRUE(Sees("Расторгнуть госконтракт"));
    Shot("estate_contract");
    Phone::I->OpenSheets().back()->Close(true);

    server.Restart(30 * 300);
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    Open(EstateApp::MineTab);
    ASSERT_TRUE(Sees("Забрать доход"));
    EXPECT_EQ(Phone::BadgeCount(AppId::Estate), 1);
    Shot("estate_income");
    const int64_t before = Game::S->account;
    driver.Tap("Забрать доход");
    ASSERT_TRUE(Soon([&] { return Game::S->account > before; }));
    EXPECT_TRUE(Soon([] { return Phone::BadgeCount(AppId::Estate) == 0; }));
    EXPECT_TRUE(driver.Sees("Свободен — сдайте его")) << "the second one is built";
}

TEST_F(EstateHere, FirmsTradeWithEachOther) {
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
    ASSERT_TRUE(
        Soon([&] { return Data("SELECT tenant FROM premises WHERE id = ?", warehouse.id) == player; }));
    const int64_t left = Game::S->account;
    Open(EstateApp::LeasesTab);
    ASSERT_TRUE(Sees("пока ничего не даёт"));
    Shot("estate_leases");
    driver.Tap("Расторгнуть договор");
    driver.Wait(1);
    Shot("estate_leave_ask");
    driver.Tap("Расторгнуть");
    ASSERT_TRUE(Sees("Аренды нет"));
    EXPECT_TRUE(Soon([&] { return Game::S->account > left + warehouse.rentMin * 14; })) << "half of the rent";
}

TEST_F(EstateHere, HeNamesItAndOffersItToOthers) {
    BuyWarehouse();
    Open(EstateApp::MineTab);
    ASSERT_TRUE(Sees("Управлять"));
    driver.Tap("Управлять");
    ASSERT_TRUE(Sees("Госконтракт"));
    driver.Wait(1);
    const Engine::Vec2 nameField{215, 372};
    driver.Tap(nameField);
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
    driver.Tap("Подтвердить");
    ASSERT_TRUE(Sees("Выставлен за 20 000 000 ₽"));
    Shot("estate_offered");
    const auto offered = anna.Get<NEstateRes>("/api/estate/market").market;
    ASSERT_EQ(offered.size(), 1u);
    EXPECT_EQ(offered[0].name, "Склад №1 у порта");
    driver.Tap("Снять с продажи");
    EXPECT_TRUE(Sees("Выставить на продажу"));
    EXPECT_TRUE(anna.Get<NEstateRes>("/api/estate/market").market.empty());
}
