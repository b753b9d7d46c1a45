/*
 * Tests tuning from buying the equipment to the way a car drives. The first test pays for the
 * tools and raises one car level by level through Tune, comparing the account with TuneCost each
 * time. The other two leave money out: they set condition and tuning levels on the car itself, or
 * take finished models, and compare the figures of PerfOf, Rating and RacePerf.
 */
#include "Game/Cars/Tuning.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Cars/Performance.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "world.h"

using namespace Game;

namespace {

using TuningTest = World;

TEST_F(TuningTest, EveryBranchHasItsEquipmentAndFiveLevels) {
    // Without cards or cash, what is paid comes from the account to the last rouble.
    S->cards.clear();
    S->cash = 0;
    S->garage = 3;
    auto car = AddCar();
    EXPECT_EQ(Tune(*car, 5), "Нужно оборудование: Станок ЧПУ и карбоновый цех");
    EXPECT_EQ(BuyTuneTool(5), "Нужен гараж уровня «Тюнинг-ателье»");
    // The tool costs 4,500,000, so this is 100,000 short.
    S->account = 4'400'000;
    S->garage = 4;
    EXPECT_EQ(BuyTuneTool(5), "Не хватает " + Fmt::Rub(100'000));
    S->account = 100'000'000;
    for (int32_t branch = 0; branch < 6; branch++) {
        EXPECT_EQ(BuyTuneTool(branch), "");
        EXPECT_EQ(BuyTuneTool(branch), "Уже есть");
        EXPECT_EQ(TuneCost(*car, branch), int64_t(40'000 * TuneK()[size_t(branch)]));  // a cheap car
        for (int32_t level = 1; level <= 5; level++) {
            // Read anew before each level, because the price may change once a level is in.
            const int64_t cost = TuneCost(*car, branch), account = S->account;
            EXPECT_EQ(Tune(*car, branch), "");
            EXPECT_EQ(S->account, account - cost);
            EXPECT_EQ(TuneLevel(*car, branch), level);
        }
        EXPECT_EQ(Tune(*car, branch), "Максимальный уровень");
    }
    EXPECT_EQ(TuneLevels(*car), 30);
    EXPECT_EQ(S->txns[0]->title, "Тюнинг (Облегчение 5): " + CarName(*car));
}

TEST_F(TuningTest, PowerWeightAndConditionDecideHowACarDrives) {
    CarModel sedan("Седан", "", CarModel::Economy, CarModel::Sedan, 2000, 2001, 1, 1, 100, 0, 0);
    sedan.custom = true;  // no row of the table that others count
    auto car = AddCar(Data::AddCar(sedan));
    car->cond = 100;
    const Perf stock = PerfOf(*car);
    EXPECT_EQ(stock.weight, 1500);
    EXPECT_NEAR(stock.accel, 12.34, 0.005);
    EXPECT_EQ(stock.top, 191);
    EXPECT_EQ(stock.handling, 38);
    EXPECT_EQ(Rating(stock), 304);
    car->cond = 0;
    EXPECT_EQ(PerfOf(*car).hp, 82);
    // Condition 90 already gives the full 100, so wear takes its toll only further down.
    car->cond = 90;
    EXPECT_EQ(PerfOf(*car).hp, 100);
    car->tLight = 5;
    EXPECT_EQ(PerfOf(*car).weight, 1238);  // 1237.5, to even
    EXPECT_LT(PerfOf(*car).accel, stock.accel);
    car->tEng = car->tTurbo = car->tTrans = car->tSusp = car->tTires = 5;
    EXPECT_EQ(PerfOf(*car).hp, 185);
    EXPECT_GT(Rating(PerfOf(*car)), Rating(stock) + 100);
}

TEST_F(TuningTest, GoldEditionsShowAllTheyCanInRaces) {
    for (int32_t model = Data::GoldFrom; model <= Data::GoldTo; model++) {
        auto car = AddCar(model);
        const Perf road = PerfOf(*car), race = RacePerf(*car);
        EXPECT_GE(road.accel, 0.6f);
        EXPECT_LE(race.accel, road.accel);
        // On the road handling stops at 100; RacePerf goes past that limit.
        EXPECT_LE(road.handling, 100);
        EXPECT_GT(race.handling, 100);
        EXPECT_LE(race.top, 3000);
    }
}

}  // namespace
