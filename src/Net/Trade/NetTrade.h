// NetTrade: the auctions that all players share, the state's cars and sea containers. The lots live on the
// server; the lists in the player's record mirror them. Whoever sees too few lots makes new ones there.
#pragma once
#include <memory>
#include <string>

#include "Game/Records.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireLots.h"

namespace NetTrade {

enum Kind : int32_t { Cars, Boxes };

inline bool BotsOn = true;  // the server's bots bid, too
inline int32_t Online = 0;  // players

void Tick(float dt);
void Kick(int32_t kind);  // the lots have changed: look soon
void SpawnTutorLots();    // three cheap ones that only this player sees
// After a long absence the server lists the lesson's lot no more, and its car still lies in the inbox: else the
// lesson would begin anew. A car that he could not pay never comes.
bool CarStillToCome(const Lot& lot);

void Bid(int64_t lot, int32_t kind, int64_t amount);
void BuyNow(int64_t lot, int32_t kind);
bool Buying(int64_t lot);                                                // the server has not answered yet
bool Comment(const std::shared_ptr<Lot>& lot, const std::string& text);  // false: there is no connection

// What the winner is sent. False: it cannot be read.
bool ApplyWinCar(const NInbox& item);
bool ApplyWinBox(const NInbox& item);

void SyncCars(const std::vector<NLot>& lots);
void SyncBoxes(const std::vector<NLot>& lots);

void Install();

}  // namespace NetTrade
