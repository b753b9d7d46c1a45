// CarPlates: registration with the traffic police, and the player's reserve of plates.
// A new plate is bound to its car for a day; after that it can go to the reserve and onto other cars.
#pragma once
#include "Game/Hooks.h"
#include "Game/Model.h"

namespace Game {

using PlateNumber = Hooks::PlateNumber;

// With a plate of the reserve, or a new one. A forged title may be found out: then the text tells the
// outcome.
Refusal RegisterCar(const Car& car, const Plate* fromReserve = nullptr);
Refusal Deregister(const Car& car);
Refusal SwapPlate(const Car& car, const Plate& plate);
std::shared_ptr<Plate> RollPlate(Refusal& why);  // buys a new plate for the reserve

bool PlateFresh(const Car& car);             // still bound to the car
std::string PlateGoesAlong(const Car& car);  // for whoever sells one with such a plate
bool ReserveFull();
bool HasPlate(const std::string& num, const std::string& reg);  // in the reserve or on a car
int64_t PlatesValue();                                          // of the reserve

std::shared_ptr<Plate> AddPlate(const PlateNumber& plate);       // to the reserve, whatever it holds
bool ToReserve(const std::string& num, const std::string& reg);  // false: it was full, the plate is lost
bool PlateToReserve(const Car& car);  // before a car leaves; false: its plate goes with it
// Before a car is taken from him against his will: its plate may have cost more than the car, and goes to the reserve,
// however full. Returns the sentence that tells him of it.
std::string KeepPlate(const Car& car);
void TakeOffPlate(Car& car);  // the car is not registered any more; the plate goes nowhere
void GiveUpPlate(const std::string& num, const std::string& reg);  // unless it is still the player's

// New numbers. The registry of plates may have granted one: TakePlate uses it, else the generator.
PlateNumber GenRegPlate();
PlateNumber GenFairPlate();
PlateNumber GenSpinPlate();
PlateNumber TakePlate(const std::string& kind, PlateNumber (*generate)());

}  // namespace Game
