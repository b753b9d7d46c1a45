// How the administration writes times, lengths and sums of money.
#include <gtest/gtest.h>

#include "Apps/Qel/Kit.h"
#include "UI/Online/NetUi.h"

using namespace QelUi;

// Compares the ready texts of the staff pages with fixed ones, from lengths and Moscow times to
// sums, styles and categories. The pairs are built first and compared in one loop.
TEST(StaffFormats, AreThoseOfMoscowWhereverThePhoneIs) {
    // Dur takes seconds and drops the rest: 90'000 is a day and an hour. RubK takes kopecks, so
    // 12'345 is 123,45 ₽, and whole roubles show no fraction. Moscow is three hours ahead of UTC:
    // 22:13 becomes 01:13.
    const std::pair<std::string, std::string> texts[] = {
        {Dur(-5), "<1 мин"},
        {Dur(60), "1 мин"},
        {Dur(3600), "1 ч 0 мин"},
        {Dur(86'399), "23 ч 59 мин"},
        {Dur(90'000), "1 д 1 ч"},
        {Msk(0), "—"},
        {Msk(1'700'000'000), "15.11 01:13"},
        {Msk(1'700'000'000, true), "15.11.2023 01:13:20 МСК"},
        {MskDate(1'700'000'000), "15.11.2023"},
        {RubK(100), "1\u00A0₽"},
        {RubK(12'345), "123,45 ₽"},
        {RubK(5), "0,05 ₽"},
        {RubK(-150), "−1,50 ₽"},
        {RubK(-50), "−0,50 ₽"},
        {Day(1), "02.01"},
        {Date25(0), "25-го"},
        {Grouped(12'345), "12 345"},
        {Esc("<b>да</b>"), "‹b›да‹/b›"},
        {StyleId("#f472b6"), "pink"},
        {StyleHex("Pink"), ""},
        {StyleName("gold"), "золотой"},
        {CatOf(9).name, "Аккаунт"},
        {CatOf(-3).name, "Ошибка"},
        {Seen(0), "давно"},
        {Seen(NetUi::Now() + 30), "только что"},
        {Seen(1'700'000'000), "15.11.2023 в 01:13 МСК"},
    };
    for (auto& [text, expected] : texts) EXPECT_EQ(text, expected);
}
