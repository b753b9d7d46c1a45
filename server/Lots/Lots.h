// Lots of the state's auctions: where new ones come from.
#pragma once
#include "Net/Wire/WireLots.h"
#include "server/GameServer.h"

namespace Server {

constexpr int32_t Cars = 0, Boxes = 1;  // the kinds

void AddLot(Call& call, const NSpawnReq& lot);
void KeepFirstCars(Call& call);                // some that a new player can pay
void DropLotBids(Call& call, int64_t player);  // whose money is gone: what he leads begins anew

}  // namespace Server
