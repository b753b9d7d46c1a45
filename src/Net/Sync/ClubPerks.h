// ClubPerks: what the player's club gives him.
#pragma once
#include "Net/Wire/WireClubs.h"

namespace NetGame {

inline NClubPerks Perks;  // percent, garage places; all 0 without a club

void SetClub(const NClub* club);  // whenever the own club was loaded; null = he has none
void RefreshPerks();

void InstallPerks();

}  // namespace NetGame
