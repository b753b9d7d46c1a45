// Auction: bidding for the state's cars. The lots mirror those of the server, where all players bid; a bid
// shows at once and is sent there, and what the server answers holds.
#pragma once
#include "Game/Model.h"

namespace Game {

int32_t OpenLots();  // that are still running
int64_t MinBid(const Lot& lot);
int64_t MaxBid(const Lot& lot);  // what the player has, and less than the buyout while that is on offer
Refusal CanBid(const Lot& lot, int64_t amount);  // a place in the garage, and the money
Refusal Bid(Lot& lot, int64_t amount);           // takes no money yet

bool BuyNowAvailable(const Lot& lot);
Refusal BuyNow(const Lot& lot);

int32_t ReservedSlots();  // running lots that the player leads

// For each bid, on a car or a container: what a win at this price will take from elsewhere than the account, or
// nothing. He may win all that he leads.
std::string WinTakes(int32_t lot, int64_t price);

// The player won. Pays the current price and brings the car, or loses the lot when the money is short.
void WinLot(Lot& lot, bool needPay);

}  // namespace Game
