// The filling station's page.
#include "Game/Money/Payments.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

namespace {

// Adds nothing to the phone fixture and only gives these tests a group of their own.
class AtTheStation : public PhoneInHand {};

TEST_F(AtTheStation, SaysWhenDearFuelWouldBringNothing) {
    Unlock();
    auto car = AddCar({.model = 22});  // its tank holds 46 litres of АИ-95
    Phone::I->OpenApp(AppId::ZiziZo);
    Phone::I->OpenTab(1);
    driver.Wait(0.8);
    struct {  // АИ-92 pays as АИ-95 does.
        const char* fuel;
        float inTank;
        bool told;
    } cases[] = {{"АИ-100", 30, true}, {"АИ-100", 10, false}, {"АИ-92", 30, false}};
    // One car serves all three cases, so each sets the level before it taps. With 30 of 46 litres
    // in the tank there is room for 16 more, with 10 there is room for 36, and only the fuller
    // tank brings the notice.
    for (auto& [fuel, inTank, told] : cases) {
        car->fuel = inTank;
        driver.Tap(fuel);
        driver.Wait(0.5);
        EXPECT_EQ(driver.Sees("Оплата поездок не изменится"), told) << fuel << " onto " << inTank;
    }
}

TEST_F(AtTheStation, TheWashCostsWhatItsRowSays) {
    Unlock();
    Game::S->cards.clear();  // no cashback
    AddCar({.model = 22});
    Phone::I->OpenApp(AppId::ZiziZo);
    Phone::I->OpenTab(1);
    driver.Wait(0.8);
    EXPECT_TRUE(driver.Sees("раза чаще · 770 ₽"));  // in Moscow
    // The row and the charge are checked against the same 770, so a new price has to be changed in
    // both.
    const auto before = Game::Money();
    driver.Tap("помыть");
    EXPECT_EQ(Game::Money(), before - 770);
}

}  // namespace
