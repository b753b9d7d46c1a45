// Serial numbers: the server gives every car one and remembers whose it is. A phone may hold a car that its
// player has no more: an older copy of his record has come back, or somebody has written the record himself.
#pragma once
#include "Net/Wire/WireWallet.h"
#include "server/GameServer.h"

namespace Server {

// Whether a phone can mean a model by this number. Where a brand's design stands in the table differs: phones
// tell -1 for it, and its key.
bool IsModel(int32_t number);
// A car that a player is about to offer gets its number. Throws Refuse when it is not his, or offered
// already.
void NeedOwnCar(Call& call, Car& car);
void HandOverNumber(Call& call, int64_t sn, int64_t from, int64_t to);  // `to` = 0: nobody has it any more
// The asker's car as his phone told of it last; its number is 0 when he has none of that id, or has offered
// it.
NWCar OwnCar(Call& call, int64_t car);
// Whether a car that his phone has told of is on sale, or another's by now
bool LeftGarage(Call& call, int64_t player, int64_t car);
// What that car is worth; throws Refuse when there is none. `design` is its key if it is a brand's.
int64_t WorthOfOwn(Call& call, const NWCar& car, const std::string& design);
// Answers a phone that tells what it has: new cars get a number, and what is not his goes. `forgotten`: this
// server was set back to a backup, and may not know whose his cars are.
void LookAtCars(Call& call, const std::vector<NWCar>& cars, bool forgotten, NWalletRes& reply);

}  // namespace Server
