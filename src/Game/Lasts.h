// Lasts: how long something lasts, or how long ago it was. Fmt::Ago (Fmt.h) says "5 мин назад" on most pages,
// Game::TimeLeft counts down as "59:59"; all else is one of these forms:
//
//     Fmt::Lasts(3900, Fmt::Span::Played)    1 ч 05 мин
//
#pragma once
#include <cstdint>
#include <string>

namespace Fmt {

enum class Span : uint8_t {
    //             30 seconds    7 minutes     65 minutes     28 hours
    Played,     // 0 мин         7 мин         1 ч 05 мин     28 ч 00 мин
    Measured,   // 30 с          7 мин         1 ч 05 мин     28 ч 00 мин
    Left,       // 0 мин 30 с    7 мин 00 с    1 ч 05 мин     1 д 4 ч
    Session,    // <1 мин        7 мин         1 ч 5 мин      1 д 4 ч
    Wait,       // 0 мин         7 мин         1 ч 5 мин      28 ч 0 мин
    Hours,      // 0 мин         7 мин         1 ч            28 ч
    WithHours,  // 0 ч 0 мин     0 ч 7 мин     1 ч 5 мин      28 ч 0 мин
    Clock,      // 0:00:30       0:07:00       1:05:00        1 д 04:00:00
    Past,       // 1 мин назад   7 мин назад   1 ч назад      1 дн назад
    PastShift,  // 1 мин назад   7 мин назад   1 ч назад      1 дн. назад
};
std::string Lasts(int64_t seconds, Span form);  // below 0 as 0

std::string Days(int64_t n);  // 22 дня

}  // namespace Fmt
