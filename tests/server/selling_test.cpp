// Cars change hands on the marketplace's screens, with a real server behind them and Anna on the other side.
#include "Apps/Garage/GarageApp.h"
#include "Apps/Inventory/Inventory.h"
#include "Apps/LiveAuction/LiveAuctionApp.h"
#include "Apps/Market/Trade.h"
#include "Apps/Notary/NotaryApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Trade/Deals.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/Ads.h"
#include "UI/Online/PlayerSheet.h"
#include "game/add_car.h"
#include "phone_here.h"

using namespace MarketOnline;

namespace {

// Plays a seller or buyer on the game's own screens, by tapping and reading texts, while Anna
// answers from a second phone that sends bare requests to the same server. What she does reaches
// the player through the server, so the tests wait for a text or a change before they go on.
// Results are checked in three places: on the screen, in the state of the game, and at times in
// the server's database. A listed car leaves the garage and is held until it is sold or withdrawn.
class Selling : public PhoneHere {
  protected:
    // The base prepares the phone first, as there is nothing to open an app on before that. The
    // wait lets the market slide in.
    void SetUp() override {
        PhoneHere::SetUp();
        Phone::I->OpenApp(AppId::Market);
        driver.Wait(0.7);
    }
    // If the text does not come, the check leaves this helper without a tap but does not end the
    // test, whose next check then fails too.
    void TapWhenSeen(const std::string& text) {
        ASSERT_TRUE(Sees(text)) << text;
        driver.Wait(0.6);  // what slides has arrived
        driver.Tap(text);
    }
    // What is passed as more goes into the car's JSON, so it begins with a comma, as in ,"pts":3.
    int64_t AnnaLists(int64_t price, const std::string& more = "") {
        const NListReq offer{.price = price, .car = NewCarJson(7, more)};
        return anna.Post<NListingsRes>("/api/market", offer).listing->id;
    }
    // A key whose held is not 0 belongs to a car in a deal. The sum of both kinds is all keys that
    // the player has.
    static int64_t Keys(bool onDeal) {  // in the inventory
        return std::ranges::count_if(Inventory::Items(), [=](const InvItem& item) {
            return item.kind == "key" && (item.held != 0) == onDeal;
        });
    }
    // The deed is the end of the path with its slash, such as "/offer" or "/price".
    NRes Anna(int64_t listing, const std::string& deed, NOfferReq request = {}) {
        return anna.Post("/api/market/" + std::to_string(listing) + deed, request);
    }
};

}  // namespace

TEST_F(Selling, ACarIsListedHaggledOverAndPaid) {
    const auto car = AddCar({.model = 7, .year = 2012, .cond = 60});
    // Both are noted before the car is listed, for comparison with the price and the payment
    // later.
    const int64_t value = Game::Value(*car), money = Game::S->account;
    Phone::I->OpenTab(1);
    TapWhenSeen("Разместить");
    TapWhenSeen(Game::CarName(*car));
    TapWhenSeen("Состояние, история, торг…");
    driver.Type("Без ДТП.\n");
    driver.Do("key back");
    TapWhenSeen("+ Срочно");
    EXPECT_TRUE(Sees("Без ДТП. Срочно"));
    TapWhenSeen("−10%");
    EXPECT_TRUE(Sees("Ниже рынка — заберут быстро"));
    TapWhenSeen("Опубликовать для игроков");
    ASSERT_TRUE(Sees("Объявление опубликовано"));
    EXPECT_TRUE(Game::S->cars.empty());
    EXPECT_TRUE(Sees("Редактировать объявление"));
    EXPECT_TRUE(driver.Sees("Ниже рынка — заберут быстро")) << "he need not guess why nobody buys";
    // The car is gone from the garage, but its key stays in the inventory, marked as part of a
    // deal.
    EXPECT_EQ(Keys(true), 1);
    const auto held = Game::S->netHeld.at(0);
    // Ten percent below the value, with 500 to spare for a rounded price.
    EXPECT_NEAR(static_cast<double>(held->price), 0.9 * static_cast<double>(value), 500);

    // Stands in for the advertising network and reports the advertisement as watched at once. It
    // is taken out again below, because it is shared by the whole program.
    Ads::Network = [](auto&, auto watched) { watched(true); };
    TapWhenSeen("Реклама · «ХИТ»");
    EXPECT_TRUE(Sees("Объявление в топе"));
    Ads::Network = {};

    // Multiplies before it divides, since whole numbers would make 0 of 3 / 4.
    const int64_t offered = held->price * 3 / 4;
    ASSERT_TRUE(Anna(held->listing, "/offer", {.price = offered}).ok);
    // Anna gets a personal price of half her own offer, which the accepted offer has to replace
    // later. The answer makes the player's list expire, so that the screen asks for it anew.
    Net::Post<NListingsRes>("/api/market/" + std::to_string(held->listing) + "/price",
                            NOfferReq{.price = offered / 2, .buyer = anna.id}, [](auto) { mine.Expire(); });
    EXPECT_TRUE(Sees("Пока есть личная цена, купит только игрок"));
    EXPECT_FALSE(driver.Sees("заберут быстро"));
    Open(held->listing);
    EXPECT_TRUE(Sees("Цена для него"));
    TapWhenSeen("Принять");
    TapWhenSeen("Принять");  // with the price
    ASSERT_TRUE(Sees("Отменить сделку"));
    EXPECT_FALSE(driver.Sees("Снять с продажи"));
    EXPECT_FALSE(driver.Sees("Цена для него")) << "she pays what he has accepted";
    // Anna asks for the listing herself, as she needs the number of her offer to pay for it.
    const auto offer = anna.Get<NListingsRes>("/api/market/" + std::to_string(held->listing)).offers.at(0);
    ASSERT_TRUE(
        anna.Pay<NListingsRes>("/api/offers/" + std::to_string(offer.id) + "/pay", NEmpty(), offered).ok);
    // The payment waits in the inbox on the server. Fetching it now saves waiting for the phone to
    // ask by itself.
    NetGame::PollInbox();
    // Exactly the offered sum is added: the place at the top was paid for by watching, not with
    // money.
    EXPECT_TRUE(Soon([&] { return Game::S->account == money + offered; }));
    EXPECT_TRUE(Game::S->netHeld.empty());
    EXPECT_EQ(Keys(true) + Keys(false), 0);  // it went with the car
    // The lists still show the deal as it was, so they are dropped before the tab is opened again.
    Invalidate();
    Phone::I->OpenTab(1);
    EXPECT_TRUE(Sees("Завершённые сделки"));
    EXPECT_FALSE(driver.Sees("Ожидают расчёта"));
}

