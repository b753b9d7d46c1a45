/*
 * Drives the game's clock by hand and checks what Tick() makes of the time that has passed:
 * interest, dues, police, offers and the summary after an absence. One long step stands for an
 * absence, a row of steps of a day or less for a player who is there. Tests set up the shared
 * state S, move now through LiveOn and then read S again. Where the outcome depends on the server,
 * hooks are replaced, and the summary or the dues are expected only after the hook has answered
 * and another tick has run. The last tests also check how FixTimeTravel mends impossible times.
 */
#include "Game/Time/Tick.h"

#include <cmath>

#include "Game/Chance/Matches.h"
#include "Game/Company/Forms.h"
#include "Game/Company/RealEstate.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Player/Possessions.h"
#include "Game/Save/Save.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/TimeRepair.h"
#include "world.h"

using namespace Game;

namespace {

class TickTest : public World {
  protected:
    // Several tests put in lambdas that refer to their own locals or to this fixture. The hooks
    // outlive both, so they are set back here, which also happens when an ASSERT leaves a test
    // early.
    ~TickTest() override {
        Hooks::InboxEmptied = [] { return Hooks::ServerNow(); };
        Hooks::Online = [] { return true; };
        Hooks::DividendsKnown = [] { return true; };
    }

    // However long the step, Tick() runs once, so LiveOn(10 days) is a single jump while ten calls
    // of a day are ten ticks. Tests that need a second look at the state use 0.3, just more than
    // the gap that Tick() keeps between two runs.
    void LiveOn(double seconds) {
        now += seconds;
        Tick();
    }
    // On a car of his own, and nothing to pay with
    std::shared_ptr<Loan> Borrow(int64_t remaining, int64_t dailyPay) {
        // Account and cash are emptied on each call, so a test has to set its money after
        // borrowing. Savings and the safe are left as they are.
        S->account = S->cash = 0;
        S->loans.push_back(std::make_shared<Loan>(Loan{.id = NextId(),
                                                       .remaining = remaining,
                                                       .dailyPay = dailyPay,
                                                       .daysLeft = 50,
                                                       .pledgeCar = AddCar()->id,
                                                       .pledgeProp = -1}));
        // The pointer is shared with S->loans, so a test sees later changes through it, and can
        // still read the loan once it has left the list.
        return S->loans.back();
    }
    static int Summaries() {
        return int(std::ranges::count(S->notes, "Пока вас не было", [](auto& n) { return n->title; }));
    }

