// Every picture that Core paints, by its kind and key, for tools and tests: "icon" "Gear", "app" "Bank", "art"
// "shadow". A new kind is a line in the table of the .cpp.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Painting.h"

std::optional<Painting> PictureOf(std::string_view kind, std::string_view key);
std::optional<Engine::Pixels> PictureByName(std::string_view kind, std::string_view key);  // any thread
std::vector<std::string> PictureKinds();
std::vector<std::string> PictureKeys(std::string_view kind);  // those worth a look; some kinds take more keys
