#include "Game/War/Battles.h"

#include <algorithm>

#include "Game/Time/Moscow.h"

namespace War {

int64_t NextWindow(int64_t after) {
    for (int64_t midnight = Game::MidnightInMoscow(after);; midnight += Game::SecondsOfDay)
        for (const int32_t hour : Windows)
            if (const int64_t begins = midnight + hour * 3600; begins > after) return begins;
}

int64_t CarPts(int64_t value, int32_t plate) {
    constexpr std::array<double, 5> PlateK{1, 1.25, 1.5, 2, 3};
    constexpr int64_t least = 10;
    const double points =
        static_cast<double>(value) / 10'000 * PlateK.at(static_cast<size_t>(std::clamp(plate, 0, 4)));
    return std::max(least, static_cast<int64_t>(points));
}

}  // namespace War
