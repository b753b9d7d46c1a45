#include "Game/SearchFor.h"

#include <algorithm>

#include "Engine/Strings.h"

using namespace Engine;

namespace {

// In whichever alphabet "х5" and "а777аа" were typed, they look the same. "ё" is typed as "е".
char LatinLike(std::string_view letter) {
    constexpr std::pair<std::string_view, char> alike[] = {
        {"а", 'a'}, {"в", 'b'}, {"е", 'e'}, {"ё", 'e'}, {"к", 'k'}, {"м", 'm'}, {"н", 'h'},
        {"о", 'o'}, {"р", 'p'}, {"с", 'c'}, {"т", 't'}, {"у", 'y'}, {"х", 'x'}};
    for (auto& [russian, latin] : alike)
        if (letter == russian) return latin;
    return 0;
}

// In small letters, Latin ones where they look alike, words apart by one space whatever stood between them.
std::string Folded(const std::string& text) {
    const auto lower = Strings::Lower(text);
    std::string folded;
    for (size_t i = 0; i < lower.size(); i++) {
        const char c = lower[i];
        if (c == '-' || c == ',' || c == ' ') {
            if (!folded.empty() && folded.back() != ' ') folded += ' ';
        } else if (const char latin = c & 0x80 ? LatinLike(std::string_view(lower).substr(i, 2)) : 0) {
            folded += latin;
            i++;
        } else {
            folded += c;
        }
    }
    return folded;
}

}  // namespace

SearchFor::SearchFor(const std::string& typed) : wanted_(Strings::Trim(Folded(typed))) {}

bool SearchFor::In(const std::string& text) const {
    const auto folded = " " + Folded(text);
    if (wanted_.empty() || Strings::Contains(folded, wanted_)) return true;
    const auto together = Strings::Replace(wanted_, " ", "");  // "cx5" is "CX-5", "rav 4" is "RAV4"
    for (size_t at = 0; at != folded.npos; at = folded.find(' ', at + 1))
        if (folded[at + 1] == together[0] &&
            Strings::Replace(folded.substr(at), " ", "").starts_with(together))
            return true;
    return std::ranges::all_of(Strings::Split(wanted_, " "),  // "Орлов Максим" is "Максим Орлов"
                               [&](auto& word) { return Strings::Contains(folded, " " + word); });
}

bool SearchFor::InNumber(const std::string& text) const {
    return Strings::Contains(Strings::Replace(Folded(text), " ", ""), Strings::Replace(wanted_, " ", ""));
}
