// Pay: what the staff earns. A day's time in the game (of Moscow) is paid when the day is over. The owner
// pays somewhere else and marks it, which takes it off the balance.
#pragma once
#include "server/Staff/Staff.h"

namespace Server::Staff {

int64_t PayOn(Call& call, int64_t player, int64_t day);  // kopecks; of today so far
std::string PayRule(const Member& member);
int64_t MonthBegins(int64_t time);  // the day (MoscowDay) on which that month began

struct Balance {  // kopecks
    int64_t all = 0, ofMonth = 0, payable = 0, paid = 0, paidAt = 0;
};
Balance BalanceOf(Call& call, int64_t player);

int64_t PlayedOn(Call& call, int64_t player, int64_t firstDay, int64_t lastDay);  // seconds
int64_t PlayedToday(Call& call, int64_t player);                                  // to the second
int64_t ClosedSince(Call& call, int64_t player, int64_t time);                    // tickets

}  // namespace Server::Staff
