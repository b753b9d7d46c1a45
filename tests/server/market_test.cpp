// The marketplace's screens, with a real server behind them. With SHOTS=DIR in the environment each leaves
// its picture there.
#include "Apps/Market/Feed.h"
#include "Apps/Market/MarketApp.h"
#include "Apps/Market/Models.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Links.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone/AppView.h"
#include "fault_proxy.h"
#include "phone_here.h"

using namespace MarketOnline;

namespace {

// Anna puts cars up for sale through the server's routes, while the driver works the phone and
// reads what its screen shows of them.
class Market : public PhoneHere {
  protected:
    // Reads the id straight from the answer, so it is only for offers that the server accepts.
    int64_t List(int32_t model, int64_t price) {
        const NListReq offer{.price = price, .car = NewCarJson(model)};
        return anna.Post<NListingsRes>("/api/market", offer).listing->id;
    }
    // The feed has no answer until the server's first one arrives, and the tests read feed.Last()
    // without asking. A failed ASSERT here leaves only this helper; the test itself goes on.
    void OpenFeed() {
        Phone::I->OpenApp(AppId::Market);
        ASSERT_TRUE(Soon([] { return feed.Last() != nullptr; }));
        driver.Wait(0.7);
    }
};

class MarketOnABadLine : public Market {
  protected:
    std::string Url() override { return "http://127.0.0.1:" + line.Port(); }
    // Built after PhoneHere, because it needs the port of the server there. Url may therefore be
    // asked only once the whole fixture stands.
    FaultProxy line{server.Port()};
};

}  // namespace

