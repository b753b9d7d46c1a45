/*
 * Scores, prices and generates plate numbers. Score adds points for digits, letters and region,
 * and both the tier and the value follow from it. The generators draw from the given Random and
 * keep what suits by score or value; those that take a region run inside Uniq, which repeats the
 * whole search while the number is taken.
 */
#include "Game/Plates/Plates.h"

#include <algorithm>
#include <cmath>

#include "Core/Painter.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Tables/DataRules.h"

namespace Plates {
namespace {

using Engine::Strings::Part;
using Texts = std::vector<std::string>;

// Letters that mean something; the others of the table have no bonus of their own.
constexpr std::pair<std::string_view, int32_t> SpecialLetters[] = {
    {"АМР", 48}, {"ЕКХ", 46}, {"ММР", 34}, {"АОО", 34}, {"ТМР", 30}, {"КМР", 28}, {"ВОР", 24},
    {"ХАМ", 14}, {"КОТ", 12}, {"ТОР", 12}, {"МОР", 10}, {"САС", 12}, {"РАК", 10}, {"ВАХ", 14},
    {"ОСА", 8},  {"ХОР", 8},  {"АВТ", 10}, {"ВАЗ", 18}, {"ЕРХ", 12}};

bool OneOf(std::string_view what, std::initializer_list<std::string_view> list) {
    return std::ranges::find(list, what) != list.end();
}

// The first match wins, so the order is part of the scale: 012 gets 8 for its leading zero and not
// the 16 of a rising run. It needs three characters, which Score makes sure of.
int32_t DigitPoints(std::string_view d) {
    if (d.starts_with("00")) return 55;
    if (d == "777") return 52;
    if (d[0] == d[1] && d[1] == d[2]) return 42;
    if (d.ends_with("00")) return 24;
    if (d[0] == '0') return d[2] == '0' ? 20 : 8;
    if (d[1] == d[0] + 1 && d[2] == d[1] + 1) return 16;
    if (d[0] == d[2]) return 9;
    return d[1] == d[2] || d[0] == d[1] ? 4 : 0;
}

int32_t RegionPoints(std::string_view reg) {
    if (OneOf(reg, {"777", "797", "799", "977"})) return 10;
    if (OneOf(reg, {"77", "99", "97", "199", "197", "177"})) return 8;
    if (OneOf(reg, {"95", "05", "78"})) return 6;
    return Engine::Strings::Length(reg) == 2 ? 2 : 0;
}

const std::vector<std::string>& Alphabet() {
    static const auto letters = Engine::Strings::Graphemes(Data::Letters);
    return letters;
}

// Makes numbers until one is free. Forty tries must do: a copy is put right by the registry later.
template <class Make>
std::string Uniq(const std::string& reg, Make make) {
    auto num = make();
    for (int i = 0; i < 40 && (Hooks::PlateTaken(num, reg) || Game::HasPlate(num, reg)); i++) num = make();
    return num;
}

}  // namespace

std::string Pretty(const std::string& num, const std::string& reg) {
    if (Engine::Strings::Length(num) < 6) return num + " " + reg;
    return Part(num, 0, 1) + " " + Part(num, 1, 3) + " " + Part(num, 4, 2) + "  " + reg;
}

std::string Key(const std::string& num, const std::string& reg) {
    using namespace Engine::Strings;
    return Upper(Trim(num)) + "|" + Trim(reg);
}

std::string Letters3(const std::string& num) {
    return Engine::Strings::Length(num) < 6 ? num : Part(num, 0, 1) + Part(num, 4, 2);
}

std::string Digits(const std::string& num) {
    return Engine::Strings::Length(num) < 4 ? "000" : Part(num, 1, 3);
}

int32_t Score(const std::string& num, const std::string& reg) {
    const auto digits = Digits(num), letters = Letters3(num);
    // Units rather than bytes, as a Cyrillic letter takes two bytes in UTF-8.
    const auto l = Engine::Strings::ToUnits(letters);
    if (l.size() < 3 || digits.size() < 3) return 0;
    int32_t score = DigitPoints(digits) + RegionPoints(reg);
    if (l[0] == l[1] && l[1] == l[2]) {
        // Comes on top of the digit points: А777АА in region 77 gets 52 + 8 + 46 + 25 = 131.
        score += 46;
        if (digits[0] == digits[1] && digits[1] == digits[2]) score += 25;
        return digits.starts_with("00") ? score + 20 : score;
    }
    // The bonus replaces the points of a pair: АОО gets 34, not 38.
    for (auto& [special, bonus] : SpecialLetters)
        if (letters == special) return score + bonus;
    return l[1] == l[2] ? score + 4 : score;
}

// The tiers start at 12, 30, 55 and 85.
int32_t Tier(int32_t score) { return score > 84 ? 4 : score > 54 ? 3 : score > 29 ? 2 : score > 11 ? 1 : 0; }

int64_t Value(const std::string& num, const std::string& reg) {
    // Every ten points multiply the value by about 2.2: score 0 gives 2500, score 50 about 136
    // 500, which is then rounded in thousands.
    const double value = std::max(2500.0, 2500 * std::exp(0.08 * Score(num, reg)));
    const int64_t step = value > 1'000'000 ? 10'000 : value > 100'000 ? 1000 : 100;
    return Data::RoundTo(static_cast<int64_t>(value), step);
}

Engine::Color TierColor(int32_t tier) {
    static const Texts colors = {"#8E8E93", "#34C759", "#0A84FF", "#BF5AF2", "#FF9F0A"};
    return Painter::Hex(Data::At(colors, tier));
}

const std::array<std::string, 5>& TierNames() {
    static const std::array<std::string, 5> names = {"Обычный", "Красивый", "Редкий", "Блатной",
                                                     "Легендарный"};
    return names;
}

std::string Random(Engine::Random& r) {
    // Zero is only the start and is drawn again, so 000 does not come out.
    int32_t digits = 0;
    while (digits == 0) digits = r.Next(1000);
    // Separate variables fix the order of the draws, which C++ leaves open inside one sum.
    const auto &a = r.Pick(Alphabet()), &b = r.Pick(Alphabet()), &c = r.Pick(Alphabet());
    return a + Fmt::Digits(digits, 3) + b + c;
}

std::string Fair(Engine::Random& r, const std::string& reg) {
    constexpr double accepted[] = {1, 0.5, 0.2, 0.06, 0.03};  // by tier
    return Uniq(reg, [&] {
        auto num = Random(r);
        // A number of tier 2 is kept one time in five. After 25 redraws the last one stays,
        // whatever its tier.
        for (int i = 0; i < 25 && r.Sample() >= accepted[Tier(Score(num, reg))]; i++) num = Random(r);
        return num;
    });
}

std::string GoldPattern(Engine::Random& r) {
    static const Texts digits = {"777", "001", "007", "100", "555", "888", "999", "111"};
    const auto& letter = r.Pick(Alphabet());
    // Not all of these reach the top tier: А100АА has 24 + 46 and at most 10 for the region, which
    // is 80 and tier 3.
    return letter + r.Pick(digits) + letter + letter;
}

std::string Gold(Engine::Random& r, const std::string& reg) {
    return Uniq(reg, [&] { return GoldPattern(r); });
}

std::string Vip(Engine::Random& r, const std::string& reg, int64_t minValue, int64_t maxValue) {
    return Uniq(reg, [&] {
        std::string best;
        int64_t bestValue = 0;
        for (int i = 0; i < 600; i++) {
            auto num = Random(r);
            const int64_t value = Value(num, reg);
            // The first value within the limits ends the search. Otherwise the dearest one below
            // minValue is returned, or a plain random number if all 600 were above maxValue.
            if (value > maxValue) continue;
            if (value >= minValue) return num;
            if (value > bestValue) {
                best = num;
                bestValue = value;
            }
        }
        return best.empty() ? Random(r) : best;
    });
}

std::string RandomNice(Engine::Random& r, const std::string& reg, int32_t minScore) {
    return Uniq(reg, [&] {
        auto best = Random(r);
        int32_t bestScore = Score(best, reg);
        // minScore is a goal, not a promise: after 4000 tries the best so far is returned. Every
        // third try is Crafted, which favours patterns that score.
        for (int i = 0; i < 4000 && bestScore < minScore; i++) {
            auto num = i % 3 == 0 ? Crafted(r) : Random(r);
            const int32_t score = Score(num, reg);
            if (score <= bestScore) continue;
            best = std::move(num);
            bestScore = score;
        }
        return best;
    });
}

std::string Crafted(Engine::Random& r) {
    // 777 and 001 stand twice and so have double the chance.
    static const Texts prestige = {"001", "002", "003", "005", "007", "777", "111", "222",
                                   "333", "555", "666", "888", "999", "100", "200", "500",
                                   "700", "010", "050", "070", "123", "777", "001"};
    static const Texts triples = {"АМР", "ЕКХ", "ММР", "АОО", "ТМР", "КМР", "ВОР", "КОТ", "САС", "ВАХ"};
    const auto& letter = r.Pick(Alphabet());
    const auto digits = r.Sample() < 0.5 ? r.Pick(prestige) : Fmt::Digits(r.Range(1, 1000), 3);
    // 35 percent get three equal letters, 26 percent (0.4 of the other 65) a triple from the list,
    // the remaining 39 percent free letters.
    if (r.Sample() < 0.35) return letter + digits + letter + letter;
    if (r.Sample() < 0.4) {
        const auto& triple = r.Pick(triples);
        // АМР with 777 becomes А777МР.
        return Part(triple, 0, 1) + digits + Part(triple, 1);
    }
    const auto &b = r.Pick(Alphabet()), &c = r.Pick(Alphabet());
    return letter + digits + b + c;
}

}  // namespace Plates
