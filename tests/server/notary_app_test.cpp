// The notary's app, with a server and another player behind it.
#include "Apps/Notary/NotaryApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Net/Trade/Notary.h"
#include "game/add_car.h"
#include "phone_here.h"

namespace {

// Each test drives the app on a real page by taps and visible texts, while Anna acts through plain
// requests to the same server. Where typing would only cost time, the test writes into
// NotaryApp::draft, which the page shares, and then has the page drawn again. Answers of the
// server come later, so they are awaited with Sees or Soon; driver.Sees looks at what should
// already be there.
class NotaryHere : public PhoneHere {
  protected:
    void Open(const std::string& tab) {
        Phone::I->OpenApp(AppId::Notary);
        driver.Wait(0.8);
        driver.Tap(tab);
        driver.Wait(0.6);
    }
    void ToTheEnd() {  // of the page, above the bar with the tabs
        driver.Wait(0.5);
        // The finger goes up from 800 to 200, which moves the page down by up to 600. The wait
        // after it lets the page come to rest, or the next tap could miss its button.
        driver.Swipe({215, 800}, {215, 200}, 0.2);
        driver.Wait(1);
    }
    void Find(const std::string& phone) {
        driver.Wait(2.5);  // the last toast is gone
        // The search begins here but does not end here: the receiver appears in draft->to when the
        // server has answered, so the caller has to wait for it.
        NotaryApp::draft->phone = phone;
        NotaryApp::FindRecipient();
    }
    // Anna offers a car to the player, another one each time.
    int32_t nextCar = 7;
    // The fee depends on the price and Anna pays it at once. A price of 0 makes the contract a
    // gift.
    NNotaryRes Offered(int64_t price, const std::string& comment = "") {
        NNotaryReq r{.to = player, .price = price};
        Car car;
        car.id = nextCar++;
        car.year = 2018;
        car.cond = 64.5f;
        r.car = Engine::Json::Write(car);
        r.comment = comment;
        return anna.Pay<NNotaryRes>("/api/notary", r, NetGame::NotaryFee(price));
    }
};

}  // namespace

TEST_F(NotaryHere, FindsTheReceiverByNumberOrId) {
    Phone::I->OpenApp(AppId::Notary);
    Find("без цифр");
    EXPECT_TRUE(Sees("Введите номер или ID"));
    Find(std::to_string(player));
    EXPECT_TRUE(Sees("Это вы"));
    // The space is skipped and 999999 is looked up, which nobody has. The id of the receiver then
    // stays 0, meaning that none is chosen.
    Find("999 999");
    EXPECT_TRUE(Sees("Игрок не найден"));
    EXPECT_EQ(NotaryApp::draft->to.id, 0);
    const auto number = anna.Login().sims.at(0).number;
    // The number is written as people write it: 71234567890 would become "+7 123 456-7890". The
    // search has to find her in spite of the plus, the spaces and the dash.
    Find("+" + number.substr(0, 1) + " " + number.substr(1, 3) + " " + number.substr(4, 3) + "-" +
         number.substr(7));
    EXPECT_TRUE(Soon([&] { return NotaryApp::draft->to.id == anna.id; }));
}

TEST_F(NotaryHere, ALateAnswerPutsNobodyElseInPlace) {
    FakePhone boris(server, "Борис");
    const auto number = anna.Login().sims.at(0).number;
    const auto answered = [&] {  // so is what was asked before
        bool done = false;
        // A later request serves as a marker: when it has been answered, the earlier search should
        // be too. The second after it gives the page time to act on a late answer, if it wrongly
        // would.
        Net::Get<NPlayerRes>("/api/players/" + std::to_string(anna.id), [&](auto) { done = true; });
        ASSERT_TRUE(Soon([&] { return done; }));
        driver.Wait(1);
    };
    // Once by id and once by phone number, as both kinds of search must put up with a late answer.
    for (auto& sought : {std::to_string(anna.id), number}) {
        SCOPED_TRACE(sought);
        NotaryApp::draft->to = {};
        Find(sought);
        // Boris is chosen while the question about Anna is still open. Her answer must not take
        // his place.
        NotaryApp::StartWith({.id = boris.id, .nick = "Борис"});  // from his profile
        answered();
        EXPECT_EQ(NotaryApp::draft->to.id, boris.id);

        NotaryApp::draft->to = {};
        Find(sought);
        // The text is no longer the one that was asked about, so the answer belongs to nothing on
        // the page and the receiver stays empty.
        NotaryApp::draft->phone += "1";  // he types on
        answered();
        EXPECT_EQ(NotaryApp::draft->to.id, 0);
    }
}

