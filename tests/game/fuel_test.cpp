// Petrol, strength and a clean car: what the filling station sells.
#include "Game/Transport/Fuel.h"

#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "world.h"

using namespace Game;

namespace {

class Station : public World {
  protected:
    Station() {
        S->account = 100'000;
        S->region = 0;
    }
};

TEST_F(Station, TheGradeThatFillsMostOfTheTankCounts) {
    auto car = AddCar(7);
    // The tank starts 60% full, so five units of grade 2 are outweighed by what is already there
    // and the grade stays 1. Asking for 500 only fills it to the brim.
    const float tank = Tank(*car);
    EXPECT_FLOAT_EQ(Fuel(*car), 0.6f * tank);
    EXPECT_EQ(Refuel(*car, 2, 5), "");
    EXPECT_EQ(car->fuelGrade, 1);
    EXPECT_EQ(Refuel(*car, 2, 500), "");
    EXPECT_FLOAT_EQ(Fuel(*car), tank);
    EXPECT_EQ(Refuel(*car, 2, 10), "Бак уже полный");
    // With 2 left and 20 added, 20 of 22 are the new grade, so now the grade changes.
    car->fuel = 2;
    EXPECT_EQ(Refuel(*car, 2, 20), "");
    EXPECT_EQ(car->fuelGrade, 2);
    EXPECT_FLOAT_EQ(FuelFareK(*car), 1.06f);

    // Kept before the account is emptied; being under 100'000 it proves the fills were charged.
    // The closing 22 proves that the refusals added no fuel.
    const int64_t before = S->account;
    car->region = 5;
    EXPECT_EQ(Refuel(*car, 0, 10), "Машина в другом городе");
    car->region = 0;
    S->account = S->cash = 0;
    EXPECT_EQ(Refuel(*car, 0, 10), "Недостаточно средств");
    EXPECT_LT(before, 100'000);
    EXPECT_FLOAT_EQ(Fuel(*car), 22);
}

TEST_F(Station, StrengthComesBackOnce) {
    S->driverEnergy = 20;
    S->energyAt = now;
    now += 1800;
    EXPECT_NEAR(Energy(), 50, 0.01);
    // Half an hour gives 30 points, one a minute. Asking again at the same moment must not credit
    // that time twice.
    EXPECT_NEAR(Energy(), 50, 0.01);
    const float rating = S->driverRating;
    EXPECT_EQ(Cafe(EnergyDrink), "");
    EXPECT_NEAR(Energy(), 95, 0.01);
    EXPECT_NEAR(S->driverRating, rating - 0.01f, 1e-4);
    EXPECT_EQ(Cafe(HotDog), "");
    EXPECT_EQ(Cafe(Cappuccino), "Вы и так бодры");
}

TEST_F(Station, ACleanCarIsNotWashedAgain) {
    auto car = AddCar(7);
    EXPECT_EQ(Wash(*car), "");
    EXPECT_EQ(Wash(*car), "Машина ещё чистая");
    now += 1801;
    EXPECT_FALSE(Clean(*car));
}

}  // namespace
