// The numbers printed on documents must be the same on every device and after every update.
#include <gtest/gtest.h>

#include "Game/Cars/CustomCars.h"
#include "Game/Tables/Data.h"
#include "UI/Widgets.h"

static Car CarWith(int32_t id, int32_t model = 0, const std::string& region = "") {
    Car car;
    car.id = id;
    car.model = model;
    car.plateReg = region;
    return car;
}

TEST(SerialNumbers, VinKeepsItsValueAndNamesTheOrigin) {
    EXPECT_EQ(Widgets::Vin(CarWith(1, 0)), "XTAKE50LRV807YHZK");
    ASSERT_NE(Data::Cars()[26].origin, CarModel::Russia);
    EXPECT_EQ(Widgets::Vin(CarWith(600000, 26)), "WDBAAB5LB4PGRRK4Z");  // the product of its id wraps
}

TEST(SerialNumbers, ThoseOfAPlayersDesignComeFromItsKey) {
    const std::string key = "B3M1|0|1|245|3980000|2026|6.50|250|54|Волга|Атлант";
    Car car = CarWith(5, CustomCars::Index("B3M2|0|1|245|3980000|2026|6.50|250|54|Волга|Титан"));
    car.cm = key;
    const auto vin = Widgets::Vin(car);
    const auto seed = Widgets::ModelSeed(car);
    CustomCars::Fix(car);  // as after another start, where its row is another one
    EXPECT_EQ(Widgets::Vin(car), vin);
    EXPECT_EQ(Widgets::ModelSeed(car), seed);
}

TEST(SerialNumbers, StsNumberBeginsWithTwoDigitsOfTheRegion) {
    EXPECT_EQ(Widgets::StsNumber(CarWith(12, 0, "7")), "07 22 154156");
    EXPECT_EQ(Widgets::StsNumber(CarWith(600000, 0, "")), "99 61 569059");
    EXPECT_EQ(Widgets::StsNumber(CarWith(600000, 0, "777")), "77 61 569059");
}

TEST(SerialNumbers, SerialComesFromTheText) {
    EXPECT_EQ(Widgets::SerialFor(""), "D718 276C 8218 31C1");
    EXPECT_EQ(Widgets::SerialFor("99 12 345678"), "49DC A22B D27F B8E2");
    EXPECT_EQ(Widgets::SerialFor("Пётр"), "2FC1 77B8 C4C8 4290");
}
