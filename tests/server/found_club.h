// Clubs for tests: founding one costs money, and their wars begin when the test says so.
#pragma once
#include <limits>

#include "Net/Wire/WireClubs.h"
#include "fake_phone.h"

inline NClubsRes FoundClub(FakePhone& who, const NClubReq& club) {
    return who.Pay<NClubsRes>("/api/clubs", club, 100'000'000);
}

// Three times a day clubs are drawn for a battle: also in the middle of a test that runs at such an hour.
inline void DrawNoBattles(const RunningServer& server, int64_t until = std::numeric_limits<int64_t>::max()) {
    server.Data().Run("INSERT OR REPLACE INTO settings(key, value) VALUES('war_window', ?)", until - 1);
}
