// A shift on the line, driven with the arrow keys: passengers pay, and the car is free again however it ends.
#include "Apps/ZiziZo/TaxoGame.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Transport/Rides.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

using Engine::Key;

namespace {

// Opens a shift for one car and plays it through the keyboard. DriveOn makes one small move per
// call, so a test repeats it until what it waits for has happened.
class OnTheLine : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Game::S->bizForm = 1;
        car = AddCar({.model = 22, .cond = 90});
        TaxoGame::Open(car);
        driver.Wait(0.1);
    }
    // Asked anew on each call from the stage on top, so it may be used only while the game is open
    // and lies uppermost.
    const TaxiShift& Shift() { return Stage::Top()->object().Get<TaxoGame>()->Shift(); }

    void Press(Key key) {
        Engine::Input::FeedKey(key, true);
        // The key stays down for a moment so that the game can see it held.
        driver.Wait(0.03);
        Engine::Input::FeedKey(key, false);
        driver.Wait(0.05);
    }
    // The straight way to where the order leads.
    void DriveOn() {
        if (Shift().Now() == TaxiShift::Stage::Waiting) return driver.Wait(0.1);
        auto& ride = Shift().Order();
        const bool carrying = Shift().Now() == TaxiShift::Stage::Carrying;
        // Leads to the pickup, or to the drop once somebody is on board. The sideways part is
        // closed first, to within 1, and then the other. For a way of 30 and -40 that means right
        // until x fits, then down.
        const auto way = Shift().Board().PlaceOf(carrying ? ride.drop : ride.pickup) - Shift().Place();
        if (std::abs(way.x) > 1) return Press(way.x > 0 ? Key::Right : Key::Left);
        if (std::abs(way.y) > 1) return Press(way.y > 0 ? Key::Up : Key::Down);
        driver.Wait(0.05);
    }

    std::shared_ptr<Car> car;
};

TEST_F(OnTheLine, PassengersPay) {
    const int64_t money = Game::S->account;
    // The limit of 2000 moves ends the test if the passengers never get there.
    for (int32_t i = 0; i < 2000 && Game::S->driverTrips < 2; i++) DriveOn();
    ASSERT_EQ(Game::S->driverTrips, 2);
    EXPECT_GT(Game::S->driverEarned, 0);
    // The fares reach the account in full.
    EXPECT_EQ(Game::S->account, money + Game::S->driverEarned);
    driver.Tap("С линии");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Смена завершена: 2 поездки"));
    EXPECT_FALSE(TaxoGame::IsOpen());
    EXPECT_FALSE(Game::Busy(*car));
}

TEST_F(OnTheLine, UnderArrestHeReadsWhatTheBailiffsLeave) {
    Game::S->arrested = true;
    Game::S->loans.push_back(std::make_shared<Loan>(Loan{.overdue = 1'000'000}));
    while (Shift().Now() == TaxiShift::Stage::Waiting) driver.Wait(0.1);
    driver.Wait(0.1);
    // Under arrest with an overdue loan he keeps half: of a fare of 300 the screen must promise
    // 150.
    const auto left = Fmt::Rub(Game::TaxoFare(*car, Shift().Order().cells) / 2);
    EXPECT_TRUE(driver.Sees("поездка ≈ " + Engine::Strings::Replace(left, Fmt::NB, " "))) << left;
}

TEST_F(OnTheLine, TheShiftEndsWithTheCar) {
    EXPECT_TRUE(Game::OnShift(*car));
    // No button is tapped here; the game has to notice the loss of its car and close the shift
    // itself.
    Game::RemoveCar(*car);
    driver.Wait(0.3);
    EXPECT_FALSE(TaxoGame::IsOpen());
    EXPECT_TRUE(driver.Sees("Смена завершена: 0 поездок"));
}

}  // namespace
