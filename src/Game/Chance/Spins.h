// Spins: stakes on the wheel of chance. The server decides each one. Until its word is there, the stake waits
// in the record (GameState::spins): nothing that ends before then, neither the line nor the program, changes
// the outcome.
#pragma once
#include "Game/Chance/Wheel.h"
#include "Game/Model.h"

namespace Game {

inline constexpr int32_t SpinLevel = 30;  // from which the player may

List<Car> SpinCars();                             // that may be staked, the dearest first
std::string StakeName(const List<Car>& cars);     // "Lada Vesta, 2021", "Vesta + Granta", "3 машины"
std::string Times(float mult);                    // "x1,5"
std::vector<int32_t> SpinTargets(int64_t total);  // models in reach, the cheapest first

bool AdvertDue();  // whether one would raise the next spin's chance
Refusal MoneyCheck(int64_t stake);
Refusal CarCheck(const List<Car>& cars, int64_t top);

// Takes the stake. The caller has checked it.
std::shared_ptr<WheelSpin> StakeMoney(int64_t stake, float mult);
std::shared_ptr<WheelSpin> StakeCars(const List<Car>& cars, int32_t target, int64_t top);

// How it ended; the record knows it already.
struct SpinEnd {
    bool won = false;
    float chance = 0;
    std::string prize, verdict;  // two lines for the player
    int32_t color = 0;           // of the car that was aimed at
    std::string news;            // for the others,
    int64_t gain = 0;            // and what it brought
};
SpinEnd EndSpin(const WheelSpin& spin, bool won, float chance);
// A prize of which the record has lost the spin: of a car's model, or for −1 money.
SpinEnd PrizeAgain(int32_t model, int64_t prize, int64_t staked);
void TakeBack(const WheelSpin& spin);  // it was not spun: the cars return, the money comes by itself

}  // namespace Game
