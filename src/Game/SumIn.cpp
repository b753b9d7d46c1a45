#include "Game/SumIn.h"

#include <algorithm>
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
constexpr Unit Units[] = {{"", 0},   {"р", 0},   {"руб", 0},     {"к", 3},    {"тыс", 3},
                          {"кк", 6}, {"млн", 6}, {"миллион", 6}, {"млрд", 9}, {"миллиард", 9}};

// In small letters, all kinds of spaces being one.
std::string Plain(const std::string& text) {
    std::string plain;
    for (char32_t c : Strings::CodePoints(Strings::Lower(text)))
        plain += Strings::IsSpace(c) ? " " : Strings::FromCodePoint(c);
    return plain;
}

const Unit* UnitOf(const std::string& behind) {
    std::string word;
    for (char32_t c : Strings::CodePoints(Strings::Trim(behind))) {
        if (!Strings::IsLetter(c)) break;
        word += Strings::FromCodePoint(c);
    }
    // "рубля" and "тысячи" are known by their beginnings, but "2 ремня" are no roubles.
    constexpr size_t threeLetters = 6;
    const auto unit = std::ranges::find_if(Units, [&](auto& unit) {
        return word == unit.word || (unit.word.size() >= threeLetters && word.starts_with(unit.word));
    });
    return unit == std::end(Units) ? nullptr : unit;
}

}  // namespace

std::string SumIn(const std::string& text) {
    if (text.find_first_not_of(Digits) == text.npos) return text;
    const auto plain = Plain(text);
    const size_t from = plain.find_first_of(Digits), end = plain.find_last_of(Digits) + 1;
    if (from == plain.npos) return "";
    const Unit* unit = UnitOf(plain.substr(end));
    const size_t zeros = unit ? unit->zeros : 0;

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
    std::string fraction;
    if (!marks.empty() && marks.back() != ' ' && (groups.back().size() != 3 || zeros > 0)) {
        fraction = groups.back();
        groups.pop_back();
        marks.pop_back();
    }
    const bool oneNumber =
        marks.find_first_not_of(marks.empty() ? ' ' : marks[0]) == marks.npos &&
        std::all_of(groups.begin() + 1, groups.end(), [](auto& g) { return g.size() == 3; });
    // "700 000 за машину" is a sum, "2 лимона" are none.
    if (!oneNumber || (!unit && groups.size() < 2)) return "";
    fraction.resize(zeros, '0');
    const auto sum = Strings::Join(groups, "") + fraction;
    return sum.substr(std::min(sum.find_first_not_of('0'), sum.size()));
}
