// AddCar: a car in the player's garage, as the test wants it.
//
//     auto car = AddCar({.model = 7, .cond = 40});
#pragma once
#include "Game/Model.h"
#include "Game/Tables/Data.h"

inline std::shared_ptr<Car> AddCar(Car wanted = {}) {
    auto car = std::make_shared<Car>(std::move(wanted));
    car->id = Game::NextId();
    if (car->year == 0) car->year = Data::Cars().at(static_cast<size_t>(car->model)).y1;
    if (car->cond == 0) car->cond = 80;
    Game::S->cars.push_back(car);
    return car;
}
