// The wheel of chance on the phone, with the server that spins it.
#include "Apps/Divazida/Spinning.h"
#include "Game/Chance/Spins.h"
#include "game/add_car.h"
#include "phone_here.h"

using WheelHere = PhoneHere;

TEST_F(WheelHere, AnAdvertThatCannotRaiseTheChanceWaitsForTheNextSpin) {
    Game::S->level = Game::SpinLevel;
    const auto car = AddCar({.model = 5, .cond = 100});
    const int64_t value = Game::UpgValue(*car);
    auto chance = [&](int32_t target) { return Game::CarChance(value, 0, Game::TargetValue(target), false); };
    const auto targets = Game::SpinTargets(value);
    // Without the advert (the last argument is false) the chance must already reach the cap.
    // Otherwise the advert would raise it and the test would show nothing.
    ASSERT_GE(chance(targets[0]), Game::AdCap);
    Phone::I->OpenApp(AppId::Divazida);
    Phone::I->OpenTab(1);
    Spinning::choice->ad = true;
    Spinning::choice->picked = true;
    Spinning::choice->target = targets[0];
    // The choice was set directly and not by taps, so the page has to be rebuilt to show it.
    Phone::I->RefreshNow();
    EXPECT_TRUE(Sees("Апгрейд до "));
    EXPECT_FALSE(driver.Sees("Шанс увеличен рекламой"));
    driver.Tap("Апгрейд до ");
    ASSERT_TRUE(Soon([] { return !Game::S->upg.empty(); }));
    // The spin is made, yet the advert stays chosen for the next one.
    EXPECT_TRUE(Spinning::choice->ad);
}
