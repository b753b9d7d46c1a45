// DirtyMoney: what crimes bring has to be made clean before the bank and the police believe it: cash by
// laundering, cars by new papers. The fee for these is Game::LegalFee (Cars/CarPapers.h).
#pragma once
#include "Game/Model.h"

namespace Game {

int64_t DirtyInHand();  // of the cash
float LaunderRate();    // the share that it costs
int64_t LaunderFee(int64_t amount);
inline constexpr int64_t LeastToLaunder = 10'000;
Refusal Launder(int64_t amount);

bool NeedsLegal(const Car& car);
Refusal Legalize(const Car& car);
Car OnceLegal(Car car);  // as it will be then

}  // namespace Game
