// The two kinds of arrest: the bailiffs' one of the bank account, and the player's own.
#pragma once
#include "Game/Model.h"

namespace Game {

// Arrests the account when debts are long overdue, and lifts the arrest once they are paid.
void CheckArrest();
void BailiffsDay();        // an arrested account pays what is overdue
int64_t OwedForRelease();  // what keeps it arrested: not a credit card that is late for a day or two

// The police take the player in: custody for an hour, everything illegal seized, no company for 90 game days.
void Detain(const std::string& why);
std::string AllLostIfCaught();                       // a sentence's end, besides dirty cash; "" if nothing
inline constexpr int32_t ScoreLostInJail = 120;      // of the credit rating, unless he is VIP
void Jail(int32_t minutes, const std::string& why);  // custody alone
void DropDeeds();                                    // whoever is taken in ends his odd job, crime and flight
void JailSkip(double seconds);                       // released so much earlier, but not at once

// A criminal record: no company may be registered. Adverts clear it early.
bool HasRecord();
double RecordLeft();  // seconds, 0 without one
void RecordAdWatched();

void CrimeLog(const std::string& title, const std::string& result);  // the history that the player can read

}  // namespace Game
