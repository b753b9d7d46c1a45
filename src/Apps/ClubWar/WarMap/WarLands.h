// WarLands: the lands of the clubs on the map: each in its colour, with a bright border.
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "Apps/ClubWar/WarMap/WarMapData.h"
#include "Engine/Texture.h"

namespace WarLands {

constexpr int32_t Side = 1024;  // cells in a row of the map
constexpr uint8_t Nobody = 255;

// Which city each cell belongs to, the southernmost row first; empty when the file is none of ours.
std::vector<uint8_t> ReadCells(std::string_view file);
// As many pixels as cells.
Engine::Pixels Paint(const std::vector<uint8_t>& cells, const std::vector<WarMapCity>& cities);

// The picture for these cities, as soon as it is painted; `show` may get it at once. None while nobody holds
// anything. All maps share the newest one.
void Show(const std::vector<WarMapCity>& cities, std::function<void(Engine::TexturePtr)> show);

}  // namespace WarLands
