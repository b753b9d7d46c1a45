// BlackCars: stolen cars with forged titles, for cash. New ones come every three game days.
#pragma once
#include "Game/Model.h"

namespace Game {

struct BlackCar {
    int32_t id = 0;
    int32_t model = 0, year = 0, color = 0;
    int32_t mileage = 0;  // as the odometer has it; the true one is higher
    float cond = 0;
    int64_t price = 0;
    int64_t value = 0;  // once it has clean papers
    int64_t legal = 0;  // what these cost
    std::string seller;
};

std::vector<BlackCar> BlackCars();  // without those already bought
Refusal BuyBlackCar(const BlackCar& offer);

}  // namespace Game
