// The country as a map: one projection puts every region into one square.
//
// Map coordinates run from (0, 0), the lower left corner of a map's picture, to (1, 1), its upper right one;
// x grows to the east, y to the north. Cities have the same kind of map, see City.h.
#pragma once
#include <cstdint>
#include <utility>
#include <vector>

#include "Engine/Types.h"

namespace MapView {

using Engine::Vec2;
using Points = std::vector<Vec2>;

// What the square covers on the projection's own plane, whose origin is the North Pole.
inline constexpr float BoundsLeft = -35.554771f, BoundsBottom = -59.619919f, BoundsSize = 64.160339f;

Vec2 ProjRaw(float longitude, float latitude);  // on that plane
Vec2 Geo(float longitude, float latitude);      // on the map
Vec2 RegionPos(int32_t region);                 // of its capital; the index is clamped into the table

// Roads between the capitals of two regions. The even rows bend one way and the odd ones the other.
const std::vector<std::pair<int32_t, int32_t>>& Highways();

Points Arc(Vec2 a, Vec2 b, int32_t segments);  // a journey from a to b, bulging towards the north
float PingPong(double t, float period);        // 0 to 1 in a period, and back in the next

}  // namespace MapView
