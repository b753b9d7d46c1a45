/*
 * Turns ranks, kinds of journal entries, moves and times into the colours, icons and words that
 * the staff's sheets share. The functions keep no state and can be called in any order. Values
 * outside the known ones get a fallback instead of an error: a muted colour, a default icon, or a
 * dash for a missing time. Names of posts pass through Literal here, so callers can draw a path as
 * it is.
 */
#include "Apps/Qel/StaffLooks.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "UI/Online/MoscowTime.h"

using namespace Engine;

namespace QelUi::StaffLooks {

// A deputy gets his own colour whatever the rank. Otherwise the rank is clamped to the table: 9
// counts as 6, and -1 as 0.
Color OfRole(int32_t rank, bool deputy) {
    constexpr Color colors[] = {
        Muted, Ok, Sky, U::Hex("#3B82F6"), U::Hex("#A855F7"), U::Hex("#E040A0"), U::Hex("#FF4D4F")};
    return deputy ? Orange : colors[std::clamp(rank, 0, 6)];
}

// The names must match those of the journal letter for letter; any other kind is muted.
Color OfKind(const std::string& kind) {
    const std::pair<const char*, Color> colors[] = {{"Наказания", Bad},
                                                    {"Снятие наказаний", Ok},
                                                    {"Обращения", Sky},
                                                    {"Аккаунты", Amber},
                                                    {"Выдачи и возвраты", Pay},
                                                    {"Изъятия и удаления", Orange},
                                                    {"Кадры и зарплата", StaffTheme.accent}};
    for (auto& [name, color] : colors)
        if (kind == name) return color;
    return Muted;
}

Color OfMove(int32_t dir) { return dir == -2 ? Bad : dir == -1 ? Orange : dir == 1 ? Ok : StaffTheme.accent; }
Ic IconOfMove(int32_t dir) {
    return dir == -2 ? Ic::Cross : dir == -1 ? Ic::Down : dir == 1 ? Ic::Up : Ic::Plus;
}
std::string PathOf(const NStMove& m) {
    // Without a former post, or with direction 0, there is no way to show, only the post itself.
    return m.from.empty() || m.dir == 0 ? Strings::Literal(m.to)
                                        : Strings::Literal(m.from) + " → " + Strings::Literal(m.to);
}

std::string Dur(int64_t seconds) { return Fmt::Lasts(seconds, Fmt::Span::Played); }
// Below ten hours one decimal is allowed, from ten on none: 9000 seconds are 2.5 hours and keep
// the half. Negative time counts as 0.
std::string Hrs(int64_t seconds) {
    const double hours = static_cast<double>(std::max<int64_t>(0, seconds)) / 3600;
    return Fmt::UpTo(hours, hours >= 10 ? 0 : 1) + " ч";
}
std::string Ago(int64_t t) {
    if (t < 1) return "—";
    // A time ahead of the phone's clock gives a negative difference and so also reads "только
    // что". From 86400 seconds on the date is shown instead.
    const int64_t ago = Clock::UtcMs() / 1000 - t;
    if (ago < 90) return "только что";
    return ago < 24 * 3600 ? Fmt::Lasts(ago, Fmt::Span::Past) : Msk(t);
}
std::string Date(int64_t t) { return t < 1 ? "—" : MskDate(t); }
std::string Pair(int64_t a, int64_t b) { return std::to_string(a) + " · " + std::to_string(b); }

}  // namespace QelUi::StaffLooks
