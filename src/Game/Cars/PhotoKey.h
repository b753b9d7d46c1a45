// PhotoKey: what the photo of a car is called, in the game's resources and in the player's folder.
#pragma once
#include <string>
#include <string_view>

namespace CarPhotos {

std::string Hash(std::string_view text);
std::string KeyOf(std::string_view model);  // by the model's name

}  // namespace CarPhotos
