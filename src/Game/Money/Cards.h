// Cards: the player's bank cards, at most one of a kind (BankCard::Type).
#pragma once
#include "Game/Model.h"

namespace Game {

inline constexpr int32_t PremiumLevel = 8;    // from which the premium card is to be had,
inline constexpr int64_t PremiumFee = 50000;  // and its price

Refusal OpenCard(int32_t type);
Refusal CloseCreditCard();
Refusal RepayCard(int64_t amount);
int64_t CardLimitFor();  // what the bank would grant

}  // namespace Game
