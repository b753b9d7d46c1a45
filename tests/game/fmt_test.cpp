/*
 * Pins the exact text Fmt gives for numbers, money, times and percentages, and the figures Econ
 * derives. Seen turns no-break spaces into "_", so an expected string also shows where a line may
 * break. Cases compared without Seen expect ordinary spaces or none.
 */
#include "Game/Fmt.h"

#include <gtest/gtest.h>

#include <cmath>

#include "Engine/Strings.h"
#include "Game/Money/Econ.h"

// "_" stands for the no-break space, to be seen in the cases below.
static std::string Seen(const std::string& text) { return Engine::Strings::Replace(text, Fmt::NB, "_"); }

TEST(Fmt, Money) {
    EXPECT_EQ(Seen(Fmt::Num(0)), "0");
    EXPECT_EQ(Seen(Fmt::Num(999)), "999");
    EXPECT_EQ(Seen(Fmt::Num(1000)), "1_000");
    EXPECT_EQ(Seen(Fmt::Num(999999)), "999_999");
    EXPECT_EQ(Seen(Fmt::Num(1000000)), "1_000_000");
    EXPECT_EQ(Seen(Fmt::Num(-1500)), "−1_500");
    // INT64_MIN has no positive int64_t counterpart, so plain negation cannot yield its digits.
    // The minus is the typographic sign, while Plain below keeps the ASCII hyphen.
    EXPECT_EQ(Seen(Fmt::Num(INT64_MIN)), "−9_223_372_036_854_775_808");
    EXPECT_EQ(Seen(Fmt::Rub(0)), "0_₽");
    EXPECT_EQ(Seen(Fmt::RubSigned(1000)), "+1_000_₽");
    EXPECT_EQ(Seen(Fmt::RubSigned(0)), "0_₽");
    EXPECT_EQ(Seen(Fmt::RubSigned(-1000)), "−1_000_₽");
    EXPECT_EQ(Seen(Fmt::Km(1234)), "1_234_км");
    EXPECT_EQ(Fmt::Plain(-1234567), "-1234567");
}

TEST(Fmt, ShortMoney) {
    // The unit is chosen before rounding: 999999 is below a million, so it rounds to 1000 тыс and
    // not to 1 млн. Thousands keep one decimal, larger units two, and trailing zeros are dropped.
    const std::pair<int64_t, const char*> cases[] = {
        {9999, "9_999_₽"},        {-5000, "−5_000_₽"},      {10000, "10_тыс_₽"},
        {12345, "12,3_тыс_₽"},    {12350, "12,4_тыс_₽"},    {999999, "1000_тыс_₽"},
        {1000000, "1_млн_₽"},     {1050000, "1,05_млн_₽"},  {1234567, "1,23_млн_₽"},
        {-2500000, "−2,5_млн_₽"}, {1000000000, "1_млрд_₽"}, {INT64_MIN, "−9223372036,85_млрд_₽"},
    };
    for (auto& [v, text] : cases) EXPECT_EQ(Seen(Fmt::Short(v)), text) << v;
}

TEST(Fmt, Timer) {
    // A started second counts as whole, so 59.2 gives 1:00. The huge value is held at 2147483647
    // seconds, which is 596523 hours, 14 minutes and 7 seconds.
    const std::pair<double, const char*> cases[] = {
        {0, "0:00"},       {-5, "0:00"},        {59.2, "1:00"},          {3599, "59:59"},
        {3600, "1:00:00"}, {90061, "25:01:01"}, {1e300, "596523:14:07"}, {NAN, "0:00"},
    };
    for (auto& [sec, text] : cases) EXPECT_EQ(Fmt::Timer(sec), text) << sec;
}

TEST(Fmt, Plural) {
    // The last two digits decide and the sign does not: 21 goes with 1, but 111 ends in 11 and
    // goes with 5.
    const std::pair<const char*, std::vector<int64_t>> cases[] = {
        {"день", {1, 21, 101, -1}},
        {"дня", {2, 3, 4, 22, 104}},
        {"дней", {0, 5, 11, 12, 14, 19, 111, 1000, INT64_MIN}},
    };
    for (auto& [word, numbers] : cases)
        for (int64_t n : numbers) EXPECT_EQ(Fmt::Plural(n, "день", "дня", "дней"), word) << n;
}

TEST(Fmt, Ratings) {
    EXPECT_EQ(Fmt::Rating(4.5f), "4.50");
    // The nearest float lies just under 4.575, so printing it directly to two places would give
    // 4.57.
    EXPECT_EQ(Fmt::Rating(4.575f), "4.58");
    EXPECT_EQ(Fmt::Rating(-0.25f), "-0.25");
    // Halves go to the even neighbour: 12.5 gives 12 and 13.5 gives 14.
    EXPECT_EQ(Fmt::Pct(12.5f), "12%");
    EXPECT_EQ(Fmt::Pct(13.5f), "14%");
    EXPECT_EQ(Fmt::Pct(-3.2f), "-3%");
    EXPECT_EQ(Fmt::Pct(-0.2f), "0%");
    EXPECT_EQ(Fmt::Share(0.0045, 2), "0,45%");
    EXPECT_EQ(Fmt::Share(0.5, 2), "50%");
    EXPECT_EQ(Fmt::Share(0.126), "13%");
    EXPECT_EQ(Fmt::GameDays(21), "21 игровой день");
    EXPECT_EQ(Fmt::GameDays(112), "112 игровых дней");
}

TEST(Fmt, Ago) {
    const double day = 86400;
    // Units are cut, not rounded: a second short of a day is still 23 hours.
    const std::pair<double, const char*> cases[] = {
        {-10, "сейчас"},           {59, "сейчас"},
        {60, "1_мин назад"},       {3599, "59_мин назад"},
        {3600, "1_ч назад"},       {day - 1, "23_ч назад"},
        {day, "1_день назад"},     {2 * day, "2_дня назад"},
        {5 * day, "5_дней назад"}, {21 * day, "21_день назад"},
    };
    for (auto& [sec, text] : cases) EXPECT_EQ(Seen(Fmt::Ago(sec)), text) << sec;
}

TEST(Econ, Rates) {
    // The factor is 5/9, rounded to nearest: 500 * 5 / 9 = 277.8 gives 278.
    for (auto [v, scaled] : {std::pair{500, 278}, {900, 500}, {9, 5}, {0, 0}})
        EXPECT_EQ(Econ::Inc(v), scaled) << v;
    // Pairs such as 160 and 161 stand on both sides of a step in the fee.
    const std::pair<int32_t, int64_t> fees[] = {{-1, 3'400},     {160, 3'400},     {161, 900'000},
                                                {220, 952'800},  {400, 1'809'600}, {500, 2'400'000},
                                                {501, 3'200'000}};
    for (auto& [hp, fee] : fees) EXPECT_EQ(Econ::UtilFee(hp), fee) << hp;
}
