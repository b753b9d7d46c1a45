// Celebrate: tells everybody of somebody's great luck, in the common chat and with fireworks on every phone.
#pragma once
#include "Net/Wire/WireCelebrate.h"
#include "server/GameServer.h"

namespace Server {

// `fx`: "vip" a new VIP player, "upg" a car from the wheel of chance, "box" one out of a container.
void Celebrate(Call& call, int64_t player, const std::string& fx, const std::string& caption,
               int32_t model = -1, int32_t color = 0);

// A phone has written into its journal that its player has opened a container. The town hears of a rare car.
void TellOfBox(Call& call, const std::string& line);

}  // namespace Server
