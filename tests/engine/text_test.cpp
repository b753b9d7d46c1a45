// Strings and Clock: what players read and what peers count.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <ctime>

#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"

namespace Strings = Engine::Strings;
namespace Clock = Engine::Clock;

namespace {
// Each of the three emoji takes two units and each of the two invisible joiners one: 3 * 2 + 2 =
// 8.
const std::string family = "👨‍👩‍👧";  // three people joined into one picture: 8 units
}

TEST(Strings, CountsAndCutsInSixteenBitUnits) {
    EXPECT_EQ(Strings::Length("Ёж 👍!"), 6);
    EXPECT_EQ(Strings::Length(family), 8);
    // A start below zero counts as 0, a length below zero gives nothing, and a length past the end
    // is cut short. Half a surrogate pair is dropped: in a👍b the thumb holds units 1 and 2, so two
    // units from 0 give only a, and two units from 2 give only b.
    const struct {
        const char* text;
        int32_t start, length;
        const char* part;
    } cases[] = {
        {"abcdef", 2, 3, "cde"}, {"abcdef", 4, 99, "ef"}, {"abcdef", 9, 1, ""}, {"abcdef", -2, 2, "ab"},
        {"abc", 0, -1, ""},      {"Ёжик", 1, 2, "жи"},    {"a👍b", 1, 2, "👍"}, {"a👍b", 0, 2, "a"},
        {"a👍b", 2, 2, "b"},     {"a👍b", 3, 1, "b"},     {"👍👍", 1, 3, "👍"}, {"", 0, 5, ""},
    };
    for (auto& c : cases)
        EXPECT_EQ(Strings::Part(c.text, c.start, c.length), c.part)
            << c.text << " " << c.start << " " << c.length;
    EXPECT_EQ(Strings::FromUnits(Strings::ToUnits("Ёж 👍 €")), "Ёж 👍 €");
    // A high surrogate without its partner has no UTF-8 form, so the replacement character stands
    // in for it.
    EXPECT_EQ(Strings::FromUnits(u"a\xD83D"), "a�");
    // Unit 4 is left out: it is the second half of the thumb, no character starts there, and so no
    // byte offset leads back to it.
    for (int32_t unit : {0, 1, 2, 3, 5, 6})
        EXPECT_EQ(Strings::UnitAt("Ёж 👍!", Strings::ByteAt("Ёж 👍!", unit)), unit);
}

TEST(Strings, KnowsCharactersAsPeopleSeeThem) {
    // Five characters: й, the family, и with a combining breve, a flag made of two regional
    // letters, and a digit with its keycap.
    EXPECT_EQ(Strings::Graphemes("й" + family + "и\u0306🇷🇺1️⃣").size(), 5u);
    EXPECT_EQ(Strings::WithoutLastGrapheme("да" + family), "да");
    EXPECT_EQ(Strings::WithoutLastGrapheme("ab"), "a");
    EXPECT_EQ(Strings::WithoutLastGrapheme(""), "");
}

TEST(Strings, CaseSpacesAndOrder) {
    // ß stays as it is, because its usual capital form is two letters; dotted and dotless i both
    // become I.
    EXPECT_EQ(Strings::Upper("ёлка Straße iı"), "ЁЛКА STRAßE II");
    EXPECT_EQ(Strings::Lower("ЁЛКА İ"), Strings::Lower("ёлка İ"));
    EXPECT_EQ(Strings::Trim(" \u00A0\t а б \u2003\n"), "а б");
    EXPECT_EQ(Strings::Trim(" \u00A0 "), "");
    EXPECT_TRUE(Strings::IsLetter(U'ё') && Strings::IsUpper(U'Ё') && !Strings::IsLetter(U'5'));
    EXPECT_TRUE(Strings::IsDigit(U'5') && !Strings::IsDigit(U'٣'));

    std::vector<std::string> names = {"яма", "Ёж", "ель", "Жук", "ёлка", "Абрикос", "ель 2", "Zebra"};
    std::stable_sort(names.begin(), names.end(),
                     [](auto& a, auto& b) { return Strings::CompareRussian(a, b) < 0; });
    // Case doesn't count and ё sorts as е, so Ёж, ёлка and ель are told apart by their later
    // letters. A shorter text comes before its continuation, and Latin after Cyrillic.
    EXPECT_EQ(Strings::Join(names, ","), "Абрикос,Ёж,ёлка,ель,ель 2,Жук,яма,Zebra");

    EXPECT_EQ(Strings::Join(Strings::Split("a;;b;", ";"), "|"), "a||b|");
    // The inserted аб holds an а itself, so the search has to go on behind it or it would find its
    // own work again.
    EXPECT_EQ(Strings::Replace("ааа", "а", "аб"), "абабаб");
    // Inserted values aren't searched for places again, so the {1} that came in as a value
    // survives. A number without a value and a name in braces stay as written.
    EXPECT_EQ(Strings::Format("{0} из {1}, {2} {x} {0}", {"{1}", "5"}), "{1} из 5, {2} {x} {1}");
    EXPECT_EQ(Strings::Literal("a<b>"), "a<\u2060b>");
    EXPECT_EQ(Strings::Literal(Strings::Literal("a<b>")), "a<\u2060b>");
}

