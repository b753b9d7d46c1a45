// Clubs for tests: founding one costs money.
#pragma once
#include "Net/Wire/WireClubs.h"
#include "fake_phone.h"

inline NClubsRes FoundClub(FakePhone& who, const NClubReq& club) {
    return who.Pay<NClubsRes>("/api/clubs", club, 100'000'000);
}
