// Gifts of money in a talk: once a day, from level 15. The server decides; what is asked here spares the player a
// refusal.
#pragma once
#include <cstdint>
#include <string>

namespace TgGroups {

void Gift(const std::string& channel, int64_t to, const std::string& nick);  // asks how much
void KeepGifts();  // those whose answer was lost count too; once, at the program's start

}  // namespace TgGroups
