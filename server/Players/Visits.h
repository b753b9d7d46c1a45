// Visits: when players were in the game and for how long, how many at a time, on which phones and from where.
// All of it is written down from the first day, for nobody could make it up later. A phone that is connected,
// or tells of itself each minute, is a player in the game.
//
//     play_days     seconds and visits of a player on a day (of Moscow)
//     online_hours  of an hour (Unix seconds / 3600): seconds of all players, their peak and when it was
//     here          the present or last visit of each player; .told: when his phone last told of itself without a line
//     phones_used   phones ("phone", "drm") and addresses ("address") of a player, and since when until when
//     accounts      .played: seconds in all, .appVersion
#pragma once
#include "server/Routes.h"

namespace Server {

// With each login
void RememberPhone(Call& call, int64_t player, const std::string& hw, const std::string& drm);

// Whenever a phone tells of itself. Some networks let no line through, and its player is in the game all the same.
void CountWithoutLine(Call& call);
bool Plays(Call& call, int64_t player);  // with a line or without

}  // namespace Server
