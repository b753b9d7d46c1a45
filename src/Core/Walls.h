// Walls: the phone's wallpapers, by the index that the player's record holds.
#pragma once
#include "Core/Art.h"
#include "Engine/Image.h"

namespace Art {

inline constexpr int32_t WallCount = 18;
inline constexpr int32_t WavesIdx = WallCount - 1;

Engine::SpritePtr Wallpaper(int32_t variant);
bool IsImageWall(int32_t variant);  // a picture, not a painted pattern
void FitWall(Engine::Ref<Engine::Image> image, int32_t variant);

}  // namespace Art
