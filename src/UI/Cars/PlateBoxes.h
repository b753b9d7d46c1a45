// PlateBoxes: where the number plates are on the photos that ship with the game. Two resources tell it, a
// line a photo: its key (CarPhotos::Key), then boxes as "x y w h", or "q" and corners as "x1 y1 … x4 y4", all
// parts of the photo from its upper left corner:
//
//     c1a2b3c4d 0.31 0.72 0.2 0.06
//     c5e6f7a8b q 0.30 0.70 0.50 0.73 0.50 0.79 0.30 0.76
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Types.h"
#include "Game/Tables/Data.h"

namespace PlateBoxes {

using Quad = std::array<Engine::Vec2, 4>;  // from the upper left corner clockwise
using Quads = std::vector<Quad>;
using Table = std::unordered_map<std::string, Quads>;

const Quads* For(const CarModel& model);  // none: its photo is not shipped, or shows no plate
inline bool Has(const CarModel& model) { return For(model); }
std::string KeyFor(const CarModel& model);
void Read(std::string_view text, Table& table);
void Load();  // both resources anew

}  // namespace PlateBoxes
