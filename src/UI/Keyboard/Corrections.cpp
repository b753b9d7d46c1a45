// The word before the caret, and what an automatic correction makes of it.
#include <algorithm>
#include <utility>

#include "Engine/Strings.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Keyboard/State.h"

using namespace Engine;

namespace IosKeyboard {

WordPlace WordAt(const Moment& at) {
    const auto units = Strings::ToUnits(at.text);
    const auto letter = [&](int32_t i) { return i >= 0 && Strings::IsLetter(units[static_cast<size_t>(i)]); };
    int32_t start = at.caret;
    while (letter(start - 1) ||
           (start > 1 && units[static_cast<size_t>(start - 1)] == u'-' && letter(start - 2)))
        start--;
    return {start, Strings::Part(at.text, start, at.caret - start)};
}

bool Spelled(const PhoneInput& f) {
    return f.content == InputField::Content::Standard && f.autoCap && (f.limit == 0 || f.limit > 40);
}

// The letters of two words differ by so few slips that one was surely meant as the other.
static bool NearWord(const std::string& typed, const std::string& fix) {
    const auto a = Strings::ToUnits(Strings::Lower(typed)), b = Strings::ToUnits(Strings::Lower(fix));
    if (std::max(a.size(), b.size()) - std::min(a.size(), b.size()) > 1) return false;
    std::vector<size_t> row(b.size() + 1);  // distances from the letters of a so far to each beginning of b
    for (size_t j = 0; j <= b.size(); j++) row[j] = j;
    for (size_t i = 1; i <= a.size(); i++) {
        size_t diagonal = std::exchange(row[0], i);
        for (size_t j = 1; j <= b.size(); j++) {
            const size_t changed = diagonal + (a[i - 1] != b[j - 1]);
            diagonal = row[j];
            row[j] = std::min({changed, row[j] + 1, row[j - 1] + 1});
        }
    }
    return row.back() <= (a.size() > 6 ? 2u : 1u);
}

std::optional<Corrected> CorrectionAt(const Moment& now, const std::string& addition) {
    static const std::string ends = " .,!?:;)";
    const bool ended = addition.size() == 1 && Strings::Contains(ends, addition);
    if (!ended || !Spelled(*s.active) || now.caret != Strings::Length(now.text)) return {};
    const auto [start, word] = WordAt(now);
    if (Strings::Length(word) <= 3) return {};
    const std::string fix = Spell::Correction(word);
    if (fix.empty() || fix == word || !NearWord(word, fix)) return {};
    const int32_t length = start + Strings::Length(fix) + 1;
    if (s.active->limit > 0 && length > s.active->limit) return {};
    return Corrected{start, word, fix, {}};
}

}  // namespace IosKeyboard
