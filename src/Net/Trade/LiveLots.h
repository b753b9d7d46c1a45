// Live lots: the player's side of the live auction. A car that is put up is held like every other that is
// offered (Deals.h); a bid's money leaves at once, and comes back through the inbox when somebody bids more.
#pragma once
#include "Net/Trade/Deals.h"
#include "Net/Wire/WireAuction.h"

namespace NetGame {

Game::Refusal LotCheck(const Car& car);  // whether it may be put up
// `value`: of the car, as this phone reckons it. The server goes by its own reckoning
void PutUp(const Car& car, int64_t value, int32_t minutes, Done done);
void BidLive(const NPLot& lot, int64_t amount, Done done);
void WithdrawLot(int64_t lot, Done done);

}  // namespace NetGame
