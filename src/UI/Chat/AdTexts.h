// How the texts of an advert in the chat are read, and its colour.
#pragma once
#include <cstdint>
#include <string>

#include "Engine/Types.h"

namespace TgChat {

Engine::Color Lift(Engine::Color color);        // the same hue, bright enough for a dark card
int64_t PriceIn(const std::string& text);       // "1 200 000 ₽ · торг"; 0 = none
std::string ClubTag(const std::string& title);  // "Ночной дозор [НД]"

}  // namespace TgChat
