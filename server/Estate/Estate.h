// Estate: warehouses, offices and other premises that players' firms own, let and sell to one another, and
// what they give to the players' businesses.
#pragma once
#include "server/Routes.h"

namespace Server {

// By how many percent premises raise the revenue of a player's businesses: those of his own that nobody
// rents, and those that he rents himself. From 0 to 10.
int32_t EstateBonus(Call& call, int64_t player);

}  // namespace Server
