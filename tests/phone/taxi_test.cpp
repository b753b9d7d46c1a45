// The taxi park's app, where what it shows may be settled, sold or gone before the player taps.
#include "Apps/Garage/CarPanels.h"
#include "Apps/Taxi/TaxiApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/RoadStops.h"
#include "Game/Transport/TaxiDrivers.h"
#include "Game/Transport/TaxiLicense.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Street/ChaseGame.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

namespace {

// Each test starts with one car that is fit for the line and with money for a fine. What the
// player sees is then made out of date by changing the game behind the open page.
class TaxiInHand : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->bizForm = Game::SoleTrader;
        Game::S->account = 1'000'000;
        Game::S->cards.clear();       // no cashback
        Game::S->accountant = false;  // fines stay
        // Colour, papers, insurance and licence are all in order, because Stop expects StartTaxi
        // to accept the car.
        car = AddCar({.model = 9,
                      .color = Game::Yellow,
                      .cond = 85,
                      .registered = true,
                      .plateNum = "А001АА",
                      .plateReg = "77",
                      .osagoUntil = Game::Now() + 1e6,
                      .taxiLic = true});
        Unlock();
    }
    void Open() {
        Phone::I->OpenApp(AppId::Taxi);
        driver.Wait(1);
    }
    // Its driver stands with the police.
    std::shared_ptr<TaxiStop> Stop() {
        // An empty string means that the car has gone out. It must be on the line before the
        // police can stop it.
        EXPECT_EQ(Game::StartTaxi(*car), "");
        EXPECT_TRUE(Game::TaxiPolice(*car, 1e6, false));
        // This is the very stop that the game watches, so a test can end it by changing its time.
        return Game::StopFor(*car);
    }

    std::shared_ptr<Car> car;
};

TEST_F(TaxiInHand, ACardThatOutlivedItsStopCostsNothing) {
    const auto stop = Stop();
    Open();
    stop->until = Game::Now();
    driver.Wait(0.3);  // the fine is paid by itself; the page still shows the card
    // The fine must be taken exactly once. The tap on the card that is still shown may not take it
    // again, but has to clear the card away.
    const int64_t left = 1'000'000 - stop->fine;
    ASSERT_EQ(Game::S->account, left);
    ASSERT_TRUE(driver.Sees("Уходить от погони"));
    driver.Tap("Штраф");
    EXPECT_EQ(Game::S->account, left);
    EXPECT_EQ(car->state, CarState::Taxi);
    EXPECT_FALSE(driver.Sees("Уходить от погони"));
    EXPECT_FALSE(driver.Sees("Штраф оплачен"));
}

TEST_F(TaxiInHand, TheStopWaitsForTheEndOfItsChase) {
    const auto stop = Stop();
    Open();
    driver.Tap("Уходить от погони");
    driver.Wait(1);
    ASSERT_TRUE(ChaseGame::IsOpen());
    // The time of the stop runs out during the chase. The stop must still be there a second later,
    // or the fine would be settled while the player is fleeing.
    stop->until = Game::Now();
    driver.Wait(1);
    EXPECT_EQ(Game::StopFor(*car), stop);
    Phone::I->Restart();  // the chase is gone without an end: now time settles it
    driver.Wait(1);
    EXPECT_EQ(Game::S->account, 1'000'000 - stop->fine);
    EXPECT_EQ(car->state, CarState::Taxi);

    // The car is back on the line after the first part, so it can be stopped a second time.
    ASSERT_TRUE(Game::TaxiPolice(*car, 1e6, false));
    const int64_t fine = Game::StopFor(*car)->fine;
    Open();
    driver.Tap("Уходить от погони");
    driver.Wait(20);  // who stands still is caught
    EXPECT_FALSE(ChaseGame::IsOpen());
    EXPECT_EQ(car->state, CarState::Idle);
    ASSERT_EQ(Game::S->fines.size(), 1u);
    // Being caught doubles the fine and adds 5000: a fine of 1000 becomes 7000. It stays in the
    // list because there is no accountant.
    EXPECT_EQ(Game::S->fines[0]->amount, 2 * fine + 5000);
    EXPECT_EQ(*Game::fleeingStop, 0);
}

