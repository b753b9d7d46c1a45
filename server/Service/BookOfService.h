// What everybody may read of a player's service.
#pragma once
#include <vector>

#include "Net/Wire/WirePlayers.h"
#include "server/GameServer.h"

namespace Server::Service {

std::vector<NGsBook> BookOf(Call& call, int64_t player, int most);  // the newest entry first

}  // namespace Server::Service
