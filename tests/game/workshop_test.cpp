/*
 * Tests what can be done to a car in the garage or at the service station, and when it is refused.
 * Work started through StartOp takes the money at once and keeps the car busy until `busyUntil`; a
 * later Tick applies the result and sends the note. The fixture gives plenty of money, the highest
 * garage and tools, so that a refusal comes from the rule under test. Do runs work to its end,
 * while Start leaves the clock alone.
 */
#include "Game/Cars/Workshop.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/Garage.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

// The values are indexes into Data::Ops(), so their order must stay that of the table.
enum Op { Wash, Service, Suspension, Polish, Electrics, Body, Engine_, Paint, Chip };

class WorkshopTest : public World {
  protected:
    WorkshopTest() {
        S->account = 100'000'000;
        S->cards.clear();  // no cashback
        S->garage = 5;
        for (int32_t tool = 0; tool < 8; tool++) S->tools.push_back(tool);
        car = AddCar();
        car->mileage = car->realMileage = 50'000;
        S->notify138 = true;  // else the first tick mutes most notes
    }
    // The hooks outlive a test, so a discount or quick repair set in one must not reach the next.
    ~WorkshopTest() override {
        Hooks::ClubRepairs = [] { return 0; };
        Hooks::QuickRepair = [] { return false; };
    }
    Refusal Start(Op op) { return StartOp(*car, Data::Ops()[op]); }
    Refusal Do(Op op) {
        // A refusal returns before the clock is touched. Otherwise time jumps to the end of the
        // work, and one tick must leave the car idle.
        if (auto why = Start(op); !why.empty()) return why;
        now = car->busyUntil;
        Tick();
        EXPECT_EQ(car->state, CarState::Idle);
        return {};
    }
    std::shared_ptr<Car> car;
};

