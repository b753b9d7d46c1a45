// The dealers' app on a phone with a real server: whatever is told before a deed comes true.
#include "Apps/MyBrand/MyBrandApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Showroom.h"
#include "UI/Phone/AppView.h"
#include "phone_here.h"

namespace {

// The player and Anna deal in the same model, and each has five cars of it.
class DealerHere : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        // The order of these two decides the ids: model 1 is the player's and model 2 is Anna's,
        // and the queries below rely on it.
        Order({"dealer", std::to_string(player), "Волга"});
        Order({"dealer", std::to_string(anna.id), "Кама"});
        Phone::I->OpenApp(AppId::MyBrand);
        ASSERT_TRUE(Sees("владелец Анна"));
    }
    void Push(Ui::Build page) {
        Phone::I->View()->Push("Страница", std::move(page));
        driver.Wait(0.6);
    }
    void OpenOwnModel() {
        Push([](Ui& ui) { MyBrandApp::ModelAdmin(ui, 1); });
    }
};

// The fee alone brings nothing: whatever he sells comes from a factory.
TEST_F(PhoneHere, WhoRegistersABrandReadsWhatAFactoryCostsToo) {
    // He has exactly the fee of a brand, so nothing would be left for a factory; the page has to
    // say so before he pays.
    Game::S->level = CustomCars::DealerLevel;
    Game::S->bizForm = 3;
    Game::S->account = CustomCars::BrandFee;
    Phone::I->OpenApp(AppId::MyBrand);
    driver.Wait(0.5);
    driver.Tap("Мой салон");
    ASSERT_TRUE(Sees("Зарегистрировать за 50 млн ₽"));
    // The hint in the empty field is what can be tapped to begin typing.
    driver.Tap("Например: Volgar");
    driver.Wait(0.5);
    driver.Type("Волга");
    driver.Key(Engine::Key::Enter);
    driver.Wait(0.5);
    driver.Tap("Зарегистрировать за");
    driver.Wait(0.5);
    Shot("brand_register");
    EXPECT_TRUE(driver.Sees("нужен ещё завод — от 120 млн ₽"));
}

TEST_F(DealerHere, WhoOffersNothingIsNoRival) {
    OpenOwnModel();
    EXPECT_TRUE(Sees("продаёт ещё 1 дилер"));
    server.Data().Run("UPDATE brand_models SET onSale = 0 WHERE id = 2");
    EXPECT_TRUE(Sees("сейчас продаёте только вы"));
}

TEST_F(DealerHere, WhatShallBeSoldAtOnceIsOnSale) {
    server.Data().Run("UPDATE brand_models SET onSale = 0 WHERE id = 1");
    OpenOwnModel();
    // The phone must have heard that the model is off sale; before that the tap would act on an
    // old state.
    ASSERT_TRUE(Soon([] { return !MyBrandApp::Mine()->models.at(0).onSale; }));
    driver.Tap("Продавать сразу");
    EXPECT_TRUE(
        Soon([&] { return server.Data().Find("SELECT onSale FROM brand_models WHERE id = 1").Number(0); }));
}

TEST_F(DealerHere, WhoeverBuysACarReadsForHowMuchHeCanSellItAgain) {
    // His own model is off sale and sold out, so the offer he can buy is Anna's.
    server.Data().Run("UPDATE brand_models SET onSale = 0, stock = 0 WHERE id = 1");
    ASSERT_TRUE(Soon([] { return MyBrandApp::Mine()->models.at(0).stock == 0; }));
    driver.Wait(1);
    driver.Tap("Купить за");
    driver.Wait(0.5);
    Shot("dealer_buy");
    // The promised limit is 94 % of the table's price: for 1,000,000 it would be 940,000. Fmt
    // writes amounts with its own kind of space, which is replaced because the text on the screen
    // is compared with ordinary ones.
    const auto most = Data::Cars().at(size_t(Game::ShowroomModels().front())).p1 * 94 / 100;
    EXPECT_TRUE(driver.Sees("не дороже " + Engine::Strings::Replace(Fmt::Rub(most), Fmt::NB, " ")));
    driver.Tap("Купить");
    ASSERT_TRUE(Soon([] { return Game::S->cars.size() == 1; }));
    const auto& car = *Game::S->cars[0];
    EXPECT_EQ(Game::Buyers::Limit(car), most);
    // The quick sale brings half of what was paid, and rounding may add up to 500: of 1,001,000
    // half is 500,500, which may become 501,000.
    EXPECT_LE(Game::DumpPrice(car), car.paid / 2 + 500);  // rounded to thousands
}

TEST_F(DealerHere, UnderArrestTheCentreIsSoldForWhatTheBailiffsLeave) {
    // The debt is larger than any price the centre could fetch, so the bailiffs take their full
    // share. Cash begins at 0 so that it shows in the end exactly what they left.
    Game::S->loans = {std::make_shared<Loan>(Loan{.overdue = 10'000'000'000, .overdueDays = 9})};
    Game::S->arrested = true;
    Game::S->cash = 0;
    server.Data().Run("UPDATE brand_models SET onSale = 0");  // no customer comes meanwhile
    // Half of the fee and the cost of the five cars in stock make the price, and half of that
    // remains. With cars at 1 million each: (25 + 5) / 2 = 15 million. It is worked out before the
    // sale, while the phone still has a centre to read the cost from.
    const int64_t half = (CustomCars::BrandFee / 2 + 5 * MyBrandApp::Mine()->models.at(0).cost) / 2;
    driver.Tap("Мой салон");
    driver.Wait(0.5);
    driver.Tap("Продать дилерский центр");
    driver.Wait(0.5);
    const auto left = Engine::Strings::Replace(Fmt::Rub(half), Fmt::NB, " ");
    EXPECT_TRUE(driver.Sees("После приставов останется " + left));
    driver.Tap("Продать");
    EXPECT_TRUE(Soon([&] { return Game::S->cash == half; }));
}

}  // namespace
