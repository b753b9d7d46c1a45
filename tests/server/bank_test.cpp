// Transfers between players, from the bank's first page to the other one's phone.
#include "Net/Sync/Social.h"
#include "phone_here.h"

namespace {

// Each test starts on the bank's first page, after Anna has posted a snapshot to the server. A
// failed assert in SetUp keeps the body of the test from running on a wrong page.
class Bank : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        anna.Post("/api/me/snapshot", NSnapReq{.level = 20, .docs = "{}", .garage = "{}"});
        Phone::I->OpenApp(AppId::Bank);
        ASSERT_TRUE(Sees("Все мои деньги"));
    }
    // The pause lets the page change, so that the next call meets what this tap has opened.
    void Tap(const std::string& text) {
        driver.Tap(text);
        driver.Wait(0.8);
    }
    std::string Number(FakePhone& phone) { return phone.Get<NMeRes>("/api/me").sims.at(0).number; }
    void Find(const std::string& number) {
        Tap("Перевести");
        Tap("+7 900");
        driver.Type(number);
        Tap("Готово");
        Tap("Найти получателя");
    }
    void Send() {  // half of what there is
        Tap("Ввести сумму");
        Tap("50%");
        Tap("Подтвердить");
    }
};

}  // namespace

TEST_F(Bank, SendsMoneyOnceAndListsIt) {
    ASSERT_TRUE(Sees("Переводов пока не было"));
    Game::S->account = 2000;
    Find(Number(anna));
    ASSERT_TRUE(Sees("Анна Орлов"));
    Send();
    ASSERT_TRUE(Sees("Перевод выполнен"));
    // "50%" of 2000 is 1000, and Anna's letter must hold the same sum that left this account.
    EXPECT_EQ(Game::S->account, 1000);
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox").items.at(0).amount, 1000);
    Tap("Готово");
    EXPECT_TRUE(Sees("исходящий"));  // at once, though the list was asked for a moment ago
    Shot("bank");

    Tap("исходящий");
    EXPECT_TRUE(Sees("SB000000001"));
    Tap("Профиль получателя");
    EXPECT_TRUE(Sees("Передать машину через нотариуса"));
}

TEST_F(Bank, GivesBackWhatTheServerRefuses) {
    Game::S->account = 2000;
    // Nobody has this number, so the form must stop before it asks for a sum.
    Find("70000000000");
    EXPECT_TRUE(Sees("Номер не найден"));
    EXPECT_FALSE(driver.Sees("Ввести сумму"));
    Phone::I->Back();
    driver.Wait(0.8);
    // His own number is found, so the refusal comes after Send; the account must then be back at
    // the full 2000, not at 1000.
    Find(Net::PrimarySim()->number);
    Send();
    EXPECT_TRUE(Sees("Нельзя перевести самому себе"));
    EXPECT_EQ(Game::S->account, 2000);
}

TEST_F(Bank, ShowsWhatArrives) {
    // The unclosed tag has to appear letter for letter: a comment is plain text and must not be
    // read as markup.
    const NTransferReq gift{.comment = "<b>С праздником", .amount = 700, .to = player};
    ASSERT_EQ(anna.Pay<NTransferRes>("/api/transfer", gift, 700, FakePhone::NewOp()).error, "");
    EmptyInbox();
    EXPECT_TRUE(Sees("входящий"));
    Tap("входящий");
    EXPECT_TRUE(Sees("<b>С праздником"));
    EXPECT_TRUE(Sees("Профиль отправителя"));
}
