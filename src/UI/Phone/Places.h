// Which app lies where on the home screen.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "Core/AppId.h"

struct Folder {
    std::string name;
    std::vector<AppId> apps;
};
const std::vector<Folder>& Folders();

// The pages, row after row: an AppId, or -1 for the first folder, -2 for the second and so on.
extern const std::vector<int32_t> HomeGrid;
inline constexpr std::array<AppId, 4> Dock{AppId::Bank, AppId::Inventory, AppId::Garage, AppId::Gos};
