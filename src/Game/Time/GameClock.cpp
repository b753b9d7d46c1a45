/*
 * Turns server time and S->startTime into the game's calendar: day number, progress, hour and
 * date. Day() and IntoDay() both divide the time since that start by Data::DaySec, so moving
 * startTime shifts all of them together. The rest settles which region applies to a player, a car
 * or a new lot. Clock, GameDate and HomeRegion check S themselves; the others that read it need a
 * loaded record.
 */
#include "Game/Time/GameClock.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"

namespace Game {
namespace {

// Seconds since the present game day began: 0 … below 300, even when the start lies ahead.
double IntoDay() {
    // fmod keeps the sign of a negative time. Adding a day to a tiny negative rest can round to a
    // full day, which the return turns into 0.
    double into = std::fmod(Now() - S->startTime, Data::DaySec);
    if (into < 0) into += Data::DaySec;
    return into < Data::DaySec ? into : 0;
}

std::string HoursMinutes(int hours, int minutes) {
    return std::to_string(hours) + ":" + Fmt::Digits(minutes, 2);
}

// Where a car stands that names no region. A server has no player: there it is the first one.
int32_t HomeRegion() { return S ? S->region : 0; }

}  // namespace

double Now() { return Hooks::ServerNow(); }

int32_t Day() {
    // The clamp comes before the cast and stops one short of the maximum, so neither the cast nor
    // the + 1 overflows. A start in the future gives day 1.
    constexpr double last = INT32_MAX - 1;
    return static_cast<int32_t>(std::clamp((Now() - S->startTime) / Data::DaySec, 0.0, last)) + 1;
}

float DayProgress() { return static_cast<float>(IntoDay() / Data::DaySec); }
double DayEndsIn() { return Data::DaySec - IntoDay(); }
double DaysToSec(double days) { return days * Data::DaySec; }

bool Every(double seconds, double& last, double now) {
    if (now >= last && now - last <= seconds) return false;
    last = now;
    return true;
}

bool Vip() { return Hooks::IsVip(); }

std::string Clock() {
    if (!S || !S->registered) {
        auto now = Engine::Clock::Local(Engine::Clock::Utc());
        return HoursMinutes(now.hour, now.minute);
    }
    // As a float the progress can round up to 1, which would read 24:00; the cap makes it 23:59.
    // Half a day is minute 720, so 12:00.
    const int minute = std::min(static_cast<int>(DayProgress() * 1440), 1439);
    return HoursMinutes(minute / 60, minute % 60);
}

Engine::Clock::Date GameDate() {
    if (!S || !S->registered) return Engine::Clock::Local(Engine::Clock::Utc());
    using namespace std::chrono;
    // One game day moves the date by a calendar day: a start on 30 January shows 2 February on day
    // 4.
    auto start = Engine::Clock::Local(std::floor(S->startTime));
    sys_days today = sys_days(year(start.year) / start.month / start.day) + days(Day() - 1);
    year_month_day date = today;
    return {.year = int(date.year()),
            .month = int(unsigned(date.month())),
            .day = int(unsigned(date.day())),
            .weekday = int(weekday(today).c_encoding())};
}

const Region& Reg() { return RegionOf(S->region); }

const Region& RegionOf(int32_t r) { return Data::At(Data::Regions(), r); }

float RegCoef(int32_t r) { return RegionOf(r < 0 ? HomeRegion() : r).coef; }
int32_t CarRegion(const Car& car) { return car.region < 0 ? HomeRegion() : car.region; }

std::vector<int32_t> UnlockedRegions() {
    std::vector<int32_t> open = {S->region};
    auto add = [&](int32_t region) {
        if (!std::ranges::count(open, region)) open.push_back(region);
    };
    add(Location());
    for (auto& prop : S->props)
        if (Data::At(Data::Props(), prop->type).cat <= 1) add(prop->region);  // a flat or a house
    return open;
}

int32_t LotRegion() {
    auto open = UnlockedRegions();
    // The list still holds the home region, so the pick can return it as well.
    if (open.size() == 1 || R.Sample() < 0.45) return S->region;
    return Pick(open);
}

std::string TimeLeft(double until) { return Fmt::Timer(until - Now()); }

}  // namespace Game
