// WheelShow: the spin over the whole phone. It tells what the record already knows; nothing depends on its
// end.
#pragma once
#include "Apps/Divazida/WheelView.h"
#include "Game/Chance/Spins.h"

namespace WheelShow {

void Play(const Game::SpinEnd& end, const WheelView::Side& stake, const WheelView::Side& prize);
bool Spinning();  // the needle still turns

}  // namespace WheelShow
