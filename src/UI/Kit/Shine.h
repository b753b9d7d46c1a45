// Shine: a soft band of light as a texture that repeats, for a Shimmer to slide over photos and documents.
#pragma once
#include "Engine/Texture.h"

Engine::TexturePtr Shine(float peak);  // alpha of its brightest part
