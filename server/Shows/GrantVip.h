// VIP status, given in days by whoever gives it: the seasonal pass, promo codes, invitations, the staff.
//
//     GrantVip(call, player, 3, "Новогодний пропуск");
//
// The days are real ones. Of those given while their player is away he would lose some or all: they wait for him.
#pragma once
#include "server/Routes.h"

namespace Server {

// Added to what is left. The player reads it under his bell, and his phone asks for its card anew: the status
// begins at once.
void GrantVip(Call& call, int64_t player, int64_t days, const std::string& from);
void BeginVip(Call& call);  // the one that asks is there: what has waited for him

// By the staff: told with its reason, "" = none, and under its own app, which nobody mutes.
void GiveVip(Call& call, int64_t player, int64_t days, const std::string& why);
void EndVip(Call& call, int64_t player, const std::string& why);
bool DropWaitingVip(Call& call, int64_t player);  // whether there was any

}  // namespace Server
