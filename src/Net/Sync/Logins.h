// Logins: what makes a good login and password. The phone and the server judge them alike.
#pragma once
#include <cstdint>
#include <string>

#include "Game/Model.h"

namespace Logins {

inline constexpr int32_t ShortestLogin = 4, LongestLogin = 20, ShortestPassword = 6, LongestPassword = 40;
// Why it is none. Whoever has one from before a rule keeps it: that is his `own`.
Game::Refusal Problem(const std::string& login, const std::string& own = "");
int32_t Strength(const std::string& password);  // 0 to 4
std::string Translit(const std::string& russian);
std::string Suggest();  // a login made of the player's name

}  // namespace Logins
