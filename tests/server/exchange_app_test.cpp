// The exchange in the player's phone, with a real server behind it and another shareholder beside him.
#include "Apps/Gos/GosApp.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/Shares.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Net/Sync/Snapshot.h"
#include "Net/Trade/Stocks.h"
#include "Net/Wire/WireStocks.h"
#include "UI/Links.h"
#include "UI/Phone/AppView.h"
#include "phone_here.h"

namespace {

// Plays the exchange screens of the phone against a real server, where the player founds a company
// of a thousand shares and Anna buys some of them. Game::S holds the player's money and dividends,
// and a snapshot carries his income to the server, which prices the shares by it. The fixture
// therefore waits for that income to arrive before a test lists anything. ListCompany and AnnaBuys
// then lead to the usual start, and later checks compare the screen, Game::S and the database.
// Answers come in their own time, so they are awaited with Soon or Sees.
constexpr int ExchangeTab = 5;

class ExchangeHere : public PhoneHere {
  protected:
    // The base comes first, since the game state is changed right after it. The snapshot follows
    // the changes, or the server would price the company by the old income.
    void SetUp() override {
        PhoneHere::SetUp();
        auto& s = *Game::S;
        s.level = 80;
        s.bizForm = Game::LimitedCompany;
        s.bizName = "ООО «Ромашка»";
        s.bizRate = 10'000;  // so a share of a thousand is worth 7 200 ₽
        s.account = 1'000'000'000;
        NetGame::Snapshot();
        ASSERT_TRUE(
            Soon([&] { return server.Data().Find("SELECT 1 FROM accounts WHERE bizIncome > 0").Number(0); }));
    }
    void OpenExchange() {
        Phone::I->OpenApp(AppId::Biz);
        Phone::I->OpenTab(ExchangeTab);
        ASSERT_TRUE(Sees("Котировки"));
        driver.Wait(0.6);  // the tab before it is gone
    }
    // Goes from the exchange tab through the listing form with the values that it proposes. In a
    // fresh database the company gets the id 1, on which the rest of the tests rely.
    void ListCompany() {
        OpenExchange();
        driver.Tap("Вывести компанию на биржу");
        ASSERT_TRUE(Sees("Провести IPO"));
        driver.Wait(0.6);
        driver.Tap("Провести IPO");
        ASSERT_TRUE(Sees("Компания на бирже!"));
        driver.Wait(0.6);
    }
    // Asked through Anna's phone, so fields such as myDivPending are hers and not the founder's.
    // An empty NCompany stands for no company.
    NCompany Company() {
        const auto reply = anna.Get<NStocksRes>("/api/stocks/1");
        return reply.company ? *reply.company : NCompany();
    }
    // Takes the first ask and pays its exact price, which after a listing is the founder's own
    // offer.
    void AnnaBuys(int64_t shares) {
        const auto offer = Company().asks.at(0);
        const NStockReq request{.order = offer.id, .qty = shares, .price = offer.price};
        ASSERT_EQ(anna.Pay<NStocksRes>("/api/stocks/1/buy", request, shares * offer.price).error, "");
    }
};

TEST_F(ExchangeHere, HisBusinessPaysItsShareholders) {
    const int64_t before = Game::S->account;
    ListCompany();
    EXPECT_NEAR(static_cast<double>(before - Game::S->account), Game::Shares::ListingFee, 9e6)
        << "or its cashback";
    AnnaBuys(250);
    Links::OpenCompany(1);
    ASSERT_TRUE(Sees("Онлайн-дивиденды: 0% прибыли"));
    driver.Wait(0.6);
    driver.Tap("Онлайн-дивиденды: 0% прибыли");
    driver.Wait(0.6);
    driver.Tap("20%");
    EXPECT_TRUE(Sees("Снизить их потом можно будет только голосованием")) << "Anna is on the board";
    Shot("dividend_policy");
    driver.Tap("Сохранить");
    ASSERT_TRUE(Sees("Онлайн-дивиденды: 20% прибыли"));
    Shot("company");

    // Earnings are split by the policy that the phone knows, so it has to learn of the 20% first.
    ASSERT_TRUE(Soon([] { return NetGame::OwnCompany() && NetGame::OwnCompany()->divPct > 0; }));
    Game::BizEarn(100'000, "Аренда", Game::Revenue::Rent);
    // Anna holds 250 of 1 000 shares and 20% of profit is paid out, so a twentieth is hers: about
    // 5 000 of 100 000. It waits in divPending and is counted in divPaid once it has been sent.
    const int64_t due = Game::S->divPending;
    EXPECT_GT(due, 4000);
    ASSERT_TRUE(Soon([=] { return Game::S->divPaid == due; }));
    EXPECT_EQ(Company().myDivPending, due);
    int64_t fares = 0;
    // A fare of 10 gives her half a rouble, which rounding each time would lose. The fractions
    // have to add up to about 50 over a hundred fares. Reading the sum also clears it, so that the
    // totals of divPaid below stay multiples of due.
    for (int i = 0; i < 100; i++) fares += Game::BizEarn(10, "Таксопарк", Game::Revenue::Taxi);
    EXPECT_NEAR(static_cast<double>(std::exchange(Game::S->divPending, 0)), 0.05 * double(fares), 1)
        << "each of them holds less than a rouble for her";

    // Two others, whose founders have gone, he only manages. They stand before and behind his own.
    auto data = server.Data();
    // Both promise 50% and their ids lie on either side of his, so choosing the first, the last or
    // the most generous company would give another sum than due.
    for (const int id : {0, 2}) {
        data.Run(
            "INSERT INTO companies(id, founder, owner, name, ticker, color, shares, price, open, created, "
            "moved, divPct) SELECT ?1, 0, owner, name, ?1, color, shares, price, open, created, moved, 0.5 "
            "FROM companies WHERE id = 1",
            id);
        data.Run(
            "INSERT INTO holdings(company, player, qty) SELECT id, owner, shares FROM companies WHERE id = ?",
            id);
    }

    // What his cars have brought in a night arrives before the phone knows of the company.
    Game::recordNumber++;
    Game::BizEarn(100'000, "Таксопарк", Game::Revenue::Taxi);
    EXPECT_EQ(Game::S->divPending, 0);
    ASSERT_TRUE(Soon([=] { return Game::S->divPaid == 2 * due; }));

    // Had he founded none, it would be the one whose holders he has promised them.
    data.Run("UPDATE companies SET founder = 0, divPct = iif(id = 1, divPct, 0)");
    Game::recordNumber++;
    Game::BizEarn(100'000, "Таксопарк", Game::Revenue::Taxi);
    ASSERT_TRUE(Soon([=] { return Game::S->divPaid == 3 * due; }));
    data.Run("UPDATE companies SET founder = owner WHERE id = 1");

    // After an arrest it stays listed, and pays nothing until he has a company again.
    Game::AnnulByPolice();
    Game::BizEarn(100'000, "Аренда", Game::Revenue::Rent);
    EXPECT_EQ(Game::S->divPending, 0);
    EXPECT_EQ(Company().founder, player);
    for (auto title : {"Дивиденды больше не платятся", "Основатель покинул компанию"}) {
        // Leaves the exchange first, so that the quotes seen next can only have been opened by the
        // note.
        Phone::I->OpenTab(0);
        EXPECT_FALSE(driver.Sees("Котировки"));
        Phone::I->AppOf(AppId::Biz)->OpenNote(title, "«Ромашка» [РОМА]");
        EXPECT_TRUE(Sees("Котировки"));
    }
}

TEST_F(ExchangeHere, WhoeverClosesHisCompanyReadsThatHisSharesWillBeWorthNothing) {
    ListCompany();
    // Having sold control, as he is asked to do first
    server.Data().Run("UPDATE holdings SET qty = 500");
    server.Data().Run("INSERT INTO holdings(company, player, qty) VALUES(1, ?, 500)", anna.id);
    // The database was changed behind the phone's back, so it has to be told to ask again. With
    // 500 of 1 000 shares he no longer has more than half.
    NetGame::OwnCompanyChanged();
    ASSERT_TRUE(Soon([] { return NetGame::OwnCompany() && NetGame::OwnCompany()->mine == 500; }));
    Phone::I->OpenApp(AppId::Gos);
    driver.Wait(1);
    Phone::I->View()->Push("Бизнес", GosApp::BizPage);
    driver.Wait(1);
    driver.Tap("Закрыть ООО");
    // His 500 shares at 7 200 ₽ make 3 600 000 ₽.
    ASSERT_TRUE(Sees("Ваши акции РОМА на 3 600 000 ₽ обесценятся."));
    Shot("shares_fall");
    driver.Tap("Закрыть ООО");
    ASSERT_TRUE(Soon([] { return Game::S->bizForm < Game::LimitedCompany; }));
    // The server learns of the closing from this snapshot and only then lowers the fair price.
    NetGame::Snapshot();
    EXPECT_TRUE(Soon([&] { return Company().fair == 200; })) << "of 7200 roubles";
}

TEST_F(ExchangeHere, WhatSharesCostAndBringIsToldBefore) {
    OpenExchange();
    driver.Tap("Вывести компанию на биржу");
    // 300 shares at 7 200 ₽ make 2 160 000 ₽, and 1% of that is 21 600 ₽.
    ASSERT_TRUE(Sees("2 138 400 ₽ за вычетом 1%"));
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("за 11 минут игры без перерыва"))
        << "else who looks in shortly lists it for nothing";
    EXPECT_FALSE(driver.Sees("У кого больше половины акций"));
    driver.Tap("300");
    // The added zero makes 3000 of 300, far beyond half. The backspace below brings back 300, on
    // which the sums that follow depend.
    driver.Type("0");
    EXPECT_TRUE(Sees("У кого больше половины акций")) << "he may lose his company";
    driver.Key(Engine::Key::Backspace);
    driver.Tap("Готово");
    driver.Wait(0.6);
    Shot("listing");
    driver.Tap("Провести IPO");
    ASSERT_TRUE(Sees("Компания на бирже!"));
    const auto money = [] { return Game::S->account; };
    int64_t before = money();
    AnnaBuys(300);
    EXPECT_TRUE(Soon([&] { return money() - before == 2'138'400; })) << money() - before;

    Links::OpenCompany(1);
    ASSERT_TRUE(Sees("Разовые дивиденды"));
    driver.Wait(0.6);
    driver.Tap("Разовые дивиденды");
    driver.Wait(0.6);
    // 50 ₽ a share is charged for Anna's 300 shares only; his own 700 cost him nothing.
    for (auto* key : {"5", "0"}) driver.Tap(key);
    EXPECT_TRUE(driver.Sees("Спишется 15 000 ₽")) << "for 300 shares";
    // Leaves 10 000 ₽ on the account against 15 000 ₽ due, so 5 000 ₽ has to come from cash. The
    // account is restored before he confirms, and the whole sum is then taken from it.
    const int64_t account = std::exchange(Game::S->account, 10'000);
    Game::S->cash += 5'000;
    EXPECT_TRUE(Sees("Спишется 15 000 ₽. На счёте не хватит — уйдут 5 000 ₽ наличными."));
    Shot("dividend");
    Game::S->account = account;
    before = money();
    driver.Tap("Подтвердить");
    EXPECT_TRUE(Soon([&] { return before - money() == 15'000; })) << before - money();
}

TEST_F(ExchangeHere, WhoeverEndsACompanyReadsWhatHisOwnSharesAreWorth) {
    ListCompany();
    AnnaBuys(300);
    Links::OpenCompany(1);
    ASSERT_TRUE(Sees("Ликвидировать компанию"));
    driver.Wait(0.6);
    driver.Tap("Ликвидировать компанию");
    // The others are paid for 300 shares at 7 200 ₽, while his remaining 700 at the same price are
    // lost.
    EXPECT_TRUE(Sees("всего 2 160 000 ₽ за 300 шт. Ваши акции на 5 040 000 ₽ сгорят."));
    Shot("company_ends");
}

TEST_F(ExchangeHere, WhatTheServerRefusesCostsNothing) {
    const int64_t before = Game::S->account;
    OpenExchange();
    driver.Tap("Вывести компанию на биржу");
    ASSERT_TRUE(Sees("Провести IPO"));
    // The form is already open with a price made from the old income. The server has to hear of
    // the new one before the tap, or it would accept that price.
    Game::S->bizRate = 0;  // the price that the form proposes is too high now
    NetGame::Snapshot();
    ASSERT_TRUE(Soon([&] { return !server.Data().Find("SELECT 1 FROM accounts WHERE bizIncome > 0"); }));
    driver.Wait(0.6);
    driver.Tap("Провести IPO");
    // The bounds match a third and three times a worth of 200 ₽, and the proposed 7 200 ₽ lies far
    // above them.
    EXPECT_TRUE(Sees("Цена акции — от 66 ₽ до 600 ₽"));
    EXPECT_EQ(Game::S->account, before);
    EXPECT_TRUE(anna.Get<NStocksRes>("/api/stocks").list.empty());
}

// No answer is not the answer that he has no company.
TEST_F(ExchangeHere, DividendsWaitUntilTheServerHasSpoken) {
    // Under maintenance the phone gets no proper answer, which has to leave the waiting dividends
    // untouched.
    server.Data().Run("INSERT INTO settings VALUES('maintenance', 'Обновляемся')");
    Game::recordNumber++;  // whoever plays now, nothing is known of his company
    Game::S->divPending = 5000;
    driver.Wait(70);
    EXPECT_EQ(Game::S->divPending, 5000);
    EXPECT_FALSE(Hooks::DividendsKnown()) << "an absence is summed up when they are";
    server.Data().Run("DELETE FROM settings WHERE key = 'maintenance'");
    driver.Wait(200);
    // Once the server says that he has no company, the sum is dropped instead of paid, so divPaid
    // stays at 0.
    EXPECT_TRUE(Soon([] { return Game::S->divPending == 0; })) << "now it has: there is none";
    EXPECT_TRUE(Hooks::DividendsKnown());
    EXPECT_EQ(Game::S->divPaid, 0);
}

}  // namespace
