// BayList: which cars the bays show, and in which order.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Game/Records.h"
#include "Game/SearchFor.h"

struct Bay {
    std::shared_ptr<Car> car;
    int32_t n = 0;  // from 1
};
using BayList = std::vector<Bay>;

namespace Bays {

enum Filter { All, Free, AtWork, Collection };
enum Sort { ByPlace, Dearest, Cheapest, ByCondition, Newest };
inline constexpr std::array<const char*, 4> FilterNames{"Все", "Свободные", "В работе", "Коллекция"};
inline constexpr std::array<const char*, 5> SortNames{"По местам", "Сначала дорогие", "Сначала дешёвые",
                                                      "По состоянию", "Новые покупки"};

BayList Ordinary();  // all ordinary cars of the player
bool Passes(const Car& car, int32_t filter);
bool Matches(const Car& car, const SearchFor& wanted);  // name, plate or VIN
void SortBy(BayList& bays, int32_t sort);               // equal ones keep their order

}  // namespace Bays
