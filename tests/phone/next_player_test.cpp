// Two players on one phone: what the first one typed and chose does not greet the second.
#include "Apps/Garage/GarageApp.h"
#include "Apps/Gos/GosApp.h"
#include "Apps/Market/Feed.h"
#include "UI/Chat/TgChat.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

class NextPlayer : public PhoneInHand {
  protected:
    void Arrives() {
        Phone::I->GoHome();
        Game::ResetGame();
        Game::Register("Петрова", "Анна", "Ивановна", 1, 0, "");
        Game::S->tutor = 99;
        Phone::I->RefreshNow();
        driver.Wait(0.6);
    }
    void OpenGarage() {
        for (int i = 0; i < 10; i++) AddCar();  // so many can be searched
        Phone::I->OpenApp(AppId::Garage);
        driver.Wait(1);
    }
};

TEST_F(NextPlayer, SeesAllCarsThoughTheLastOneSearched) {
    Unlock();
    OpenGarage();
    driver.Tap("Марка, модель, госномер или VIN");
    driver.Type("zzz");
    driver.Key(Engine::Key::Enter);
    driver.Wait(0.6);
    ASSERT_TRUE(driver.Sees("Ничего не нашлось"));

    Arrives();
    OpenGarage();
    EXPECT_FALSE(driver.Sees("zzz"));
    EXPECT_FALSE(driver.Sees("Ничего не нашлось"));
    EXPECT_TRUE(driver.Sees("Марка, модель, госномер или VIN"));
}

TEST_F(NextPlayer, FindsFreshFiltersAndNoOnesDrafts) {
    const auto fresh = MarketOnline::FeedRoute();
    MarketOnline::choice->search = "Лада";
    MarketOnline::choice->filter.pmax = 100'000;
    MarketOnline::choice->cat = 2;
    ASSERT_NE(MarketOnline::FeedRoute(), fresh);
    GosApp::nextPolicy->days = 360;
    (*TgChat::drafts)["global"] = "продам";

    Arrives();
    EXPECT_EQ(MarketOnline::FeedRoute(), fresh);
    EXPECT_EQ(GosApp::nextPolicy->days, 30);
    EXPECT_EQ((*TgChat::drafts)["global"], "");
}
