// Activity: the log of what players did, for the staff. Phones tell what moved money on them (the kind "game");
// what happens between players, and to their accounts, the server writes down itself:
//
//     NoteActivity(call, player, "market", -price, "Куплена " + title);
//
// The staff's phones know these kinds: game money market account vip club notary plates auction war wallet.
#pragma once
#include "server/Routes.h"

namespace Server {

// `amount`: above 0 he received it, below 0 he paid
void NoteActivity(Call& call, int64_t player, std::string_view kind, int64_t amount, const std::string& text);

}  // namespace Server
