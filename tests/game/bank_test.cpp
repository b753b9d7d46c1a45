// Cards, cash, savings, deposits, the safe and the bank's check of cash.
#include <cmath>

#include "Game/Fmt.h"
#include "Game/Money/Cards.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Payments.h"
#include "world.h"

using namespace Game;

namespace {

// Starts with empty pockets and no past payments, so each sum in a test comes from that test.
// Level 20 keeps level limits out of the way until a test lowers it.
class BankTest : public World {
  protected:
    BankTest() {
        S->txns.clear();
        S->account = S->cash = 0;
        S->level = 20;
    }
    // Plays until the draw is as wanted; at most that many times.
    template <class Play>
    static bool Until(Play play, int most = 300) {
        // Stops at the first success, so the state that play left behind can be examined
        // afterwards.
        for (int i = 0; i < most; i++)
            if (play()) return true;
        return false;
    }
};

TEST_F(BankTest, CardsHaveTheirConditions) {
    EXPECT_EQ(OpenCard(BankCard::Debit), "Карта уже открыта");
    EXPECT_EQ(OpenCard(BankCard::Premium), "Недостаточно средств");
    S->account = 50000;
    EXPECT_EQ(OpenCard(BankCard::Premium), "");
    EXPECT_FLOAT_EQ(Cashback(), 0.03f);

    S->score = 449;
    EXPECT_EQ(OpenCard(BankCard::Credit), "Банк отказал: низкий кредитный рейтинг");
    S->score = 450;
    EXPECT_EQ(CardLimitFor(), 375'000);
    // 90 seconds from now, which the refusal shows as 1:30.
    S->bankruptUntil = now + 90;
    EXPECT_EQ(OpenCard(BankCard::Credit), "Банкротство: кредитные карты недоступны ещё 1:30");
    S->bankruptUntil = 0;
    EXPECT_EQ(OpenCard(BankCard::Credit), "");
    EXPECT_EQ(CreditAvail(), 375'000);
    // Opening the card lowers the rating by 5, from 450 to 445.
    EXPECT_EQ(S->score, 445);

    CreditCard()->debt = 1;
    EXPECT_EQ(CloseCreditCard(), "Сначала погасите долг по карте: " + Fmt::Rub(1));
    CreditCard()->debt = 0;
    EXPECT_EQ(CloseCreditCard(), "");
    EXPECT_EQ(CloseCreditCard(), "Кредитной карты нет");
}

TEST_F(BankTest, OnlyAFullMinimumPaymentEndsTheDelay) {
    OpenCard(BankCard::Credit);
    auto card = CreditCard();
    card->debt = 20000;
    card->overdueDays = 2;
    S->cardP2P = 5000;
    S->account = 100'000;
    // The sums fit a minimum of 5 percent of the debt, rounded up. Of 20000 that is 1000, so 999
    // isn't enough; of the remaining 19001 it is 951, which ends the delay.
    EXPECT_EQ(RepayCard(999), "");
    EXPECT_EQ(card->overdueDays, 2);
    EXPECT_EQ(RepayCard(951), "");
    EXPECT_EQ(card->overdueDays, 0);
    EXPECT_EQ(S->cardP2P, 5000);
    // Only what is owed is taken: the three payments come to 20000 together, and 80000 stays on
    // the account.
    EXPECT_EQ(RepayCard(1'000'000), "");
    EXPECT_EQ(S->account, 80000);
    EXPECT_EQ(S->cardP2P, 0);
    EXPECT_EQ(RepayCard(1), "Долга нет");
}

TEST_F(BankTest, CleanCashIsCheckedOnlyInLargeSums) {
    S->cash = 1e12;
    // One rouble under the limit is never checked, however often it is paid in. From 500'000 on it
    // is a matter of chance, so the next line tries repeatedly.
    for (int i = 0; i < 200; i++) EXPECT_EQ(Deposit(499'999), "");
    EXPECT_TRUE(Until([] { return !Deposit(500'000).empty(); }));
    EXPECT_EQ(S->frozenCash, 500'000);
    EXPECT_EQ(S->heat, 3);
    EXPECT_TRUE(S->frozenUntil >= now + 10 && S->frozenUntil <= now + 15);
    EXPECT_EQ(Deposit(1), "Идёт проверка по 115-ФЗ: банк не принимает наличные до её окончания");
    EXPECT_EQ(OpenDeposit(0, 10000), "Идёт проверка по 115-ФЗ");
    const int64_t account = S->account;
    // The cash was clean, so the end of the check brings the whole frozen sum to the account.
    Resolve115();
    EXPECT_EQ(S->account, account + 500'000);
    EXPECT_EQ(S->frozenCash, 0);
}

TEST_F(BankTest, DirtyCashIsHeldAndMayBeSeized) {
    int held = 0, seized = 0;
    for (int i = 0; i < 2000; i++) {
        // Heat and money are set anew each time, so one round doesn't affect the chances of the
        // next.
        S->heat = 0;
        S->account = 0;
        S->cash = 300'000;
        S->dirtyCash = 100'000;
        if (Deposit(300'000).empty()) continue;
        held++;
        EXPECT_EQ(S->account, 200'000);  // what is surely clean went through
        EXPECT_EQ(S->frozenCash, 100'000);
        EXPECT_EQ(S->heat, 15);
        Resolve115();
        // An unchanged account means that the held 100'000 was not given back.
        if (S->account == 200'000) seized++;
    }
    // About 980 of the 2000 payments are held and about 833 of those seized; the margins allow for
    // chance.
    EXPECT_NEAR(held, 2000 * 0.49, 110);
    EXPECT_NEAR(seized, held * 0.85, 70);
}

TEST_F(BankTest, DirtyMoneyStaysDirtyInTheSafe) {
    S->cash = 1001;
    S->dirtyCash = 501;
    EXPECT_EQ(SafePut(1002), "Столько наличных нет: при себе " + Fmt::Rub(1001));
    EXPECT_EQ(SafePut(500), "");
    // Dirty cash goes along in proportion: 500 * 501 / 1001 is 250.25, rounded down to 250. The
    // other 251 stay in hand, and taking everything out again gives back exactly 501.
    EXPECT_EQ(S->safeDirty, 250);
    EXPECT_EQ(S->dirtyCash, 251);
    EXPECT_EQ(SafeTake(501), "В сейфе только " + Fmt::Rub(500));
    EXPECT_EQ(SafeTake(500), "");
    EXPECT_EQ(S->dirtyCash, 501);
    EXPECT_EQ(SafePut(0), "Укажите сумму");
}

TEST_F(BankTest, DepositsHaveLimits) {
    S->account = 30'000'000;
    EXPECT_EQ(DepositRoom(0), 2'000'000);
    EXPECT_EQ(DepositRoom(2), 10'000'000);
    EXPECT_EQ(DepositRoom(9), 0);
    EXPECT_EQ(OpenDeposit(0, 9999), "Минимальная сумма " + Fmt::Rub(10000));
    EXPECT_EQ(OpenDeposit(0, 2'000'001), "Максимальная сумма вклада " + Fmt::Rub(2'000'000));
    EXPECT_EQ(OpenDeposit(2, 9'000'000), "");
    // Two limits apply, one for each kind of deposit and one for all together. With 9'000'000
    // placed, 1'000'001 is one rouble over the common limit.
    EXPECT_EQ(OpenDeposit(1, 1'000'001), "Во вкладах можно держать не больше " + Fmt::Rub(10'000'000) +
                                             " — сейчас " + Fmt::Rub(9'000'000));
    EXPECT_EQ(DepositRoom(1), 1'000'000);
    S->loans.push_back(std::make_shared<Loan>());
    S->loans[0]->remaining = 1;
    EXPECT_EQ(OpenDeposit(0, 10000), "Вклад нельзя открыть, пока есть кредит или долг по кредитке");
    S->loans[0]->remaining = 0;  // all instalments charged, though not all paid
    S->loans[0]->overdue = 1;
    EXPECT_EQ(OpenDeposit(0, 10000), "");
    EXPECT_EQ(OpenDeposit(0, 10000), "Не больше двух вкладов одновременно");
    S->level = 7;
    // The level is checked before the number of deposits: two are open already, yet the answer
    // speaks of the level.
    EXPECT_EQ(OpenDeposit(3, 1'000'000), "Вклад доступен с 8 уровня");
}

TEST_F(BankTest, InterestIsPaidOutOrForfeited) {
    S->account = 2'000'000;
    OpenDeposit(1, 1'000'000);  // pays out
    OpenDeposit(2, 1'000'000);  // adds to itself
    // These copies keep the deposits alive after they leave the list, so a closed one can still be
    // asked to close again.
    auto paying = S->deposits[0], growing = S->deposits[1];
    for (int day = 0; day < 5; day++) DepositsDay();
    // 833 a day is 1'000'000 * 0.3 / 360 with the fraction dropped. The other deposit adds its
    // interest to its own amount, so the account doesn't see it.
    EXPECT_EQ(S->account, 5 * 833);
    EXPECT_NEAR(double(growing->amount), 1'000'000 * std::pow(1 + 0.4 / 360, 5), 5);
    EXPECT_EQ(CloseDeposit(*growing), "");
    EXPECT_EQ(CloseDeposit(*growing), "Вклад уже закрыт");
    // Closed early, the growing deposit returns only the 1'000'000 put in; its interest is lost.
    EXPECT_EQ(S->account, 5 * 833 + 1'000'000);
    // Five more days make ten, the term of the paying deposit. Its interest was paid out daily, so
    // only the original sum comes back.
    for (int day = 0; day < 5; day++) DepositsDay();
    EXPECT_EQ(S->account, 10 * 833 + 2'000'000);
    EXPECT_EQ(LastNote(), "Вклад «Доход» завершён: На счёт вернулось " + Fmt::Rub(1'000'000) + ", доход " +
                              Fmt::Rub(8330) + ".");
    EXPECT_TRUE(S->deposits.empty());
}

TEST_F(BankTest, ADepositEndsInTheSavingsWhileTheAccountIsArrested) {
    S->account = 20000;
    OpenDeposit(0, 10000), OpenDeposit(0, 10000);
    S->arrested = true;
    EXPECT_EQ(CloseDeposit(*S->deposits[0]), "");
    EXPECT_EQ(S->savings, 10000);
    for (int day = 0; day < 3; day++) DepositsDay();
    EXPECT_EQ(S->account, 0);
    // 10000 from the deposit closed early, 10000 from the one that ran its three days, and 15 of
    // interest. Nothing touches the arrested account.
    EXPECT_EQ(S->savings, 20015);
    EXPECT_EQ(ToSavings(1, false), "Счёт арестован ФССП");
    EXPECT_EQ(Withdraw(1), "Счёт арестован ФССП");
}

}  // namespace
