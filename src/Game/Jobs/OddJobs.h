// Odd jobs: short shifts for everybody, rows of Data::Jobs. One runs at a time; its pay comes when it ends.
#pragma once
#include "Game/Model.h"

namespace Game {

Refusal StartJob(int32_t index);
bool JobOffered(int32_t index);  // the others are history: that work is in players' own businesses now
int64_t JobTax(int64_t pay);     // income tax that is withheld
void TickJob(double now);

}  // namespace Game
