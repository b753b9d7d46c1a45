/*
 * Normalises, checks and prices numbers that players type. NormNum has to run first, because the
 * checks compare with Data::Letters exactly and accept no spaces; CustomPrice checks nothing
 * itself and expects a number that has passed.
 */
#include "Game/Plates/CustomPlates.h"

#include <algorithm>
#include <utility>

#include "Engine/Strings.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/DataRules.h"

using namespace Engine;

namespace Plates {
namespace {

constexpr int64_t CheapestCustom = 25000;
constexpr std::pair<char32_t, char32_t> LatToCyr[] = {{'A', U'А'}, {'B', U'В'}, {'E', U'Е'}, {'K', U'К'},
                                                      {'M', U'М'}, {'H', U'Н'}, {'O', U'О'}, {'P', U'Р'},
                                                      {'C', U'С'}, {'T', U'Т'}, {'Y', U'У'}, {'X', U'Х'}};

bool IsDigit(char32_t c) { return c >= '0' && c <= '9'; }
bool IsLetter(char32_t c) { return std::ranges::count(Strings::CodePoints(Data::Letters), c) > 0; }

bool IsNumber(const std::string& num) {
    const auto c = Strings::CodePoints(num);
    // The size is tested first, so the indexes exist; it counts characters, not the two bytes a
    // Cyrillic letter takes in UTF-8.
    return c.size() == 6 && IsLetter(c[0]) && IsDigit(c[1]) && IsDigit(c[2]) && IsDigit(c[3]) &&
           IsLetter(c[4]) && IsLetter(c[5]);
}
bool IsRegion(const std::string& reg) {
    const auto c = Strings::CodePoints(reg);
    return (c.size() == 2 || c.size() == 3) && std::ranges::all_of(c, IsDigit);
}

}  // namespace

std::string NormNum(const std::string& typed) {
    std::string num;
    for (char32_t c : Strings::CodePoints(Strings::Upper(Strings::Trim(typed)))) {
        if (c == ' ') continue;
        const auto same = std::ranges::find(LatToCyr, c, &std::pair<char32_t, char32_t>::first);
        // Latin a777aa becomes Cyrillic А777АА; what the table lacks passes unchanged, and
        // CustomError judges it.
        num += Strings::FromCodePoint(same == std::end(LatToCyr) ? c : same->second);
    }
    return num;
}

// Looks at the form alone: digits 000 and region 00 pass here, while CustomError refuses them.
bool IsPlate(const std::string& num, const std::string& reg) { return IsNumber(num) && IsRegion(reg); }

std::string CustomError(const std::string& num, const std::string& reg) {
    if (!IsNumber(num))
        return "Номер: буква, три цифры, две буквы — например А777АА. Буквы только А В Е К М Н О Р С Т У Х";
    if (Digits(num) == "000") return "Цифры 000 не выдаются";
    if (!IsRegion(reg) || reg == "00" || reg == "000") return "Код региона — 2 или 3 цифры";
    return {};
}

int64_t CustomPrice(const std::string& num, const std::string& reg) {
    // An ordinary number worth 2500 still costs 25 000.
    return std::max(CheapestCustom, Value(num, reg));
}

}  // namespace Plates