    // Starts at 0, before any absence, so the inbox counts as not yet emptied until a test sets
    // this to now. A value from an earlier absence is just as stale for the next one.
    double emptied = 0;  // the inbox, where a test lets Hooks::InboxEmptied tell it
};

TEST_F(TickTest, DaysPassWhileThePlayerIsAway) {
    struct {
        int days;
        int interest;  // a rouble a day from the savings
        // Empty where no summary is expected: three days pass silently, four are reported. 1000
        // days are lived as 200, hence 200 roubles of interest and not 1000.
        const char* summary;
    } const absences[] = {{1, 1, ""}, {3, 3, ""}, {4, 4, " за 4 игр. дня"}, {1000, 200, " за 200 игр. дней"}};
    for (auto& absence : absences) {
        SCOPED_TRACE(absence.days);
        S->notes.clear();
        S->savings = 10;
        LiveOn(absence.days * Data::DaySec);
        EXPECT_EQ(S->savings, 10 + absence.interest);
        // After 1000 days, too, the last day is today: the 800 days beyond the limit are dropped,
        // not kept for a later tick.
        EXPECT_EQ(S->lastDay, Day());
        EXPECT_EQ(Summaries(), *absence.summary ? 1 : 0);
        if (*absence.summary) {
            const auto& text = S->notes.at(0)->text;
            EXPECT_TRUE(text.starts_with("Итог +")) << text;
            EXPECT_NE(text.find(absence.summary), text.npos) << text;
        }
    }
    EXPECT_EQ(MostCatchUp(), "16 часов") << "of 200 game days";
}

TEST_F(TickTest, ALongAbsenceShowsOneBanner) {
    AddCar()->taxDebt = 1'000'000;  // a reminder every few days
    S->account = S->cash = 0;
    std::vector<std::string> banners;
    // The listener holds a reference to the local vector, so it has to be removed before the test
    // ends.
    const int listener = OnNotify.Add([&](auto, auto title, auto) { banners.push_back(title); });
    LiveOn(100 * Data::DaySec);
    OnNotify.Remove(listener);
    EXPECT_EQ(banners, std::vector<std::string>{"Пока вас не было"});
    // Only the banners are held back. The tax reminders are still among the notes, where he can
    // read them.
    EXPECT_TRUE(std::ranges::count(S->notes, "ФНС: задолженность", [](auto& note) { return note->title; }));
}

TEST_F(TickTest, NobodyFallsBehindWhileHeIsAway) {
    const auto loan = Borrow(50'000, 1000);
    const auto card = std::make_shared<BankCard>();
    card->type = BankCard::Credit;
    card->debt = 10'000;
    S->cards = {card};
    int64_t due = card->debt;
    for (int days : {2, 3, 1000}) {
        SCOPED_TRACE(days);
        // Enough for just one instalment, which the absence takes whether it lasted 2 days or
        // 1000. The card then gets nothing, so its debt can only grow.
        S->account = 1000;
        const int64_t owed = loan->remaining;
        LiveOn(days * Data::DaySec);
        EXPECT_EQ(loan->remaining, owed - 1000);
        EXPECT_EQ(loan->overdueDays + card->overdueDays, 0);
        // Integer division, one day's interest per absence: 10'000 becomes 10'040, then 10'080,
        // then 10'120. Interest for each of the days would give far more.
        due += due / 250;
        EXPECT_EQ(card->debt, due) << "the interest of a day";
        EXPECT_FALSE(S->arrested);
        EXPECT_EQ(S->cars.size(), 1u);
    }
}

// Half an hour without a line, with a mortgage that he can't pay from here and all that the police look for
TEST_F(TickTest, ACoveredGameIsAsIfThePhoneWereOff) {
    // Both runs are built from one record and must end in the same JSON, so anything that a
    // covered game does differently shows up in the comparison.
    Borrow(50'000, 1000);
    S->safe = 1'000'000;
    S->heat = 100;
    S->bizForm = SoleTrader;
    S->bizNextEvent = now + 1e6;  // no competitor lures the driver away
    const auto taxi = AddCar();
    taxi->state = CarState::Taxi;
    taxi->taxiLastPay = now;
    taxi->osagoUntil = now + 1e6;
    AddCar()->stolen = true;
    GenMatch(now);
    const auto record = Engine::Json::Write(*S);
    const double left = now;
    const auto afterHalfAnHour = [&](bool phoneIsOn) {
        S = std::make_unique<GameState>(*Engine::Json::Read<GameState>(record));
        // S is a new object now, and the changed number tells the code that follows a record to
        // start over. The fixed seed and the clock set back to left make chance and time the same
        // in both runs.
        recordNumber++;
        R = Engine::Random(5);
        now = left;
        LiveOn(1);
        Hooks::Online = [] { return false; };
        while (phoneIsOn && now < left + 1799) LiveOn(1);
        Hooks::Online = [] { return true; };
        if (!phoneIsOn) recordNumber++;  // it starts anew
        // Both runs end at left + 1800. With the phone on, the loop has reached left + 1799 and
        // one second remains; with it off, 1799 seconds pass in this one step.
        LiveOn(left + 1800 - now);
        return Engine::Json::Write(*S);
    };
    EXPECT_EQ(afterHalfAnHour(true), afterHalfAnHour(false));
    // S holds whichever run was evaluated last, which doesn't matter as long as the two are equal.
    EXPECT_EQ(S->loans.at(0)->overdueDays, 0);
    EXPECT_EQ(Summaries(), 1);
}

TEST_F(TickTest, NobodyIsSearchedInTheMomentInWhichHeComesBack) {
    AddCar()->stolen = true;
    for (int absence = 0; absence < 50; absence++) {
        S->heat = 100;
        LiveOn(2 * Data::DaySec);
        ASSERT_FALSE(Jailed());
    }
    // The counterpart to the loop above: with the same heat and the same stolen car, a player who
    // is there does get caught. Without it the test would also pass if nobody were ever searched.
    // Heat is set again each time so that its decay can't change the odds.
    for (int minute = 0; minute < 100 && !Jailed(); minute++) {
        S->heat = 100;
        LiveOn(61);
    }
    EXPECT_TRUE(Jailed());
}

// On for ten seconds, gone for ten: the days are those of a player who is there.
TEST_F(TickTest, ALineThatFlickersSparesNobodyHisLoan) {
    const auto loan = Borrow(50'000, 1000);
    S->account = 5000;
    bool on = false;
    Hooks::Online = [&] { return on; };
    const auto flicker = [&](int days) {
        // The line changes after every ten ticks, and on keeps its value between the two calls.
        // Gaps this short must not count as absences, or each would put off an instalment.
        for (const double end = now + days * Data::DaySec; now < end; on = !on)
            for (int second = 0; second < 10; second++) LiveOn(1);
    };
    // Five days at 1000 use up the 5000 exactly. The four days that follow are all missed, and
    // that is enough to lose the car.
    flicker(5);
    EXPECT_EQ(loan->remaining, 45'000);
    EXPECT_EQ(loan->overdue, 0);
    flicker(4);
    EXPECT_TRUE(S->cars.empty());
    EXPECT_EQ(Summaries(), 0);
}

TEST_F(TickTest, NobodyLosesHisPledgeInTheCell) {
    const auto loan = Borrow(50'000, 1000);
    S->safe = 1'000'000;
    Jail(60, "Обыск");
    const int32_t score = S->score;
    // These eleven days fall within the sentence: nothing is paid, nothing counts as missed and
    // the score stays. The five days further down reach past its end, so the missed days start to
    // count.
    for (int day = 0; day < 11; day++) LiveOn(Data::DaySec);
    EXPECT_EQ(loan->remaining, 50'000);
    EXPECT_EQ(loan->overdue, 0);
    EXPECT_EQ(S->score, score);
    for (int day = 0; day < 5; day++) LiveOn(Data::DaySec);
    EXPECT_TRUE(S->cars.empty()) << "free again, he could have paid";
}

// Prison pays for no home that he can't afford: the bank rests, and so does its rent.
TEST_F(TickTest, InTheCellOnlyWhoCouldRepayHasTheRentOfAPledgedHome) {
    const auto home =
        std::make_shared<Prop>(Prop{.id = NextId(), .type = 5, .region = S->region, .rented = true});
    const int64_t rent = PropRent(home->type, home->region);
    S->props = {home};
    const auto loan = Borrow(4000 * rent, 80 * rent);
    loan->rate = 0.001f;
    loan->pledgeCar = -1;
    loan->pledgeProp = home->id;
    Jail(60, "Обыск");
    // The debt is 4000 rents. With an empty safe the rent rests along with the bank; with 5000 he
    // could repay, so one rent arrives. The instalment rests in both cases.
    for (const int64_t inTheSafe : {0, 5000}) {
        S->safe = inTheSafe * rent;
        S->account = 0;
        LiveOn(Data::DaySec);
        EXPECT_EQ(S->account, inTheSafe ? rent : 0);
        EXPECT_EQ(loan->remaining, 4000 * rent);
    }
}

TEST_F(TickTest, GoingOffNowAndThenSparesNobodyHisLoan) {
    for (const int64_t dailyPay : {1000, 3000}) {
        SCOPED_TRACE(dailyPay);
        const auto loan = Borrow(50 * dailyPay, dailyPay);
        // Taken before the loop, since daysLeft may change in it: 50 days of the term and 4 missed
        // ones. At 1000 a day the loan is repaid after 50 absences. At 3000 the money never
        // suffices, so 50 instalments are put off and the next 4 missed. The check at the top of
        // the loop makes sure that the car goes in the 54th absence and not before.
        const int32_t untilSeized = loan->daysLeft + 4;
        for (int absence = 0; absence < untilSeized; absence++) {
            EXPECT_EQ(S->cars.size(), 1u);
            S->account = 1000;
            LiveOn(2 * Data::DaySec);
        }
        // A day of each is paid, or put off as often as the term has days and missed from then on.
        EXPECT_TRUE(S->loans.empty());
        EXPECT_EQ(S->cars.size(), dailyPay == 1000 ? 1u : 0u);
        // Borrow adds a car on each call, and the check inside the loop counts on exactly one.
        S->cars.clear();
    }
}

// What he has is needed in the morning, be it for the next instalment.
TEST_F(TickTest, ANightTakesOneInstalmentFromWhoEarnsNothing) {
    const auto loan = Borrow(50'000, 1000);
    S->account = 10'000;
    LiveOn(100 * Data::DaySec);
    EXPECT_EQ(S->account, 9000);
    EXPECT_EQ(loan->remaining, 49'000);
    // Steps of a single day are those of a player who is there, so each takes its instalment: 9000
    // falls to 5000.
    for (int day = 0; day < 4; day++) LiveOn(Data::DaySec);
    EXPECT_EQ(S->account, 5000);
    EXPECT_EQ(loan->overdueDays, 0);
}

TEST_F(TickTest, NoHomeThatNobodyCouldAffordPaysForItself) {
    const auto home =
        std::make_shared<Prop>(Prop{.id = NextId(), .type = 5, .region = S->region, .rented = true});
    const int64_t rent = PropRent(home->type, home->region);
    S->props = {home};
    // A mortgage, and a small loan on the same home: the debt, and what 90 days bring him, in rents of a day
    for (const auto& [debt, rents] : {std::pair{4000, 1}, {200, 90}}) {
        SCOPED_TRACE(debt);
        S->loans.clear();
        const auto loan = Borrow(debt * rent, 10 * rent);
        loan->rate = 0.001f;
        loan->pledgeCar = -1;
        loan->pledgeProp = home->id;
        LiveOn(90 * Data::DaySec);
        // Account minus debt is compared, as it stays the same whether a rent is kept or goes into
        // an instalment. From nothing, the big debt ends at 1 - 4000 rents, the small one at 90 -
        // 200.
        EXPECT_EQ(S->account - loan->remaining, (rents - debt) * rent);
    }
}

// With the phone on he would have paid, and had the rent. What a friend lends him for this minute doesn't count.
TEST_F(TickTest, WhoCouldRepayAMortgageHasTheRentOfANight) {
    Hooks::InboxEmptied = [&] { return emptied; };
    const auto home =
        std::make_shared<Prop>(Prop{.id = NextId(), .type = 5, .region = S->region, .rented = true});
    const int64_t rent = PropRent(home->type, home->region);
    S->props = {home};
    struct {
        const char* what;
        // A pointer to the member of GameState that holds his money in this case, so that one loop
        // can test account, savings and cash.
        int64_t GameState::* purse;
        int64_t had, lent;  // in rents of a day, like all sums here
        int64_t days;       // that bring rent
    } const cases[] = {
        {"all at once costs less than by the day", &GameState::account, 3990, 0, 90},
        {"he could put it on the account", &GameState::savings, 4500, 0, 90},
        {"cash repays a loan, too", &GameState::cash, 4500, 0, 90},
        {"not all of it", &GameState::account, 3900, 0, 1},
        {"a friend's money", &GameState::account, 200, 5000, 1},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        S->loans.clear();
        S->savings = 0;
        const auto loan = Borrow(4000 * rent, 80 * rent);
        loan->rate = 0.001f;
        loan->pledgeCar = -1;
        loan->pledgeProp = home->id;
        // Needs the raw pointer, because unique_ptr has no ->* operator.
        S.get()->*c.purse = c.had * rent;
        const int64_t earned = S->statEarned;
        LiveOn(90 * Data::DaySec);
        // The loan from the friend comes after the absence but before the inbox is reported empty,
        // so it is on the account when the rent is decided. In the last case it would cover the
        // debt, yet the rent stays at one day.
        S->account += c.lent * rent;
        emptied = now;
        LiveOn(0.3);
        EXPECT_EQ(S->statEarned - earned, c.days * rent);
        EXPECT_EQ(loan->remaining, 3920 * rent) << "the first day's instalment";
    }
}

// Fifty nights, and half a minute between them. With the phone on, a mortgage costs more than its home brings.
TEST_F(TickTest, NobodyGrowsByMortgagesWhileHeSleeps) {
    enum How { PaysAll, OwesWhatHeHas, OwesAllHeCan };
    const auto grown = [&](How how) {
        S->props.clear();
        S->loans.clear();
        S->cash = S->savings = 0;
        S->account = 60'000'000;
        // Takes the listing by value, so that the price can be changed without touching the offer
        // itself.
        const auto buy = [&](Listing offer) {
            if (Data::Props()[size_t(offer.type)].yield <= 0) return;
            offer.price = PropPrice(offer.type, offer.region);  // a bargain would count, too
            const int64_t first = MortDown(offer.price, 10), owed = TotalDebt() + offer.price - first;
            // The cautious buyer keeps a fifth more than he owes after the down payment: to owe
            // 10'000'000 he must have 12'000'000 left. The greedy one skips this check and stops
            // only where BuyProp refuses.
            if (how == OwesWhatHeHas && S->account - first < owed * 6 / 5) return;
            // Set before each purchase, so that a score lowered by missed instalments doesn't
            // decide which strategy can still buy.
            S->score = 999;
            // An empty string means that the purchase went through. Only then is the last home in
            // the list the new one.
            if (BuyProp(offer, how != PaysAll, 10, 120).empty()) S->props.back()->rented = true;
        };
        for (int night = 0; night < 50; night++) {
            for (int32_t category = 0; category < 4; category++)
                std::ranges::for_each(Listings(S->region, category), buy);
            LiveOn(30);
            LiveOn(200 * Data::DaySec);
        }
        return NetWorth();
    };
    const int64_t paidFor = grown(PaysAll);
    EXPECT_GT(paidFor, 60'000'000);
    EXPECT_LT(grown(OwesWhatHeHas), paidFor);
    EXPECT_LT(grown(OwesAllHeCan), 60'000'000);
}

// All of it arrives in one second.
TEST_F(TickTest, WhatAnAbsenceHasBroughtPaysItsDues) {
    const auto loan = Borrow(50'000, 1000);
    S->bizForm = SoleTrader;
    const auto taxi = AddCar(), bus = AddCar();
    taxi->state = CarState::Taxi;
    taxi->taxiLastPay = now;
    taxi->osagoUntil = now + 1e6;
    taxi->registered = true;
    S->linePend = 500;  // what a bus has earned is paid a little later
    S->fines = {std::make_shared<Fine>(Fine{.amount = 900, .issued = now})};
    S->lastDay = Day();
    LiveOn(20 * Data::DaySec);
    // All 20 instalments are paid here, not just one as for a player who earns nothing, because
    // the fares of the taxi came in during the absence.
    EXPECT_EQ(loan->remaining, 30'000);
    EXPECT_EQ(loan->overdue + taxi->taxDebt + S->bizArrears + S->linePend, 0);
    EXPECT_TRUE(S->fines.empty());
    // The fine of 900 costs half, 450, so it was settled as an early payment although 20 days
    // passed in the one step.
    EXPECT_TRUE(std::ranges::any_of(S->txns, [](auto& txn) { return txn->amount == -450; }));
    // All instalments are a line, or the history would hold nothing else.
    EXPECT_EQ(std::ranges::count(S->txns, "Платёж: ", &Txn::title), 1);
    EXPECT_TRUE(std::ranges::any_of(S->txns, [](auto& txn) { return txn->amount == -20'000; }));
}

TEST_F(TickTest, TheFaresOfANightPayForADriverWhomThePoliceHadStopped) {
    S->bizForm = SoleTrader;
    S->bizNextEvent = now + 1e6;  // no competitor lures a driver away
    S->account = S->cash = 0;
    for (int i = 0; i < 2; i++) {
        const auto taxi = AddCar();
        taxi->state = CarState::Taxi;
        taxi->taxiLastPay = now;
        taxi->osagoUntil = now + 1e6;
    }
    const auto stopped = S->cars[0];
    stopped->taxiStopped = true;
    // The deadline of 180 seconds runs out early in the absence, and there is no money at its
    // start. The fares of the other taxi have to count before the stop is judged, or this driver
    // would be lost.
    S->taxiStops = {std::make_shared<TaxiStop>(
        TaxiStop{.id = NextId(), .carId = stopped->id, .fine = 10'000, .until = now + 180})};
    LiveOn(20 * Data::DaySec);
    LiveOn(0.3);
    EXPECT_EQ(stopped->state, CarState::Taxi);
    EXPECT_TRUE(S->taxiStops.empty());
    EXPECT_TRUE(S->fines.empty());
}

TEST_F(TickTest, SavingsPayTheTaxesOfAnAbsence) {
    const auto car = AddCar();
    car->registered = true;
    S->bizForm = SoleTrader;
    S->account = S->cash = 0;
    S->savings = 1'000'000;
    LiveOn(40 * Data::DaySec);
    EXPECT_EQ(car->taxDebt + S->bizArrears, 0);
    // Interest alone would have raised the savings, so a lower sum shows that the taxes came out
    // of them.
    EXPECT_LT(S->savings, 1'000'000);
}

// Cars that were sold meanwhile are paid by the server, seconds after the login.
TEST_F(TickTest, TheSummaryWaitsForWhatTheServerBrings) {
    Hooks::InboxEmptied = [&] { return emptied; };
    Hooks::ServerNow = [&] { return now += 1e-4; };  // time goes on within a tick
    for (const bool answers : {true, false}) {
        SCOPED_TRACE(answers);
        S->notes.clear();
        LiveOn(10 * Data::DaySec);
        LiveOn(5);
        EXPECT_EQ(Summaries(), 0);
        // Arrives after the absence but before the summary, and has to be part of it. Where the
        // inbox doesn't answer, the summary is still held back after 5 seconds and comes without
        // it after 10.
        S->account += 25'000;
        if (answers) emptied = now;
        LiveOn(answers ? 0.3 : 5);
        ASSERT_EQ(Summaries(), 1);
        EXPECT_TRUE(S->notes[0]->text.starts_with("Итог +" + Fmt::Rub(25'000))) << S->notes[0]->text;
        LiveOn(20);
        EXPECT_EQ(Summaries(), 1);
    }
}

TEST_F(TickTest, TheSummaryLeavesOutWhatShareholdersAreDue) {
    bool known = false;  // until the server has told of his company
    Hooks::DividendsKnown = [&] { return known; };
    S->divPending = 1000;  // of the minute before he left
    LiveOn(10 * Data::DaySec);
    EXPECT_EQ(Summaries(), 0);
    S->account += 25'000;
    S->divPending += 5000;
    known = true;
    LiveOn(0.3);
    ASSERT_EQ(Summaries(), 1);
    // Of the 25'000 that came in, 5000 are owed to shareholders. The 1000 pending from before the
    // absence are no part of the change, so the result is 20'000 and not 19'000.
    EXPECT_TRUE(S->notes[0]->text.starts_with("Итог +" + Fmt::Rub(20'000))) << S->notes[0]->text;
}

TEST_F(TickTest, WhatHeHasWonIsPaidBeforeTheDuesOfHisAbsence) {
    Hooks::InboxEmptied = [&] { return emptied; };
    S->account = 50'000;
    S->loans.push_back(std::make_shared<Loan>(
        Loan{.remaining = 20'000, .dailyPay = 5000, .daysLeft = 4, .pledgeCar = -1, .pledgeProp = -1}));
    LiveOn(4 * Data::DaySec);
    // Succeeds only if the full 50'000 is still there, which shows that the absence has taken no
    // instalment yet. The 15'000 at the end is one instalment of 5000, taken after the inbox was
    // emptied.
    EXPECT_TRUE(Pay(50'000, "Аукцион: Lada Vesta"));
    S->account += 100'000;  // another one was sold: that is for new ones, not for the bank
    emptied = now;
    LiveOn(0.3);
    EXPECT_EQ(S->loans.at(0)->remaining, 15'000);
}

TEST_F(TickTest, TheSummaryWaitsForALotThatTheIncomesPay) {
    // One lot still pending is enough to hold the summary back, even though the inbox hook reports
    // it as emptied.
    S->inboxPending = {7};
    S->savings = 10;
    LiveOn(10 * Data::DaySec);
    EXPECT_EQ(Summaries(), 0);
    S->account -= 5000;
    S->inboxPending.clear();
    LiveOn(0.3);
    ASSERT_EQ(Summaries(), 1);
    // Ten days bring 10 roubles of interest and the lot costs 5000, which makes 4990 less. The
    // sign is the typographic minus, not a hyphen.
    EXPECT_TRUE(S->notes[0]->text.starts_with("Итог −" + Fmt::Rub(4990))) << S->notes[0]->text;

    S->inboxPending = {8};  // he looks at the phone for a second, and is away again
    LiveOn(20 * Data::DaySec);
    LiveOn(2 * Data::DaySec);
    // Two days alone are too short for a summary. The second one is that of the 20 days, which the
    // new absence mustn't swallow although the lot is still pending.
    EXPECT_EQ(Summaries(), 2);
}

// It comes a moment after the login, from a computer on which he has played since.
TEST_F(TickTest, TheServersCopyLivesItsOwnAbsence) {
    Hooks::InboxEmptied = [&] { return emptied; };
    LiveOn(100 * Data::DaySec);
    // Marks S as another record in the middle of the wait. The loan and the 1000 roubles below
    // belong to that record, and its absence takes one instalment from them.
    recordNumber++;
    S->lastDay += 90;
    const auto loan = Borrow(50'000, 1000);
    S->account = 1000;
    LiveOn(0.3);
    emptied = now;
    LiveOn(0.3);
    EXPECT_EQ(loan->remaining, 49'000);
}

TEST_F(TickTest, TheSummaryWaitsForBetsThatTheServersCopyLacks) {
    GenMatch(now);
    auto& match = *S->matches[0];
    match.sport = 0;
    for (int pick : {0, 1, 2}) ASSERT_EQ(PlaceBet(match, Outcome, pick, 1000), "");  // one of them wins
    bool copied = false;
    Hooks::InCopy = [&](auto) { return copied; };
    // Measured after the stakes are paid, so the difference later is what the winning bet brought,
    // without the 3000 that were staked.
    const int64_t before = Money();
    LiveOn(10 * Data::DaySec);
    LiveOn(3);
    EXPECT_EQ(Summaries(), 0);
    copied = true;
    LiveOn(0.3);
    ASSERT_EQ(Summaries(), 1);
    EXPECT_NE(Money(), before);
    EXPECT_NE(S->notes[0]->text.find(Fmt::Rub(std::abs(Money() - before))), std::string::npos)
        << S->notes[0]->text;
    // The hook refers to the local variable copied, and the fixture's destructor doesn't reset
    // this one.
    Hooks::InCopy = [](auto) { return true; };
}

TEST_F(TickTest, RunsAtMostFiveTimesASecondAndOnlyForPlayersKnownToTheServer) {
    LiveOn(1);
    const double last = S->lastTick;
    LiveOn(0.1);
    EXPECT_EQ(S->lastTick, last);
    // 0.25 seconds since the last run, more than the fifth of a second that has to pass; the 0.1
    // before was too little.
    LiveOn(0.15);
    EXPECT_EQ(S->lastTick, now);
    LiveOn(-5);  // a clock that went back runs at once
    EXPECT_EQ(S->lastTick, now);

    Hooks::HasProfile = [] { return false; };
    LiveOn(1);
    EXPECT_NE(S->lastTick, now);
    Hooks::HasProfile = [] { return true; };
}

TEST_F(TickTest, LapsedOffersGoUnlessADealIsUnderWay) {
    for (int stage : {0, 1, 2}) {
        auto offer = std::make_shared<SaleOffer>();
        offer->stage = stage;
        offer->expires = now + 5;
        S->offers.push_back(offer);
    }
    LiveOn(4);
    EXPECT_EQ(S->offers.size(), 3u);
    // Six seconds in all, one past the expiry. Stages 0 and 1 go, while stage 2 stays although its
    // time is up as well.
    LiveOn(2);
    ASSERT_EQ(S->offers.size(), 1u);
    EXPECT_EQ(S->offers[0]->stage, 2);
}

TEST_F(TickTest, AVipPlayerOwesNothing) {
    auto car = AddCar();
    car->taxDebt = 100;
    car->osagoUntil = now + 100;
    S->fines.push_back(std::make_shared<Fine>());
    LiveOn(4);
    // The same tick without VIP leaves the fine in place, so it is the status that clears it below
    // and not the passing of time.
    EXPECT_EQ(S->fines.size(), 1u);
    vip = true;
    LiveOn(4);
    EXPECT_TRUE(S->fines.empty());
    EXPECT_EQ(car->taxDebt, 0);
    EXPECT_EQ(car->osagoUntil, now + 108000);
}

// The device's clock was a day ahead when the game was played last.
TEST_F(TickTest, ARecordFromTheFutureComesBack) {
    const double ahead = 86400;
    auto car = AddCar();
    S->startTime = now - 300 * 10;
    // Ten days of 300 seconds since the start make this day 11, and 86400 / 300 = 288 more were
    // lived on the wrong clock.
    S->lastDay = 11 + 288;
    S->lastTick = now + ahead;
    S->jailUntil = now + ahead + 600;  // ten minutes to go
    car->boughtAt = now - 5000;
    car->busyUntil = now + ahead + 50;
    car->opAt = {now + ahead - 1, 17};
    S->notes[0]->time = now + ahead - 100;

    FixTimeTravel(now);
    EXPECT_EQ(S->lastTick, now);
    // Ends that lie ahead are moved back by the whole day, so that the time left stays the same:
    // ten minutes in jail, 50 seconds for the car.
    EXPECT_NEAR(S->jailUntil, now + 600, 1);
    EXPECT_NEAR(car->busyUntil, now + 50, 1);
    EXPECT_EQ(car->boughtAt, now - 5000);
    // Moments that have passed are treated differently: one in the future is cut to now, not moved
    // to a second ago, and the old 17 is kept.
    EXPECT_EQ(car->opAt, (std::vector<double>{now, 17}));
    EXPECT_EQ(S->notes[0]->time, now);
    // lastDay is kept and the start time has to give way, so that the days already lived aren't
    // charged again.
    EXPECT_EQ(Day(), S->lastDay);  // no day is lived twice
    EXPECT_EQ(S->lastDay, 11 + 288);
}

TEST_F(TickTest, ImpossibleTermsAreCut) {
    auto car = AddCar();
    car->plateFresh = int64_t(now) + 1000000;
    S->jailUntil = now + 30 * 86400;
    S->crimeCdUntil = now + 1000;
    S->startTime = 0;
    S->lastDay = 4;
    // NaN fails every ordinary comparison, so a check for too low or too high alone would let it
    // through. Values beyond the range become 0, not the nearest limit.
    for (float heat : {140.0f, -1.0f, NAN}) {
        S->heat = heat;
        FixTimeTravel(now);
        EXPECT_EQ(S->heat, 0);
    }
    // FixTimeTravel has run three times by now, so the exact limits also show that a repeated
    // repair changes nothing more.
    EXPECT_EQ(S->jailUntil, now + 7 * 86400);
    EXPECT_EQ(S->crimeCdUntil, now + 300);
    EXPECT_EQ(car->plateFresh, int64_t(now) + 86400);
    // A start time of 0 would make today a huge day number, and a great many days would be due at
    // once. The start is moved so that today is the last day lived.
    EXPECT_EQ(Day(), 4);
}

}  // namespace
