// The bank: what it makes of the ledger, and its screens without a server.
#include "Apps/Bank/BankApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Money/Ledger.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Session.h"
#include "UI/Online/Ads.h"
#include "phone_in_hand.h"

// The bank wants a telephone number before it shows anything, so each test starts with one. The
// number lives outside the game state and is removed at the end.
class BankInHand : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Net::Sims = {{.number = "70190583597"}};
        Unlock();
    }
    void TearDown() override {
        Net::Sims.clear();
        PhoneInHand::TearDown();
    }
    void Open() {
        Phone::I->OpenApp(AppId::Bank);
        driver.Wait(0.8);
    }
    void Tap(const std::string& text) {
        driver.Tap(text);
        driver.Wait(0.8);
    }
    void OpenOwn(const std::string& title, Ui::Build build) {
        Open();
        // The page is laid directly over the bank's first screen, so these tests do not depend on
        // the way that leads to it.
        Phone::I->View()->Push(title, std::move(build));
        driver.Wait(0.8);
    }
    static std::shared_ptr<Loan> AddLoan(int64_t overdue = 0) {
        auto loan = std::make_shared<Loan>();
        loan->name = "Потребительский кредит";
        loan->principal = loan->remaining = 100'000;
        loan->dailyPay = 10'000;
        loan->daysLeft = 10;
        loan->overdue = overdue;
        // -1 means that nothing is pledged; any car's id here would keep that car from being
        // offered.
        loan->pledgeCar = loan->pledgeProp = -1;
        Game::S->loans.push_back(loan);
        return loan;
    }
    static void AddCard(int32_t type, int64_t debt = 0) {
        auto card = std::make_shared<BankCard>();
        card->type = type;
        // The number ends with the type, so cards of different types can be told apart. The player
        // has one card from the start, so the first that is added becomes cards[1].
        card->number = "2202 0000 0000 000" + std::to_string(type);
        card->limit = 500'000;
        card->debt = debt;
        Game::S->cards.push_back(card);
    }
};

// The ledger keeps only a title and an amount, so the icon, the category and the explanation are
// all found from the words. Narrow cases must win over wide ones: a refund of a transfer belongs
// to transfers, any other refund to the settlement with the server. A title that says nothing
// falls back on the sign, where 0 counts as spending.
TEST(BankLedger, IsUnderstoodByItsTitles) {
    struct {
        const char* title;
        int64_t amount;
        Ic icon;
        const char *category, *why;  // how its explanation begins
    } lines[] = {
        {"Погашение кредитки", -100, Ic::Percent, "Кредиты и долги", ""},
        {"Снятие наличных", -100, Ic::Cash, "Списание", ""},
        {"Внесение наличных", 100, Ic::Cash, "Поступление", ""},
        {"Возврат: перевод не прошёл", 100, Ic::Down, "Переводы", ""},
        {"Возврат: услуги нотариуса", 100, Ic::Down, "Сверка с сервером", ""},
        {"Кешбэк бонусами", 5, Ic::Gift, "Кешбэк", "Часть потраченного"},
        {"Штрафстоянка: выдача", -5, Ic::Up, "Штрафы", "Машину эвакуировали"},
        {"Штраф ГИБДД: скорость", -5, Ic::Up, "Штрафы", "Нарушение ПДД"},
        {"Штраф ДПС: ремень", -5, Ic::Up, "Штрафы", "Водителя вашей машины"},
        {"Транспортный налог", -5, Ic::Doc, "Налоги и сборы", "Налог за машины"},
        {"Государственный сбор", -5, Ic::Up, "Налоги и сборы", "Раз в 30 игровых дней с крупных"},
        {"Взыскание ФССП", -5, Ic::Up, "Кредиты и долги", "Приставы"},
        {"КАСКО: Lada Granta", -5, Ic::Key, "Страхование", "Страховой полис"},
        {"Таксопарк: Kia Rio", 5, Ic::Taxi, "Такси", ""},
        {"ReruDuvo: Lada Granta", -5, Ic::Up, "Сделки", ""},
        {"Перевод +7 019 058-35-97", -5, Ic::Up, "Переводы", ""},
        {"Проценты по вкладу", 5, Ic::Down, "Поступление", "Начисление"},
        {"", 0, Ic::Up, "Списание", ""},
    };
    for (auto& line : lines) {
        SCOPED_TRACE(line.title);
        const Txn txn{.title = line.title, .amount = line.amount};
        EXPECT_EQ(BankApp::TxnIcon(txn), line.icon);
        EXPECT_EQ(BankApp::Category(txn), line.category);
        const auto why = BankApp::Explain(txn);
        // An empty `why` in the table demands that there is no explanation at all, and not just
        // any beginning.
        EXPECT_TRUE(*line.why ? why.starts_with(line.why) : why.empty()) << why;
    }
}

