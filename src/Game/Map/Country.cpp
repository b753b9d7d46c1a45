/*
 * Projects longitude and latitude onto the unit square of the map and gives what is drawn there:
 * capitals, the roads between them and curved journeys. RegionPos goes through Geo, and Geo
 * through ProjRaw, so capitals and other places share one projection.
 */
#include "Game/Map/Country.h"

#include <algorithm>
#include <cmath>

#include "Game/Tables/Data.h"

namespace MapView {

// A cone from the pole, opened out: the 100th meridian points straight down, the others lean away from it.
Vec2 ProjRaw(float longitude, float latitude) {
    constexpr float meridian = 100, radians = 0.017453292f, squeeze = 0.72f;
    // Longitude 150 is 50 degrees from the middle one and leans by 36.
    float angle = (longitude - meridian) * radians * squeeze;
    float radius = 90 - latitude;
    return {radius * std::sin(angle), -(radius * std::cos(angle))};
}

Vec2 Geo(float longitude, float latitude) {
    Vec2 raw = ProjRaw(longitude, latitude);
    // Longitude 100, latitude 55 lies at (0, -35) on the plane and at about (0.554, 0.384) on the
    // map.
    return {(raw.x - BoundsLeft) / BoundsSize, (raw.y - BoundsBottom) / BoundsSize};
}

Vec2 RegionPos(int32_t region) {
    auto& [longitude, latitude] = Data::At(Data::RegGeo(), region);
    return Geo(longitude, latitude);
}

const std::vector<std::pair<int32_t, int32_t>>& Highways() {
    // A row's index decides which way its road bends, so one pair put in the middle would flip all
    // roads after it; new ones go to the end.
    static const std::vector<std::pair<int32_t, int32_t>> rows{
        {0, 2},     {2, 3},     {0, 1},     {0, 13},    {13, 6},   {6, 15},   {15, 18},  {1, 14},   {14, 15},
        {18, 7},    {7, 19},    {19, 6},    {7, 22},    {22, 23},  {18, 8},   {8, 16},   {16, 20},  {20, 10},
        {10, 9},    {1, 17},    {17, 5},    {5, 4},     {5, 12},   {12, 11},  {4, 12},   {0, 17},   {5, 44},
        {44, 46},   {44, 45},   {45, 48},   {48, 47},   {47, 49},  {14, 50},  {50, 37},  {50, 36},  {0, 51},
        {51, 43},   {17, 52},   {52, 53},   {53, 24},   {31, 55},  {55, 54},  {54, 38},  {0, 58},   {58, 56},
        {0, 57},    {0, 59},    {59, 65},   {65, 2},    {0, 60},   {60, 61},  {30, 62},  {30, 63},  {63, 64},
        {64, 2},    {2, 66},    {2, 67},    {67, 39},   {63, 68},  {68, 69},  {72, 70},  {72, 19},  {13, 72},
        {73, 19},   {6, 73},    {13, 74},   {74, 75},   {43, 76},  {6, 77},   {77, 15},  {18, 78},  {78, 28},
        {18, 79},   {7, 80},    {35, 81},   {16, 82},   {82, 83},  {34, 84},  {20, 85},  {85, 86},  {86, 87},
        {87, 88},   {88, 10},   {23, 94},   {23, 96},   {23, 97},  {22, 98},  {27, 99},  {99, 41},  {4, 100},
        {32, 101},  {108, 102}, {102, 103}, {103, 104}, {104, 12}, {11, 105}, {4, 106},  {4, 107},  {107, 32},
        {32, 108},  {5, 109},   {109, 45},  {5, 110},   {27, 111}, {38, 112}, {15, 113}, {0, 114},  {0, 115},
        {2, 116},   {13, 117},  {20, 118},  {20, 119},  {10, 120}, {9, 121},  {9, 122},  {49, 123}, {4, 123},
        {123, 124}, {123, 125}, {0, 126},   {0, 127},
    };
    return rows;
}

Points Arc(Vec2 a, Vec2 b, int32_t segments) {
    float distance = std::hypot(b.x - a.x, b.y - a.y);
    // The curve itself rises by half of this: 0.07 for a distance of 0.4. From about 0.71 on the
    // lift stays at 0.25.
    Vec2 top = (a + b) * 0.5f + Vec2{0, std::min(0.35f * distance, 0.25f)};
    Points points;
    for (int32_t i = 0; i <= segments; i++) {
        // With 0 segments the divisor stays 1 and the only point is a.
        float t = static_cast<float>(i) / static_cast<float>(std::max(segments, 1)), s = 1 - t;
        points.push_back(a * (s * s) + top * (2 * t * s) + b * (t * t));
    }
    return points;
}

float PingPong(double t, float period) {
    // The remainder is taken in double, before the cast, so a large t keeps its fraction. With t =
    // 15 and period 10, u is 1.5 and the result 0.5.
    auto u = static_cast<float>(std::fmod(t / static_cast<double>(period), 2));
    return u < 1 ? u : 2 - u;
}

}  // namespace MapView