TEST_F(NotaryHere, ASaleIsCertifiedAndWithdrawn) {
    // The stolen car stays in the garage to the end and is counted again in the last line.
    AddCar({.model = 3})->stolen = true;
    auto car = AddCar();
    const int64_t money = Game::S->account;
    Open("Новый договор");
    EXPECT_TRUE(driver.Sees("Нотариус не заверит сделку с угнанной машиной"));
    driver.Tap(Game::CarName(*car));
    driver.Wait(0.5);
    Find(std::to_string(anna.id));
    ASSERT_TRUE(Sees("Сменить"));
    ToTheEnd();
    driver.Tap("Заверить договор");  // without a price it does nothing
    driver.Wait(1);
    EXPECT_EQ(Game::S->account, money);

    // One percent of 200 099 is 2 000.99, shown as 2 000 because the fraction is dropped. That is
    // above the least fee of 1 500.
    NotaryApp::draft->price = 200'099;
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("2 000 ₽ (1%, мин. 1 500 ₽)"));
    // Half of 200 099 is 100 049.5, and the page shows it in whole roubles as 100 050. It takes
    // both the arrest and an overdue loan to set this up, and both are undone before the contract
    // is certified.
    Game::S->arrested = true;
    Game::S->loans.push_back(std::make_shared<Loan>(Loan{.overdue = 1'000'000}));
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("100 050 ₽")) << "the bailiffs take half";
    Game::S->loans.clear();
    Game::S->arrested = false;
    // The fee is 2 000 and the account holds 500, so the other 1 500 must come out of the cash.
    Game::S->account = 500, Game::S->cash = 5000;
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("уйдут 1 500 ₽ наличными"));
    Game::S->account = money, Game::S->cash = 0;
    // A gift has a flat fee instead of the percentage. Going there and back must lose neither the
    // price nor the receiver, for the sale is certified right after.
    driver.Tap("Дарение");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("3 000 ₽ (госпошлина)"));
    driver.Tap("Продажа");
    ToTheEnd();
    driver.Tap("Заверить договор");
    ASSERT_TRUE(Sees("Договор заверен"));
    driver.Tap("Хорошо");
    // Only the fee has left the account. The car waits in netHeld until the contract is signed or
    // withdrawn, and the draft is empty for the next one.
    EXPECT_EQ(Game::S->account, money - 2000);
    EXPECT_EQ(Game::S->netHeld.size(), 1u);
    EXPECT_EQ(NotaryApp::draft->to.id, 0);

    driver.Tap("Входящие");
    ASSERT_TRUE(Sees("ДОГОВОР КУПЛИ-ПРОДАЖИ"));
    // His own contract stands on this page too, but it does not count as an incoming one.
    EXPECT_TRUE(driver.Sees("Договоров нет"));
    driver.Tap("Отозвать договор");
    ASSERT_TRUE(Sees("Договор отозван, машина в гараже"));
    EXPECT_TRUE(Game::S->netHeld.empty());
    // The stolen car and the one that came back.
    EXPECT_EQ(Game::S->cars.size(), 2u);
}

TEST_F(NotaryHere, AContractThatArrivesIsSignedOrDeclined) {
    Open("Входящие");
    EXPECT_TRUE(Sees("Договоров нет"));
    // The comment looks like markup on purpose: it must be seen letter by letter, not change the
    // size of the text.
    ASSERT_TRUE(Offered(150'000, "<size=99>Бери").ok);
    ASSERT_TRUE(Sees("Подписать и оплатить")) << "it shows by itself";
    EXPECT_TRUE(driver.Sees("«<size=99>Бери»"));
    const int64_t money = Game::S->account;
    driver.Tap("Подписать и оплатить");
    driver.Wait(0.5);
    // The first tap only asks. Nothing is signed before the second one.
    EXPECT_TRUE(driver.Sees("машина придёт в гараж без номеров."));
    driver.Tap("Подписать");
    ASSERT_TRUE(Sees("Договор подписан — машина ваша"));
    EXPECT_TRUE(Soon([] { return Game::S->cars.size() == 1; }));
    // The receiver pays the price and nothing more, as the fee was paid by whoever made the offer.
    EXPECT_EQ(Game::S->account, money - 150'000);

    ASSERT_TRUE(Offered(0).ok);
    ASSERT_TRUE(Sees("Безвозмездно"));
    driver.Tap("Отказаться");
    ASSERT_TRUE(Sees("Вы отказались от договора"));
    driver.Tap("История");
    EXPECT_TRUE(Sees("Отказ получателя"));
    EXPECT_TRUE(driver.Sees("Исполнен"));
    // Declining costs nothing, and the history keeps both contracts, the signed and the declined.
    EXPECT_EQ(Game::S->account, money - 150'000);
}
