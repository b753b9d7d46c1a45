// Depots: where buses, lorries and tractor units stand. A limited company buys them in its home region, each
// with so many places; Life.h counts those (DepotSlots) and the vehicles (HeavyCount). A depot repairs for
// nothing what stands idle on it. `type` is a row of Data::Depots.
#pragma once
#include "Game/Model.h"

namespace Game {

int32_t DepotsOwned(int32_t type);
int64_t DepotPrice(int32_t type);
Refusal BuyDepot(int32_t type);

int64_t DepotsValue();                 // what all would bring
int64_t DepotSellPrice(int32_t type);  // of the one that cost the least; 0: there is none
Refusal DepotSellCheck(int32_t type);
Refusal SellDepot(int32_t type);

inline constexpr float RepairedBelow = 80;  // percent; nobody needs to pay for what a depot mends
void AutoRepairTick(double now);

}  // namespace Game
