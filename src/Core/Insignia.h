// Insignia: what tells a rank from afar: shoulder boards and medals, painted like cloth, braid and metal.
//
// A board's code is a letter and the number of its marks: "t2" two bars, "j3" three stars on one stripe, "g1"
// a general's large star. "" is a board without marks.
#pragma once
#include <string>
#include <string_view>

#include "Core/Painting.h"

namespace Insignia {

struct Cloth {
    Engine::Color board, stripe;
};
Cloth ClothOf(std::string_view service);  // "army"

inline constexpr float BoardWidth = 0.42f, MedalWidth = 0.8f;  // for a height of 1

// Once for each service and code; the medal leaves its middle free for a number.
Engine::SpritePtr Board(const std::string& service, const std::string& code);
Engine::SpritePtr Medal(const std::string& service,
                        const std::array<Engine::Color, 3>& metal);  // dark to light

Painting BoardPicture(Cloth cloth, std::string_view code);  // any thread
Painting MedalPicture(const std::array<Engine::Color, 3>& metal);

}  // namespace Insignia
