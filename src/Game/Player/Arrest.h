// The two kinds of arrest: the bailiffs' one of the bank account, and the player's own.
#pragma once
#include "Game/Model.h"

namespace Game {

// Arrests the account when debts are long overdue, and lifts the arrest once they are paid.
void CheckArrest();

// The police take the player in: custody for an hour, everything illegal seized, no company for 90 game days.
void Detain(const std::string& why);
void Jail(int32_t minutes, const std::string& why);  // custody alone

bool HasRecord();  // a criminal record: no company may be registered

}  // namespace Game
