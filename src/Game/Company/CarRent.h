// CarRent: cars are let for a few minutes. Who is rated worse pays more, and is likelier to crash the car, to
// steal it or to run off without paying.
#pragma once
#include <vector>

#include "Game/Model.h"

namespace Game {

Refusal RentCheck(const Car& car);
std::vector<Renter> GenRenters(const Car& car);  // four that would take it, the best rated first
float RentRisk(float rating);                    // the chance that the rent ends badly
Refusal StartRent(Car& car, const Renter& renter);
void FinishRent(Car& car);

}  // namespace Game
