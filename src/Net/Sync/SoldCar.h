// SoldCar: what of a car goes from player to player. The server keeps no more of it than this, and the buyer's
// phone takes no more, whichever of them is older.
#pragma once
#include "Game/Records.h"

namespace NetGame {

// The thing itself, within what the game can bear, and by what its seller's phone knows it again. What he owes for
// it, has arranged or is waiting for stays his. `now`: Unix seconds, by the server's time.
Car AsSold(Car told, double now);

}  // namespace NetGame
