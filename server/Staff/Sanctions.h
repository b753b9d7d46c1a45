// Sanctions: what shuts players out and lets them in again, from the staff's phones and from the server's
// shell.
#pragma once
#include "server/Routes.h"

namespace Server {

void Ban(Call& call, int64_t player, int64_t minutes, const std::string& reason);  // 0 minutes: for ever
void Unban(Call& call, int64_t player);                                            // and his phone
void DeleteProfile(Call& call, int64_t player, const std::string& why);            // by the one that asks

}  // namespace Server
