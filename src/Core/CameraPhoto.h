// CameraPhoto: a camera stores a photo as its sensor saw it, and notes how it was held.
#pragma once
#include <string_view>

#include "Engine/Texture.h"

namespace Art {

int32_t ExifOrientation(std::string_view jpeg);                 // 1 to 8; 1 when it says nothing
Engine::Pixels Upright(Engine::Pixels pixels, int32_t orient);  // turned by 90, 180 or 270 degrees

}  // namespace Art