TEST_F(WorkshopTest, OnlyWhatHelpsIsDone) {
    struct {
        float cond;
        int32_t km;
        Op op;
        const char* why;
    } const cases[] = {
        {60, 50'000, Wash, "Этим уже не улучшить (максимум 50%)"},
        {70, 50'000, Engine_, "Мотор живой: капремонт нужен после 120 000 км или при состоянии ниже 60%"},
        {70, 120'000, Engine_, ""},
        {95, 120'000, Engine_, "Этим уже не улучшить (максимум 95%)"},
        {59, 50'000, Engine_, ""},
        {90, 50'000, Paint, "Краска в норме: покраска нужна при состоянии ниже 85%"},
        {50, 0, Chip, "Сначала отремонтируйте (от 60%)"},
        {60, 0, Chip, ""},
        {72, 30'000, Suspension, "Подвеска в порядке: нужна после 40 000 км или при состоянии ниже 70%"},
    };
    // Rows do not depend on each other, as condition and both odometers are set each time. Several
    // sit on the limits: 120,000 km is enough for an engine repair, and so is a condition of 59 at
    // 50,000 km.
    for (auto& c : cases) {
        SCOPED_TRACE(Data::Ops()[c.op].name);
        car->cond = c.cond;
        car->mileage = car->realMileage = c.km;
        EXPECT_EQ(OpCheck(*car, Data::Ops()[c.op]), c.why);
    }
}

TEST_F(WorkshopTest, WorkCostsPartsTakesTimeAndImproves) {
    car->cond = 55;
    car->defects = "Стучит двигатель\nСтёрт салон";
    const int64_t before = Money(), cost = OpCost(*car, Data::Ops()[Service]);
    EXPECT_EQ(Start(Service), "");
    EXPECT_EQ(Money(), before - cost);
    EXPECT_EQ(car->invested, cost);
    EXPECT_EQ(Start(Wash), "Машина занята");
    // The work still runs after 11 seconds and is done after 12. It adds 7 points, 55 to 62, and
    // strikes the engine's line out of `defects`.
    now += 11;
    Tick();
    EXPECT_EQ(StateName(*car), "В работе: ТО: масло, фильтры, свечи");
    now += 1;
    Tick();
    EXPECT_EQ(car->cond, 62);
    EXPECT_EQ(car->defects, "Стёрт салон");
    EXPECT_EQ(LastNote(),
              "Работы завершены: " + CarName(*car) + ": ТО: масло, фильтры, свечи. Состояние 62%");
    S->account = S->cash = 0;
    EXPECT_EQ(Start(Polish), "Недостаточно средств");
    EXPECT_EQ(car->state, CarState::Idle);
}

TEST_F(WorkshopTest, WorkIsRepeatedAfterItsTimeOrDistance) {
    car->cond = 40;
    EXPECT_EQ(Do(Wash), "");
    EXPECT_EQ(OpRepeat(*car, Data::Ops()[Wash]),
              "Уже сделано — снова через " + Fmt::Km(1000) + " или 3 игровых дня");
    car->mileage += 1000;
    EXPECT_EQ(Do(Wash), "");
    // A game day is 300 seconds. After 2.5 of the 3 days half a day is left, which the message
    // rounds up to 1.
    now += 300 * 2.5;
    EXPECT_EQ(Start(Wash), "Уже сделано — снова через " + Fmt::Km(1000) + " или 1 игровой день");
    now += 300;
    EXPECT_EQ(Do(Wash), "");
    EXPECT_EQ(Do(Service), "");
    // Time alone does not make a service due again: after 1,000 game days it still waits for the
    // distance.
    now += 300 * 1000;
    EXPECT_EQ(Start(Service), "Уже сделано — снова через " + Fmt::Km(10'000));
    car->mileage -= 20'000;  // the odometer lies; the workshop knows better
    // The service was done at 51,000 km, so 9,999 of the 10,000 are driven and 1 remains, though
    // the odometer was set back.
    car->realMileage = 60'999;
    EXPECT_EQ(Start(Service), "Уже сделано — снова через " + Fmt::Km(1));

    // Condition goes back under the limit of a wash, and the distance makes it due again. With the
    // earlier work that is 49 entries, of which the three lists keep 40, the newest last.
    for (int i = 0; i < 45; i++) {
        car->cond = 40;
        car->realMileage += 1000;
        EXPECT_EQ(Do(Wash), "");
    }
    EXPECT_EQ(car->opIds.size(), 40u);
    EXPECT_EQ(car->opKm.size(), 40u);
    EXPECT_EQ(car->opAt.size(), 40u);
    EXPECT_EQ(car->opKm.back(), RealKm(*car));
}

TEST_F(WorkshopTest, ChipTuningHasThreeStages) {
    for (int stage = 1; stage <= 3; stage++) {
        EXPECT_EQ(Do(Chip), "");
        EXPECT_EQ(car->stage, stage);
    }
    EXPECT_EQ(Start(Chip), "Максимальный Stage");
    EXPECT_TRUE(car->opIds.empty());
    EXPECT_EQ(LastNote(), "Чип-тюнинг готов: " + CarName(*car) + ": Stage 3");
}

TEST_F(WorkshopTest, TheServiceStationNeedsNoTools) {
    const auto& full = Data::Sto()[2];
    car->cond = 38;
    const int64_t price = StoCost(*car, full);
    EXPECT_NEAR(double(price), 0.007 * 60 * double(GoodPrice(car->model, car->year)), 50);
    Hooks::ClubRepairs = [] { return 10; };
    EXPECT_NEAR(double(StoCost(*car, full)), double(price) * 0.9, 51);
    EXPECT_EQ(StartSto(*car, full), "");
    EXPECT_EQ(StartSto(*car, full), "Машина занята");
    EXPECT_EQ(car->busyUntil, now + 300);  // a car under 150,000 roubles
    // Skipping more than the 300 seconds left stops at one second, so the work is still finished
    // by a tick.
    SkipSto(*car, 600);
    EXPECT_EQ(car->busyUntil, now + 1);
    now += 1;
    Tick();
    EXPECT_EQ(car->cond, 98);
    EXPECT_EQ(car->defects, "Без существенных замечаний");
    EXPECT_EQ(S->notes[0]->app, int32_t(AppId::Sto));
    EXPECT_EQ(StartSto(*car, full), "Этой услугой уже не улучшить");
    car->cond = 97;
    // One point at 0.7% would be about 1,000 at most for a car this cheap, so 3000 is the least a
    // visit costs.
    EXPECT_EQ(StoCost(*car, full), 3000);
}

TEST_F(WorkshopTest, DearCarsStayAtTheStationForAnHour) {
    auto dearest = std::ranges::max_element(Data::Cars(), {}, &CarModel::p1);
    auto car = AddCar(int32_t(dearest - Data::Cars().begin()));
    EXPECT_EQ(StoSeconds(*car, Data::Sto()[2]), 3600);
    EXPECT_EQ(StoSeconds(*car, Data::Sto()[0]), 2520);
    Hooks::QuickRepair = [] { return true; };
    EXPECT_EQ(StoSeconds(*car, Data::Sto()[0]), 60);
}

TEST_F(WorkshopTest, TheGarageGrowsAndHoldsTools) {
    EXPECT_EQ(UpgradeGarage(), "Максимальный уровень");
    S->garage = 0;
    S->tools.clear();
    EXPECT_EQ(BuyTool(1), "Нужен гараж: Гараж в ГСК");
    // The condition is looked at before the tool, so the missing tool is named only once the work
    // would help.
    EXPECT_EQ(OpCheck(*car, Data::Ops()[Service]), "Этим уже не улучшить (максимум 65%)");
    car->cond = 60;
    EXPECT_EQ(OpCheck(*car, Data::Ops()[Service]), "Нужен инструмент: Набор ключей «Омбра»");
    EXPECT_EQ(UpgradeGarage(), "");
    EXPECT_EQ(LastNote(), "Новый гараж!: Гараж в ГСК: 2 места");
    EXPECT_EQ(BuyTool(1), "");
    EXPECT_EQ(BuyTool(1), "Уже куплено");
    EXPECT_EQ(S->account, 100'000'000 - 150'000 - 15'000);
    S->account = S->cash = 0;
    EXPECT_EQ(UpgradeGarage(), "Недостаточно средств");
    EXPECT_EQ(S->garage, 1);
}

TEST_F(WorkshopTest, ExtrasAddMoreThanTheyCost) {
    for (int32_t i = 0; i < int32_t(Mods().size()); i++) {
        const int64_t value = Value(*car), cost = ModCost(*car, i), gain = ModGain(*car, i);
        EXPECT_GT(gain, cost);
        EXPECT_EQ(InstallMod(*car, i), "");
        EXPECT_EQ(Value(*car), value + gain);
    }
    EXPECT_EQ(ModCount(*car), 12);
    EXPECT_EQ(InstallMod(*car, 3), "Уже установлено");
    car->mods = 0;
    car->state = CarState::Taxi;
    EXPECT_EQ(InstallMod(*car, 3), "Машина занята: Работает в такси");
    S->account = S->cash = 0;
    car->state = CarState::Idle;
    EXPECT_EQ(InstallMod(*car, 0), "Нужно " + Fmt::Rub(ModCost(*car, 0)));
    EXPECT_EQ(InstallMod(*AddCar(58), 0), "Только для легковых машин");
}

// A dialog may stay open while the car is sold, or while the server decides about an offer of it.
TEST_F(WorkshopTest, NothingBeginsWithACarThatIsGoneOrOffered) {
    const int64_t before = Money();
    for (bool gone : {false, true}) {
        // The offer is withdrawn before the car is removed, so the second round meets only NoCar.
        // The fixture's pointer keeps the removed car alive for the calls.
        SetOffered(car->id, !gone);
        if (gone) RemoveCar(*car);
        const char* why = gone ? NoCar : OfferedWhy;
        car->cond = 40;
        EXPECT_EQ(Start(Wash), why);
        EXPECT_EQ(StartSto(*car, Data::Sto()[2]), why);
        EXPECT_EQ(InstallMod(*car, 0), why);
    }
    EXPECT_EQ(Money(), before);
    EXPECT_EQ(car->state, CarState::Idle);
}

// Bays are numbered over the ordinary cars; a lorry among them stays where it is.
TEST_F(WorkshopTest, CarsChangeTheirBays) {
    S->cars.clear();
    const auto lorry = ModelByName("ГАЗон Next");
    auto a = AddCar(), b = AddCar(), heavy = AddCar(lorry), c = AddCar(), d = AddCar();
    auto order = [&] {  // without the lorry
        std::string letters;
        for (auto& car : S->cars)
            if (car != heavy) letters += car == a ? 'a' : car == b ? 'b' : car == c ? 'c' : 'd';
        return letters;
    };
    struct {
        std::shared_ptr<Car> car;
        int32_t to;
        const char* order;
    } const cases[] = {{d, 1, "adbc"},  {d, 3, "abcd"}, {a, 99, "bcda"},
                       {a, -5, "abcd"}, {b, 1, "abcd"}, {heavy, 0, "abcd"}};
    // The moves build on each other, starting from abcd. Targets out of range end at the nearest
    // bay, 99 at the last and -5 at the first, and a move of the lorry changes nothing among the
    // others.
    for (auto& test : cases) {
        MoveBay(*test.car, test.to);
        EXPECT_EQ(order(), test.order);
    }
}

}  // namespace
