// Buyers: what the market's own buyers think of a car that is offered to them. Who owns a car sees it on his
// phone, the game server goes by it (server/Deals/Buyers.cpp); so it asks for nothing but what is handed in.
#pragma once
#include "Engine/Random.h"
#include "Game/Model.h"

namespace Game::Buyers {

bool Want(const Car& car);  // commercial vehicles go to the game at their value: nobody asks for them here

// What the car is worth to them where it stands (its region must be known). `showroom`: its owner has one
// there.
int64_t Worth(const Car& car, bool showroom, double now);

// For a car from a players' dealer or brand they pay no more than the least that a dealer may ask: else
// whoever buys there and sells here makes money out of nothing.
inline constexpr int64_t LeastResold = 94;  // percent of the price when new
bool Resold(const Car& car);
int64_t Limit(const Car& car);                // whatever is done to it, and wherever it stands
int64_t Most(const Car& car, int64_t worth);  // that one of them pays

double Chance(int64_t price, int64_t worth);             // that whoever looks at it buys
double NextLook(int64_t worth, Engine::Random& chance);  // seconds until somebody does: the dearer the later

inline constexpr double Suspicious = 0.2;  // of them look into the history, and find a wound-back odometer
int64_t CutFor(int64_t price);             // what they then pay less

}  // namespace Game::Buyers
