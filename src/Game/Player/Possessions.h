// Possessions: all that a player has and can lose at once. Each kind of thing has its row in the table of
// Possessions.cpp:
//
//     {CarsValue, LoseCars, SellCars},  // counts to his worth, goes when he is wiped, a court may sell it
//     {nullptr, LoseBets, nullptr},     // what doesn't concern it stays empty
#pragma once
#include <cstdint>
#include <vector>

namespace Game {

struct BankruptPlan;
struct CourtSale;

struct Possession {
    int64_t (*worth)();                // of all that he has of it
    void (*lose)();                    // all of it at once
    CourtSale (*sell)(BankruptPlan&);  // what a court would sell of it
};
const std::vector<Possession>& Possessions();

int64_t PropsValue();
int64_t CarsValue();
int64_t NetWorth();

void EmptyMoney();  // wherever it lies, the dirty and the frozen too
void ClearDebts();
// Money, debts, vehicles, real estate and businesses. Returns how much money is gone. What he is stays: his
// level, his rating, his club.
int64_t Wipe();

}  // namespace Game