// He accepts the price that he has read, or nothing.
TEST_F(Selling, AnOfferThatWasLoweredMeanwhileIsNotAccepted) {
    const auto car = AddCar({.model = 7, .year = 2012, .cond = 60});
    NetGame::ListOnline(*car, 80'000, "");
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    server.Data().Run("DELETE FROM listing_looks");  // the market's own buyers stay away
    const int64_t listing = Game::S->netHeld[0]->listing;
    ASSERT_TRUE(Anna(listing, "/offer", {.price = 70'000}).ok);
    Open(listing);
    Game::S->arrested = true;
    // With the arrest and a debt larger than the price, half goes to the bailiffs: 35 000 of 70
    // 000 is left.
    Game::S->loans.push_back(std::make_shared<Loan>(Loan{.overdue = 1'000'000}));
    TapWhenSeen("Принять");
    ASSERT_TRUE(Sees("купит машину за 70 000 ₽"));
    EXPECT_TRUE(driver.Sees("После приставов останется 35 000 ₽"));
    // Anna lowers her offer while the question with 70 000 is open. The tap below sends the price
    // that was read, and no offer fits it any more.
    ASSERT_TRUE(Anna(listing, "/offer", {.price = 40'000}).ok);
    TapWhenSeen("Принять");
    EXPECT_TRUE(Sees("Предложение не найдено"));
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM offers WHERE status = 1").Number(0), 0);
    EXPECT_TRUE(Sees("40 000 ₽")) << "the page shows what she offers now";
}

TEST_F(Selling, AWithdrawnCarIsBackAndOnlyThen) {
    const auto car = AddCar({.model = 7, .year = 2012, .cond = 60});
    NetGame::ListOnline(*car, 50'000, "");
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    Open(Game::S->netHeld[0]->listing);
    TapWhenSeen("Снять с продажи");
    ASSERT_TRUE(Sees("Снять объявление?"));
    // The question alone changes nothing: the car comes back after the answer, not before.
    EXPECT_TRUE(Game::S->cars.empty());
    driver.Wait(0.6);
    driver.Tap("Снять");
    ASSERT_TRUE(Sees("Машина вернулась в гараж"));
    EXPECT_EQ(Game::S->cars.size(), 1u);
    // The message comes before the page has closed, so this is waited for.
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Снять с продажи"); })) << "its page closes";
}

TEST_F(Selling, WhoBuysPaysThePriceThatHeHasSeen) {
    const int64_t money = Game::S->account, id = AnnaLists(80'000);
    Open(id);
    ASSERT_TRUE(Sees("Купить за 80"));
    // The page still shows 80 000 while the server already has 60 000 for this player.
    ASSERT_TRUE(Anna(id, "/price", {.price = 60'000, .buyer = player}).ok);
    auto buy = [&](int64_t price) {
        // The listing comes from Anna's phone and the price is passed beside it, so the old price
        // can be sent although a new one exists.
        const auto page = anna.Get<NListingsRes>("/api/market/" + std::to_string(id));
        bool answered = false;
        NetGame::BuyNow(*page.listing, price, [&](auto&) { answered = true; });
        // The answer writes into a local variable, so the function waits for it before it ends.
        ASSERT_TRUE(Soon([&] { return answered; }));
    };
    buy(80'000);  // refused: it has another price for him now
    EXPECT_EQ(Game::S->account, money);
    EXPECT_TRUE(Game::S->cars.empty());

    // Opened again, the page knows the personal price: 80 less 60 is the discount of 20 thousand.
    Open(id);
    EXPECT_TRUE(Sees("Продавец сделал скидку 20"));
    TapWhenSeen("Купить за 60");
    ASSERT_TRUE(Sees("Безопасная сделка"));
    driver.Wait(0.6);
    driver.Tap("Купить");
    ASSERT_TRUE(Sees("Отзыв о продавце"));
    EXPECT_TRUE(Soon([] { return Game::S->cars.size() == 1; }));
    EXPECT_EQ(Keys(false), 1);
    EXPECT_EQ(Game::S->account, money - 60'000);
    TapWhenSeen("Отправить отзыв");
    EXPECT_TRUE(Sees("Спасибо за отзыв!"));
}

TEST_F(Selling, WhosePriceIsAcceptedReadsWhatHeWillOwe) {
    const int64_t id = AnnaLists(80'000);
    // Of 70 000 the account covers 10 000, so 60 000 is left for the credit card.
    Game::S->account = 10'000;
    Game::S->cards.push_back(
        std::make_shared<BankCard>(BankCard{.type = BankCard::Credit, .limit = 200'000}));
    bool offered = false;
    Net::Post<NListingsRes>("/api/market/" + std::to_string(id) + "/offer", NOfferReq{.price = 70'000},
                            [&](auto reply) { offered = reply->ok; });
    // Anna can accept the offer only when the server has it.
    ASSERT_TRUE(Soon([&] { return offered; }));
    ASSERT_TRUE(anna.Post("/api/offers/1/accept").ok);
    Open(id);
    ASSERT_TRUE(Sees("Оплатить 70 000 ₽"));
    EXPECT_TRUE(driver.Sees("уйдут 60 000 ₽ с кредитной карты"));
    // What is in the braces runs while the server gives no answer, and so the page can be seen
    // between the tap and the payment.
    server.Restart(0, [&] {  // no answer yet
        driver.Tap("Оплатить 70 000 ₽");
        EXPECT_TRUE(driver.Sees("Оплачиваем…"));
        EXPECT_FALSE(driver.Sees("с кредитной карты")) << "it is paid";
    });
}

TEST_F(Selling, AForgedTitleIsToldOnceTheCarIsHis) {
    // The title is forged from the start, yet the page of the listing calls it an original. The
    // buyer learns of it from a note once he has the car.
    Open(AnnaLists(80'000, R"(,"pts":3)"));
    ASSERT_TRUE(Sees("Купить за 80"));
    EXPECT_TRUE(driver.Sees("Оригинал"));
    TapWhenSeen("Купить за 80");
    TapWhenSeen("Купить");
    ASSERT_TRUE(Soon([] { return Game::S->cars.size() == 1; }));
    const auto note = *Game::S->notes.at(0);
    EXPECT_NE(note.text.find("ПТС поддельный"), std::string::npos) << note.text;
    // Opens the app as a tap on the note would, with the same title and text, and must end up at
    // the offer to put the title in order.
    Phone::I->AppOf(AppId::Garage)->OpenNote(note.title, note.text);
    EXPECT_TRUE(Sees("Легализовать · ")) << "where it is made clean, before an inspector sees it";
}

TEST_F(Selling, APageBearsWhateverIsWrittenInAListing) {
    const int64_t id = AnnaLists(80'000);
    // Spoils the row in many ways at once: a car that is no JSON, a model, colour and region out
    // of range, and tags in the texts.
    server.Data().Run(
        "UPDATE deals SET car = 'no car', text = '<size=99>Дёшево', model = 99999, color = -7, "
        "region = 5000, pts = 3, title = '<b>Так' WHERE id = ?",
        id);
    Open(id);
    // Tags must be shown as they were typed and not change the look of the page.
    EXPECT_TRUE(Sees("<size=99>Дёшево"));
    EXPECT_TRUE(driver.Sees("<b>Так"));
    EXPECT_TRUE(driver.Sees("Оригинал"));  // a forged title shows only after the purchase
    // Nothing can be read about the car, so its details and the estimate are left out instead of
    // being made up.
    EXPECT_FALSE(driver.Sees("Марка, модель"));
    EXPECT_FALSE(driver.Sees("Оценка рынка"));
}

TEST_F(Selling, WhoOffersACarReadsThatItsNewPlateGoesWithIt) {
    const auto car = AddCar({.model = 7, .year = 2012, .cond = 60, .registered = true});
    // The car needs a number plate, or there would be none to keep or to give away.
    car->plateNum = "В777ВВ", car->plateReg = "77";
    // Four ways to part with a car, each with a sheet of its own. The notary's draft must name the
    // car before his app opens.
    const std::function<void()> sheets[] = {[&] { SellSheet(car); }, [&] { LiveAuctionApp::SellSheet(car); },
                                            [&] { GarageApp::DumpSheet(car); },
                                            [&] {
                                                NotaryApp::draft->carId = car->id;
                                                Phone::I->OpenApp(AppId::Notary);
                                            }};
    for (const bool fresh : {true, false}) {
        // A plate counts as new until this time: an hour ahead makes it new, and 0 makes it an old
        // one that the owner may keep.
        car->plateFresh = fresh ? static_cast<int64_t>(Game::Now()) + 3600 : 0;
        for (auto& open : sheets) {
            open();
            driver.Wait(1);
            ScrollTo(fresh ? "уйдёт с машиной" : "Оставить номера себе", -100);
            // The two texts exclude each other, so the one that does not fit must be missing.
            EXPECT_FALSE(driver.Sees(fresh ? "Оставить номера себе" : "уйдёт с машиной"));
            Phone::I->Back();
            driver.Wait(1);
        }
    }
}

// They pay more for it, but never more than is asked.
TEST_F(Selling, TheMarketPriceIsWhatItsOwnBuyersThinkOfTheCar) {
    const auto car = AddCar({.model = 7, .year = 2012, .cond = 60});
    // The value raised by a percentage, rounded to thousands and written as on the screen, with
    // plain spaces for the unbreakable ones: 250 000 at 112 percent gives 280 000.
    const auto dearer = [&](int64_t percent) {
        const int64_t worth = Data::RoundTo(Game::Value(*car) * percent / 100, 1000);
        return Engine::Strings::Replace(Fmt::Rub(worth), Fmt::NB, " ");
    };
    // The ordinary car comes first, because the mark of import stays on the car once it is set.
    for (const bool imported : {false, true}) {
        if (imported) car->importedAt = Game::Now();
        SellSheet(car);
        driver.Wait(1);
        driver.Tap("Рынок");
        driver.Wait(1);
        // Exactly one of the two prices may be seen: the plain value before the import, and 12
        // percent more after it.
        EXPECT_EQ(driver.Sees(dearer(100)), !imported);
        EXPECT_EQ(driver.Sees(dearer(112)), imported);
        EXPECT_TRUE(driver.Sees("Рыночная цена"));
        Phone::I->Back();
        driver.Wait(1);
    }
}

TEST_F(Selling, UnderArrestASellerReadsWhatTheBailiffsLeave) {
    const auto car = AddCar({.model = 7, .year = 2012, .cond = 60});
    Game::S->loans.push_back(std::make_shared<Loan>(Loan{.overdue = 10'000'000, .overdueDays = 9}));
    Game::S->arrested = true;
    // Half of the value, written with plain spaces, so that it can be looked for together with the
    // words before it.
    const auto half = Engine::Strings::Replace(Fmt::Rub(Game::Value(*car) / 2), Fmt::NB, " ");
    SellSheet(car);
    driver.Wait(1);
    driver.Tap("Рынок");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Рыночная цена. После приставов останется " + half));
}

TEST_F(Selling, TalksAboutDealsAreListed) {
    const int64_t id = AnnaLists(80'000);
    // The talk is named after the listing and the buyer, here the player, so each buyer has a
    // separate one with the seller.
    const auto channel = "deal:" + std::to_string(id) + ":" + std::to_string(player);
    Phone::I->OpenTab(2);
    EXPECT_TRUE(Sees("Сообщений нет"));
    // The message is to arrive over the live connection, so that has to stand before Anna writes.
    ASSERT_TRUE(Soon(Net::Realtime));
    const auto text = "<b>Ещё продаю, приезжайте в любой день, только позвоните заранее";
    ASSERT_TRUE(anna.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = text}).ok);
    ASSERT_TRUE(Sees("1 диалог"));
    driver.Wait(8);  // the banner of the message is gone
    Shot("deal_chats");
    // The beginning of the message is enough to find the line, and the tag in it is shown as plain
    // text.
    driver.Tap("<b>Ещё продаю");
    EXPECT_EQ(TgChat::Channel(), channel);
    // The chat is shared by the whole program, so it is closed before the test ends.
    TgChat::Close();
}
