// The bookmaker's coupon.
#include "Apps/Bet/Bets.h"
#include "Game/Hooks.h"
#include "Game/Time/GameClock.h"
#include "phone_in_hand.h"

using Coupon = PhoneInHand;

// The stake is typed as "1" and then "000", which makes 1 000: at odds of 2.52 the possible win is
// 2 520, and at 1.49 it is 1 490.
TEST_F(Coupon, TellsTheOddsAtWhichTheBetIsTaken) {
    Replace(Hooks::NeedOnline, [] { return ""; });
    Game::S->account = 100'000;
    const auto match = std::make_shared<Match>();
    match->away = 1;
    match->hp = 0.5f;
    match->starts = Game::Now() + 600;
    Unlock();
    Bets::Slip(match, Game::Outcome, 0);
    driver.Wait(0.6);
    driver.Tap("1");
    driver.Tap("000");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Сейчас кф 2.52 · возможный выигрыш 2 520 ₽"));
    match->sh = 1;  // the odds change while he types
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Сейчас кф 1.49 · возможный выигрыш 1 490 ₽"));
    driver.Tap("Подтвердить");
    // An ASSERT, since the next line reads the first bet. That bet must hold the odds shown last,
    // 1.49, and not the 2.52 of the opening.
    ASSERT_EQ(Game::S->bets.size(), 1u);
    EXPECT_FLOAT_EQ(Game::S->bets[0]->odds, 1.49f);
}
