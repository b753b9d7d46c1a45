// CustomArt: the bodies of cars that players design themselves.
#pragma once
#include "Core/Painter.h"

namespace CustomArt {

Engine::TexturePtr Texture(int32_t style, int32_t color);  // any two numbers give a picture

}  // namespace CustomArt
