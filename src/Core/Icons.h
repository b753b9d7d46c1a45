// Icons: the 87 white line icons, painted once each. Tint them where they are shown.
#pragma once
#include "Core/Ic.h"
#include "Core/Painter.h"

namespace Icons {

Engine::SpritePtr Get(Ic ic);  // 192 × 192 pixels
void Draw(Painter& p, Ic ic, float ox, float oy, float k, Engine::Color c, float stroke);  // any thread

}  // namespace Icons