TEST_F(TaxiInHand, ItsRulesTellHowFarTheMarketMovesATariffAndWhatAWrapCostsAtLeast) {
    // A reference into the game's state, so changing the influence here changes what RegionMult
    // gives.
    auto& market = Game::RB(Game::S->region);
    const auto factor = [&](float influence) {
        market.infl = influence;
        return Fmt::UpTo(static_cast<double>(Game::RegionMult(market.region)), 2);
    };
    // No influence and an enormous one give the two ends of the range. The influence stays at 1e9
    // when the page opens, yet the page has to name both ends.
    const auto least = factor(0), most = factor(1e9);
    Open();
    Phone::I->OpenTab(2);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("от " + least + " до " + most));
    const auto wrap = "от " + Fmt::Num(Game::TaxiWrapPrice(*car)) + " до";  // of a cheap car
    EXPECT_TRUE(driver.Sees(Engine::Strings::Replace(wrap, Fmt::NB, " ")));
}

// A rival takes him away within minutes, and the car stands idle.
TEST_F(TaxiInHand, WhoHiresADriverReadsFromWhichRatingOnHeStays) {
    TaxiApp::Applicants(*car);
    driver.Wait(0.6);
    // Both texts are compared with the game's own limit, so the hiring sheet and the rules cannot
    // drift apart when it changes.
    const auto loyal = Fmt::Dec(static_cast<double>(Game::LoyalDriver));
    EXPECT_TRUE(driver.Sees("с рейтингом ниже " + loyal));
    Open();
    Phone::I->OpenTab(2);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Ниже " + loyal));
}

// The police stop it six times as often, and take it away.
TEST_F(TaxiInHand, WhoSendsACarWithAForgedTitleReadsThatHeMayLoseIt) {
    // Sets the title, taps the button that sends the car out and tells whether the warning came
    // up.
    const auto warned = [&](int32_t title) {
        car->pts = title;
        OpenPage([this](Ui& ui) { CarPanels::Actions(ui, car); });
        driver.Tap("В таксопарк");
        driver.Wait(0.6);
        return driver.Sees("изымает прямо с линии");
    };
    EXPECT_FALSE(warned(Car::Genuine));
    // With a genuine title the tap has sent the car out at once, so it has to be called back
    // before the second try.
    ASSERT_EQ(Game::RecallTaxi(*car), "");
    EXPECT_TRUE(warned(Car::Forged));
    EXPECT_EQ(car->state, CarState::Idle) << "he decides after that";
}

TEST_F(TaxiInHand, WhoHasToPayForTheColourFirstReadsWhatTheLicenceCostsAfterThat) {
    car->taxiLic = false;
    // Black and without a licence, the car needs two things before it can go out, and the sheet
    // must name both from the beginning.
    car->color = Game::TaxiBlack;
    TaxiApp::SendSheet(car->id);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Оклейка в жёлтый"));
    EXPECT_TRUE(driver.Sees("Нужна лицензия такси · 30 тыс"));
}

TEST_F(TaxiInHand, NobodyIsHiredForACarThatWasSold) {
    Open();
    // Scrolls down to the car's row before it is tapped.
    driver.Swipe({215, 800}, {215, 100}, 0.2);
    driver.Wait(1);
    driver.Tap("Lada Granta");
    driver.Wait(0.6);
    driver.Tap("Найти водителя");
    driver.Wait(0.6);
    driver.Tap("Написать");
    driver.Wait(0.6);
    driver.Tap("Какой стаж?");
    driver.Wait(0.6);
    // The car is sold in the middle of the talk with the driver. The fixture still holds the
    // object, so its state can be read afterwards and must not have changed to work.
    Game::RemoveCar(*car);
    driver.Tap("Берём");
    driver.Wait(0.2);
    EXPECT_TRUE(driver.Sees("Машины больше нет"));
    EXPECT_EQ(car->state, CarState::Idle);
}

}  // namespace
