// For three days after each season of the pass nothing counts and nobody gives: a test that runs then goes on to the
// next one.
#pragma once
#include "fake_phone.h"
#include "server/Season/Pass.h"

inline void NeedSeason(RunningServer& server) {
    constexpr int64_t test = 600;  // no longer than this
    const auto now = static_cast<int64_t>(Engine::Clock::Utc() + server.ClockAhead());
    const auto season = Server::PassSeasonAt(now);
    if (season.Over(now + test)) server.Restart(static_cast<double>(season.closes - now + 60));
}
