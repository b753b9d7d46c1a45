// Notary: contracts by which a car is sold or given to one certain player.
#pragma once
#include "Net/Trade/Deals.h"

namespace NetGame {

int64_t NotaryFee(int64_t price);  // 0 = a gift
Game::Refusal NotaryCheck(const Car& car);

void NotaryCreate(const Car& car, int64_t to, const std::string& phone, int64_t price,
                  const std::string& comment, Done done);
void NotaryAccept(const NNotary& contract, Done done);
void NotaryAct(const NNotary& contract, const std::string& action, Done done);  // "decline" or "cancel"

}  // namespace NetGame
