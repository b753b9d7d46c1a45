// WarMapData: what the map of the war shows.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "Engine/Types.h"

struct WarMapCity {
    int32_t city = 0;  // its region
    std::string name;
    std::string club, tag;  // who holds it
    std::string targetTag;  // who has declared war on it
    int64_t pop = 0;
    int32_t bonus = 0;   // percent of income
    int32_t tasks = -1;  // that the player may take there now; −1 = not known
    bool owned = false, mine = false, battle = false, target = false;
    Engine::Color col = Engine::White;  // of the holding club
    bool operator==(const WarMapCity&) const = default;
};

struct WarMapClub {  // a row of the legend
    std::string tag, name;
    Engine::Color col = Engine::White;
    int32_t n = 0;  // cities
    bool operator==(const WarMapClub&) const = default;
};

struct WarMapData {
    std::vector<WarMapCity> cities;
    std::vector<WarMapClub> top;  // the strongest first; three are shown
    std::string title, counter;   // "" = without
    bool live = false;            // a battle is announced or runs
    bool operator==(const WarMapData&) const = default;
};
