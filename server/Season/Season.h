// Season: what brings players back. Each theme is a file of its own; here is what others call.
#pragma once
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server {

inline void NeedOwner(Call& call) { Staff::Need(call, Staff::Owner); }

// Who was invited and has come far enough: he and whoever invited him are paid, once.
void LevelOfInvited(Call& call, int32_t level);  // of the one that asks

}  // namespace Server
