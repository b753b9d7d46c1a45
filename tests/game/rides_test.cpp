// The player as a driver: shifts through the city, and what a ride pays and costs.
#include "Game/Transport/Rides.h"

#include "Game/Cars/Workshop.h"
#include "Game/Map/City.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/Fuel.h"
#include "Game/Transport/TaxiShift.h"
#include "world.h"

using namespace Game;

namespace {

constexpr float Frame = 1.0f / 60;

// Both the streets and the luck come from the seed, so a shift can be repeated exactly.
TaxiShift NewShift(int32_t seed) {
    auto& plan = MapView::Grid(seed);
    return {Streets(plan.streetX, plan.streetY, {400, 400}), Engine::Random(seed)};
}

// Drives the straight way to where the order leads; an idle driver stands still.
int32_t Drive(TaxiShift& shift, float seconds, TaxiShift::News wanted) {
    int32_t heard = 0;
    for (float t = 0; t < seconds; t += Frame) {
        // Only the wanted kind of news is counted. The step comes first, so steering follows the
        // stage it has just led to.
        if (shift.Step(Frame) == wanted) heard++;
        if (shift.Now() == TaxiShift::Stage::Waiting) continue;
        auto& ride = shift.Order();
        const auto goal =
            shift.Board().PlaceOf(shift.Now() == TaxiShift::Stage::Carrying ? ride.drop : ride.pickup);
        const auto way = goal - shift.Place();
        // First along x until within 1 of the goal, then along y. Without this margin the car
        // would keep turning around a goal that it passes between two frames.
        if (std::abs(way.x) > 1)
            shift.Steer(way.x > 0 ? Streets::Right : Streets::Left);
        else if (std::abs(way.y) > 1)
            shift.Steer(way.y > 0 ? Streets::Up : Streets::Down);
    }
    return heard;
}

TEST(TaxiShift, WhoDrivesWellDeliversInTime) {
    for (int32_t seed = 0; seed < 8; seed++) {
        auto shift = NewShift(seed);
        EXPECT_GT(Drive(shift, 300, TaxiShift::News::Delivered), 20) << seed;
        EXPECT_GE(shift.Order().cells, 4);
    }
}

TEST(TaxiShift, WhoStandsStillLosesTheOrder) {
    auto shift = NewShift(1);
    int32_t cancelled = 0;
    // 60 × 60 frames are one minute of play, long enough for two orders to run out.
    for (int32_t i = 0; i < 60 * 60; i++) cancelled += shift.Step(Frame) == TaxiShift::News::Cancelled;
    EXPECT_GE(cancelled, 2);
    // A phone call holds the game up for a minute: that is no minute of waiting.
    while (shift.Now() != TaxiShift::Stage::ToPassenger) shift.Step(Frame);
    // One step of 60 seconds must not use up 60 seconds of the order: time is left, and nothing is
    // reported.
    EXPECT_EQ(shift.Step(60), TaxiShift::News::None);
    EXPECT_GT(shift.TimeLeft(), 0);
}

class Driver : public World {
  protected:
    // Sets up a driver and a car that pass every condition of TaxoCheck, so that each test can
    // break just what it is about.
    Driver() {
        S->lastTick = now;
        S->account = 1'000'000;
        S->region = 0;
        S->bizForm = 1;
        S->energyAt = now;
        car = AddCar(22);
        car->year = 2016;
        car->registered = true;
        car->plateNum = "А001АА";
        car->plateReg = "77";
        car->osagoUntil = now + 1e6;
    }
    std::shared_ptr<Car> car;
};

TEST_F(Driver, WhoMayDrive) {
    EXPECT_EQ(TaxoCheck(*car), "");
    // Each case breaks one condition and mends it before the next, so the reason found can only be
    // its own. Several pairs lie on both sides of a limit: 2009 and 2010, 49.9 and 50.
    const struct {
        const char* why;
        std::function<void()> make, mend;
    } cases[] = {
        {"Нужен статус самозанятого (Zezodezi → Бизнес)", [] { S->bizForm = 0; }, [] { S->bizForm = 1; }},
        {"Машина занята", [&] { BeginShift(*car); }, [&] { EndShift(*car); }},
        {"Машина в другом городе", [&] { car->region = 5; }, [&] { car->region = 0; }},
        {"Агрегатор берёт машины от 2010 года", [&] { car->year = 2009; }, [&] { car->year = 2010; }},
        {"Нужно состояние от 50%", [&] { car->cond = 49.9f; }, [&] { car->cond = 50; }},
        {"Бак почти пуст — заправьтесь на АЗС", [&] { car->fuel = 2; }, [&] { car->fuel = 30; }},
        {"Вы вымотались — кофе на АЗС или отдых", [] { S->driverEnergy = 9; }, [] { S->driverEnergy = 90; }},
    };
    for (auto& c : cases) {
        c.make();
        EXPECT_EQ(TaxoCheck(*car), c.why);
        c.mend();
        EXPECT_EQ(TaxoCheck(*car), "");
    }
}

TEST_F(Driver, ARidePaysAndTiresOnce) {
    const int64_t money = S->account;
    const float fuel = Fuel(*car), energy = Energy();
    const int64_t paid = TaxoRide(*car, 5, false, 4);
    EXPECT_GT(paid, 0);
    EXPECT_EQ(S->account, money + paid);
    EXPECT_EQ(S->driverTrips, 1);
    EXPECT_LT(Fuel(*car), fuel);
    // A ride with these arguments costs 7 points of energy; the margin is for rounding.
    EXPECT_NEAR(Energy(), energy - 7, 0.01);
    EXPECT_LT(TaxoRide(*car, 5, true, 4), paid);

    // A car that was taken away during the ride earns nothing.
    auto gone = car;
    // The pointer keeps the car's record alive although the player no longer has it, as for a ride
    // still under way.
    S->cars.clear();
    const int64_t before = S->account;
    EXPECT_EQ(TaxoRide(*gone, 5, false, 5), 0);
    EXPECT_EQ(S->account, before);
    // The two paid rides above; the one without a car is not counted.
    EXPECT_EQ(S->driverTrips, 2);
}

// The phone slept through the whole shift.
TEST_F(Driver, AForgottenShiftRepairsNothing) {
    // A gain left over from the workshop. If the end of a shift were treated like the end of a
    // repair, it would be added to the condition, and experience might come with it.
    car->busyGain = 20;  // of the last work on it
    const float cond = car->cond;
    const int64_t xp = S->xp;
    BeginShift(*car);
    // Eleven hours pass in a single Tick, which has to end the shift by itself.
    now += 11 * 3600;
    Tick();
    EXPECT_EQ(car->state, CarState::Idle);
    EXPECT_FLOAT_EQ(car->cond, cond);
    EXPECT_EQ(S->xp, xp);
}

}  // namespace
