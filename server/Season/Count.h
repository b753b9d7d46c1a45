// Count: a player did something that tasks ask for: those of his club, and those of the seasonal pass.
//
//     Count(call, buyer, "deal");
//
// The kinds stand in the table of Count.cpp, each with what counts of it on one day: a forged report of a
// phone is not worth the trouble.
#pragma once
#include "server/Routes.h"

namespace Server {

void Count(Call& call, int64_t player, const std::string& kind, int64_t amount = 1);
// What the one that asks has done, by the line that his phone wrote of it: "Ставка: Спартак — Зенит", −500
void CountLine(Call& call, std::string_view line, int64_t amount);
// What counts of a kind for one player on one day
int64_t MostADay(std::string_view kind);
// "50 млн ₽" or "30", for a goal beyond it; else "". Whoever does all of it on one day would wonder where the rest has
// gone.
std::string LimitOfDay(std::string_view kind, int64_t goal);
// How much of it from one day (MoscowDay) until another one begins
int64_t DoneSince(Call& call, int64_t player, std::string_view kind, int64_t day, int64_t until = INT64_MAX);

}  // namespace Server
