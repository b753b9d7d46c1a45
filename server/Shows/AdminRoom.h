// AdminRoom: a talk with the administration that a player cannot leave before he is released. The messages go
// through the channel "qel:" with his id.
#pragma once
#include "server/Routes.h"

namespace Server {

void Summon(Call& call, int64_t by, int64_t player, const std::string& topic);
void Release(Call& call, int64_t by, int64_t player, const std::string& text = "");

}  // namespace Server
