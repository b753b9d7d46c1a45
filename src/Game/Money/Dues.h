// Dues: what the player owes to the state (fines, the transport tax, the company's arrears) and who pays it
// for him: the state's automatic payment once a day, or a hired accountant every few seconds.
#pragma once
#include "Game/Model.h"

namespace Game {

int64_t FineToPay(const Fine& fine);  // half of it at first
Refusal PayFine(const Fine& fine);
Refusal PayTax(const Car& car);
Refusal PayTaxes();  // of all cars at once
Refusal PayBizArrears();

int64_t TotalTaxDebt();  // of cars
int64_t DuesNow();

void AutoPayDues();
int64_t AccountantRun(bool byHand = false);  // what it paid; at the player's wish also by credit card
void AccountantTick();
void TransportTax();  // every 30th game day

}  // namespace Game
