/*
 * Runs the daily steps of the player's money directly on the shared state S: loan instalments, the
 * credit card, savings interest, fines, the arrest of the account and a detention. One call of
 * LoansDay, CreditCardDay or FinesDay stands for one day, so most tests need no clock and count
 * days by calls. Where the bank has to decide whether a prisoner can pay, BankDay runs first and
 * the payments follow. The last steps of the arrest test go through Tick instead, with the time
 * moved on.
 */
#include "Game/Time/Daily.h"

#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Possessions.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

class DailyTest : public World {
  protected:
    // Account and cash start at zero so that a test can expect exact sums. catchUp is reset
    // because FinesDay depends on it.
    DailyTest() {
        S->account = S->cash = 0;
        catchUp = {};
    }

    // The returned loan is the same object that stands in S->loans, so a test sees what the day
    // does to it. A pledge of -1 means none.
    static std::shared_ptr<Loan> Borrow(int64_t remaining, int64_t dailyPay) {
        auto loan = std::make_shared<Loan>();
        loan->id = NextId();
        loan->name = "Кредит";
        loan->remaining = remaining;
        loan->dailyPay = dailyPay;
        loan->daysLeft = 10;
        loan->pledgeCar = loan->pledgeProp = -1;
        S->loans.push_back(loan);
        return loan;
    }
    static std::shared_ptr<BankCard> OpenCreditCard(int64_t debt) {
        auto card = std::make_shared<BankCard>();
        card->type = 1;
        card->debt = debt;
        S->cards.push_back(card);
        return card;
    }
};

// With nothing to pay from, the instalment of 1000 moves from the remaining debt to the overdue
// one and gets 1% on top: 1010. The score falls by 20 from its initial 550.
TEST_F(DailyTest, AMissedInstalmentBecomesOverdue) {
    auto loan = Borrow(5000, 1000);
    LoansDay(now);
    EXPECT_EQ(loan->remaining, 4000);
    EXPECT_EQ(loan->overdue, 1010);  // with the penalty
    EXPECT_EQ(loan->overdueDays, 1);
    EXPECT_EQ(S->score, 530);
    EXPECT_EQ(LastNote(), "Просрочка платежа: Кредит: не хватило " + Fmt::Rub(1000) + ". Пеня 1% в день.");
}

// The first day needs 1000 for the loan and 502 for the card, 5% of 10040. The account's 300 and
// the savings' 1302 make 1602, which leaves 100.
TEST_F(DailyTest, NobodyFallsBehindBesideHisSavings) {
    auto loan = Borrow(5000, 1000);
    auto card = OpenCreditCard(10000);
    S->account = 300;
    S->savings = 1302;
    for (const bool arrested : {false, true}) {  // also an arrested account pays the bank itself
        S->arrested = arrested;
        LoansDay(now);
        CreditCardDay(now);
        EXPECT_EQ(loan->overdue + card->overdueDays, 0);
        EXPECT_EQ(S->account + S->savings, 100);
        // This is exactly what the second day takes, so 100 must be left again. The card's share
        // is 500 now, although 5% of its smaller debt would be less.
        S->savings += 1000 + 500;
    }
}

