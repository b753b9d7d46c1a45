// AccountGate: every player gives his account a login and a password, so that the game outlives the phone.
// Until he has, a sheet that cannot be closed asks for them.
#pragma once
#include <string>

#include "Game/Model.h"

namespace AccountGate {

void Show();  // also on the player's own wish, to change them
bool Open();
bool Needed();
void LetGo();  // the open sheet may be closed when nothing is missing any more

inline constexpr int32_t ShortestLogin = 4, LongestLogin = 20, ShortestPassword = 6, LongestPassword = 40;
Game::Refusal LoginProblem(const std::string& login);  // why it is none
int32_t Strength(const std::string& password);         // 0 to 4
std::string Translit(const std::string& russian);
std::string Suggest();  // a login made of the player's name

// Players that scripts play with need no password: they are not asked.
void Excuse();

void Install();

}  // namespace AccountGate
