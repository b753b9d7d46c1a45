// What becomes of a sum that was copied somewhere and pasted into a field.
#include <gtest/gtest.h>

#include "Game/Fmt.h"
#include "Game/SumIn.h"

TEST(SumIn, ReadsWhatPeopleAndTheGameWriteAndGuessesNothing) {
    // The first text is pasted, the second is what the field should get; an empty one means that
    // no single sum was clear. Kopecks are cut off and not rounded: "1,50" gives 1. A unit
    // multiplies: "1,234 млн" gives 1,234,000, while the commas of "1,500,000" only group digits.
    const std::pair<const char*, const char*> cases[] = {
        {"2,5 млн", "2500000"},
        {"2.5 млн", "2500000"},
        {"2,5 млн ₽ за обе", "2500000"},
        {"1,234 млн", "1234000"},
        {"0,45 млн ₽", "450000"},
        {"300 тыс", "300000"},
        {"300к", "300000"},
        {"3 тысячи", "3000"},
        {"2 рубля", "2"},
        {"2 ремня", ""},
        {"Цена 700 000 за машину", "700000"},
        {"2 500 тыс. руб.", "2500000"},
        {"1,2 млрд", "1200000000"},
        {"2 500 000 ₽", "2500000"},
        {"2\u202F500\u202F000 ₽", "2500000"},
        {"1 500 000,00 ₽", "1500000"},
        {"1,500,000", "1500000"},
        {"12.000", "12000"},
        {"2500.5", "2500"},
        {"1,50", "1"},
        {"Итого, руб.: 700", "700"},
        {"−1 500 ₽", "1500"},
        {"000", "000"},  // what is left while somebody changes the first digit of 2000
        {"", ""},
        {"Камри", ""},
        {"2 лимона", ""},
        {"5 машин по 300", ""},
        {"12:30", ""},
        {"+7 921 123-45-67", ""},
        {"01.02.2026", ""},
        {"1.2.3", ""},
    };
    for (auto& [text, sum] : cases) EXPECT_EQ(SumIn(text), sum) << text;
    // What the game writes must be read back as the same sum. These sums have few leading digits,
    // so that the short form loses nothing.
    for (const int64_t sum : {7LL, 12'000LL, 1'230'000LL, 45'600'000'000LL})
        for (auto& text : {Fmt::Rub(sum), Fmt::Short(sum), Fmt::Num(sum)})
            EXPECT_EQ(SumIn(text), std::to_string(sum)) << text;
}
