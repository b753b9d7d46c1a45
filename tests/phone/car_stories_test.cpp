// Which story a rare car's page tells.
#include <gtest/gtest.h>

#include <algorithm>

#include "Game/Records.h"
#include "Game/Tables/Data.h"
#include "UI/Cars/Rarity.h"

static Car Named(const std::string& name, double boughtAt) {
    const auto& cars = Data::Cars();
    const auto model = std::ranges::find(cars, name, &CarModel::name);
    // EXPECT and not ASSERT, which cannot be used in a function that returns a value.
    EXPECT_NE(model, cars.end()) << name;
    Car car;
    // A car knows its model by the place in Data::Cars(), so the index is worked out from the
    // iterator.
    car.model = static_cast<int32_t>(model - cars.begin());
    car.boughtAt = boughtAt;
    return car;
}

TEST(CarStories, EachKindOfRareCarHasItsOwn) {
    // Midnight in Moscow is 21:00 UTC on 31 December 2026.
    constexpr double newYear2027 = 1'798'750'800;  // in Moscow; elsewhere the old one goes on for hours
    // The dates sit on the edges: a second before the new year still gives 2026. The pass names
    // its winter only for a car bought in that season, not a year later. With boughtAt at 0 the
    // gift for 10 000 names no year, while the VIP one has a fixed month.
    const struct {
        const char* name;
        double boughtAt;
        const char *ev, *when;
    } cars[] = {
        {"Jaguar E-Type", newYear2027, "Новогодний пропуск «Ruderaziro»",
         "Зима 2026–2027 · 100-й уровень, финал"},
        {"Jaguar E-Type", newYear2027 + 365 * 86400, "Новогодний пропуск «Ruderaziro»",
         "100-й уровень, финал"},
        {"Ferrari LaFerrari", newYear2027 - 1, "«Кейс от QEL 2026» · Мифическая", "Выбита в 2026 году"},
        {"BMW 3 серии «Серебряная»", newYear2027, "Подарок «Нас 10 000!»", "2027 год"},
        {"BMW 3 серии «Серебряная»", 0, "Подарок «Нас 10 000!»", ""},
        {"Lada Niva Legend «Золотая» VIP", 0, "Подарок VIP к обновлению 1.3.5", "Ноябрь 2026"},
        {"Toyota Camry Gold Edition", newYear2027, "Коллекция Gold Edition", "Куплена в 2027 году"},
    };
    for (auto& car : cars) {
        const auto story = Rarity::StoryOf(Named(car.name, car.boughtAt));
        ASSERT_TRUE(story) << car.name;
        EXPECT_EQ(story->ev, car.ev);
        EXPECT_EQ(story->when, car.when);
    }
    // An ordinary car has no story at all, even with a date of purchase.
    EXPECT_FALSE(Rarity::StoryOf(Named("Hyundai Accent", newYear2027)));
}
