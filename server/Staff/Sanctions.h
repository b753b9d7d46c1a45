// Sanctions: what shuts players out and lets them in again, from the staff's phones and from the server's
// shell.
#pragma once
#include "server/Routes.h"

namespace Server {

void Ban(Call& call, int64_t player, int64_t minutes, const std::string& reason);  // 0 minutes: for ever
void Unban(Call& call, int64_t player);                                            // and his phone
// By the one that asks. All that he has written goes too, a little each second.
void DeleteProfile(Call& call, int64_t player, const std::string& why);

}  // namespace Server
