// Celebration: great wins are everybody's. A phone reports its player's to the server; the server tells of
// them in the common chat, in messages with an effect (NMsg::fx), and every phone that hears one at once
// lights fireworks under a golden banner with the winner's name.
#pragma once
#include "Engine/Audio.h"
#include "Net/Wire/WireCelebrate.h"

namespace Celebration {

void Install();
void Live(const NMsg& message);                // a message that has just come
void Report(NCelebrateReq win, double delay);  // nothing while there is no server

const Engine::ClipPtr& Bang();      // of a bursting rocket
const Engine::ClipPtr& Applause();  // four seconds

}  // namespace Celebration
