// Visits: when players were in the game and for how long, how many at a time, on which phones and from where.
// All of it is written down from the first day, for nobody could make it up later. A phone that is connected
// is a player in the game.
//
//     play_days     seconds and visits of a player on a day (of Moscow)
//     online_hours  of an hour (Unix seconds / 3600): seconds of all players, their peak and when it was
//     here          the present or last visit of each player
//     phones_used   phones ("phone", "drm") and addresses ("address") of a player, and since when until when
//     accounts      .played: seconds in all, .appVersion
#pragma once
#include "server/Routes.h"

namespace Server {

// With each login
void RememberPhone(Call& call, int64_t player, const std::string& hw, const std::string& drm);

}  // namespace Server
