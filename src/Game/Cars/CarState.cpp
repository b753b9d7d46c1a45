/*
 * Tells whether a car is free and takes it out of the garage. The mark of an offered car is kept
 * in S->offered by the car's id, not in the car, so removal has to clear it too. RemoveCar is
 * HandOverCar and then the return of the plate.
 */
#include "Game/Cars/CarState.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Money/Loans.h"
#include "Game/Plates/CarPlates.h"

namespace Game {

bool Busy(const Car& car) { return car.state != CarState::Idle || Offered(car); }

Refusal BusyWhy(const Car& car) {
    // Asked first, because Busy is true for an offered car as well and would hide the more exact
    // reason.
    if (Offered(car)) return OfferedWhy;
    return Busy(car) ? "Машина занята" : "";
}

Refusal BusyWith(const Car& car) {
    if (Offered(car)) return OfferedWhy;
    return Busy(car) ? "Машина занята: " + StateName(car) : "";
}

bool Offered(const Car& car) {
    return std::ranges::any_of(S->offered, [&](auto& offering) { return offering->car == car.id; });
}

void SetOffered(int32_t carId, bool on) {
    // Erasing first keeps at most one mark for a car, however often it is set.
    std::erase_if(S->offered, [=](auto& offering) { return offering->car == carId; });
    if (on) S->offered.push_back(std::make_shared<Offering>(Offering{carId}));
}

bool HandOverCar(const Car& car) {
    if (!Has(S->cars, car)) return false;
    const int32_t id = car.id;
    std::erase_if(S->offers, [&](auto& offer) { return offer->carId == id; });
    std::erase_if(S->taxiStops, [&](auto& stop) { return stop->carId == id; });
    if (S->travelCar == id) S->travelCar = -1;  // the player still arrives
    SetOffered(id, false);
    ReleasePledge(car);
    return Remove(S->cars, car);
}

bool RemoveCar(const Car& car) {
    // Copied beforehand: the reference may point to the very object that HandOverCar drops from
    // the list.
    const auto num = car.plateNum, reg = car.plateReg;
    const bool plated = car.registered;
    if (!HandOverCar(car)) return false;
    if (plated) GiveUpPlate(num, reg);
    return true;
}

}  // namespace Game
