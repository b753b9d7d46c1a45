/*
 * Keeps server time as a pair: the server's time at one moment and the timer's reading at that
 * moment. FromHeaders picks a header and passes its time to Sync, which refuses implausible
 * values, allows for the trip and replaces the pair only when the new estimate differs by more
 * than the trip can explain. Until there is a pair, readers get the device's clock plus the offset
 * that Sync saves and Init loads. One mutex guards the pair and the offset.
 */
#include "Net/Link/ServerClock.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <mutex>
#include <optional>

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"

namespace Clock = Engine::Clock;
namespace Prefs = Engine::Prefs;
namespace Strings = Engine::Strings;

namespace ServerClock {

Engine::Event<double> Jumped;

namespace {

constexpr double Earliest = 1'600'000'000, Latest = 4'000'000'000;  // what may pass for server time
constexpr double LongestTrip = 30, CountedTrip = 4;
constexpr double Jump = 60;

std::mutex gate;         // guards all below
double baseServer = -1;  // server time at the last setting; none yet when not above 0
double baseMono = 0;     // the timer at that moment
double savedOff = 0;     // server time minus the device's

bool Set() { return baseServer > 0; }
double Running() { return baseServer + (Clock::Monotonic() - baseMono); }

// "Sun, 06 Nov 1994 08:49:37 GMT"
std::optional<double> ReadDate(const std::string& text) {
    int day, year, hour, minute, second;
    char month[4];
    if (std::sscanf(text.c_str(), "%*3s, %d %3s %d %d:%d:%d", &day, month, &year, &hour, &minute, &second) !=
        6)
        return {};
    const auto at = std::string_view("JanFebMarAprMayJunJulAugSepOctNovDec").find(month);
    // The search can also hit across two names: "anF" is found at 1. Only multiples of 3 begin a
    // month, so "Nov" at 30 gives 30 / 3 + 1 = 11.
    if (at == std::string_view::npos || at % 3) return {};
    using namespace std::chrono;
    const year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(at / 3 + 1)),
                              std::chrono::day(static_cast<unsigned>(day))};
    if (!date.ok()) return {};
    const auto days = sys_days(date).time_since_epoch().count();
    return static_cast<double>(days) * 86400 + hour * 3600 + minute * 60 + second;
}

}  // namespace

void Init() {
    const double kept = Strings::ToDouble(Prefs::Text("clk_off", "0")).value_or(0);
    std::lock_guard lock(gate);
    baseServer = -1;
    savedOff = std::isfinite(kept) ? kept : 0;
}

double Now() {
    std::lock_guard lock(gate);
    return Set() ? Running() : Clock::Utc() + savedOff;
}

bool Synced() {
    std::lock_guard lock(gate);
    return Set();
}

double SignNow() {
    std::lock_guard lock(gate);
    const double device = Clock::Utc() + savedOff;
    // The later of the two wins: with the device's clock set back the timer decides, and with the
    // timer lagging the device's clock does.
    return Set() ? std::max(device, Running()) : device;
}

void FromHeaders(const std::string& xNow, const std::string& date, double roundTrip) {
    if (auto ms = Strings::ToInt(xNow); ms && *ms >= 1)
        Sync(static_cast<double>(*ms) / 1000, roundTrip, true);
    else if (auto seconds = ReadDate(date))
        Sync(*seconds, roundTrip, false);
}

void Sync(double serverSeconds, double roundTrip, bool precise) {
    // Written as a negated range so that NaN, which fails every comparison, is turned away too.
    if (!(roundTrip >= 0 && roundTrip <= LongestTrip)) return;
    if (!(serverSeconds >= Earliest && serverSeconds <= Latest)) return;
    const double halfTrip = std::min(roundTrip, CountedTrip) / 2;
    // A "Date" has whole seconds: the middle of that one is the best guess.
    const double estimate = serverSeconds + halfTrip + (precise ? 0 : 0.5);
    bool first;
    double delta, offset;
    {
        std::lock_guard lock(gate);
        first = !Set();
        delta = estimate - (first ? Clock::Utc() + savedOff : Running());
        // For a precise time and a trip of 2 s, half the trip is 1 and the noise 1: a delta from
        // -2 to 2 leaves the clock as it is, so it does not jitter with each reply.
        const double noise = precise ? 1 : 2;
        // The server may have answered at any moment of the trip.
        if (!first && delta <= halfTrip + noise && delta >= halfTrip - roundTrip - noise) return;
        baseServer = estimate;
        baseMono = Clock::Monotonic();
        offset = savedOff = estimate - Clock::Utc();
    }
    Prefs::Set("clk_off", Strings::FromDouble(offset));
    // Raised after the lock is released: a listener that calls Now() would otherwise wait for a
    // mutex its own thread holds.
    if (first || std::abs(delta) > Jump) Jumped(delta);
}

}  // namespace ServerClock
