#include "Game/SearchFor.h"

#include <algorithm>

#include "Engine/Strings.h"

using namespace Engine;

namespace {

constexpr int32_t LongestTyped = 60;  // letters. Whoever sends more makes all others wait.

// In whichever alphabet "х5" and "а777аа" were typed, they look the same. "ё" is typed as "е", and nobody types the
// quotes of «Буханка».
char LooksLike(std::string_view letter) {
    constexpr std::pair<std::string_view, char> alike[] = {
        {"а", 'a'}, {"в", 'b'}, {"е", 'e'}, {"ё", 'e'}, {"к", 'k'}, {"м", 'm'}, {"н", 'h'}, {"о", 'o'},
        {"р", 'p'}, {"с", 'c'}, {"т", 't'}, {"у", 'y'}, {"х", 'x'}, {"«", ' '}, {"»", ' '}};
    for (auto& [russian, latin] : alike)
        if (letter == russian) return latin;
    return 0;
}

// In small letters, Latin ones where they look alike, words apart by one space whatever stood between them.
std::string Folded(const std::string& text) {
    const auto lower = Strings::Lower(text);
    std::string folded;
    for (size_t i = 0; i < lower.size(); i++) {
        char c = lower[i];
        if (const char alike = c & 0x80 ? LooksLike(std::string_view(lower).substr(i, 2)) : 0) {
            c = alike;
            i++;
        }
        if (c == '-' || c == ',') c = ' ';
        if (c != ' ' || (!folded.empty() && folded.back() != ' ')) folded += c;
    }
    return folded;
}

}  // namespace

SearchFor::SearchFor(const std::string& typed)
    : wanted_(Strings::Trim(Strings::Cut(Folded(typed), LongestTyped))),
      together_(Strings::Replace(wanted_, " ", "")),
      words_(Strings::Split(wanted_, " ")) {}

bool SearchFor::In(const std::string& text) const {
    const auto folded = " " + Folded(text);
    if (wanted_.empty() || Strings::Contains(folded, wanted_)) return true;
    // "cx5" is "CX-5", "rav 4" is "RAV4"
    for (size_t at = 0; at != folded.npos; at = folded.find(' ', at + 1))
        if (folded[at + 1] == together_[0] &&
            Strings::Replace(folded.substr(at), " ", "").starts_with(together_))
            return true;
    // "Орлов Максим" is "Максим Орлов"
    return std::ranges::all_of(words_, [&](auto& word) { return Strings::Contains(folded, " " + word); });
}

bool SearchFor::InNumber(const std::string& text) const {
    return Strings::Contains(Strings::Replace(Folded(text), " ", ""), together_);
}
