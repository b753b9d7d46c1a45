// NetTrade: the state's auction as all players share it. The lots' synchronisation with the server is not
// built yet: nobody else is there, and nothing can be said under a lot.
#pragma once
#include <memory>
#include <string>

#include "Game/Records.h"

namespace NetTrade {

inline bool BotsOn = true;  // they bid while the player is alone online
inline int32_t Online = 0;  // players

void Comment(const std::shared_ptr<Lot>& lot, const std::string& text);

}  // namespace NetTrade
