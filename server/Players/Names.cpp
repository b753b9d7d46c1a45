// Names: what players write for others to see.
#include <algorithm>

#include "Engine/Strings.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

// Small letters with one space between words. Latin ones become the Russian ones that look the same.
std::string AsSeen(const std::string& name, bool withDigits = false) {
    constexpr std::u32string_view latin = U"abcehkmoptxy", russian = U"авсенкмортху";
    std::string seen = " ";
    for (char32_t c : Engine::Strings::CodePoints(Engine::Strings::Lower(name))) {
        if (auto place = latin.find(c); place != latin.npos) c = russian[place];
        if (Engine::Strings::IsLetter(c) || (withDigits && Engine::Strings::IsDigit(c)))
            seen += Engine::Strings::FromCodePoint(c);
        else if (!seen.ends_with(' '))
            seen += ' ';
    }
    return seen + " ";
}

}  // namespace

std::string OneLine(std::string typed) {
    std::ranges::replace_if(
        typed, [](unsigned char c) { return c < ' '; }, ' ');
    return Engine::Strings::Trim(typed);
}

bool LikeStaff(const std::string& name) {
    using Engine::Strings::Contains;
    const auto seen = AsSeen(name);
    return Contains(seen, AsSeen("QEL")) ||
           Contains(Engine::Strings::Replace(seen, " ", ""), "администрация");
}

// The worst of them: the rest is for people to judge.
bool Obscene(const std::string& name) {
    constexpr const char* anywhere[] = {"пизд",  "бляд",  "мудак",  "мудил",
                                        "пидор", "пидар", "гандон", "залуп"};
    constexpr const char* begins[] = {"хуй",  "хуе",  "хуё",  "хуя", "ебан", "ёбан",
                                      "ебат", "ебал", "ебуч", "уеб", "уёб"};
    constexpr const char* whole[] = {"бля", "блять", "сука", "суки", "шлюха", "хер"};
    const auto seen = AsSeen(name);
    return std::ranges::any_of(anywhere, [&](auto* word) { return Engine::Strings::Contains(seen, word); }) ||
           std::ranges::any_of(
               begins,
               [&](auto* word) { return Engine::Strings::Contains(seen, std::string(" ") + word); }) ||
           std::ranges::any_of(whole, [&](auto* word) {
               return Engine::Strings::Contains(seen, std::string(" ") + word + " ");
           });
}

bool LikeOneOf(Row names, const std::string& name) {
    const auto seen = AsSeen(name, true);
    for (; names; names.Next())
        if (AsSeen(names.Text(0), true) == seen) return true;
    return false;
}

void NeedOwnName(Call& call, const std::string& name) {
    if (LikeStaff(name) && !IsStaff(call, call.me)) throw Refuse("Так называется только администрация");
}

}  // namespace Server
