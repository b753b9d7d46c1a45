/*
 * Turns sums, days and raw text into the strings that the pages show, mostly by adapting the
 * shared formatters.
 */
#include <cstdlib>

#include "Apps/Qel/Kit.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"

using namespace Engine;

namespace QelUi {

std::string Dur(int64_t seconds) { return Fmt::Lasts(seconds, Fmt::Span::Session); }

// Angle brackets become look-alikes, so that the text cannot be read as markup.
std::string Esc(std::string_view s) { return Strings::Replace(Strings::Replace(s, "<", "‹"), ">", "›"); }

// Whole roubles lose the fraction. For -5 the rouble part is 0 and has no sign, so the minus is
// put in front by hand: −0,05 ₽.
std::string RubK(int64_t kopecks) {
    if (kopecks % 100 == 0) return Fmt::Rub(kopecks / 100);
    const auto all = std::abs(kopecks);
    return (kopecks < 0 ? "−" : "") + Fmt::Num(all / 100) + "," + Fmt::Digits(all % 100, 2) + " ₽";
}

std::string Day(int64_t day) {
    const auto date = Clock::Universal(static_cast<double>(day * 86400));
    return Fmt::Digits(date.day, 2) + "." + Fmt::Digits(date.month, 2);
}

std::string Date25(int64_t t) { return t < 1 ? "25-го" : MskDate(t); }

std::string Grouped(int64_t v) { return Strings::Replace(Fmt::Num(v), Fmt::NB, " "); }

}  // namespace QelUi
