// Activity: what the player does, for the server: counters, and a journal of lines as other players and the
// staff read it. Lines wait here until they have been sent, also while the game is closed.
#pragma once
#include <cstdint>
#include <string>

namespace NetGame {

void Stat(const std::string& kind, int64_t amount);  // "buy", "sale", "job", ...
void Event(const std::string& text, int64_t amount);
void FlushStats();  // sends both

bool PassCounts(const std::string& text);  // small sums count for the seasonal pass too
bool IsPass(const std::string& text);      // sent first: the pass waits for it

void SaveEvents();         // the game may be closed now
void ForgetSavedEvents();  // it was not

void InstallActivity();

}  // namespace NetGame
