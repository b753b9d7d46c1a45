// What a game day brings: instalments, interest, fines, reminders.
#pragma once
#include "Game/Model.h"

namespace Game {

// The steps of a day, in the order of Steps.cpp
void BankDay(double now);  // whether the bank rests on it; the rule: Tick.h
void LoansDay(double now);
void CreditCardDay(double now);
void SavingsDay(double now);
void InsuranceDay(double now);  // a VIP player's cars stay insured
void FinesDay(double now);
void TaxReminder(double now);

// Steps of the tick
void VipPerks(double now);   // no fines, no tax debts, endless insurance
void TickStats(double now);  // samples the player's wealth

// One note after an absence, once the bets and lots that ended meanwhile are paid: at most 10 s later
void OfflineSummary(double now);

}  // namespace Game
