// The player's phone numbers, bought and closed in the app of their operator.
#include "Engine/Device.h"
#include "phone_here.h"

// Buys, swaps and closes phone numbers in the operator's app and compares the screen with the sims
// table and the player's account. Each test starts on the open page with one number, and both
// follow the money through a request that does not go smoothly.
class PhoneNumbers : public PhoneHere {
  protected:
    void SetUp() override {
        // Comes first, as the phone used below is made ready there.
        PhoneHere::SetUp();
        Phone::I->OpenApp(AppId::Sim);
        ASSERT_TRUE(Sees("Подключить за 500 ₽"));
        driver.Wait(1);
    }
    int64_t Numbers() {
        return server.Data().Find("SELECT count(*) FROM sims WHERE owner = ?", player).Number(0);
    }
    std::string Main() {
        return server.Data().Find("SELECT number FROM sims WHERE owner = ? AND main", player).Text(0);
    }
};

TEST_F(PhoneNumbers, TheSecondOneCanBecomeTheFirst) {
    const auto money = Game::S->account;
    EXPECT_FALSE(driver.Sees("Отключить"));
    driver.Tap("Подключить за");
    server.Restart();  // the request or its answer gets lost
    ASSERT_TRUE(Sees("У вас уже два номера"));
    // 500 are paid once however often the request was sent, and 5 of them, one percent, come back.
    EXPECT_EQ(Game::S->account, money - 500 + 5) << "less the cashback";
    EXPECT_EQ(Numbers(), 2);

    const auto first = Main();
    driver.Tap("Скопировать");  // of the last card
    const auto second = Engine::Device::Clipboard();
    driver.Tap("Основной");
    ASSERT_TRUE(Sees("Основной номер изменён"));
    EXPECT_NE(Main(), first);
    // The table keeps the number without the plus that the copied one has.
    EXPECT_EQ("+" + Main(), second);
    Shot("phone_numbers");

    driver.Tap("Отключить");
    driver.Wait(0.5);
    driver.Tap("Отключить");  // of the question
    ASSERT_TRUE(Sees("Номер отключён"));
    EXPECT_EQ(Numbers(), 1);
    // The only number left cannot be closed, as at the start.
    EXPECT_FALSE(driver.Sees("Отключить"));
}

TEST_F(PhoneNumbers, ARefusalBringsTheMoneyBack) {
    const auto money = Game::S->account;
    // Written behind the phone's back, so the page still offers a second number and the server has
    // to refuse it.
    server.Data().Run("INSERT INTO sims(owner, number, op, created, main) VALUES(?, '70123456789', '', 1, 0)",
                      player);  // bought on another phone
    driver.Tap("Подключить за");
    ASSERT_TRUE(Sees("Не больше двух номеров"));
    EXPECT_EQ(Game::S->account, money);
    // The first and the one from the other phone; the refused request has added none.
    EXPECT_EQ(Numbers(), 2);
}
