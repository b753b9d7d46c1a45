/*
 * Checks the money rules of borrowing: how much a player is offered, why he is refused, what may
 * be pledged and what repayment does to debt, instalment and score. The fixture gives him a large
 * known income and an empty account, so that balances can be compared to the rouble. The tests
 * take a loan with TakeLoan, read or alter it in the shared state S and pay it with RepayLoan; an
 * empty string means success, a text is the refusal. A closed loan leaves S->loans, so a test that
 * looks at it afterwards holds its own pointer.
 */
#include "Game/Money/Loans.h"

#include <cmath>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/KnownIncome.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Transport/HeavyMarket.h"
#include "world.h"

using namespace Game;

namespace {

class LoansTest : public World {
  protected:
    LoansTest() {
        S->level = 20;
        S->account = S->cash = 0;
        Earn(10'000'000, "Зарплата");
        // Emptying the account does not undo the earning: the income stays on record for the
        // checks of daily payments.
        S->account = 0;
    }
    // The hook is global and outlives the test; a confirmed level left in it could refuse loans in
    // later tests.
    ~LoansTest() override {
        Hooks::LevelConfirmed = [] { return 0; };
    }
    std::shared_ptr<Prop> AddHome(int32_t type, double bought = 0) {
        auto prop = std::make_shared<Prop>();
        prop->id = NextId();
        prop->type = type;
        prop->bought = bought;
        S->props.push_back(prop);
        return prop;
    }
};

// Scores below 350 count as 350. From there the rate falls in a straight line, and the limits fit
// 9 000 000 over 650 points, rounded to ten thousand: a score of 400 gives 50 / 650 of it, 692
// 307, hence 690 000.
TEST_F(LoansTest, TheScoreDecidesLimitAndRate) {
    struct {
        int32_t score;
        const char* name;
        int64_t limit;
        float rate;
    } const cases[] = {{349, "Плохой", 0, 0.006f},
                       {350, "Плохой", 0, 0.006f},
                       {400, "Ниже среднего", 690'000, 0.005654f},
                       {675, "Средний", 4'500'000, 0.00375f},
                       {700, "Хороший", 4'850'000, 0.003577f},
                       {999, "Отличный", 8'990'000, 0.001507f}};
    for (auto& c : cases) {
        S->score = c.score;
        EXPECT_EQ(ScoreName(c.score), c.name);
        EXPECT_EQ(MaxLoan(), c.limit) << c.score;
        EXPECT_NEAR(LoanRate(), c.rate, 1e-6) << c.score;
    }
    // The score is still 999 from the last case, so the VIP rate is 0.6 of 0.001507.
    vip = true;
    EXPECT_NEAR(LoanRate(), 0.0009042f, 1e-6);
}

TEST_F(LoansTest, AMicroLoanOfThirtyThousand) {
    S->level = 9;
    EXPECT_EQ(TakeLoan(30000, 10, true), "Кредиты — с 10 уровня. У вас 9");
    S->level = 10;
    // The level in the save is high enough now, but a confirmed level of 8 still blocks the loan.
    // Zero, set below, blocks nothing.
    Hooks::LevelConfirmed = [] { return 8; };
    EXPECT_EQ(TakeLoan(30000, 10, true),
              "Кредиты — с 10 уровня. Сервер ещё подтверждает ваш уровень по времени в игре (нужно 3 часа) — "
              "поиграйте немного и попробуйте снова");
    Hooks::LevelConfirmed = [] { return 0; };
    EXPECT_EQ(TakeLoan(300'001, 10, true), "Сумма превышает одобренный лимит");
    EXPECT_EQ(TakeLoan(0, 10, true), "Введите сумму");
    EXPECT_EQ(TakeLoan(30000, 10, true), "");
    auto& loan = *S->loans.at(0);
    // A microloan costs a flat 2 % a day: 30 000 and ten times 600 make 36 000, a tenth of which
    // is due daily.
    EXPECT_EQ(loan.remaining, 36000);
    EXPECT_EQ(loan.dailyPay, 3600);
    EXPECT_EQ(DailyPay(30000, 10, true), 3600);
    EXPECT_EQ(S->account, 30000);
    EXPECT_EQ(S->score, 535);
    EXPECT_EQ(S->txns[0]->title, "Микрозайм «RoravoVovez»: выдача");
}

TEST_F(LoansTest, WhatRepaysALoanAtOnceIsKnownBefore) {
    const struct {
        int32_t days;
        bool micro, pledged, vip;
    } cases[] = {{60, false, false, false},
                 {60, false, false, true},
                 {30, false, true, false},
                 {5, true, false, false}};
    for (auto& c : cases) {
        vip = c.vip;
        const int64_t told = RepaidAtOnce(300'000, c.days, c.micro, c.pledged);
        ASSERT_EQ(TakeLoan(300'000, c.days, c.micro, c.pledged ? AddCar(200) : nullptr), "");
        // With exactly the foretold sum on the account, a forecast too low would leave the loan
        // open and one too high would leave money over.
        S->account = told;
        EXPECT_EQ(RepayLoan(*S->loans.at(0), told, false), "");
        EXPECT_TRUE(S->loans.empty());
        EXPECT_EQ(S->account, 0);
    }
}

TEST_F(LoansTest, ThreeLoansWithoutAPledgeAreEnough) {
    for (int i = 0; i < 3; i++) EXPECT_EQ(TakeLoan(10000, 30, false), "");
    EXPECT_TRUE(TakeLoan(10000, 30, false).starts_with("Отказ: уже 3 кредита без залога."));
    // Pledged loans do not count towards the three, but they do count towards the total of six.
    // Each needs a car of its own, as nothing can be pledged twice.
    for (int i = 0; i < 3; i++) EXPECT_EQ(TakeLoan(10000, 30, false, AddCar(200)), "");
    EXPECT_EQ(TakeLoan(10000, 30, false, AddCar(200)), "Слишком много кредитов");
}

TEST_F(LoansTest, PaymentsMayTakeOnlyAPartOfTheIncome) {
    S->incomeMinutes.clear();  // 40 000 for the level
    // The figures fit a score of 540, about 0.4685 % a day: 1 046 846 over ten days is 104 685 a
    // day, 262 % of 40 000. The pledge below fits 0.6 of that rate, 102 811 a day or 257 %, and
    // does not lift the bound on payments.
    EXPECT_EQ(TakeLoan(1'000'000, 10, false),
              "Отказ: высокая долговая нагрузка (ПДН 262%). Возьмите кредит под залог или уменьшите сумму");
    EXPECT_EQ(TakeLoan(1'000'000, 10, false, AddCar(200)), "Отказ: платежи съедят 257% дохода");
}

TEST_F(LoansTest, WhatTheBankOffersItGives) {
    S->incomeMinutes.clear();
    for (const int32_t days : {10, 60}) {
        const int64_t most = LoanMost(MaxLoan(), days);
        ASSERT_GT(most, 10'000);
        EXPECT_LT(most, MaxLoan());
        // The refusal has to be tried first: once the loan is taken, its own payments would weigh
        // on the next request. For the same reason the loans are cleared before the other term.
        EXPECT_NE(TakeLoan(most + 2000, days, false), "");
        EXPECT_EQ(TakeLoan(most, days, false), "");
        S->loans.clear();
    }
}

TEST_F(LoansTest, AnOfferHoldsWhileThePlayerTypes) {
    S->incomeMinutes.clear();
    AddTxn("Зарплата", 50'000, false);
    now += 1.5 * Data::DaySec;
    const int64_t most = LoanMost(MaxLoan(), 10);
    // Asking for the general promise in between must not replace the offer just made for ten days,
    // which is taken up below.
    EXPECT_EQ(LoanPromise(), Affordable(MaxLoan(), LongestLoan)) << "a page behind it is built again";
    now += 60;  // his average income sinks
    EXPECT_EQ(TakeLoan(most, 10, false), "");
    EXPECT_NE(TakeLoan(most, 10, false), "") << "but once";

    S->loans.clear();
    LoanMost(MaxLoan(), 10);
    now += 130;
    EXPECT_NE(TakeLoan(most, 10, false), "") << "and not for ever";
}

// Income is read before the account is filled by hand. Whatever comes back from savings, a
// deposit, cash or a club must not raise the average, or a player could enlarge his loans by
// moving the same money in circles.
TEST_F(LoansTest, OwnMoneyMovedToAndFroIsNoIncome) {
    const int64_t income = AvgDailyIncome();
    S->account = 2'000'000;
    EXPECT_EQ(ToSavings(1'000'000, true), "");
    EXPECT_EQ(ToSavings(1'000'000, false), "");
    EXPECT_EQ(OpenDeposit(0, 1'000'000), "");
    EXPECT_EQ(CloseDeposit(*S->deposits.front()), "");
    EXPECT_EQ(Withdraw(100'000), "");
    EXPECT_EQ(Deposit(100'000), "");
    Receive(1'000'000, "Перевод от клуба [ВОЛК]");  // out of the treasury that he has paid it into
    EXPECT_EQ(AvgDailyIncome(), income);
}

// Each obstacle is set alone and lifted before the next, so that every refusal has one possible
// cause.
TEST_F(LoansTest, APledgeMustBeFreeAndThePlayersOwn) {
    auto car = AddCar(200);
    auto home = AddHome(0);
    const int64_t most = PledgeMax(Value(*car));
    EXPECT_EQ(TakeLoan(most + 10000, 60, false, car), "Сумма больше 60% стоимости залога");
    SetOffered(car->id, true);
    EXPECT_EQ(TakeLoan(10000, 60, false, car), "Машина уже выставляется — подождите ответа");
    SetOffered(car->id, false);
    car->state = CarState::Listed;
    EXPECT_EQ(TakeLoan(10000, 60, false, car), "Машина выставлена на продажу");
    car->state = CarState::Idle;
    car->stolen = true;
    EXPECT_EQ(TakeLoan(10000, 60, false, car), "Отказ: автомобиль числится в розыске");
    car->stolen = false;
    EXPECT_EQ(TakeLoan(10000, 60, false, car, home), "");
    EXPECT_TRUE(Pledged(*car) && Pledged(*home));
    // The home is pledged along with the car, yet the value and the name of the loan come from the
    // car alone.
    EXPECT_EQ(S->loans[0]->pledgeValue, Value(*car));
    EXPECT_EQ(S->loans[0]->name, "Кредит под залог: " + M(*car).name);
    EXPECT_EQ(TakeLoan(10000, 60, false, nullptr, home), "Это имущество уже в залоге");

    // The debt outlives its pledge: the loan stays and only its link becomes -1. The local pointer
    // keeps the car alive, so TakeLoan has to notice that the player no longer has it.
    RemoveCar(*car);
    EXPECT_EQ(S->loans[0]->pledgeCar, -1);
    EXPECT_EQ(TakeLoan(10000, 60, false, car), "Машины больше нет");
}

// Bought worn where they are cheap, repaired by the depot for nothing and pledged where they are dear, then left to
// the bank
TEST_F(LoansTest, NoPledgedLorryBringsWhatItHasNotCost) {
    const auto byPrice = [](const Region& region) { return region.coef; };
    const auto cheap = std::ranges::min_element(Data::Regions(), {}, byPrice) - Data::Regions().begin();
    const auto dear = std::ranges::max_element(Data::Regions(), {}, byPrice) - Data::Regions().begin();
    S->bizForm = 3;
    // Legal form and a hundred depots keep permissions and parking from refusing the purchase, and
    // the exact price on the account shows that nothing is charged on top.
    S->depots.assign(100, 0);
    S->region = static_cast<int32_t>(cheap);
    int32_t bought = 0;
    for (int32_t model = 0; model < std::ssize(Data::Cars()); model++) {
        if (Data::Cars()[model].kind == CarModel::Ordinary) continue;
        auto offers = UsedOffers(model);
        offers.push_back(NewHeavy(model));
        for (auto& offer : offers) {
            S->cars.clear();
            S->account = offer.price;
            ASSERT_EQ(BuyHeavy(offer), "");
            auto& car = *S->cars.front();
            car.cond = 100;
            car.region = static_cast<int32_t>(dear);
            EXPECT_LE(PledgeMax(car), offer.price) << M(car).name << " " << offer.cond;
            bought++;
        }
    }
    // Without this the test would pass even if no offer had been tried.
    EXPECT_GT(bought, 50);
}

// Interest falls with the first early repayment and never again: a rouble at a time must not erase a loan.
TEST_F(LoansTest, EarlyRepaymentLowersTheInterestOnce) {
    S->score = 350;  // 0.6 % a day
    // At a score of 350 the limit without a pledge is zero, so the loan needs one. Its terms are
    // then set by hand to plain numbers: 100 000 and ten days at 0.6 % make 106 000.
    EXPECT_EQ(TakeLoan(100'000, 10, false, AddCar(200), AddHome(0)), "");
    auto loan = S->loans[0];
    loan->rate = 0.006f;
    loan->remaining = 106'000;
    loan->dailyPay = 10'600;
    const int64_t whole = WholeDebt(*loan);
    // 0.03 is half of ten days' interest and 0.021 is seven tenths of that, so three tenths are
    // let off: 105 073.8, rounded up to 105 074. After 1000 roubles 104 074 remain, and the
    // instalment is rounded up to 10 408.
    EXPECT_EQ(whole, std::ceil(1.021 * 106'000 / 1.03));
    EXPECT_EQ(RepayLoan(*loan, 1000, false), "");
    EXPECT_EQ(loan->remaining, whole - 1000) << "it costs the same at once and in parts";
    EXPECT_EQ(loan->dailyPay, (loan->remaining + 9) / 10);
    S->account = 1'000'000;
    int64_t repaid = 1000;
    for (int i = 0; i < 400; i++, repaid++) RepayLoan(*loan, 1, false);
    EXPECT_GE(repaid + loan->remaining, loan->principal);
    // More than the debt, and more than the account holds, is accepted, since only what is owed is
    // taken.
    EXPECT_EQ(RepayLoan(*loan, 10'000'000, false), "");
    EXPECT_TRUE(S->loans.empty());
    EXPECT_EQ(RepayLoan(*loan, 1000, false), "Кредит уже закрыт");
    EXPECT_EQ(S->score, 350 - 5 + 25);
}

TEST_F(LoansTest, RepayingAllAtOnceCostsNoMoreThanBeginningWithARouble) {
    ASSERT_EQ(TakeLoan(500'000, 60, false), "");
    auto loan = S->loans[0];
    // Overdue money is kept apart from remaining, so whole has to include these 7000 to close the
    // loan, and still stays below remaining alone.
    loan->overdue = 7000;
    const int64_t byTheDay = loan->remaining, whole = WholeDebt(*loan);
    EXPECT_LT(whole, byTheDay);
    S->account = byTheDay * 2;
    EXPECT_EQ(RepayLoan(*loan, whole, false), "");
    EXPECT_TRUE(S->loans.empty());
    EXPECT_EQ(S->account, byTheDay * 2 - whole);
}

TEST_F(LoansTest, RepayingAPartNeverRaisesTheInstalment) {
    ASSERT_EQ(TakeLoan(100'000, 10, false), "");
    auto loan = S->loans[0];
    // Spreading the debt over two days instead of ten would make the instalment about five times
    // as high; the old one is the upper bound.
    loan->daysLeft = 2;  // eight were put off
    const int64_t daily = loan->dailyPay;
    EXPECT_EQ(RepayLoan(*loan, 1, false), "");
    EXPECT_EQ(loan->dailyPay, daily);
}

TEST_F(LoansTest, OverdueIsRepaidFirst) {
    TakeLoan(100'000, 10, false);
    auto loan = S->loans[0];
    loan->overdue = 2000;
    loan->overdueDays = 2;
    const auto remaining = loan->remaining, daily = loan->dailyPay;
    EXPECT_EQ(RepayLoan(*loan, 1500, false), "");
    EXPECT_EQ(loan->overdue, 500);
    // A part payment does not reset the count of overdue days. Only the last 500 roubles do, and
    // they lift the arrest of the account as well.
    EXPECT_EQ(loan->overdueDays, 2);
    EXPECT_EQ(loan->remaining, remaining);
    EXPECT_EQ(loan->dailyPay, daily);
    S->arrested = true;
    EXPECT_EQ(RepayLoan(*loan, 500, false), "Счёт арестован — гасите наличными");
    EXPECT_EQ(RepayLoan(*loan, 500, true), "Недостаточно наличных");
    S->cash = 500;
    EXPECT_EQ(RepayLoan(*loan, 500, true), "");
    EXPECT_EQ(loan->overdueDays, 0);
    EXPECT_FALSE(S->arrested);
}

TEST_F(LoansTest, OldMortgagesFindTheirProperty) {
    auto early = AddHome(0, now - 500), late = AddHome(0, now - 100), other = AddHome(1, now);
    for (double taken : {now - 90, now - 80, now}) {
        auto loan = std::make_shared<Loan>();
        // An old mortgage names only the kind of home, so the search goes by name and date. The
        // first loan gets the latest home bought before it, the second the one left over, and the
        // third finds none, since the home of type 1 does not match its name.
        loan->name = "Ипотека: " + Data::Props()[0].name;
        loan->taken = taken;
        loan->pledgeCar = loan->pledgeProp = -1;
        S->loans.push_back(loan);
    }
    MigrateMortgage151();
    EXPECT_EQ(S->loans[0]->pledgeProp, late->id);
    EXPECT_EQ(S->loans[1]->pledgeProp, early->id);  // never two for one home
    EXPECT_EQ(S->loans[2]->pledgeProp, -1);
    EXPECT_EQ(S->loans[0]->pledgeValue, PropPrice(0, 0));
    EXPECT_FALSE(Pledged(*other));
}

}  // namespace