// The bank asks for 2000 and 500 together, and takes nothing if that is not there. With 2499 even
// the loan stays at 5000, though its 2000 could be paid, and nothing becomes overdue.
TEST_F(DailyTest, InTheCellTheBankWaitsForWhatHeLacks) {
    struct {
        const char* what;
        int64_t account, savings, cash, safe;
        bool arrested, pays;
    } const cases[] = {
        {"account", 2500, 0, 0, 0, false, true},
        {"not quite", 2499, 0, 0, 0, false, false},
        {"both, of an arrested account", 1, 2501, 0, 0, true, true},
        {"cash", 900, 0, 2502, 0, false, true},
        {"he can't get at his safe", 0, 0, 0, 100'000, false, false},
    };
    Jail(60, "Угон");
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        S->loans.clear();
        S->cards.clear();
        const auto loan = Borrow(5000, 2000);
        const auto card = OpenCreditCard(10'000);
        S->account = c.account;
        S->savings = c.savings;
        S->cash = c.cash;
        S->safe = c.safe;
        S->arrested = c.arrested;
        BankDay(now);
        LoansDay(now);
        CreditCardDay(now);
        EXPECT_EQ(loan->remaining, c.pays ? 3000 : 5000);
        EXPECT_EQ(loan->overdue + card->overdueDays, 0);
    }
}

// He can repay nothing from there: what was late before doesn't grow.
TEST_F(DailyTest, InTheCellNothingGetsLater) {
    S->account = 5000;
    // Nothing remains to fall due, so a change can come from the old overdue sum alone. Outside
    // the cell it grows by 1%, from 100 to 101, even with 5000 in the account.
    const auto loan = Borrow(0, 1000);
    loan->overdue = 100;
    loan->overdueDays = 1;
    for (const bool inTheCell : {true, false}) {
        S->jailUntil = inTheCell ? now + 1 : 0;
        BankDay(now);
        LoansDay(now);
        EXPECT_EQ(loan->overdue, inTheCell ? 100 : 101);
        EXPECT_EQ(loan->overdueDays, inTheCell ? 1 : 2);
    }
}

// Interest of 0.4% makes the debt 10040 and 502 are due. The 300 he has are taken all the same,
// but the day still counts as overdue.
TEST_F(DailyTest, AnArrestedAccountGivesTheCreditCardWhatItHas) {
    auto card = OpenCreditCard(10000);
    S->arrested = true;
    S->account = 100;
    S->savings = 200;
    CreditCardDay(now);
    EXPECT_EQ(card->debt, 10040 - 300);
    EXPECT_EQ(S->account + S->savings, 0);
    EXPECT_EQ(card->overdueDays, 1);
    card->debt = 1'000'000;
    S->notes.clear();
    for (int day = 0; day < 5; day++) CreditCardDay(now);
    EXPECT_EQ(S->notes.size(), 1u) << "another sum each day";
}

// The second instalment is the 500 that remain, not 1000, hence 200 left of the 700 in cash. Two
// payments give 2 points each and the closing gives 25.
TEST_F(DailyTest, ALoanPaidToTheEndIsClosed) {
    Borrow(1500, 1000);
    S->account = 1000;
    S->cash = 700;
    LoansDay(now);
    LoansDay(now);  // the account is empty: from cash
    EXPECT_TRUE(S->loans.empty());
    EXPECT_EQ(S->cash, 200);
    EXPECT_EQ(S->txns[0]->title, "Платёж: Кредит (наличные)");
    EXPECT_EQ(S->score, 550 + 2 + 2 + 25);
}

TEST_F(DailyTest, ThePledgeIsSeizedOnTheFourthDay) {
    auto car = AddCar();
    auto pledged = Borrow(50000, 1000), plain = Borrow(50000, 1000);
    pledged->pledgeCar = car->id;
    auto offer = std::make_shared<SaleOffer>();
    offer->carId = car->id;
    S->offers.push_back(offer);
    // Neither loan can be paid, so both are equally late. On the fourth day the pledged car goes
    // together with its loan and its sale offer, while the loan without a pledge stays.
    for (int day = 0; day < 3; day++) LoansDay(now);
    EXPECT_EQ(S->cars.size(), 1u);
    LoansDay(now);
    EXPECT_TRUE(S->cars.empty());
    EXPECT_TRUE(S->offers.empty());
    ASSERT_EQ(S->loans.size(), 1u);
    EXPECT_EQ(S->loans[0], plain);
}

TEST_F(DailyTest, InterestOfCardAndSavings) {
    auto card = OpenCreditCard(10000);
    S->account = 1000;
    CreditCardDay(now);
    EXPECT_EQ(card->debt, 10040 - 502);
    CreditCardDay(now);  // 498 are left of the thousand
    EXPECT_EQ(card->overdueDays, 1);
    card->debt = 300;
    S->cardP2P = 200;  // sent to other players: ends with the debt
    CreditCardDay(now);
    EXPECT_EQ(card->debt, 0);
    EXPECT_EQ(S->cardP2P, 0);

    // The 1000 earned are 0.02% of five millions. Interest on the full eight would be 1600.
    S->savings = 8000000;  // interest counts five millions at most
    SavingsDay(now);
    EXPECT_EQ(S->savings, 8001000);
}

// Fines come by chance, about 140 in 1000 days, so the count has a wide margin. The parked car is
// registered too, and a fine for it would fail the check of the plate.
TEST_F(DailyTest, FinesFallOnlyOnCarsOnTheRoadWhoseOwnerPlays) {
    auto driving = AddCar(), parked = AddCar();
    driving->registered = parked->registered = true;
    driving->state = CarState::Taxi;
    driving->plateNum = "А123ВС";
    driving->plateReg = "77";
    catchUp.on = true;
    for (int day = 0; day < 200; day++) FinesDay(now);
    EXPECT_TRUE(S->fines.empty());
    catchUp.on = false;
    for (int day = 0; day < 1000; day++) FinesDay(now);
    EXPECT_NEAR(double(S->fines.size()), 140, 60);
    for (auto& fine : S->fines) {
        EXPECT_EQ(fine->plate, "А 123 ВС  77");
        EXPECT_NE(fine->amount, 1500);  // doubled in Moscow
    }
}

TEST_F(DailyTest, WealthIsSampledEveryHalfMinute) {
    AddCar();
    S->savings = 500;
    // 600 ticks of 15 seconds would give 300 samples; the history keeps the last 240, with the
    // newest at the back.
    for (int i = 0; i < 600; i++, now += 15) TickStats(now);
    EXPECT_EQ(S->wealthHist.size(), 240u);
    EXPECT_EQ(S->wealthHist.back(), 500 + CarsValue());
    EXPECT_GT(CarsValue(), 0);
}

TEST_F(DailyTest, TheAccountIsArrestedForOverdueDebtsUntilTheyArePaid) {
    auto loan = Borrow(0, 0);
    // Two ways lead to an arrest: any overdue sum on the third day, or 150000 at once. Three days
    // without a debt do nothing.
    struct {
        int64_t overdue;
        int days;
        bool arrested;
    } const cases[] = {{1, 2, false}, {1, 3, true}, {0, 3, false}, {149999, 1, false}, {150000, 1, true}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.overdue);
        S->arrested = false;
        loan->overdue = c.overdue;
        loan->overdueDays = c.days;
        CheckArrest();
        EXPECT_EQ(S->arrested, c.arrested);
    }
    loan->overdue = 300;
    loan->overdueDays = 5;
    S->arrested = false;
    S->account = 1000;
    CheckArrest();
    EXPECT_EQ(S->account, 700);  // the bailiffs take what is there
    S->account = 0;
    loan->overdue = loan->remaining = 500;  // the day itself looks after it
    // Five days of 300 seconds pass in one Tick, with nothing in the account to pay from.
    now += 300 * 5;
    Tick();
    EXPECT_TRUE(S->arrested);
    S->savings = 10'000;  // he cannot touch them, they can
    now += 300;
    Tick();
    EXPECT_FALSE(S->arrested);
    EXPECT_LT(S->savings, 9600);
}

// Of 100000 in cash the dirty 40000 go. A car that is both stolen and gold is kept, so the note
// counts one car and not two.
TEST_F(DailyTest, ADetentionTakesOnlyWhatIsIllegal) {
    S->cash = 100000;
    S->dirtyCash = 40000;
    S->heat = 10;
    S->bizForm = 3;
    S->crimeTools = {1};
    auto honest = AddCar(), stolen = AddCar(), gold = AddCar();
    stolen->stolen = gold->stolen = gold->gold = true;
    Detain("Погоня");
    EXPECT_EQ(S->cash, 60000);
    EXPECT_EQ(S->cars, (List<Car>{honest, gold}));
    EXPECT_EQ(S->bizForm, 0);
    EXPECT_EQ(S->heat, 30);
    EXPECT_TRUE(HasRecord());
    EXPECT_EQ(S->jailUntil, now + 3600);
    EXPECT_TRUE(LastNote().starts_with("Задержан. Изъято незаконное: Погоня. Изъято: чёрные наличные " +
                                       Fmt::Rub(40000) +
                                       ", 1 машина в угоне или с поддельными документами, "
                                       "снаряжение. "))
        << LastNote();
}

}  // namespace