// Seven digits still fit at the full size of 38; longer sums shrink to 31 and then 25. The small
// part follows at about 0.6 of the size: 31 gives 18.6, written as 19.
TEST(BankLedger, ShrinksLargeAmounts) {
    struct {
        int64_t amount;
        const char *size, *small;
    } sums[] = {{1'234'567, "38", "23"}, {12'345'678, "31", "19"}, {1'234'567'890, "25", "15"}};
    for (auto& sum : sums) {
        const auto text = BankApp::BigMoney(sum.amount, 38, false);
        EXPECT_TRUE(text.starts_with("<size=" + std::string(sum.size) + ">")) << text;
        EXPECT_NE(text.find("<size=" + std::string(sum.small) + "><color"), std::string::npos) << text;
    }
    // A covered sum shows five dots even for a single digit, so its length gives nothing away.
    EXPECT_EQ(BankApp::BigMoney(5, 38, true), "<size=38>•••••</size><size=23> ₽</size>");
}

TEST_F(BankInHand, AsksForANumberFirst) {
    Net::Sims.clear();
    Open();
    EXPECT_TRUE(driver.Sees("Нужен номер телефона"));
    EXPECT_FALSE(driver.Sees("Все мои деньги"));
}

TEST_F(BankInHand, TurnsGoldenForTheRich) {
    // Game::Money counts more than the account, so the account is moved by the difference and the
    // total is exactly 50 million. The limit itself is not enough; one rouble more is.
    Game::S->account += 50'000'000 - Game::Money();
    Open();
    EXPECT_FALSE(driver.Sees("PREMIUM"));
    Game::S->account++;
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("PREMIUM"));
}

TEST_F(BankInHand, CoversAmountsUntilToldOtherwise) {
    Game::S->account = 777'000;
    Game::S->savings = 55'500;
    // The debt is above the limit of the card, and it stays readable while the other sums are
    // covered.
    AddCard(BankCard::Credit, 620'000);
    Open();
    EXPECT_TRUE(driver.Sees("777 000 ₽"));
    driver.TapName("Eye");
    driver.Wait(0.5);
    // Savings are written out in one place and shortened in another, so both forms must be gone.
    for (auto* covered : {"777 000", "55 500", "55,5 тыс"}) EXPECT_FALSE(driver.Sees(covered)) << covered;
    EXPECT_TRUE(driver.Sees("долг 620 тыс ₽"));
    // The choice is kept in the preferences and so outlives the open screen.
    EXPECT_EQ(Engine::Prefs::Number("bank_hide"), 1);
    driver.TapName("Eye");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("777 000 ₽"));
}

TEST_F(BankInHand, TakesAndGivesCash) {
    Game::S->account = 1000;
    Game::S->cash = 300;
    Open();
    Tap("Внести");
    Tap("Макс");
    Tap("Подтвердить");
    EXPECT_EQ(Game::S->account, 1300);
    EXPECT_EQ(Game::S->cash, 0);
    Tap("Снять");
    // Half of the 1300 that have just come together on the account.
    Tap("50%");
    Tap("Подтвердить");
    EXPECT_EQ(Game::S->account, 650);
    EXPECT_EQ(Game::S->cash, 650);
}

TEST_F(BankInHand, TellsWhatDirtyCashMayCost) {
    // The whole of the cash is dirty, so putting any of it into the bank carries the risk of being
    // detained.
    Game::S->cash = Game::S->dirtyCash = 300'000;
    Game::S->cars = {Game::NewCar(0, 2020, 0, 20'000, 95), Game::NewCar(1, 2020, 0, 20'000, 95)};
    Game::S->cars[0]->stolen = true;
    Open();
    Tap("Внести");
    EXPECT_TRUE(driver.Sees("потеряете: машины в угоне и с поддельными документами."));
    // The warning is held against the deed: Detain takes the stolen car and leaves the other.
    Game::Detain("Отмывание денег");
    EXPECT_EQ(Game::S->cars.size(), 1u);
}

TEST_F(BankInHand, TakesNoLootThatCameWhileHeTyped) {
    Game::S->account = 0;
    Game::S->cash = 300'000;
    Open();
    Tap("Внести");
    Tap("Макс");
    // The sum was typed while all of the cash was clean. Confirming now would take dirty money of
    // which he was not told, so the first tap moves nothing and only shows the new warning.
    Game::S->cash += 50'000;
    Game::S->dirtyCash = 50'000;
    Tap("Подтвердить");
    EXPECT_EQ(Game::S->cash, 350'000);
    EXPECT_TRUE(driver.Sees("Первыми уйдут чёрные 50 000 ₽"));
    // Ten per cent of the 350 000 that he has by now, which leaves 315 000.
    Tap("10%");
    Tap("Подтвердить");
    EXPECT_EQ(Game::S->cash, 315'000) << "now he has read it";
}

TEST_F(BankInHand, ClosesACreditCardWithoutDebt) {
    AddCard(BankCard::Credit, 200);
    Game::S->account = 150;
    Open();
    // There is still a kind of card that he does not have, so the offer of a new one stands.
    EXPECT_TRUE(driver.Sees("Оформить карту"));
    Tap("Кредитная VareVizir");
    // While there is a debt, closing is not even offered.
    EXPECT_FALSE(driver.Sees("Закрыть карту"));
    Tap("Погасить");
    EXPECT_TRUE(driver.Sees("Доступно 150 ₽"));  // no more than the account holds
    Tap("Макс");
    Tap("Подтвердить");
    // 200 less the 150 of the account.
    EXPECT_EQ(Game::S->cards[1]->debt, 50);

    Game::S->cards[1]->debt = 0;
    Phone::I->RebuildAll();
    Tap("Закрыть карту");
    EXPECT_TRUE(driver.Sees("Закрыть кредитную карту?"));
    // The button in the question has the same words as the one that opened it; this second tap is
    // the consent.
    Tap("Закрыть карту");
    EXPECT_EQ(Game::S->cards.size(), 1u);
    EXPECT_TRUE(Phone::I->OpenSheets().empty());

    // With both of these beside the first card he has all that the bank gives, and the offer
    // disappears.
    AddCard(BankCard::Credit);
    AddCard(BankCard::Premium);
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_FALSE(driver.Sees("Оформить карту"));
}

TEST_F(BankInHand, LeadsToTheCardThatKeepsTheAccountArrested) {
    AddCard(BankCard::Credit, 200'000);
    auto card = Game::S->cards.back();
    // The overdue days, not the size of the debt, are what lets the card hold the account.
    card->overdueDays = 3;
    Game::S->arrested = true;
    // An arrested account cannot pay, so the money has to come from cash.
    Game::S->cash = 50'000;
    Open();
    // No loan is overdue, so the notice must not speak of an overdue sum of 0.
    EXPECT_FALSE(driver.Sees("Просрочка 0"));
    EXPECT_FALSE(driver.Sees("300 000 ₽")) << "nobody can pay with the rest of the limit now";
    Tap("Погасить просрочку");
    EXPECT_TRUE(driver.Sees("Доступно 0 ₽"));
    EXPECT_FALSE(driver.Sees("300 000,00 ₽"));
    Tap("Погасить");
    Tap("Макс");
    Tap("Подтвердить");
    // The whole 50 000 go to the card. The arrest ends although 150 000 are still owed, since
    // paying something is enough to end the delay.
    EXPECT_EQ(card->debt, 150'000);
    EXPECT_FALSE(Game::S->arrested);
}

// Whoever repays the loans alone stays arrested.
TEST_F(BankInHand, NamesTheCardBesideTheLoansThatKeepTheAccountArrested) {
    AddLoan(20'000);
    AddCard(BankCard::Credit, 200'000);
    Game::S->arrested = true;
    Open();
    EXPECT_FALSE(driver.Sees("Просрочена и кредитка")) << "it is paid in time";
    // The debt was there before; only the delay makes the card a second cause of the arrest, which
    // the notice must then name beside the loan.
    Game::S->cards.back()->overdueDays = 3;
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Просрочка 20 000"));
    EXPECT_TRUE(driver.Sees("Просрочена и кредитка"));
}

TEST_F(BankInHand, TellsTheSumThatWasReallyRepaid) {
    auto loan = AddLoan();
    Game::S->account = 500'000;
    Open();
    Tap("Потребительский кредит");
    Tap("Частичное погашение");
    Tap("Макс");
    // He typed 100 000, but only 90 000 are owed by now. No more than that may leave the account,
    // and the message must name the sum that was taken and not the one that was typed.
    loan->remaining = 90'000;  // the day's payment came between
    Tap("Подтвердить");
    EXPECT_EQ(Game::S->account, 410'000);
    EXPECT_TRUE(driver.Sees("Погашено 90 000 ₽"));
}

TEST_F(BankInHand, TellsTheHistory) {
    Game::S->txns.clear();
    Open();
    EXPECT_TRUE(driver.Sees("Операций пока нет"));
    // The tag in the title must reach the screen as plain letters, and the line must still be
    // found by it.
    Game::AddTxn("ReruDuvo: <b>Жигули", -700, false);
    Game::AddTxn("СТО: мойка", -50, true);
    Phone::I->View()->Push("История", BankApp::HistoryPage);
    driver.Wait(0.8);
    Tap("Доходы");
    EXPECT_TRUE(driver.Sees("Поступило за последние операции: 0 ₽"));
    EXPECT_TRUE(driver.Sees("Поступлений среди последних операций нет."));
    Tap("Расходы");
    // 700 and 50: payments in cash count as spending just like those from the account.
    EXPECT_TRUE(driver.Sees("Потрачено за последние операции: 750 ₽"));
    Tap("<b>Жигули");
    EXPECT_TRUE(driver.Sees("Сделки"));
    EXPECT_TRUE(driver.Sees("сейчас · игровой день 1"));
    EXPECT_TRUE(driver.Sees("Счёт в Zorozozo"));
    Phone::I->Back();
    driver.Wait(0.5);
    // The filter must still work after coming back from the page of a single entry.
    Tap("Все");
}

TEST_F(BankInHand, KeepsSavings) {
    Game::S->account = 5000;
    Game::S->savings = 0;
    OpenOwn("Вклады и копилка", BankApp::SavingsPage);
    EXPECT_TRUE(driver.Sees("Открытых вкладов нет."));
    Tap("Вывести");  // there is nothing to take out
    // With nothing saved there is no sum to ask for, so no sheet opens.
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
    Tap("Пополнить");
    Tap("Макс");
    Tap("Подтвердить");
    // The whole 5000 go into savings and below come back, with nothing lost on the way.
    EXPECT_EQ(Game::S->savings, 5000);
    Tap("Вывести");
    Tap("Макс");
    Tap("Подтвердить");
    EXPECT_EQ(Game::S->account, 5000);
}

TEST_F(BankInHand, OpensADepositAndTellsItsEnd) {
    Game::S->loans.clear();
    Game::S->account = 9000;
    OpenOwn("Вклады и копилка", BankApp::SavingsPage);
    Tap("Открыть вклад");
    // 9000 is below the least deposit, so he is told of the minimum instead of being asked for a
    // sum.
    EXPECT_TRUE(driver.Sees("Нужно от 10 000 ₽ на счёте"));
    Game::S->account = 1'000'000;
    Tap("Открыть вклад");
    Tap("Макс");
    Tap("Подтвердить");
    ASSERT_EQ(Game::S->deposits.size(), 1u);
    EXPECT_EQ(Game::S->account, 0);
    EXPECT_TRUE(driver.Sees("ещё 3 дн. из 3"));
    // The exact share is 555.56, and the fraction is dropped, not rounded up.
    EXPECT_TRUE(driver.Sees("Следующее начисление +555 ₽"));  // 0.2 / 360 of the million

    Game::S->deposits.clear();  // it ends, and the page is not built anew
    // The deposit is gone while its line is on the screen. The open page must find this out by
    // itself and not read a deposit that no longer exists.
    driver.Wait(0.8);
    EXPECT_TRUE(driver.Sees("Вклад завершён — деньги на счёте"));
}

TEST_F(BankInHand, NamesTheDailyPaymentOfWhatIsTypedAndWhatRepaysItAtOnce) {
    // Reads the line from the screen as the player sees it; an empty answer means that there is no
    // such line yet.
    const auto payment = [] {
        for (auto& item : ScreenReader::Look())
            if (item.text.starts_with("Платёж ")) return item.text;
        return std::string();
    };
    Game::S->level = 20;
    OpenOwn("Кредиты", BankApp::LoanOffers);
    Tap("20 игровых дней");
    // Before a sum is typed there is nothing to reckon, so no payment is named.
    EXPECT_EQ(payment(), "");
    Tap("50%");
    // The line is kept before confirming, because the sheet that shows it is about to close.
    const auto named = payment();
    Tap("Подтвердить");
    ASSERT_EQ(Game::S->loans.size(), 1u);
    const auto& loan = *Game::S->loans[0];
    // The line holds two numbers, the daily payment and then the whole debt, and its digits are
    // read in one run: 500 and 10000 would give 50010000. Both are compared with the loan that was
    // really given, so the promise must match the contract.
    EXPECT_EQ(Engine::Strings::DigitsIn(named),
              std::to_string(loan.dailyPay) + std::to_string(Game::WholeDebt(loan)));
}

TEST_F(BankInHand, RepaysALoanFromItsSheet) {
    auto loan = AddLoan(7000);
    Game::S->account = 10'000;
    Game::S->cash = 100'000;
    Open();
    Tap("Потребительский кредит");
    Tap("Погасить просрочку");
    EXPECT_EQ(loan->overdue, 0);
    // The 7000 overdue come from the account, 10 000 less 7000.
    EXPECT_EQ(Game::S->account, 3000);
    Tap("Погасить полностью");  // more than the account holds: in cash
    // The 3000 left on the account cannot pay the 100 000 that remain, so the cash pays them alone
    // and is used up exactly.
    EXPECT_EQ(Game::S->cash, 0);
    EXPECT_TRUE(Game::S->loans.empty());
    EXPECT_TRUE(driver.Sees("Спасибо, что вы с нами!"));
}

TEST_F(BankInHand, TakesOnlyFreeCarsAsPledges) {
    Game::S->cars.clear();
    for (int i = 0; i < 2; i++) Game::S->cars.push_back(Game::NewCar(i, 2020, 0, 20'000, 95));
    // Both references stay good because the list of cars is not changed again in this test.
    auto& free = *Game::S->cars[0];
    auto& listed = *Game::S->cars[1];
    // A car that is up for sale may not be pledged too, or it could be sold from under the loan.
    listed.state = CarState::Listed;
    Game::S->level = 9;
    OpenOwn("Кредиты", BankApp::LoanOffers);
    EXPECT_TRUE(driver.Sees("Новые кредиты пока недоступны"));
    EXPECT_FALSE(driver.Sees("Кредит под залог:"));
    // Level 9 is still too low for new loans; level 10 opens them.
    Game::S->level = 10;
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees(Game::CarName(free)));
    EXPECT_FALSE(driver.Sees(Game::CarName(listed)));
    // The only free car is now pledged for a loan, so there is nothing left to offer, and it must
    // not be proposed a second time.
    AddLoan()->pledgeCar = free.id;
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("продать нельзя"));
    EXPECT_FALSE(driver.Sees(Game::CarName(free)));
    EXPECT_TRUE(driver.Sees("Нечего предложить в залог"));
    Game::S->bankruptUntil = Game::Now() + 5000;  // he sees what he owes, and no offers
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("продать нельзя"));
    EXPECT_TRUE(driver.Sees("банки не выдают кредиты ещё"));
    EXPECT_FALSE(driver.Sees("Кредит под залог"));
    // The sheet for a new card is a way of its own to the bank's credit, so it must refuse a
    // bankrupt as well and leave out the praise of the card.
    BankApp::OpenCardSheet();
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Сейчас банк её не выдаёт"));
    EXPECT_FALSE(driver.Sees("Платите в долг"));
}

TEST_F(BankInHand, RaisesTheScoreForAnAdvert) {
    // The advert counts as watched at once, so the reward comes with the tap.
    Ads::Network = [](auto&, auto watched) { watched(true); };
    Game::S->score = 990;
    AddCard(BankCard::Credit);
    OpenOwn("Кредитная история", BankApp::ScorePage);
    EXPECT_TRUE(driver.Sees("Новая кредитная карта")) << "his own keeps its limit";
    Tap("Реклама · +25");
    // The hook outlives the test and is emptied as soon as the tap is done.
    Ads::Network = {};
    // 990 and 25 would be 1015, but the score ends at 999. The message must name the 9 that were
    // really added, and no further advert is offered at the top.
    EXPECT_EQ(Game::S->score, 999);
    EXPECT_TRUE(driver.Sees("Кредитный рейтинг +9 → 999"));
    EXPECT_TRUE(driver.Sees("Рейтинг максимальный"));
}
