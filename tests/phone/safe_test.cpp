// Cash goes into the safe and back through the app's own buttons.
#include "Game/Fmt.h"
#include "phone_in_hand.h"

using Safe = PhoneInHand;

TEST_F(Safe, HoldsWhatIsPutIntoIt) {
    Unlock();
    Game::S->cash = 15'000;
    Game::S->safe = 500;
    Phone::I->OpenApp(AppId::Safe);
    driver.Wait(0.8);
    auto move = [&](const char* button) {
        driver.Tap(button);
        driver.Wait(0.6);
        driver.Tap("Макс");
        driver.Tap("Подтвердить");
        driver.Wait(0.6);
    };
    move("Положить");
    EXPECT_EQ(Game::S->cash, 0);
    EXPECT_TRUE(driver.Sees("В сейфе: 15 500 ₽")) << "the balance, not the amount";
    driver.Tap("Положить");  // nothing is left to put in
    driver.Wait(0.6);
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
    move("Забрать");
    EXPECT_EQ(Game::S->cash, 15'500);
    EXPECT_EQ(Game::S->safe, 0);
    EXPECT_TRUE(driver.Sees("Забрали наличными 15 500 ₽"));
}
