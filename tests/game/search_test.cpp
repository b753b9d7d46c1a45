/*
 * Checks the search box against a table of typed text, candidate and expected answer, then number
 * plates and odd input.
 */
#include <gtest/gtest.h>

#include "Game/SearchFor.h"

TEST(SearchFor, FindsWhatPeopleMean) {
    const struct {
        const char *typed, *text;
        bool found;
    } cases[] = {
        {"орел", "Орёл", true},
        {"ЁЛКИ", "елки и палки", true},
        {"ростов на дону", "Ростов-на-Дону", true},
        {"ростов-на", "Ростов-на-Дону", true},
        {"camry 2016", "Toyota Camry, 2016", true},
        {" camry, ", "Toyota Camry", true},
        {"", "что угодно", true},
        {"х5", "BMW X5", true},  // typed in Russian
        {"а6", "Audi A6", true},
        {"е-класс", "Mercedes-Benz E-Класс", true},
        {"cx5", "Mazda CX-5", true},
        {"rav 4", "Toyota RAV4", true},
        {"орлев семен", "Семён Орлёв", true},
        {"уаз буханка", "УАЗ «Буханка»", true},
        {"«буханка»", "УАЗ «Буханка»", true},
        {"x5", "BMW X6 M50", false},
        {"camri", "Toyota Camry", false},
    };
    // In takes the words in another order, as in "орлев семен", and passes over case, ё and
    // hyphens.
    for (auto& c : cases) EXPECT_EQ(SearchFor(c.typed).In(c.text), c.found) << c.typed;
    // InNumber also ignores blanks and takes Latin letters for the Cyrillic ones they resemble.
    EXPECT_TRUE(SearchFor("а123 вс").InNumber("А123ВС77"));
    EXPECT_TRUE(SearchFor("a777aa").InNumber("А777АА 777"));
    // Separators alone leave nothing to search for, so the object is false.
    EXPECT_FALSE(SearchFor(" ,- "));
    std::string words;
    // With ten words before it, "audi" no longer counts, and the Camry is still found.
    for (int i = 0; i < 10; i++) words += "camry ";
    EXPECT_TRUE(SearchFor(words + "audi").In("Toyota Camry")) << "nobody waits for more than is typed";
}
