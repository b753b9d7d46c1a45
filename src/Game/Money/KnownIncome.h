// KnownIncome: what the bank knows of the player's income, a sum for each minute. The ledger is too short to tell
// it: a large park fills that in no time.
#pragma once
#include "Game/Model.h"

namespace Game {

void KnowIncome(const std::string& title, int64_t amount);

// An absence does not count: what has taken hours comes in at once, and would look like the income of a moment.
void TickKnownIncome(double now);

int64_t AvgDailyIncome();  // over the last three game days that he played

}  // namespace Game
