// Payments: how the player's money moves. Every move leaves a line in the ledger (GameState::txns); its title
// is what the bank app, the server's ledger and the cashback go by.
#pragma once
#include "Game/Model.h"

namespace Game {

// A ledger line with its copies for the server. It moves no money itself.
void AddTxn(const std::string& title, int64_t amount, bool cash);

// A scheduled charge: from the account or, failing that, from cash. False: neither holds it all.
bool AutoDebit(int64_t amount, const std::string& title);

int64_t Money(const GameState& record);
int64_t Money();  // all that is the player's: account, cash, savings, frozen cash, deposits and safe
int64_t DepositsTotal();
int64_t TotalDebt();     // of loans and credit card
int64_t TotalOverdue();  // of loans
int64_t TotalTaxDebt();  // of cars
void NormalizeDebts();   // what is paid is not overdue either
std::shared_ptr<BankCard> CreditCard();
bool P2POut(const std::string& title);  // money sent to another player

}  // namespace Game
