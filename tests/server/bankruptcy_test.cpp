// A bankrupt keeps nothing that only the server knows of, and his shares go to the state.
#include "Game/Money/Bankruptcy.h"

#include "Apps/Gos/GosApp.h"
#include "Game/Time/GameClock.h"
#include "Net/Wire/WireWallet.h"
#include "UI/Phone/AppView.h"
#include "phone_here.h"

// The player stands before the court with no money and one loan of 10 million, and the bankruptcy
// page is already open. Tests add in the server's own tables whatever may stand in the way.
class Court : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        auto& s = *Game::S;
        s.account = s.cash = 0;
        s.txns.clear();
        auto loan = std::make_shared<Loan>();
        loan->id = Game::NextId();
        loan->remaining = 10'000'000;
        loan->taken = Game::Now() - 100'000;
        loan->pledgeCar = loan->pledgeProp = -1;
        s.loans.push_back(loan);
        Phone::I->OpenApp(AppId::Gos);
        driver.Wait(0.6);
        Phone::I->View()->Push("Банкротство", GosApp::BankruptPage);
        driver.Wait(0.6);
    }
    // Works from the bankruptcy page and leaves the outcome to the test, which calls it once to be
    // refused and once more to be granted.
    void Ask() {
        driver.Tap("Подать заявление о банкротстве");
        driver.Wait(0.6);
        driver.Tap("Признать банкротом");
    }
};

TEST_F(Court, SellsWhatTheServerKnowsOfOnlyWhenItsOwnerHas) {
    auto data = server.Data();
    const auto me = std::to_string(player);
    Order({"business", me, "1"});
    Order({"dealer", me, "Sokol"});
    // Anna has founded and owns a company of 1000 shares: 600 are hers and 400 the player's, so
    // there is something to pass on.
    data.Run(
        "INSERT INTO companies(id, founder, owner, name, ticker, color, shares, price, open, created, moved) "
        "VALUES(7, ?1, ?1, 'Рога', 'ROGA', '#FFFFFF', 1000, 500, 500, 1, 1)",
        anna.id);
    data.Run("INSERT INTO holdings(company, player, qty) VALUES(7, ?, 600), (7, ?, 400)", anna.id, player);
    Ask();
    // The refusal names the business and the dealer's centre but not the shares, which needn't be
    // sold first.
    EXPECT_TRUE(Sees("Сначала продайте бизнесы, дилерский центр"));
    EXPECT_FALSE(Game::Bankrupt());

    // Stands for both sales: the property goes straight from the tables, and the price comes as a
    // letter.
    data.Run("DELETE FROM works");
    data.Run("UPDATE brands SET owner = 0");
    Deliver("money", "Продажа бизнеса", 5'000'000);
    EXPECT_EQ(Game::S->account, 5'000'000);
    Ask();
    EXPECT_TRUE(Sees("Процедура завершена"));
    EXPECT_TRUE(Game::Bankrupt());
    // 5 million don't cover a debt of 10 million, and nothing of them is left to the player.
    EXPECT_EQ(Game::S->account, 0);
    EXPECT_TRUE(Soon([&] { return !data.Find("SELECT 1 FROM holdings WHERE player = ?", player); }));
    // The player's 400 shares have changed hands, not vanished: the company still counts 1000, and
    // its founder is the same.
    EXPECT_EQ(data.Find("SELECT sum(qty) FROM holdings").Number(0), 1000);
    EXPECT_EQ(data.Find("SELECT founder FROM companies").Number(0), anna.id);
}

TEST_F(Court, WaitsForMoneyThatIsOnItsWay) {
    auto data = server.Data();
    // Anna syncs an empty wallet and reads what the court would object to; an empty string means
    // nothing does.
    auto refusal = [&] { return anna.Post<NWalletRes>("/api/wallet/sync", NWalletReq()).court; };
    EXPECT_EQ(refusal(), "");
    // Two unclaimed letters: a car with a sum of 500 and money with a sum of 0. Neither holds the
    // court up; it takes a money letter with a real sum, and claiming that ends the matter.
    data.Run(
        "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) VALUES(?1, 1, 500, 0, 'car', "
        "'', ''), (?1, 1, 0, 0, 'money', '', '')",
        anna.id);
    EXPECT_EQ(refusal(), "") << "a car has its price";
    data.Run("UPDATE inbox SET amount = 500 WHERE kind = 'money'");
    EXPECT_TRUE(refusal().starts_with("Вам пришли деньги"));
    data.Run("UPDATE inbox SET claimed = 1");
    EXPECT_EQ(refusal(), "");

    server.resting = true;  // it would call the war off: there is no such club
    server.PassSecond();
    data.Run("INSERT INTO war_declared(city, club, against, player, price, at) VALUES(0, 1, 0, ?, 1000, 1)",
             anna.id);
    EXPECT_TRUE(refusal().starts_with("Сначала дождитесь войны"));
    // A declared war that is paid for but still to come holds Anna up; once its state has moved
    // on, it doesn't.
    data.Run("UPDATE war_declared SET state = 1");
    EXPECT_EQ(refusal(), "");
}
