#include "Game/SearchFor.h"

#include "Engine/Strings.h"

using namespace Engine;

namespace {

// In small letters, "е" for "ё", words apart by one space whatever stood between them.
std::string Folded(const std::string& text) {
    constexpr std::string_view yo = "ё", ye = "е";
    const auto lower = Strings::Lower(text);
    std::string folded;
    for (size_t i = 0; i < lower.size(); i++) {
        const char c = lower[i];
        if (c == '-' || c == ',' || c == ' ') {
            if (!folded.empty() && folded.back() != ' ') folded += ' ';
        } else if (lower.compare(i, yo.size(), yo) == 0) {
            folded += ye;
            i += yo.size() - 1;
        } else {
            folded += c;
        }
    }
    return folded;
}

}  // namespace

SearchFor::SearchFor(const std::string& typed) : wanted_(Strings::Trim(Folded(typed))) {}

bool SearchFor::In(const std::string& text) const {
    return wanted_.empty() || Strings::Contains(Folded(text), wanted_);
}

bool SearchFor::InNumber(const std::string& text) const {
    return Strings::Contains(Strings::Lower(text), Strings::Replace(wanted_, " ", ""));
}
