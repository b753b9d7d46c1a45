/*
 * Reckons seasons from the Moscow calendar and levels from points, with no database. PassSeasonAt
 * picks the season a moment belongs to, and PassProgressOf spends points level by level at the
 * prices of PassNeed. PassTotal sums the same prices, so its result is exactly what reaches the
 * last level.
 */
#include <algorithm>
#include <chrono>
#include <cmath>

#include "server/Season/Pass.h"

namespace Server {
namespace {

constexpr int64_t LateDays = 3;
constexpr int32_t Block = 10;  // levels that need the same
constexpr int64_t FirstNeed = 100;
constexpr double Growth = 1.15;

int64_t EndOf(int64_t year) {
    using namespace std::chrono;
    const sys_days day = std::chrono::year(static_cast<int>(year)) / January / 31;
    // Midnight in Moscow comes MoscowAhead seconds before the same midnight in UTC. The season
    // ends as 31 January begins.
    return day.time_since_epoch().count() * SecondsOfDay - MoscowAhead;
}

int64_t YearOf(int64_t time) {
    using namespace std::chrono;
    const year_month_day day = sys_days(days(MoscowDay(time)));
    return int(day.year());
}

}  // namespace

PassSeason PassSeasonAt(int64_t time) {
    int64_t year = YearOf(time);
    // On 2 February 2026 the year stays 2026; from midnight on 3 February it is 2027, whose begins
    // equals the closes of 2026.
    if (time >= EndOf(year) + LateDays * SecondsOfDay) year++;
    return {.year = year,
            .begins = EndOf(year - 1) + LateDays * SecondsOfDay,
            .ends = EndOf(year),
            .closes = EndOf(year) + LateDays * SecondsOfDay};
}

int64_t PassNeed(int32_t level) {
    // The division drops the remainder: levels 0 to 9 need 100, 10 to 19 need 115, 20 to 29 need
    // 132.
    return std::llround(static_cast<double>(FirstNeed) * std::pow(Growth, level / Block));
}

PassProgress PassProgressOf(int64_t points) {
    PassProgress progress{.inside = points, .need = PassNeed(0)};
    // 250 points give level 2 with 50 inside. At the last level need becomes 0, and points left
    // over stay in inside.
    while (progress.level < PassLevels && progress.inside >= progress.need) {
        progress.inside -= progress.need;
        progress.need = ++progress.level < PassLevels ? PassNeed(progress.level) : 0;
    }
    return progress;
}

int64_t PassTotal() {
    int64_t total = 0;
    for (int32_t level = 0; level < PassLevels; level++) total += PassNeed(level);
    return total;
}

}  // namespace Server
