// The four city plans: streets, river and industrial zone. Everything that happens inside a city picks one by
// any number, its seed, and finds the same streets. Coordinates as in Country.h, of the city's own square.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "Engine/Types.h"
#include "Game/Map/Country.h"

namespace MapView {

struct CityPlan {
    std::array<float, 7> streetX;  // those from south to north
    std::array<float, 6> streetY;  // those from west to east
    std::array<float, 11> river;   // its y at x = 0, 0.1 ... 1
    Engine::Box industry;
};

inline constexpr int32_t CityPlans = 4;
int32_t CityVariant(int32_t seed);  // 0 to 3
const CityPlan& Grid(int32_t seed);
inline bool MajorX(size_t street) { return street % 3 == 0; }
inline bool MajorY(size_t street) { return street % 2 == 0; }
float RiverY(int32_t variant, float x);

// A drive along the streets between two crossings, 2 to 4 points. The same seeds give the same drive.
Points CityPath(int32_t citySeed, int32_t routeSeed);

// What is written on a plan; the same for all seeds of a variant.
struct CityName {
    enum Kind { Major, Minor, District, Industry, Metro } kind;
    std::string text;
    Vec2 place;
    bool upright = false;  // along a street that runs north
};
std::vector<CityName> CityNames(int32_t seed);

}  // namespace MapView
