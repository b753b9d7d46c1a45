// Registration: a new player's first record.
#pragma once
#include <string>

namespace Game {

// Replaces whatever record there was. Day 1 begins now.
void Register(const std::string& last, const std::string& first, const std::string& middle, int32_t avatar,
              int32_t region, const std::string& signature);

std::string CardNumber();  // of a new bank card

}  // namespace Game
