/*
 * Checks the pure rules that turn table values into prices, names and distances: rounding,
 * condition, experience, tax, insurance, roads and special models. There is no fixture and no
 * player state, so every expectation follows from the arguments and the data tables. The rows sit
 * mostly on both sides of a threshold and on inputs out of range, where a changed comparison would
 * show first.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Core/Painter.h"
#include "Engine/Strings.h"
#include "Game/Records.h"
#include "Game/Tables/DataRules.h"

using namespace Data;

// Horsepower and kind are what the tax and insurance tests vary; the other arguments are fillers.
static CarModel Car(int32_t hp, int32_t kind = 0) {
    return CarModel("", "", 0, 0, 2020, 2020, 1, 1, hp, 0, 1).Heavy(kind, 0);
}

// Halves go to the even multiple: 25 becomes 20 but 35 becomes 40. A step of zero leaves the value
// alone, and so does a value whose rounding up would overflow.
TEST(DataRules, RoundingToASteppedPrice) {
    const int64_t cases[][3] = {{25, 10, 20},
                                {35, 10, 40},
                                {-25, 10, -20},
                                {2500, 1000, 2000},
                                {1500, 1000, 2000},
                                {1234, 0, 1234},
                                {INT64_MAX, 10, INT64_MAX}};
    for (auto& [v, step, rounded] : cases) EXPECT_EQ(RoundTo(v, step), rounded) << v;

    // The steps fit 2.5% of the price, raised to the next round sum: 20'040 gives 501 and so
    // 1'000, while 20'039 stays at 500. The largest here is 500'000.
    const int64_t bids[][2] = {{0, 500},
                               {20'039, 500},
                               {20'040, 1'000},
                               {100'000, 5'000},
                               {1'000'000, 25'000},
                               {2'000'000, 50'000},
                               {10'000'000, 250'000},
                               {90'000'000, 500'000}};
    for (auto& [price, step] : bids) EXPECT_EQ(NiceStep(price), step) << price;
}

// Values beyond 0 and 100 count as these ends, and NAN counts as the best condition in the factor,
// the name and the colour alike.
TEST(DataRules, Condition) {
    const float factors[][2] = {{-5, 0.22f},  {0, 0.22f},   {10, 0.32f},  {50, 0.72f},
                                {85, 0.995f}, {100, 1.12f}, {120, 1.12f}, {NAN, 1.12f}};
    for (auto& [c, factor] : factors) EXPECT_FLOAT_EQ(CondFactor(c), factor) << c;

    struct Band {
        float c;
        const char *name, *color;
    };
    // A band includes its lower end: 19.99 is still the worst one, 20 already the next.
    const Band bands[] = {
        {-1, "Хлам", "#FF3B30"},         {19.99f, "Хлам", "#FF3B30"},    {20, "Проблемная", "#FF9500"},
        {59.9f, "Средняя", "#FFCC00"},   {79.99f, "Хорошая", "#34C759"}, {80, "Отличная", "#0A84FF"},
        {94.99f, "Отличная", "#0A84FF"}, {95, "Заводская", "#BF5AF2"},   {NAN, "Заводская", "#BF5AF2"}};
    for (auto& band : bands) {
        EXPECT_EQ(CondName(band.c), band.name) << band.c;
        // The two texts are compared by their beginnings, so their endings may differ.
        EXPECT_EQ(Engine::Strings::Cut(CondState(band.c), 4), Engine::Strings::Cut(band.name, 4)) << band.c;
        EXPECT_EQ(CondColor(band.c), Painter::Hex(band.color)) << band.c;
    }
}

// Up to level 101 both functions agree. The next step is ten times the base one: 102'189 - 100'475
// = 1'714, and 100'475 + 17'140 = 117'615.
TEST(DataRules, Experience) {
    const int64_t base[][2] = {{-3, 0},     {1, 0},        {2, 40},        {3, 129},
                               {10, 1'675}, {100, 98'773}, {101, 100'475}, {102, 102'189}};
    for (auto& [level, xp] : base) EXPECT_EQ(BaseXp(static_cast<int32_t>(level)), xp) << level;
    EXPECT_EQ(XpForLevel(101), 100'475);
    EXPECT_EQ(XpForLevel(102), 117'615);
    EXPECT_EQ(XpForLevel(300), 5'562'695);
}

// Tax is a rate per horsepower: 75 * 12 = 900 and 101 * 35 = 3'535. From a price of 10'000'000 the
// car of 250 pays half as much again: 18'750 becomes 28'125.
TEST(DataRules, TaxAndInsurance) {
    EXPECT_EQ(TaxPerYear(Car(75), 9'999'999), 900);
    EXPECT_EQ(TaxPerYear(Car(101), 500'000), 3'535);
    EXPECT_EQ(TaxPerYear(Car(250), 9'999'999), 18'750);
    EXPECT_EQ(TaxPerYear(Car(250), 10'000'000), 28'125);
    EXPECT_EQ(TaxPerYear(Car(340), 20'000'000), 102'000);
    EXPECT_EQ(TaxPerYear(Car(460, CarModel::TruckTractor), 20'000'000), 34'500);

    auto region = [](float osago) { return Region("", "", 1, 0, osago, {}); };
    EXPECT_EQ(OsagoPrice(Car(41), region(1.8f)), 6'370);
    EXPECT_EQ(OsagoPrice(Car(75), region(1)), 6'490);
    EXPECT_EQ(OsagoPrice(Car(249), region(1.8f)), 16'990);
}

TEST(DataRules, Roads) {
    for (int32_t i = 0; i < 128; i++) EXPECT_EQ(Km(i, i), 0);
    EXPECT_NEAR(Km(0, 2), 770, 5);
    EXPECT_EQ(Km(0, 2), Km(2, 0));
    // Ends out of range behave like the nearest one, 0 or 127, instead of reading past the table.
    EXPECT_EQ(Km(-7, 900), Km(0, 127));
}

TEST(DataRules, GoldAndLimitedModels) {
    for (auto [model, gold] : {std::pair{217, false}, {218, true}, {225, true}, {226, false}, {-1, false}})
        EXPECT_EQ(IsGold(model), gold) << model;
    EXPECT_TRUE(Limited(218) && Limited(257));
    EXPECT_FALSE(Limited(206) || Limited(-1) || Limited(1'000'000));
}
