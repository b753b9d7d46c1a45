// Battles of the clubs' war: when they are fought, and what phone and server both count by.
#pragma once
#include <array>
#include <cstdint>

namespace War {

// Each day a battle begins at these hours in Moscow.
inline constexpr std::array<int32_t, 3> Windows{14, 18, 20};
inline constexpr int64_t Length = 30 * 60;     // seconds
inline constexpr int64_t Announced = 10 * 60;  // before it begins
inline constexpr int64_t ResultShown = 30 * 60;
inline constexpr int32_t MostTaps = 1800;  // of a player in a battle, one a second
inline constexpr int64_t LastTaps = 5;     // seconds after the end in which they may still arrive

int64_t NextWindow(int64_t after);  // the first one that begins later than that; Unix seconds

// What a burnt car brings; `plate`: the tier of its number, 0 to 4
int64_t CarPts(int64_t value, int32_t plate);

}  // namespace War
