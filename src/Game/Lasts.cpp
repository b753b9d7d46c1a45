#include "Game/Lasts.h"

#include <algorithm>
#include <array>

#include "Game/Fmt.h"

namespace Fmt {
namespace {

constexpr int64_t Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;

// D, H, M and S stand for the time in days, hours, minutes and seconds, each without what stands before it;
// twice for two digits.
struct Row {
    const char *seconds, *minutes, *hours, *days;  // from 0, a minute, an hour, a day on
};
constexpr std::array<Row, 10> forms = {{
    {"M мин", "M мин", "H ч MM мин", "H ч MM мин"},              // Played
    {"S с", "M мин", "H ч MM мин", "H ч MM мин"},                // Measured
    {"M мин SS с", "M мин SS с", "H ч MM мин", "D д H ч"},       // Left
    {"<1 мин", "M мин", "H ч M мин", "D д H ч"},                 // Session
    {"M мин", "M мин", "H ч M мин", "H ч M мин"},                // Wait
    {"M мин", "M мин", "H ч", "H ч"},                            // Hours
    {"H ч M мин", "H ч M мин", "H ч M мин", "H ч M мин"},        // WithHours
    {"H:MM:SS", "H:MM:SS", "H:MM:SS", "D д HH:MM:SS"},           // Clock
    {"1 мин назад", "M мин назад", "H ч назад", "D дн назад"},   // Past
    {"1 мин назад", "M мин назад", "H ч назад", "D дн. назад"},  // PastShift
}};

int64_t UnitOf(char letter) {
    return letter == 'D' ? Day : letter == 'H' ? Hour : letter == 'M' ? Minute : letter == 'S' ? 1 : 0;
}

}  // namespace

std::string Lasts(int64_t seconds, Span form) {
    int64_t left = std::max<int64_t>(0, seconds);
    const Row& row = forms[static_cast<size_t>(form)];
    const std::string_view text = left < Minute ? row.seconds
                                  : left < Hour ? row.minutes
                                  : left < Day  ? row.hours
                                                : row.days;
    std::string result;
    for (size_t i = 0; i < text.size(); i++) {
        const int64_t unit = UnitOf(text[i]);
        if (!unit) {
            result += text[i];
            continue;
        }
        const bool twice = text.substr(i + 1).starts_with(text[i]);
        result += Digits(left / unit, twice ? 2 : 1);
        left %= unit;
        i += twice;
    }
    return result;
}

std::string Days(int64_t n) { return Plain(n) + " " + Plural(n, "день", "дня", "дней"); }

}  // namespace Fmt
