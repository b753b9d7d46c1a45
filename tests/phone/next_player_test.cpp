// Two players on one phone: what the first one typed and chose does not greet the second.
#include "Apps/Garage/GarageApp.h"
#include "Apps/Gos/GosApp.h"
#include "Apps/Market/Feed.h"
#include "Core/Walls.h"
#include "Engine/Prefs.h"
#include "Game/Player/DrivingSchool.h"
#include "UI/Chat/TgChat.h"
#include "UI/FirstRun/Steps.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// Checks that what one player leaves in the running program does not reach the next: search text,
// wallpaper, exam, queued banners, form answers, filters and drafts. Three of the tests leave such
// traces, call Arrives to reset the game and register somebody else, and then look at the screen
// or at the shared state itself. The registration test resets by hand instead, since it needs a
// phone on which nobody has registered yet.
class NextPlayer : public PhoneInHand {
  protected:
    void Arrives() {
        Phone::I->GoHome();
        Game::ResetGame();
        Game::Register("Петрова", "Анна", "Ивановна", 1, 0, "");
        // Repeats what SetUp did for the first player, so that no mentor covers the texts these
        // tests look for.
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
    // The hint is back in the field, so the field is empty and not merely out of sight.
    EXPECT_TRUE(driver.Sees("Марка, модель, госномер или VIN"));
}

TEST_F(NextPlayer, FindsNothingOfTheLastOnesOnTheScreen) {
    Unlock();
    const auto photo = Engine::Pictures::EncodePng({30, 20, std::vector<uint8_t>(30 * 20 * 4, 200)});
    // The wallpaper goes with this licence number, so the number has to be set before the picture
    // is kept. Putting the same number back further down brings the picture back.
    Game::S->licenseNo = "77 11 000001";
    ASSERT_TRUE(Art::KeepCustomWall(photo));
    Art::ReadCustomWall();
    EXPECT_TRUE(Art::HasCustomWall());
    Game::S->schoolCat = "C";
    ASSERT_EQ(DrivingSchool::StartExam(), "");
    for (int i = 0; i < 3; i++) DrivingSchool::Answer(0);
    ASSERT_TRUE(DrivingSchool::CurrentExam());
    // Banners are shown one at a time, so most of these four still wait in the queue when the next
    // player arrives.
    for (int i = 0; i < 4; i++)
        Game::Notify(AppId::Bank, "Перевод от Анна Орлова", std::to_string(i) + " 500 000 ₽");
    driver.Wait(0.5);
    ASSERT_TRUE(driver.Sees("Перевод от Анна Орлова"));

    Arrives();
    EXPECT_FALSE(Art::HasCustomWall());
    EXPECT_FALSE(DrivingSchool::CurrentExam());
    // The loop's own step waits a second, so the screen is watched for twenty: time enough for
    // four banners of under five seconds each to betray themselves.
    for (int i = 0; i < 20; i++, driver.Wait(1)) EXPECT_FALSE(driver.Sees("Перевод от Анна Орлова"));

    Game::S->licenseNo = "77 11 000001";
    EXPECT_TRUE(Art::HasCustomWall()) << "he has come back";
    Art::ForgetCustomWall();
    EXPECT_FALSE(Art::HasCustomWall());
}

TEST_F(NextPlayer, RegistersInAnEmptyForm) {
    Unlock();
    Onboarding::answers.last = "Орлова";
    // The name now lies both in memory and in the stored preferences, so the reset has to clear
    // both or the restart would bring it back.
    Engine::Prefs::Set("licence_shown", Engine::Json::Write(Onboarding::answers));
    Game::ResetGame();
    Phone::I->Restart();
    driver.Wait(0.5);
    EXPECT_EQ(Onboarding::Step(), 0);
    EXPECT_EQ(Onboarding::answers.last, "");
    Onboarding::answers.last = "Петрова";
    // A restart without a reset in between keeps the answers: it is the reset that empties the
    // form.
    Phone::I->Restart();
    EXPECT_EQ(Onboarding::answers.last, "Петрова") << "his own";
}

TEST_F(NextPlayer, FindsFreshFiltersAndNoOnesDrafts) {
    const auto fresh = MarketOnline::FeedRoute();
    MarketOnline::choice->search = "Лада";
    MarketOnline::choice->filter.pmax = 100'000;
    MarketOnline::choice->cat = 2;
    // If the changes did not show in the route, finding it equal to the fresh one later would
    // prove nothing.
    ASSERT_NE(MarketOnline::FeedRoute(), fresh);
    GosApp::nextPolicy->days = 360;
    (*TgChat::drafts)["global"] = "продам";

    Arrives();
    EXPECT_EQ(MarketOnline::FeedRoute(), fresh);
    EXPECT_EQ(GosApp::nextPolicy->days, 30);
    // Reading with [] yields an empty text for a missing key, so a removed draft and an emptied
    // one both pass.
    EXPECT_EQ((*TgChat::drafts)["global"], "");
}
