// CarState: whether a car is free for something new, and how it leaves the garage.
#pragma once
#include "Game/Model.h"

namespace Game {

// It works, is away, stands for sale or is being offered. Nothing else may begin with a busy car.
bool Busy(const Car& car);
Refusal BusyWhy(const Car& car);   // "Машина занята"; empty when it is free
Refusal BusyWith(const Car& car);  // "Машина занята: В аренде у …"
inline constexpr const char* NoCar = "Машины больше нет";

// A request that offers the car to other players is under way: until the server answers, nobody can say
// whose it is. Whoever sends the request marks the car, and frees it when the answer comes.
bool Offered(const Car& car);
void SetOffered(int32_t carId, bool offered);
inline constexpr const char* OfferedWhy = "Машина уже выставляется — подождите ответа";

// Take a car out of the garage with all that refers to it: buyers' offers, pledges, police stops, the journey
// in it. False: it was not there.
bool RemoveCar(const Car& car);    // for good: the plate on it is free for everybody again
bool HandOverCar(const Car& car);  // to a deal or to another player, with its plate

}  // namespace Game
