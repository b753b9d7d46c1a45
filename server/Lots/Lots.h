// Lots of the state's auctions: where new ones come from, and what they cost.
#pragma once
#include "Game/Records.h"
#include "Net/Wire/WireLots.h"
#include "server/GameServer.h"

namespace Server {

constexpr int32_t Cars = 0, Boxes = 1;  // the kinds

// A lot before it is put up. Phones propose cars and containers; the prices are the server's word, worked out
// from what the thing is worth. Otherwise whoever makes a lot would win it for two roubles.
struct NewLot {
    int32_t kind = Cars, region = -1;
    std::string pub, secret;  // as everybody may see it, and whole: with the prices below
    int64_t worth = 0, start = 0, step = 0, buyNow = 0, botMax = 0, duration = 0;
    bool tutor = false;  // for its maker alone
};
// Both write the prices that they draw into the record too.
NewLot Priced(Lot& car, int64_t worth, int64_t purse = 0);  // purse: of whom a lesson's lot is for
NewLot Priced(CargoBox& box, int64_t worth);

NewLot LessonCar(Call& call, int64_t purse);  // for the asker: cheap, and drawn here, for nobody outbids him
void AddLot(Call& call, const NewLot& lot);
std::vector<int64_t> ModelsWithEnough(Call& call);  // of which no further car is put up now
void KeepFirstCars(Call& call);                     // some that a new player can pay
void DropLotBids(Call& call, int64_t player);       // whose money is gone: what he leads begins anew

}  // namespace Server
