/*
 * Checks that Fmt::Lasts writes one number of seconds in the form each Span asks for. The table
 * groups its cases by form, and a single loop runs them all. The forms differ in padding, in the
 * smallest unit shown and in whether days appear.
 */
#include "Game/Lasts.h"

#include <gtest/gtest.h>

using Fmt::Span;

TEST(Lasts, IsWrittenAsEachPlaceWantsIt) {
    constexpr int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
    // The same 60 minutes read "1 ч 00 мин" when measured but "1 ч 0 мин" for a session. Smaller
    // units are cut, not rounded: 150 minutes in Hours give 2 ч. Negative input counts as zero,
    // though Past never goes below one minute.
    const struct {
        Span form;
        std::vector<std::pair<int64_t, const char*>> texts;
    } cases[] = {
        {Span::Played,
         {{-5, "0 мин"},
          {hour - 1, "59 мин"},
          {hour + 2 * minute + 5, "1 ч 02 мин"},
          {28 * hour, "28 ч 00 мин"}}},
        {Span::Measured, {{0, "0 с"}, {59, "59 с"}, {minute, "1 мин"}, {hour, "1 ч 00 мин"}}},
        {Span::Left,
         {{59, "0 мин 59 с"},
          {3 * minute + 7, "3 мин 07 с"},
          {hour, "1 ч 00 мин"},
          {day + hour + 61, "1 д 1 ч"}}},
        {Span::Session,
         {{59, "<1 мин"}, {hour, "1 ч 0 мин"}, {day - 1, "23 ч 59 мин"}, {day + hour, "1 д 1 ч"}}},
        {Span::Wait, {{59 * minute, "59 мин"}, {2 * hour + 5 * minute, "2 ч 5 мин"}, {day, "24 ч 0 мин"}}},
        {Span::Hours, {{59 * minute, "59 мин"}, {150 * minute, "2 ч"}, {30 * hour, "30 ч"}}},
        {Span::WithHours, {{0, "0 ч 0 мин"}, {3 * hour + 5 * minute, "3 ч 5 мин"}, {2 * day, "48 ч 0 мин"}}},
        {Span::Clock, {{0, "0:00:00"}, {hour + 61, "1:01:01"}, {12 * day + 61, "12 д 00:01:01"}}},
        {Span::Past,
         {{-30, "1 мин назад"},
          {59 * minute, "59 мин назад"},
          {day - 1, "23 ч назад"},
          {2 * day, "2 дн назад"}}},
        {Span::PastShift, {{hour, "1 ч назад"}, {5 * day + hour, "5 дн. назад"}}},
    };
    for (auto& [form, texts] : cases)
        for (auto& [seconds, text] : texts) EXPECT_EQ(Fmt::Lasts(seconds, form), text) << seconds;
    // Days picks the word to agree with its number, unlike the fixed short forms above.
    EXPECT_EQ(Fmt::Days(21) + ", " + Fmt::Days(3), "21 день, 3 дня");
}
