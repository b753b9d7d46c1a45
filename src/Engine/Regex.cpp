// The regular expressions of Strings, on ICU.
#include <unicode/regex.h>

#include <map>
#include <memory>

#include "Engine/Log.h"
#include "Engine/Strings.h"

namespace Engine::Strings {
namespace {

icu::UnicodeString ToIcu(std::string_view text) {
    auto units = ToUnits(text);
    return {units.data(), static_cast<int32_t>(units.size())};
}

// Expressions are few and written in the code: each is compiled once.
const icu::RegexPattern* Compiled(std::string_view expression) {
    // Each thread compiles and keeps its own patterns, so no lock is needed.
    thread_local std::map<std::string, std::unique_ptr<icu::RegexPattern>, std::less<>> known;
    auto found = known.find(expression);
    if (found != known.end()) return found->second.get();
    UErrorCode status = U_ZERO_ERROR;
    UParseError place;
    std::unique_ptr<icu::RegexPattern> pattern(
        icu::RegexPattern::compile(ToIcu(expression), 0, place, status));
    if (U_FAILURE(status)) {
        Log::Error("[Strings] not a regular expression: " + std::string(expression));
        // The null is stored too: a faulty expression is reported once per thread, and later
        // searches with it find nothing.
        pattern.reset();
    }
    return (known[std::string(expression)] = std::move(pattern)).get();
}

std::vector<std::vector<std::string>> Search(std::string_view text, std::string_view expression,
                                             size_t most) {
    std::vector<std::vector<std::string>> matches;
    auto pattern = Compiled(expression);
    if (!pattern) return matches;
    // The matcher refers to this string without copying it, so it has to live as long as the
    // matcher.
    const auto input = ToIcu(text);
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<icu::RegexMatcher> matcher(pattern->matcher(input, status));
    while (U_SUCCESS(status) && matches.size() < most && matcher->find(status)) {
        auto& groups = matches.emplace_back();
        for (int32_t i = 0; i <= matcher->groupCount(); i++) {
            // Each group has a status of its own, so trouble with one does not end the search. A
            // group that took no part still adds an empty string, which keeps index and group
            // number equal: (a)|(b) on "b" gives "b", "", "b".
            UErrorCode absent = U_ZERO_ERROR;
            matcher->group(i, absent).toUTF8String(groups.emplace_back());
        }
    }
    return matches;
}

}  // namespace

std::vector<std::string> Match(std::string_view text, std::string_view expression, size_t from) {
    // A start beyond the end becomes an empty text, where substr alone would throw. The search
    // sees nothing before the start, so ^ matches right there.
    auto matches = Search(text.substr(std::min(from, text.size())), expression, 1);
    return matches.empty() ? std::vector<std::string>{} : std::move(matches[0]);
}

std::vector<std::vector<std::string>> MatchAll(std::string_view text, std::string_view expression) {
    return Search(text, expression, SIZE_MAX);
}

}  // namespace Engine::Strings
