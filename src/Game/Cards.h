// Cards: the player's bank cards, at most one of a kind (BankCard::Type).
#pragma once
#include "Game/Model.h"

namespace Game {

Refusal OpenCard(int32_t type);
Refusal CloseCreditCard();
Refusal RepayCard(int64_t amount);
int64_t CardLimitFor();  // what the bank would grant

}  // namespace Game
