// Fuel: what driving passengers takes: petrol from the car's tank and the driver's own strength. The filling
// station of the city where he is sells both, and washes cars, which passengers like.
#pragma once
#include "Game/Model.h"

namespace Game {

float Tank(const Car& car);                    // litres that it holds
float Fuel(const Car& car);                    // litres in it
float FuelUse(const Car& car, int32_t cells);  // litres for so many cells of a city map
float FuelFareK(const Car& car);               // what its fuel does to fares

float FuelPrice(int32_t grade);  // of a litre, where the player is; row of Game::Grades
Refusal Refuel(Car& car, int32_t grade, float litres);

float Energy();  // of the driver, 0 to 100; it comes back by a point a minute
void SetEnergy(float energy);
enum Snack : int32_t { Cappuccino, HotDog, EnergyDrink };
Refusal Cafe(int32_t snack);

int64_t WashPrice();
Refusal Wash(Car& car);
bool Clean(const Car& car);

}  // namespace Game
