// Deposits: money put away for a term, with interest every game day (RuleTables.h has the products).
#pragma once
#include "Game/Model.h"

namespace Game {

int64_t DepositsTotal();
int64_t DepositRoom(int32_t product);  // the most that can be put into it now
Refusal DebtWhy();                     // who owes the bank opens none
Refusal OpenDeposit(int32_t product, int64_t amount);
Refusal CloseDeposit(const TermDeposit& deposit);  // before its term; while arrested into the savings
void DepositsDay();

}  // namespace Game
