// Possessions: all that a player has and can lose at once. What is new among the things that he can own, and is
// not one of the lists below, gets its line in Wipe here; if a court may sell it, also in PlanSales and
// TakeProperty of Money/Bankruptcy.cpp.
#pragma once
#include <cstdint>

namespace Game {

void EmptyMoney();  // wherever it lies, the dirty and the frozen too
void ClearDebts();
// Money, debts, vehicles, real estate and businesses. Returns how much money is gone. What he is stays: his
// level, his rating, his club.
int64_t Wipe();

}  // namespace Game
