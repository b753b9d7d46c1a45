// StaffOrders: what the administration does to a player's record. The server delivers it through the inbox.
#pragma once
#include "Net/Wire/WireInbox.h"

namespace NetGame {

void AdminCmd(const NAdminCmd& order);
void Wipe(const std::string& reason);  // of an account that nobody has played for long

}  // namespace NetGame
