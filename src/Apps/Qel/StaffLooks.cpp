#include "Apps/Qel/StaffLooks.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Online/MoscowTime.h"

using namespace Engine;

namespace QelUi::StaffLooks {

const Theme th = Theme::Make("#818CF8", "#191B2E", "#06070B", "#05060A", "#10121A");

Color OfRole(int32_t rank, bool deputy) {
    constexpr Color colors[] = {
        Muted, Ok, Info, U::Hex("#3B82F6"), U::Hex("#A855F7"), U::Hex("#E040A0"), U::Hex("#FF4D4F")};
    return deputy ? OrangeC : colors[std::clamp(rank, 0, 6)];
}

Color OfKind(const std::string& kind) {
    const std::pair<const char*, Color> colors[] = {{"Наказания", Bad},
                                                    {"Снятие наказаний", Ok},
                                                    {"Обращения", Info},
                                                    {"Аккаунты", Warn},
                                                    {"Выдачи и возвраты", Pay},
                                                    {"Изъятия и удаления", OrangeC},
                                                    {"Кадры и зарплата", th.accent}};
    for (auto& [name, color] : colors)
        if (kind == name) return color;
    return Muted;
}

Color OfMove(int32_t dir) { return dir == -2 ? Bad : dir == -1 ? OrangeC : dir == 1 ? Ok : th.accent; }
Ic IconOfMove(int32_t dir) {
    return dir == -2 ? Ic::Cross : dir == -1 ? Ic::Down : dir == 1 ? Ic::Up : Ic::Plus;
}
std::string PathOf(const NStMove& m) {
    return m.from.empty() || m.dir == 0 ? Strings::Literal(m.to)
                                        : Strings::Literal(m.from) + " → " + Strings::Literal(m.to);
}

std::string Dur(int64_t seconds) {
    const int64_t minutes = std::max<int64_t>(0, seconds) / 60;
    return minutes < 60 ? std::to_string(minutes) + " мин"
                        : std::to_string(minutes / 60) + " ч " + Fmt::Digits(minutes % 60, 2) + " мин";
}
std::string Hrs(int64_t seconds) {
    const double hours = static_cast<double>(std::max<int64_t>(0, seconds)) / 3600;
    return Fmt::UpTo(hours, hours >= 10 ? 0 : 1) + " ч";
}
std::string Ago(int64_t t) {
    if (t < 1) return "—";
    const int64_t ago = Clock::UtcMs() / 1000 - t;
    if (ago < 90) return "только что";
    if (ago < 3600) return std::to_string(ago / 60) + " мин назад";
    if (ago < 24 * 3600) return std::to_string(ago / 3600) + " ч назад";
    return Msk(t);
}
std::string Date(int64_t t) { return t < 1 ? "—" : MskDate(t); }
std::string Pair(int64_t a, int64_t b) { return std::to_string(a) + " · " + std::to_string(b); }

}  // namespace QelUi::StaffLooks
