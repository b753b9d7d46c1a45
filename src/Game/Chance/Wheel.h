// Wheel: what the wheel of chance takes a car for, and how likely a win is. Phone and server ask the same
// functions, so that the server spins with the chance that the player saw.
#pragma once
#include <array>
#include <cstdint>

#include "Game/Records.h"

namespace Game {

inline constexpr int64_t LeastSpin = 1000, MostSpin = 100'000'000;  // roubles
inline constexpr size_t MostSpinCars = 5;
inline constexpr std::array<float, 6> Mults{1.5f, 2, 3, 5, 10, 25};

// By model, year, condition and title only: no tuning, no extras, no region
int64_t UpgMarket(int32_t model, int32_t year, int32_t cond, int32_t pts);
int64_t UpgValue(const Car& car);
int64_t TargetValue(int32_t model);  // a new one

// `ad`: an advert was watched for it
inline constexpr float AdCap = 0.7f;  // above that it does nothing
// Seconds until the next one: at "x1,5" it returns more than is staked.
inline constexpr int64_t AdPause = 600;
float WithAdvert(float chance);
constexpr bool AdvertCounts(int64_t staked) { return staked <= MostSpin; }  // cars and money together
float MoneyChance(float mult, bool ad);
float CarChance(int64_t value, int64_t top, int64_t target, bool ad);
int64_t SpinPrize(int64_t stake, float mult);

// Whether the model can be won at all, and with a stake of that value. The server is a little more generous:
// it may take the same cars for slightly more or less.
bool CanBeWon(int32_t model);
bool InReach(int64_t stake, int64_t target, double tolerance = 0);

}  // namespace Game
