// Walls: the phone's wallpapers, by the index that the player's record holds: 0 = the brand picture, then the
// painted ones, the waves, and 999 = the player's own photo.
#pragma once
#include <array>
#include <functional>

#include "Core/Art.h"
#include "Engine/Image.h"

namespace Art {

inline constexpr std::array<std::string_view, 18> WallNames{
    "Вендаро", "Полночь", "Аврора",  "Закат", "Графит",        "Океан",  "Дюны",   "Неон",        "Лес",
    "Сияние",  "Лава",    "Лаванда", "Мята",  "Чёрное золото", "Космос", "Сакура", "Москва-Сити", "Волны"};
inline constexpr int32_t WallCount = int32_t(WallNames.size());
inline constexpr int32_t WavesIdx = WallCount - 1;
inline constexpr int32_t CustomWall = 999;
inline constexpr float ImageWallAspect = 0.562799f, WavesAspect = 0.4616667f;  // width ÷ height

Engine::SpritePtr Wallpaper(int32_t variant);                     // any number gives one
Engine::SpritePtr WallThumb(int32_t variant);                     // for the picker
bool IsImageWall(int32_t variant);                                // a picture, not a painted pattern
void FitWall(Engine::Ref<Engine::Image> image, int32_t variant);  // so that it fills its place

// The player's own photo; null without one. Keeping another, on any thread: the bytes of a JPEG or PNG, false
// when it cannot be used; then the photo that was there stays. It is seen after ReadCustomWall.
// Each player of this phone has a file of his own: nobody else sees it, and it waits until he comes back.
inline std::function<std::string()> WallOwner = [] { return std::string("custom"); };
std::string CustomPath();
Engine::SpritePtr CustomWallSprite();
inline bool HasCustomWall() { return CustomWallSprite() != nullptr; }
bool KeepCustomWall(std::string_view coded, const std::string& path = CustomPath());
void ReadCustomWall();
void ForgetCustomWall();  // his account is gone

// Painted wallpapers, any thread: `row` counts from 0.
Painting WallPicture(int32_t row, int32_t w);

}  // namespace Art
