// Showroom: new cars from the factory at a fixed price. Of every model the last years are sold; who makes
// cars of his own begins with the same list.
#pragma once
#include "Game/Model.h"

namespace Game {

const std::vector<int32_t>& ShowroomModels();  // rows of Data::Cars
int32_t NewestYear(int32_t model);
int32_t OldestShowroomYear(int32_t model);

// What the price is made of. VIP players pay no VAT.
int64_t ShowroomNet(int32_t model, int32_t year);
int64_t ShowroomVat(int32_t model, int32_t year);
int64_t ShowroomUtil(int32_t model);  // the recycling fee
int64_t ShowroomPrice(int32_t model, int32_t year);

Refusal BuyShowroom(int32_t model, int32_t year, int32_t color);

}  // namespace Game
