// Wheel: spins with the server, which decides them. Each has exactly one outcome, whatever breaks meanwhile:
// the record knows of the stake before the request goes out, and asks again under the same number until it
// has an answer.
#pragma once
#include <functional>

#include "Game/Chance/Spins.h"
#include "Net/Wire/WireWheel.h"

namespace NetGame {

// What the one who spins is told at once. Later answers come as a note.
struct SpinAnswer {
    bool spun = false;
    Game::SpinEnd end;
    NUpgRes reply;  // when it was not: a new quote, or why not
};
using SpinDone = std::function<void(const SpinAnswer&)>;

// One that was just staked, see Game::StakeMoney and StakeCars.
void SendSpin(const WheelSpin& spin, bool ad, SpinDone done);
void TellEnd(const Game::SpinEnd& end);  // in a word, as a note
void SettleSpins();                      // asks again for outcomes that were lost
void InstallWheel();

}  // namespace NetGame