TEST(Strings, ReadsAndWritesNumbersWithAPoint) {
    const struct {
        const char* text;
        std::optional<double> value;
    } cases[] = {{"1.5", 1.5}, {" -2e3 ", -2000.0}, {"+7", 7.0}, {"", {}},     {"1,5", {}},   {"5 ₽", {}},
                 {"+-7", {}},  {"nan", {}},         {"inf", {}}, {"0x10", {}}, {"1e999", {}}, {".5", 0.5}};
    for (auto& c : cases) EXPECT_EQ(Strings::ToDouble(c.text), c.value) << c.text;
    EXPECT_EQ(Strings::ToInt("9007199254740993"), 9007199254740993);
    EXPECT_EQ(Strings::ToInt("9223372036854775808"), std::nullopt);
    EXPECT_EQ(Strings::ToInt("3.0"), std::nullopt);
    EXPECT_EQ(Strings::FromDouble(0.1), "0.1");
    // 0.125, 0.375 and 2.5 are exact in binary, so they are true ties and go to the even digit.
    // The double nearest to 1.05 lies slightly above it, hence 1.1. A result of zero loses its
    // minus. For 1e300 only the number of digits is checked.
    const struct {
        double value;
        int decimals;
        const char* text;
    } fixed[] = {{0.125, 2, "0.12"},  {0.375, 2, "0.38"},  {2.5, 0, "2"},
                 {-0.001, 2, "0.00"}, {1e300, 0, nullptr}, {-1.05, 1, "-1.1"}};
    for (auto& c : fixed)
        if (c.text) {
            EXPECT_EQ(Strings::Fixed(c.value, c.decimals), c.text);
        } else
            EXPECT_EQ(Strings::Fixed(c.value, c.decimals).size(), 301u);
}

TEST(Strings, Expressions) {
    using Groups = std::vector<std::string>;
    EXPECT_EQ(Strings::Match("x <a href=\"1\">ёж</a><a>2</a>", "<a(?: href=\"(.*?)\")?>(.*?)</a>"),
              (Groups{"<a href=\"1\">ёж</a>", "1", "ёж"}));
    auto all = Strings::MatchAll("<a href=\"1\">ёж</a><a>2</a>", "<a(?: href=\"(.*?)\")?>(.*?)</a>");
    ASSERT_EQ(all.size(), 2u);
    // A group that took no part in the match gives an empty string, so the positions of the later
    // groups don't shift.
    EXPECT_EQ(all[1], (Groups{"<a>2</a>", "", "2"}));
    EXPECT_TRUE(Strings::Match("abc", "x").empty());
    EXPECT_TRUE(Strings::Match("abc", "(").empty()) << "a broken expression matches nothing";
}

// Any bytes at all: every function gives well-formed text and ends.
TEST(Strings, BrokenBytesDoNoHarm) {
    Engine::Random random(5);
    const std::string corpus = "Ёж 👍 " + family + "\xF0\x9F\xD0 abc\xFF";
    for (int i = 0; i < 20000; i++) {
        auto text = corpus;
        for (int n = random.Next(6); n >= 0; n--)
            text[size_t(random.Next(int32_t(text.size())))] = char(random.Next(256));
        auto length = Strings::Length(text);
        EXPECT_EQ(Strings::ToUnits(text).size(), size_t(length));
        // Broken bytes are replaced here, so this repaired text, not the raw one, is what the
        // joined graphemes are compared with.
        auto whole = Strings::FromUnits(Strings::ToUnits(text));
        EXPECT_EQ(Strings::Length(whole), length);
        // The end itself is a valid place to cut. The result may be shorter than asked, since a
        // cut inside a pair can't keep half of it.
        auto at = random.Next(length + 1);
        EXPECT_LE(Strings::Length(Strings::Cut(text, at)), at);
        EXPECT_EQ(Strings::Join(Strings::Graphemes(text), ""), whole);
    }
}

TEST(Clock, FormatsLocalTime) {
    setenv("TZ", "Europe/Moscow", 1);
    tzset();
    // In UTC this is still 21:10:05 on the 9th. The fraction .9 is dropped, not rounded up, so the
    // seconds stay 05.
    const double moment = 1736457005.9;  // 10 January 2025, 00:10:05 in Moscow
    const struct {
        const char *form, *text;
    } cases[] = {{"yyyyMMdd-HHmmss", "20250110-001005"},
                 {"dd.MM.yyyy HH:mm", "10.01.2025 00:10"},
                 {"dd.MM.yy · HH:mm", "10.01.25 · 00:10"},
                 {"HH:mm:ss", "00:10:05"},
                 {"d MMM", "d 01M"}};
    // The last form shows what happens to unknown parts: a single d is copied, and MMM is read as
    // MM followed by a plain M.
    for (auto& c : cases) EXPECT_EQ(Clock::Format(moment, c.form), c.text);
    auto local = Clock::Local(moment);
    EXPECT_EQ(local.weekday, 5);
    EXPECT_EQ(Clock::Universal(moment).day, 9);
    EXPECT_EQ(Clock::FromLocal(local), 1736457005);
    // 10 + 30 makes the 40th of January, which FromLocal has to take as the 9th of February.
    local.day += 30;  // days run over into the next month
    EXPECT_EQ(Clock::Local(Clock::FromLocal(local)).month, 2);
    EXPECT_EQ(Clock::MonthName(5, true), "мая");
    EXPECT_EQ(Clock::MonthName(13, true), "");
    for (double odd : {1e300, -1e300, std::nan("")}) EXPECT_GE(Clock::Local(odd).year, 1);
}
