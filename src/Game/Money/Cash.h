// Cash: the ways between cash in hand, the account, the savings and the safe. Cash from crimes stays marked
// as dirty wherever it goes; the bank may hold a deposit to check where it came from.
#pragma once
#include "Game/Model.h"

namespace Game {

Refusal Deposit(int64_t amount);  // onto the account. The text may also tell that the bank holds the money
Refusal Withdraw(int64_t amount);
Refusal ToSavings(int64_t amount, bool put);  // or back to the account
void MoveSavings(int64_t amount, bool put);   // the same when nobody has asked for it, also while arrested
bool CoverFromSavings(int64_t amount);  // so that the account can pay it; false: they don't suffice either
void Resolve115();                      // decides about the money that the bank holds

Refusal SafePut(int64_t amount);
Refusal SafeTake(int64_t amount);

void AddHeat(float by);  // police attention, 100 at most

}  // namespace Game
