// Plates of the black market, with the registry that knows every number of the game.
#include "Game/Time/GameClock.h"
#include "Net/Trade/PlateReg.h"
#include "phone_here.h"

// The registry can't be seen from the phone, so Anna asks it for the same number: her answer shows
// whether the number is taken.
class BlackMarket : public PhoneHere {
  protected:
    // The only offer there is, up to the question about the money.
    std::shared_ptr<PlateOffer> AskFor(const std::string& num) {
        auto offer = std::make_shared<PlateOffer>(PlateOffer{Game::NextId(), num, "77", "Серый", 5000, 5});
        Game::S->black = {offer};
        // The next refresh is put off so that new offers don't replace this one while the test
        // runs.
        Game::S->blackRefresh = Game::Now() + 86400;
        Phone::I->OpenApp(AppId::Black);
        driver.Wait(1);
        driver.Tap("Забрать");
        driver.Wait(0.6);
        driver.Tap("Купить 5");
        driver.Wait(0.6);
        // The same object lies in the game's list, so a test can still change the offer after the
        // question is on the screen.
        return offer;
    }
    // An empty answer means that the number was free and is now Anna's: asking is also taking,
    // which the last test uses on purpose.
    std::string AnnaAsksFor(const std::string& num) {
        const NPlateIssueReq request{{{PlateReg::Key(num, "77"), 0, false}}, "reg"};
        return anna.Post<NPlateIssueRes>("/api/plates/issue", request).error;
    }
};

TEST_F(BlackMarket, ABoughtPlateIsTakenUntilTheFenceHasIt) {
    AskFor("К512ЕН");
    driver.Tap("Перевести");
    ASSERT_TRUE(Soon([] { return !Game::S->plates.empty(); }));
    EXPECT_EQ(AnnaAsksFor("К512ЕН"), "taken");
    driver.Wait(4);
    driver.Tap("В резерв");
    driver.Wait(0.6);
    Phone::I->OpenTab(2);
    driver.Wait(0.6);
    // Once the fence has the plate, its number must be free for others again.
    driver.Tap("Барыге · ");
    EXPECT_TRUE(Soon([&] { return AnnaAsksFor("К512ЕН").empty(); }));
}

TEST_F(BlackMarket, WhoIsCheatedDoesNotGetThePlateFromTheRegistry) {
    // The rating is changed after the question about the money and before the payment, which is
    // when it takes effect.
    AskFor("К513ЕН")->rating = -60;  // nobody cheats more surely
    driver.Tap("Перевести");
    ASSERT_TRUE(Soon([] { return Game::S->black.empty(); }));
    EXPECT_TRUE(Soon([&] { return AnnaAsksFor("К513ЕН").empty(); }));
    driver.Wait(150);  // the phone reports what it has
    EXPECT_TRUE(Game::S->plates.empty());
}

TEST_F(BlackMarket, ANumberThatAnotherPlayerHasCostsNothing) {
    const int64_t account = Game::S->account;
    EXPECT_EQ(AnnaAsksFor("К514ЕН"), "");
    AskFor("К514ЕН");
    driver.Tap("Перевести");
    EXPECT_TRUE(Sees("Этот номер уже у другого игрока"));
    EXPECT_TRUE(Game::S->black.empty() && Game::S->plates.empty());
    // Whoever finds the number taken loses the offer, but the account is what it was before.
    EXPECT_EQ(Game::S->account, account);
}
