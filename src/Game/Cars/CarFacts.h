// What a car is worth, and what it is called.
#pragma once
#include "Game/Model.h"

namespace Game {

std::shared_ptr<Car> CarById(int32_t id);
std::string CarName(const Car& car);     // "Lada Vesta, 2021"
std::string Serial(const Car& car);      // "№CN-0000042"
std::string StateName(const Car& car);   // "В аренде у Ивана Петрова"
std::string StateShort(const Car& car);  // "В аренде"
std::string LineName(const Car& car);    // the bus route, the shift or the trip that it works on
int32_t PlateKindOf(const Car& car);     // of a special plate; 0 = an ordinary one

// A fair price of the model and year; a negative region is the home region.
int64_t GoodPrice(int32_t model, int32_t year, int32_t region = -1);
int64_t Value(const Car& car);  // on the market, as it stands
double PtsK(int32_t pts);       // what the vehicle title does to it
int32_t TuneLevels(const Car& car);

// Condition that a paid use takes: the more it brought against the car's price, the more.
float WearFor(const Car& car, int64_t pay, float share);

}  // namespace Game
