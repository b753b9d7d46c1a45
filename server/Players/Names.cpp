// Names: what players write for others to see.
#include <algorithm>

#include "Engine/Strings.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

// Small letters with one space between words. Latin ones become the Russian ones that look the same.
std::string AsSeen(const std::string& name, bool withDigits = false) {
    // Paired by position, twelve letters each: one added to either string needs its twin at the
    // same place in the other, or all after it shift.
    constexpr std::u32string_view latin = U"abcehkmoptxy", russian = U"авсенкмортху";
    // The space in front lets a search for a word's beginning find the first word too, and signs
    // before that word add no second one.
    std::string seen = " ";
    for (char32_t c : Engine::Strings::CodePoints(Engine::Strings::Lower(name))) {
        // The Latin words sought go through here as well, so "admin" turns partly Russian on both
        // sides and the two still meet.
        if (auto place = latin.find(c); place != latin.npos) c = russian[place];
        if (Engine::Strings::IsLetter(c) || (withDigits && Engine::Strings::IsDigit(c)))
            seen += Engine::Strings::FromCodePoint(c);
        else if (!seen.ends_with(' '))
            seen += ' ';
    }
    return seen + " ";
}

std::string FromTo(const std::string& what, int32_t least, int32_t most) {
    return Engine::Strings::Format("{0} — от {1} до {2} ",
                                   {what, std::to_string(least), std::to_string(most)});
}

}  // namespace

void NeedLength(const std::string& what, const std::string& text, int32_t least, int32_t most) {
    const auto length = Engine::Strings::Length(text);
    if (length < least || length > most) throw Refuse(FromTo(what, least, most) + "символов");
}

void NeedCode(const std::string& what, const std::string& text, int32_t least, int32_t most) {
    const auto length = Engine::Strings::Length(text);
    // True for an empty text, so only the least length can refuse that.
    const bool clean = std::ranges::all_of(Engine::Strings::CodePoints(text), [](char32_t c) {
        return Engine::Strings::IsLetter(c) || Engine::Strings::IsDigit(c);
    });
    if (length < least || length > most || !clean) throw Refuse(FromTo(what, least, most) + "букв и цифр");
}

// Only where a word begins: there are Влад Минин and badminton.
static bool Begins(const std::string& seen, const char* word) {
    auto begin = AsSeen(word);
    // " админ " becomes " админ", which is found in " администратор " but not in " влад минин ",
    // where a space parts the letters.
    begin.pop_back();  // the space after it
    return Engine::Strings::Contains(seen, begin);
}

bool LikeStaff(const std::string& name) {
    using Engine::Strings::Contains;
    // Without spaces "м о д е р а т о р" is caught too. Only long words are sought this way:
    // "владминин" would hold "админ".
    const auto seen = AsSeen(name), together = Engine::Strings::Replace(seen, " ", "");
    return Contains(seen, AsSeen("QEL")) || Begins(seen, "админ") || Begins(seen, "admin") ||
           Begins(seen, "moderator") || Contains(together, "администрация") ||
           Contains(together, "администратор") || Contains(together, "модератор");
}

// The worst of them: the rest is for people to judge.
bool Obscene(const std::string& name) {
    constexpr const char* anywhere[] = {"пизд",  "бляд",  "мудак",  "мудил",
                                        "пидор", "пидар", "гандон", "залуп"};
    constexpr const char* begins[] = {"хуй",  "хуе",  "хуё",  "хуя", "ебан", "ёбан",
                                      "ебат", "ебал", "ебуч", "уеб", "уёб"};
    // These need a space on both sides: "хер" must not catch "Херсон", nor "сука" Сукачёв.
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

// Digits count here, so "Клуб 1" and "Клуб 2" differ, while case and look-alike letters don't.
// Names without a letter or digit all count as the same. The name must be the first column of the
// query.
bool LikeOneOf(Row names, const std::string& name) {
    const auto seen = AsSeen(name, true);
    for (; names; names.Next())
        if (AsSeen(names.Text(0), true) == seen) return true;
    return false;
}

void NeedOwnName(Call& call, const std::string& name) {
    // The name is judged first, so the account is looked up only for a name that resembles the
    // staff's.
    if (LikeStaff(name) && !IsStaff(call, call.me)) throw Refuse("Так называется только администрация");
}

}  // namespace Server
