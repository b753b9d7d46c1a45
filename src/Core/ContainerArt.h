// ContainerArt: shipping containers as flat pictures: one from the side with its doors closed or open, a door
// leaf, the frame with the room behind it, and the seal. By the container's origin, 0 to 3.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Painting.h"

namespace ContainerArt {

inline constexpr std::array<Engine::Color, 4> Paint{Painter::Hex("#B8996A"), Painter::Hex("#2E5784"),
                                                    Painter::Hex("#9A2E25"), Painter::Hex("#4F6340")};
inline constexpr std::array<std::string_view, 4> Owner{"DESERT LINE", "EUROMAX", "ORIENT STAR",
                                                       "SEVMORCARGO"};

// Painted once, on a worker, and then kept
Engine::SpritePtr Box(int32_t origin, bool open);
Engine::SpritePtr Door(int32_t origin, bool right);
Engine::SpritePtr Frame(int32_t origin);
Engine::SpritePtr Seal();

// By name: "box2True", "door0False", "frame1", "seal"
std::optional<Painting> PictureOf(std::string_view key);
std::vector<std::string> Keys();

}  // namespace ContainerArt
