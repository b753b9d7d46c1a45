#include "Game/SumIn.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <vector>

#include "Engine/Strings.h"

using namespace Engine;

namespace {

constexpr auto Digits = "0123456789";

struct Unit {
    std::string_view word;
    size_t zeros;
};
constexpr Unit Units[] = {{"", 0},    {"р", 0},  {"руб", 0}, {"к", 3},       {"k", 3},    {"тр", 3},
                          {"тыс", 3}, {"кк", 6}, {"млн", 6}, {"миллион", 6}, {"млрд", 9}, {"миллиард", 9}};

// In small letters, all kinds of spaces being one. Lines and tabs stay: there one number ends.
std::string Plain(const std::string& text) {
    std::string plain;
    for (char32_t c : Strings::CodePoints(Strings::Lower(text)))
        plain += c >= ' ' && Strings::IsSpace(c) ? " " : Strings::FromCodePoint(c);
    return plain;
}

std::string FirstWord(const std::string& text) {
    std::string word;
    for (char32_t c : Strings::CodePoints(Strings::Trim(text))) {
        if (!Strings::IsLetter(c)) break;
        word += Strings::FromCodePoint(c);
    }
    return word;
}

// Of the unit that stands behind a number; none when that is another word.
std::optional<size_t> ZerosOf(const std::string& behind) {
    const auto word = FirstWord(behind);
    // "500 т.р." are thousands, but "700 000 т.к. срочно" and "т.е." are not.
    if (word == "т") {
        const auto rest = behind.substr(behind.find(word) + word.size());
        const auto next = FirstWord(rest.substr(rest.starts_with('.')));
        return next == "к" || next == "е" ? std::nullopt : std::optional<size_t>(3);
    }
    // "рубля" and "тысячи" are known by their beginnings, but "2 ремня" are no roubles.
    constexpr size_t threeLetters = 6;
    for (auto& unit : Units)
        if (word == unit.word || (unit.word.size() >= threeLetters && word.starts_with(unit.word)))
            return unit.zeros;
    return std::nullopt;
}

}  // namespace

std::string SumIn(const std::string& text) {
    if (text.find_first_not_of(Digits) == text.npos) return text;
    const auto plain = Plain(text);
    const size_t from = plain.find_first_of(Digits), end = plain.find_last_of(Digits) + 1;
    if (from == plain.npos) return "";
    const auto unit = ZerosOf(plain.substr(end));
    const size_t zeros = unit.value_or(0);

    std::vector<std::string> groups(1);
    std::string marks;  // between them
    for (const char c : plain.substr(from, end - from)) {
        if (c >= '0' && c <= '9') {
            groups.back() += c;
        } else if (c == ' ' || c == ',' || c == '.') {
            marks += c;
            groups.emplace_back();
        } else {
            return "";  // there are several
        }
    }
    // A comma or a point parts three digits from three others, or the whole from its fraction.
    const bool threeLast = groups.back().size() == 3, parted = !marks.empty() && marks.back() != ' ';
    if (parted && threeLast && zeros == 3) return "";  // "1.500 тыс." is written for both
    std::string fraction;
    if (parted && (!threeLast || zeros > 0)) {
        fraction = groups.back();
        groups.pop_back();
        marks.pop_back();
    }
    // In "2010 500 000" and "2010 500 тыс." a car's year stands before its price.
    const bool yearFirst = groups[0].size() > 3 && groups.size() > (zeros > 0 ? 1 : 2);
    const bool oneNumber =
        !yearFirst && marks.find_first_not_of(marks.empty() ? ' ' : marks[0]) == marks.npos &&
        std::all_of(groups.begin() + 1, groups.end(), [](auto& g) { return g.size() == 3; });
    // "700 000 за машину" is a sum, "2 лимона" are none.
    if (!oneNumber || (!unit && groups.size() < 2)) return "";
    fraction.resize(zeros, '0');
    const auto sum = Strings::Join(groups, "") + fraction;
    return sum.substr(std::min(sum.find_first_not_of('0'), sum.size()));
}