TEST_F(Market, ShowsOnlyTheAnswerToTheLatestSearch) {
    List(7, 90'000);
    List(3, 80'000);
    OpenFeed();
    EXPECT_TRUE(Sees(ModelName(7)));
    EXPECT_TRUE(Sees(ModelName(3)));

    // Both searches go out without a wait between them, so the answer for model 7 may still be
    // under way when model 3 is wanted.
    for (auto model : {7, 3}) {  // the second before the first is answered
        choice->search = ModelName(model);
        AskAnew([] { Phone::I->View()->Rebuild(); });
    }
    // Both cars are in the feed at first, so a single listing means that a search has been
    // answered.
    ASSERT_TRUE(Soon([] { return feed.Last()->listings.size() == 1; }));
    EXPECT_EQ(feed.Last()->listings[0].model, 3);
    EXPECT_TRUE(Soon([&] { return !driver.Sees(ModelName(7)); }));
    // Leaves time for a late answer to the first search, which must not replace the second one's.
    driver.Wait(1);
    EXPECT_EQ(feed.Last()->listings[0].model, 3);
}

TEST_F(Market, AHeartMarksAListingAndItsPageShowsAllSellers) {
    const auto id = List(7, 90'000);
    // The same model for less: the feed joins both into one entry, with their number and the
    // higher price, 90 thousand.
    List(7, 70'000);
    anna.Listen();  // she is online
    ASSERT_TRUE(anna.Post("/api/market/" + std::to_string(id) + "/bump").ok);
    OpenFeed();
    Shot("feed");
    EXPECT_TRUE(driver.Sees("2 продавца · до 90 тыс ₽"));
    Phone::I->View()->Push("Модель", [](Ui& ui) { ModelPage(ui, 7); });
    driver.Wait(1);
    Shot("model");
    EXPECT_TRUE(driver.Sees("ХИТ"));
    Phone::I->Back();
    driver.Wait(1);

    // Points at one listing but shares ownership of the whole answer, so the listing stays alive
    // when the feed takes a newer answer.
    auto listing = ListingPtr(feed.Last(), &feed.Last()->listings.at(0));
    Phone::I->View()->Push("Проба", [listing](Ui& ui) { Tile(ui.In(ui.Grid(2, 250)), ui, listing); });
    driver.Wait(1);
    auto heart = ScreenReader::FindName("FavButton")->Get<Engine::Button>();
    heart->onClick();
    heart->onClick();  // nothing, while the first is under way
    ASSERT_TRUE(Sees("Добавлено в избранное"));
    Shot("tile");
    EXPECT_TRUE(listing->fav);
    EXPECT_EQ(listing->favs, 1);
    // The listing disappears behind the app's back. The next tap, which should take the heart
    // away, is refused, and the heart has to stay as it was before the tap.
    server.Data().Run("DELETE FROM deals WHERE id = ?", listing->id);
    driver.Wait(0.3);
    driver.TapName("FavButton");
    EXPECT_TRUE(Sees("Объявление не найдено"));
    EXPECT_TRUE(listing->fav);
}

TEST_F(Market, AListingOpensFromAProfile) {
    const auto id = List(7, 90'000);
    OpenFeed();
    // Starts from another tab, so that the check for tab 0 below shows that the link itself has
    // switched over.
    Phone::I->OpenTab(1);
    driver.Wait(0.5);
    Links::OpenListing(id);
    ASSERT_TRUE(Sees("Объявление"));
    driver.Wait(1);
    EXPECT_EQ(MarketApp::I->Tab, 0);
    Phone::I->Back();
    driver.Wait(1);
    // Were the link still remembered after Back, this refresh would open the listing once more
    // instead of leaving the feed.
    Phone::I->RefreshNow();
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Модели на продаже"));  // once is enough
    Phone::I->OpenTab(3);
    EXPECT_TRUE(Sees("История сделок"));
    Shot("profile");
}

// Half of 90 000 is 45 000. A personal price of exactly that still leaves room to bargain, and 44
// 000 no longer does.
TEST_F(Market, NobodyBargainsBelowHalfThePrice) {
    anna.Listen();  // she is online
    const auto id = List(7, 90'000);
    // Sets the price for this buyer first and opens the page afterwards, so that the page is built
    // from the new price.
    const auto show = [&](int64_t price) {
        ASSERT_TRUE(anna.Post<NListingsRes>("/api/market/" + std::to_string(id) + "/price",
                                            NOfferReq{.price = price, .buyer = player})
                        .ok);
        Phone::I->View()->Push("Объявление", [=](Ui& ui) { ListingPage(ui, id); });
        driver.Wait(1);
        ScrollTo("Написать продавцу");  // it stands below
    };
    OpenFeed();
    show(45'000);
    ASSERT_TRUE(Sees("Купить за 45 000 ₽"));
    EXPECT_TRUE(driver.Sees("Предложить свою цену"));
    Phone::I->Back();
    driver.Wait(1);
    show(44'000);
    ASSERT_TRUE(Sees("Купить за 44 000 ₽"));
    EXPECT_FALSE(driver.Sees("Предложить свою цену"));
    // The button is simply missing; no note explains why.
    EXPECT_FALSE(driver.Sees("торг недоступен"));
}

TEST_F(Market, WhosePriceWasAcceptedReadsNoOther) {
    const auto id = List(7, 90'000);
    const auto listing = "/api/market/" + std::to_string(id);
    // Sent from the phone, with nothing to do on the answer, so the next line asks the server
    // until the offer is there.
    Net::Post<NListingsRes>(listing + "/offer", NOfferReq{.price = 80'000}, [](auto) {});
    ASSERT_TRUE(Soon([&] { return anna.Get<NListingsRes>(listing).offers.size() == 1; }));
    // Made after his offer and before it is accepted, so that both prices exist. The accepted 80
    // 000 must win over the lower personal 60 000.
    ASSERT_TRUE(anna.Post<NListingsRes>(listing + "/price", NOfferReq{.price = 60'000, .buyer = player}).ok);
    const auto offer = anna.Get<NListingsRes>(listing).offers.at(0).id;
    ASSERT_TRUE(anna.Post("/api/offers/" + std::to_string(offer) + "/accept").ok);
    OpenFeed();
    Phone::I->View()->Push("Объявление", [=](Ui& ui) { ListingPage(ui, id); });
    driver.Wait(1);
    ScrollTo("Написать продавцу");  // it stands below
    EXPECT_TRUE(driver.Sees("Оплатить 80 000 ₽"));
    EXPECT_FALSE(driver.Sees("Цена для вас"));
}

TEST_F(Market, AnotherPlayerSeesNothingOfTheOneBefore) {
    List(7, 90'000);
    OpenFeed();
    // Gives the first player something in mine that the second could see. Registering and
    // restarting on the same phone must empty it.
    mine.Take(feed.Last());
    Game::Register("Белова", "Анна", "", 0, 0, "");
    Game::S->tutor = 99;
    Phone::I->Restart();
    Phone::I->OpenApp(AppId::Market);
    driver.Wait(1);
    EXPECT_EQ(mine.Last(), nullptr);
}

TEST_F(Market, AReviewThatIsWrittenLaterKeepsItsStars) {
    // Only the first round taps a star. The second opens the sheet for the same deal anew, and
    // "Плохо" can stand there only if the two stars were kept.
    for (const bool first : {true, false}) {
        ReviewSheet({.id = 7, .title = "Lada Priora"}, anna.id, "продавце");
        if (first) driver.TapName("Star2");
        EXPECT_TRUE(Sees("Плохо"));
        Phone::I->OpenSheets().back()->Close(true);
    }
}

// He hears nothing for a minute, and sends it once more.
TEST_F(MarketOnABadLine, AReviewWhoseAnswerGotLostIsNotRefusedAsTheSecondOne) {
    const auto id = List(7, 90'000);
    // Makes the player the buyer directly in the database, without going through a whole deal.
    server.Data().Run("UPDATE deals SET status = 2, buyer = ? WHERE id = ?", player, id);
    auto reviews = [&] { return server.Data().Find("SELECT count(*) FROM reviews").Number(0); };

    ReviewSheet({.id = id, .title = "Lada Priora"}, anna.id, "продавце");
    line.LoseAnswersTo("/api/reviews");
    driver.Tap("Отправить отзыв");
    ASSERT_TRUE(Sees(Net::NoLink));
    // The phone reports no link, and yet the review is already stored: only the answer was lost.
    EXPECT_EQ(reviews(), 1);
    line.LoseAnswersTo("");
    driver.Tap("Отправить отзыв");
    EXPECT_TRUE(Sees("Спасибо за отзыв!"));
    // The repeated review is thanked for like a first one, but adds no second row.
    EXPECT_EQ(reviews(), 1);
}

// The server has done what he asks, but he hears nothing of it and taps again.
TEST_F(MarketOnABadLine, AnOfferAndTheAnswerToOneAreDoneOnceAndNotRefused) {
    const auto show = [&](int64_t listing) {
        Phone::I->View()->Push("Объявление", [=](Ui& ui) { ListingPage(ui, listing); });
        driver.Wait(1);
    };
    // Takes the table together with any condition, as they stand after FROM.
    const auto count = [&](const std::string& what) {
        return server.Data().Find("SELECT count(*) FROM " + what).Number(0);
    };
    anna.Listen();  // who is away does not bargain
    OpenFeed();
    show(List(7, 90'000));
    ScrollTo("Предложить свою цену");
    // Both rounds go through the same taps, so the second offer is the same as the one whose
    // answer got lost.
    const auto offer = [&] {
        driver.Tap("Предложить свою цену");
        driver.Wait(1);
        driver.Tap("Макс");
        driver.Tap("Подтвердить");
    };
    line.LoseAnswersTo("/offer");
    offer();
    ASSERT_TRUE(Sees(Net::NoLink));
    line.LoseAnswersTo("");
    driver.Wait(5);  // the note goes
    offer();
    EXPECT_TRUE(Sees("Предложение отправлено продавцу"));
    EXPECT_EQ(count("messages WHERE channel LIKE 'deal:%'"), 1);

    const auto his = List(3, 80'000);
    // Turns the player into the seller of Anna's listing, so that she can make an offer and he can
    // accept it.
    server.Data().Run("UPDATE deals SET seller = ? WHERE id = ?", player, his);
    ASSERT_TRUE(anna.Post("/api/market/" + std::to_string(his) + "/offer", NOfferReq{.price = 70'000}).ok);
    Phone::I->Back();
    show(his);
    ScrollTo("Принять");
    // The first tap only brings up the question with the price; the second one, below, accepts.
    driver.Tap("Принять");
    ASSERT_TRUE(Sees("купит машину за 70 000 ₽"));
    line.LoseAnswersTo("/accept");
    driver.Tap("Принять");
    // The phone learns nothing of its success, so the test looks into the database. Only then is
    // the line mended.
    ASSERT_TRUE(Soon([&] { return count("offers WHERE status = 1") == 1; }));
    line.LoseAnswersTo("");  // his phone asks again by itself
    EXPECT_TRUE(Sees("Предложение принято"));
    EXPECT_TRUE(Sees("Отменить сделку"));
}
