#include "Game/Chance/Spins.h"

#include "world.h"

using namespace Game;

// Who built a car may sell it to himself: the wheel would pay its full price.
TEST_F(World, TheWheelTakesNoCarsThatPlayersBuildOrDealIn) {
    auto own = AddCar(), flagged = AddCar(), resold = AddCar(), design = AddCar();
    flagged->dealer = true;
    resold->defects = "Новая, от дилера «Волга»";
    design->cm = "7";
    EXPECT_EQ(SpinCars(), List<Car>{own});
    EXPECT_EQ(CarCheck({own}, 0), "");
    for (auto& car : {flagged, resold, design}) EXPECT_NE(CarCheck({own, car}, 0), "");
}
