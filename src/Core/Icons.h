// Icons: the 87 white line icons, painted once each. Tint them where they are shown.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Core/Ic.h"
#include "Core/Painting.h"

namespace Icons {

Engine::SpritePtr Get(Ic ic);  // 192 × 192 pixels; main thread

// Any thread from here on. The icon's grid has 96 × 96 units, k pixels each, its lower left corner at (ox,
// oy); `stroke` is the width of ordinary lines in units.
void Draw(Painter& p, Ic ic, float ox, float oy, float k, Engine::Color c, float stroke);

std::optional<Painting> PictureOf(std::string_view name);
std::vector<std::string> Names();

}  // namespace Icons
