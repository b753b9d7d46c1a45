// Broadcasts: what the administration tells everybody, or one player, and celebrates with all. Each phone gets
// it once: at once when it is on, else at its next start.
//
//     Announce(call, {.by = call.me, .title = "Обновление", .text = "Сегодня в 20:00 по Москве"});
//     Announce(call, {.by = call.me, .target = player, .title = "Предупреждение", .text = text});
#pragma once
#include "Net/Wire/WireShows.h"
#include "server/Routes.h"

namespace Server {

int64_t Announce(Call& call, NBroadcast broadcast);  // sets id and time, cuts the texts; returns the id
// A festive greeting. Its gift is delivered to everybody with it: `amount`, and a car of that model (-1 = none).
int64_t Greet(Call& call, NBroadcast greeting, int32_t model);
std::vector<NBroadcast> RecentBroadcasts(Call& call, int64_t most);  // the newest first; no greetings

}  // namespace Server
