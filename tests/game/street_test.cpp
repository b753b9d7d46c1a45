// Crimes, what they bring and what they cost: the chase, raids, jail, the record, money and cars made clean.
#include <cmath>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Save/Repair.h"
#include "Game/Street/Crimes.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Street/JailWork.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "Game/Trade/Buyout.h"
#include "world.h"

using namespace Game;

namespace {

// These names stand for row numbers of Crimes(), from Petrol at 0 to Collectors at 6. Commit uses
// them as an index and one test counts through them, so their order must follow the table.
enum Crimes_ { Petrol, Ram, Kiosk, Papers, YardCar, PremiumCar, Collectors };

// Starts a test with 100,000 in cash and an empty account, so that S->cash - 100'000 is what a
// crime brought. Commit leads to either outcome of a crime; the tests then go on from there.
class Street : public World {
  protected:
    Street() {
        S->lastTick = now;
        S->account = 0;
        S->cash = 100'000;
    }

    // Makes one jump and one Tick, however long the time: Pass(100'000) is a single long absence
    // and not many short steps.
    void Pass(double seconds) {
        now += seconds;
        Tick();
    }
    // Plays the crime until it ends, or until the police notice.
    void Commit(int32_t crime, bool noticed) {
        // With this level and these tools StartCrime refuses none of the seven crimes.
        S->level = 20;
        S->crimeTools = {0, 1, 2, 3, 4, 5, 7, 8};
        // Tries the seeds 1, 2, 3 and so on until one gives the wanted outcome. There is no upper
        // bound, so the outcome must be possible for that crime.
        for (int32_t seed = 1;; seed++) {
            // Heat raises the chance of being noticed, and the try before has added some.
            S->heat = 0;
            S->crimeCdUntil = 0;
            // Puts the next search far beyond the crime, so that no raid mixes with its outcome.
            S->raidNext = now + 1e6;
            ASSERT_EQ(StartCrime(crime), "");
            // The seed is set after StartCrime, so the outcome depends on it alone and not on
            // numbers drawn at the start.
            R = Engine::Random(seed);
            Pass(Data::At(Crimes(), crime).seconds);
            if (Fleeing() == noticed) return;
            // Undoes a try with the wrong outcome. This also empties the garage, so a test that
            // needs its own cars must put them back after Commit.
            S->crime = -1;
            S->chaseAt = 0;
            S->cars.clear();
            S->cash = 100'000;
            S->dirtyCash = 0;
        }
    }
    std::shared_ptr<Car> AddStolen() {
        auto car = AddCar();
        car->stolen = true;
        car->pts = Car::NoTitle;
        return car;
    }
};

TEST_F(Street, ToolsAndFameDecideHowRiskyACrimeIs) {
    // Tool 9 takes 0.05 off Petrol (0.202 to 0.152), and tools 5 and 6 together take 0.10 off
    // YardCar (0.68 to 0.58). Even heat 100 with 40 jail terms leaves one chance in twenty.
    EXPECT_FLOAT_EQ(CrimeChance(Petrol), 0.202f);
    EXPECT_FLOAT_EQ(CrimeChance(YardCar), 0.68f);
    S->crimeTools = {5, 6};
    EXPECT_FLOAT_EQ(CrimeChance(YardCar), 0.58f);
    S->crimeTools = {9};
    EXPECT_FLOAT_EQ(CrimeChance(Petrol), 0.152f);
    S->heat = 100;
    S->jailCount = 40;
    EXPECT_FLOAT_EQ(CrimeChance(Petrol), 0.95f);
}

TEST_F(Street, CrimesAreNoticedAsOftenAsTheirCardSays) {
    // With 3,000 tries the measured share strays by about 0.009 at most as its standard deviation,
    // so the 0.04 allowed below is more than four of them.
    constexpr int32_t times = 3000;
    S->level = 20;
    S->crimeTools = {0, 1, 2, 3, 4, 5, 7, 8};
    for (int32_t crime = Petrol; crime <= Collectors; crime++) {
        float told = 0;
        int32_t noticed = 0;
        for (int32_t i = 0; i < times; i++) {
            S->heat = 30;
            S->crimeCdUntil = S->chaseAt = 0;
            S->raidNext = now + 1;
            S->crime = -1;
            told = CrimeChance(crime);
            ASSERT_EQ(StartCrime(crime), "");
            // Ends the crime at once without moving the clock; TickCrime then decides whether it
            // was noticed.
            S->crimeUntil = now;
            TickCrime(now);
            noticed += Fleeing();
            S->cars.clear();
        }
        EXPECT_NEAR(static_cast<float>(noticed) / times, told, 0.04f) << crime;
    }
}

TEST_F(Street, RefusesWhoCannotGoOut) {
    // Registers a new player for each case, so that an obstacle from one case cannot hide the
    // next. The tool is given before set() runs, which leaves set() the last word.
    const auto why = [](auto set, int32_t crime = Petrol) {
        Game::Register("Иванов", "Пётр", "Ильич", 3, 0, "");
        S->crimeTools = {0};
        set();
        return CrimeCheck(crime);
    };
    EXPECT_EQ(why([] {}), "");
    EXPECT_EQ(why([&] { S->jailUntil = now + 5; }), "Вы под стражей");
    EXPECT_EQ(why([&] { S->travelUntil = now + 5; }), "Вы в дороге");
    // A crime is running from row 0 upwards; -1 stands for none.
    EXPECT_EQ(why([] { S->crime = 0; }), "Уже на деле");
    EXPECT_EQ(why([&] { S->crimeCdUntil = now + 65; }), "Залегли на дно: ещё 1:05");
    // The rest is over at the very second it names, so a time equal to now no longer refuses.
    EXPECT_EQ(why([&] { S->crimeCdUntil = now; }), "");
    EXPECT_EQ(why([] {}, Kiosk), "Нужен уровень 3");
    EXPECT_EQ(why([] { S->heat = 85; }), "Слишком большой розыск — заляг на дно");
    // The level is asked before the tools: the case with Kiosk above stops at the level, and only
    // at level 3 does the missing tool come up.
    EXPECT_EQ(why([] { S->level = 3; }, Kiosk), "Нужно: Балаклава и перчатки");
}

TEST_F(Street, ToolsArePaidFromCashFirst) {
    S->account = 265'000;
    EXPECT_EQ(BuyCrimeTool(0), "");
    // The 3,500 for tool 0 come out of the cash, although the account holds more.
    EXPECT_EQ(S->cash, 96'500);
    EXPECT_EQ(BuyCrimeTool(0), "Уже есть");
    EXPECT_EQ(BuyCrimeTool(8), "");
    EXPECT_LT(S->account, 10'000);
    EXPECT_EQ(BuyCrimeTool(5), "Недостаточно средств");
    EXPECT_EQ(S->crimeTools, (std::vector{0, 8}));
}

TEST_F(Street, LootIsDirtyAndARestFollows) {
    Commit(Petrol, false);
    const int64_t loot = S->cash - 100'000;
    EXPECT_TRUE(loot >= 4'100 && loot <= 12'500) << loot;
    EXPECT_EQ(loot % 100, 0);
    EXPECT_EQ(S->dirtyCash, loot);
    EXPECT_EQ(S->crimeCdUntil, now + 300);
    EXPECT_EQ(S->statCrimes, 1);
    EXPECT_TRUE(S->crimeLog.starts_with("Слить бензин|+"));
    EXPECT_FLOAT_EQ(S->heat, 4);
    Pass(120);
    // Heat cools by one point in these two minutes, from 4 to 3.
    EXPECT_FLOAT_EQ(S->heat, 3);
}

TEST_F(Street, LootAndCarsTakenApartCountAsEarned) {
    Commit(Petrol, true);
    // Tries that Commit threw away may have added to this total, so it starts again from zero
    // together with earned.
    S->statCrimeLoot = 0;
    int64_t earned = 0;
    // Puts a counter in place of the hook and keeps the former one. It must be put back at the
    // end, because the counter refers to a local variable of this test.
    const auto none = std::exchange(Hooks::Stat, [&](auto& kind, int64_t amount) {
        if (kind == "earn") earned += amount;
    });
    ChaseResult(true);
    const int64_t loot = S->cash - 100'000;
    EXPECT_GT(loot, 0);
    EXPECT_EQ(earned, loot);
    EXPECT_EQ(Chop(*AddStolen()), "");
    EXPECT_GT(S->cash - 100'000, loot);
    EXPECT_EQ(earned, S->cash - 100'000);
    // Laundering and depositing only move money. If either reported it as earned, the sum would
    // pass statCrimeLoot below.
    Launder(S->dirtyCash);
    Deposit(S->cash);
    EXPECT_EQ(earned, S->statCrimeLoot) << "it is the same money";
    Hooks::Stat = none;
}

TEST_F(Street, AChaseWaitsForItsOutcome) {
    Commit(Petrol, true);
    const int64_t before = S->cash;
    // Heat, a search that is due and a stolen car would together allow a raid; the open chase has
    // to hold it off.
    S->heat = 100;
    S->raidNext = 0;
    AddStolen();
    Pass(100'000);  // the phone was off
    EXPECT_TRUE(Fleeing());
    EXPECT_FALSE(Jailed());
    EXPECT_EQ(S->cash, before);
    ChaseResult(true);
    // Petrol brings 12,500 at most. 85 % of that is 10,625, and the limit is the next full
    // hundred.
    EXPECT_TRUE(S->cash > before && S->cash <= before + 10'700);  // 85 % of the loot
    EXPECT_EQ(S->statEscapes, 1);
    const int64_t after = S->cash;
    // The chase is over, so a second report of its outcome must not pay again.
    ChaseResult(true);
    EXPECT_EQ(S->cash, after);
}

TEST_F(Street, CaughtMeansJailAndAllThatIsIllegal) {
    AddStolen();
    auto clean = AddCar();
    Commit(Petrol, true);
    // Commit may have emptied the garage on the way, so both cars are set here.
    S->cars = {AddStolen(), clean};
    S->dirtyCash = 40'000;
    S->job = 1;
    ChaseResult(false);
    EXPECT_EQ(S->jailUntil, now + 3600);
    EXPECT_EQ(S->jailWhy, "Слить бензин");
    // Of the 100,000 in hand the 40,000 of dirty cash are taken and the clean 60,000 stay.
    EXPECT_EQ(S->cash, 60'000);
    EXPECT_EQ(S->cars, (List<Car>{clean}));
    EXPECT_TRUE(S->crimeTools.empty() && S->crime < 0 && S->job < 0 && S->chaseAt == 0);
    EXPECT_EQ(RecordLeft(), 27'000);
    JailSkip(600);
    EXPECT_EQ(S->jailUntil, now + 3000);
    JailSkip(6000);
    // The skip is longer than the 3,000 seconds left. One second remains, so the clock ends the
    // term and not the skip.
    EXPECT_EQ(S->jailUntil, now + 1);
}

TEST_F(Street, StolenCarsNeedAPlace) {
    Commit(YardCar, false);
    ASSERT_EQ(S->cars.size(), 1u);
    const auto& car = *S->cars[0];
    EXPECT_TRUE(car.stolen && car.pts == Car::NoTitle && M(car).p1 < 12'500'000 && M(car).excl == 0);
    Commit(PremiumCar, false);
    EXPECT_GT(M(*S->cars.back()).cls, 1);
    while (FreeSlots() > 0) AddCar();
    const auto full = S->cars.size();
    const int64_t before = S->cash;
    // Repeats the theft with a full garage until it brings a car or money. Noticed tries are wiped
    // by the resets inside, and the fixed seed makes the run repeatable.
    for (R = Engine::Random(1); S->cars.size() == full && S->cash == before;) {
        S->crimeCdUntil = 0;
        S->heat = 0;
        S->crime = -1;
        S->chaseAt = 0;
        ASSERT_EQ(StartCrime(YardCar), "");
        // This must be long enough for YardCar to end; otherwise the next round would cancel it
        // and the loop would see no result.
        Pass(45);
    }
    EXPECT_EQ(S->cars.size(), full);
    EXPECT_GT(S->cash, before);  // taken apart at once
    EXPECT_EQ(S->dirtyCash % 1000, (S->cash - 100'000) % 1000);
}

TEST_F(Street, RaidsNeedAttentionAndEvidence) {
    const auto search = [&](float heat, auto prepare) {
        Game::Register("Иванов", "Пётр", "Ильич", 3, 0, "");
        prepare();
        // Dirty money counts only as far as there is cash in hand, so the cash has to cover what
        // prepare() called dirty.
        S->cash += 100'000;
        // Makes a search due again after each round until the player is jailed or the heat falls,
        // which is the sign of a search without a find. The limit on the clock ends a run in which
        // neither happens.
        for (R = Engine::Random(3); !Jailed() && now < 1.9e9 && S->heat >= 0; S->raidNext = 0) {
            S->heat = heat;
            S->lastTick = now += 60;
            TickCrime(now);
            if (S->heat < heat || heat < 35) break;  // they found nothing, or never come
        }
        return Jailed() ? S->jailWhy : "";
    };
    EXPECT_EQ(search(34.9f, [&] { AddStolen(); }), "");
    EXPECT_EQ(search(100, [] {}), "");
    // A search that finds nothing takes 12 points off the heat.
    EXPECT_FLOAT_EQ(S->heat, 88);
    EXPECT_EQ(search(100, [&] { AddStolen(); }), "Обыск: найдена угнанная машина");
    // Both kinds of evidence are there, and the forged title is named before the cash.
    EXPECT_EQ(search(100,
                     [&] {
                         AddCar()->pts = Car::Forged;
                         S->dirtyCash = 50'000;
                     }),
              "Обыск: поддельный ПТС");
    EXPECT_EQ(search(100, [] { S->dirtyCash = 30'001; }), "Обыск: наличные неясного происхождения");
    // Exactly 30,000 is still let pass; one rouble more was evidence in the case above.
    EXPECT_EQ(search(100, [] { S->dirtyCash = 30'000; }), "");
}

TEST_F(Street, LaunderingCostsAShareAndMakesTheRestClean) {
    S->dirtyCash = 9'999;
    EXPECT_EQ(Launder(50'000), "Отмыть можно от 10 000 ₽ чёрных наличных");
    S->dirtyCash = 10'000;
    S->heat = 2;
    EXPECT_EQ(Launder(50'000), "");
    // Only the 10,000 that are dirty get laundered, not the 50,000 asked for. The fee is 30 %, or
    // 3,000.
    EXPECT_EQ(S->cash, 97'000);
    EXPECT_EQ(S->dirtyCash, 0);
    EXPECT_EQ(S->heat, 0);
    vip = true;
    S->dirtyCash = 60'000;
    EXPECT_EQ(Launder(10'000), "");
    // A VIP pays 25 %: 2,500 for 10,000.
    EXPECT_EQ(S->cash, 94'500);
    EXPECT_EQ(S->dirtyCash, 50'000);
    S->cash = 20'000;
    EXPECT_EQ(DirtyInHand(), 20'000);  // the clean part was spent first
}

TEST_F(Street, ALegalizedCarIsLikeAnyOther) {
    auto car = AddStolen();
    const int64_t fee = LegalFee(*car);
    S->cash = 0;
    EXPECT_EQ(Legalize(*car), "Нужно " + Fmt::Rub(fee));
    S->account = fee;
    car->state = CarState::Work;
    EXPECT_TRUE(Legalize(*car).starts_with("Машина занята: "));
    car->state = CarState::Idle;
    EXPECT_EQ(Legalize(*car), "");
    EXPECT_LT(S->account, fee / 10);
    EXPECT_TRUE(!car->stolen && car->pts == Car::Duplicate);
    EXPECT_EQ(car->invested, fee);
    EXPECT_FLOAT_EQ(S->heat, 10);
    EXPECT_EQ(Legalize(*car), "С документами всё в порядке");
    // The car still exists through the pointer but is no longer in the player's list, and that
    // list decides.
    S->cars.clear();
    car->stolen = true;
    EXPECT_EQ(Legalize(*car), "Машины больше нет");
}

TEST_F(Street, NothingSaysOfALegalCarThatItIsStolen) {
    auto car = AddStolen();
    S->account = 100'000'000;
    const auto told = car->defects = std::string("Стёрт салон") + StolenRemark;
    // The remark has to survive the repair while the car is stolen, and go once the car is legal,
    // as the end of this test shows.
    FixNulls();  // as at every start
    EXPECT_EQ(car->defects, told);
    EXPECT_EQ(Legalize(*car), "");
    EXPECT_EQ(car->defects, "Стёрт салон");
    car->defects = told;  // an older game has left it
    FixNulls();
    EXPECT_EQ(car->defects, "Стёрт салон");
}

TEST_F(Street, FiveAdvertsClearTheRecord) {
    RecordAdWatched();
    EXPECT_EQ(S->recordAds, 0);
    Detain("Проба");
    RecordAdWatched();
    EXPECT_EQ(S->recordAds, 0);  // not in jail
    S->jailUntil = 0;
    S->bankruptUntil = now + 500;
    // The fourth advert still leaves the record; the fifth removes it.
    for (int i = 0; i < 4; i++) RecordAdWatched();
    EXPECT_TRUE(HasRecord());
    RecordAdWatched();
    EXPECT_FALSE(HasRecord());
    EXPECT_EQ(S->bizBanUntil, now + 500);  // the bankruptcy's own ban stays
    // A ban that ends within the bankruptcy is not counted as time left of a record.
    S->bizBanUntil = now + 400;
    EXPECT_EQ(RecordLeft(), 0);
}

// However few pictures a second the phone draws, half a minute of work is half a minute.
TEST_F(Street, JailWorkPaysWhatItSays) {
    Jail(60, "Проба");
    for (float frame : {1 / 30.0f, 0.11f, 1.0f}) {
        SCOPED_TRACE(frame);
        const int64_t before = S->account;
        ASSERT_EQ(JailWork::Start(0), "");
        EXPECT_EQ(JailWork::Start(0), "Уже работаете — осталось 30 с");
        EXPECT_EQ(JailWork::Start(1), "Сначала закончите: мойка полов");
        // The frame that ends the job is not added, so the sum falls short by up to one frame; the
        // 1.1 below covers the longest, of one second.
        float worked = 0;
        while (!JailWork::Work(frame)) worked += frame;
        EXPECT_NEAR(worked, 30, 1.1f);
        EXPECT_EQ(S->account, before + 250);
    }
    EXPECT_EQ(JailWork::ThisTerm().done, 3);
    EXPECT_EQ(JailWork::ThisTerm().earned, 750);
    JailWork::Start(1);
    JailWork::Work(3000);  // the phone slept
    // One huge step does not finish the job: 39 seconds are left although 3,000 were passed in.
    EXPECT_NEAR(JailWork::ThisTerm().left, 39, 0.01f);
    // The term ends in the middle of a job, which is then dropped without pay: the account stays
    // at three times 250.
    S->jailUntil = now;
    while (JailWork::ThisTerm().job >= 0) EXPECT_FALSE(JailWork::Work(1));
    EXPECT_EQ(S->account, 750);
    now += 5;
    Jail(60, "Снова");
    EXPECT_EQ(JailWork::ThisTerm().done, 0);
}

// Also after the program was killed and started again.
TEST_F(Street, AnArrestEndsEverythingElseAndNothingBeginsInJail) {
    S->crimeTools = {0};
    ASSERT_EQ(StartJob(0), "");
    ASSERT_EQ(StartCrime(Petrol), "");
    // Sets the chase by hand, beside a shift and a crime that are both running, so that the arrest
    // has something of each to end.
    S->chaseAt = now;
    SaveNow();
    Load();
    ASSERT_TRUE(Fleeing());
    const int64_t money = Money();
    ChaseResult(false);
    SaveNow();
    Load();
    Pass(3000);  // the shift would be over
    EXPECT_EQ(Money(), money);
    EXPECT_TRUE(S->job < 0 && S->crime < 0 && !Fleeing());
    EXPECT_EQ(StartJob(0), "Вы под стражей");
    EXPECT_EQ(StartCrime(Petrol), "Вы под стражей");
    // Together with the 3,000 seconds above this makes 3,700, just past the hour in jail.
    Pass(700);
    EXPECT_FALSE(Jailed());
    EXPECT_EQ(StartJob(0), "");
}

}  // namespace
