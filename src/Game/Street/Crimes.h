// Crimes: quick money with a risk. Each takes its time, then the police may notice: the player runs, or is
// taken in. Every crime raises the police's attention (GameState::heat), which cools down slowly; while it is
// high they come with searches.
#pragma once
#include "Game/Model.h"

namespace Game {

// How likely the police notice that one (row of Game::Crimes): with the attention that it draws itself.
float CrimeChance(int32_t crime);
inline constexpr int32_t LostInChase = 15;  // percent of the cash that it brings
Refusal CrimeCheck(int32_t crime);          // why it cannot begin now
Refusal StartCrime(int32_t crime);
bool Fleeing();  // noticed: the chase waits for its outcome, however long that takes
void ChaseResult(bool escaped);

bool HasCrimeTool(int32_t tool);  // row of Game::CrimeTools
Refusal BuyCrimeTool(int32_t tool);

void TickCrime(double now);

}  // namespace Game
