// The machine's clock may be wrong for a while. What began while it was ahead would wait until the time has caught up:
// once it is set right, all features go on from now (clockSetBack). One that is behind for some minutes ends nothing.
#include <utility>

#include "Engine/Strings.h"
#include "server/Features.h"

namespace Server {
namespace {

constexpr auto LatestMinute = "latest_minute", MinutesBehind = "minutes_behind";
constexpr int64_t Jump = 60;  // seconds; by less a clock is set right now and then

int64_t Known(Call& call, const char* key) {
    return Engine::Strings::ToInt(call.server.Setting(key)).value_or(0);
}

// An older server kept no time: that of its data counts as ahead.
void Tables(Database& db) {
    db.Run("INSERT OR IGNORE INTO settings(key, value) SELECT ?, ? WHERE EXISTS (SELECT 1 FROM accounts)",
           LatestMinute, INT64_MAX);
}

void KeepTime(Call& call) {
    call.server.SetSetting(LatestMinute, std::to_string(call.now));
    call.server.SetSetting(MinutesBehind, "0");
}

// A clock that stands behind our latest minute from the start on was ahead then, or it is behind now: with an empty
// battery it begins years ago, until the network tells the time. Ten minutes of play show which, also in several short
// games.
void CountMinutesBehind(Call& call) {
    if (call.now >= Known(call, LatestMinute)) return KeepTime(call);
    const int64_t minutes = Known(call, MinutesBehind) + 1;
    call.server.SetSetting(MinutesBehind, std::to_string(minutes));
    if (minutes > 10) call.server.GoOnFromNow();
}

// Each second: one that is set back while we run was ahead, if only for a moment. One that is set forward is written
// down at once, for we may be off before the minute is over.
void WatchClock(Call& call) {
    struct Second {
        int64_t last = 0;
    };
    const int64_t last = std::exchange(call.server.Kept<Second>().last, call.now);
    if (call.now < last - Jump) call.server.GoOnFromNow();
    if (last && call.now > last + Jump) CountMinutesBehind(call);
}

}  // namespace

Feature ClockFeature() {
    return {
        .tables = Tables,
        .eachSecond = {WatchClock},
        .eachMinute = {CountMinutesBehind},
        .clockSetBack = {KeepTime},
    };
}

}  // namespace Server
