/*
 * Checks the geometry behind the maps: regions and highways on the country map, the arcs and
 * back-and-forth motion of journeys, and the streets, river and names of generated cities. The
 * functions are called without any game state, so a seed or variant alone decides the result.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "Game/Map/City.h"
#include "Game/Tables/Data.h"

namespace {

TEST(Map, TheProjectionPutsEveryRegionIntoTheSquare) {
    auto place = MapView::Geo(100, 60);
    EXPECT_NEAR(place.x, 0.554155f, 1e-5);
    EXPECT_NEAR(place.y, 0.461655f, 1e-5);
    // Indices outside 0 to 127 are held to the nearest end.
    EXPECT_EQ(MapView::RegionPos(-5), MapView::RegionPos(0));
    EXPECT_EQ(MapView::RegionPos(999), MapView::RegionPos(127));
    for (int32_t i = 0; i < 128; i++) {
        auto p = MapView::RegionPos(i);
        EXPECT_TRUE(p.x > 0.02f && p.x < 0.98f && p.y > 0.2f && p.y < 0.8f)
            << Data::Regions()[size_t(i)].city;
    }
    EXPECT_EQ(MapView::Highways().size(), 121u);
    for (auto [a, b] : MapView::Highways()) EXPECT_TRUE(a >= 0 && a < 128 && b >= 0 && b < 128 && a != b);
}

TEST(Map, JourneysAreArcsAndVehiclesRunBackAndForth) {
    auto arc = MapView::Arc({0, 0.2f}, {1, 0.2f}, 4);
    ASSERT_EQ(arc.size(), 5u);
    EXPECT_EQ(arc.front(), (Engine::Vec2{0, 0.2f}));
    EXPECT_EQ(arc.back(), (Engine::Vec2{1, 0.2f}));
    // At the middle of a quadratic curve the control point weighs one half: 0.25 of the length
    // gives 0.125.
    EXPECT_FLOAT_EQ(arc[2].y, 0.2f + 0.125f);  // half of the control point's quarter
    for (auto [t, k] :
         std::initializer_list<std::pair<double, float>>{{0, 0}, {20, 0.5f}, {40, 1}, {60, 0.5f}, {80, 0}})
        EXPECT_FLOAT_EQ(MapView::PingPong(t, 40), k) << t;
}

TEST(Map, CityDrivesFollowTheStreets) {
    // Negative seeds wrap upwards into 0 to 3, where a plain C++ remainder would give -1.
    EXPECT_EQ(MapView::CityVariant(-1), 3);
    EXPECT_EQ(MapView::CityVariant(-4), 0);
    EXPECT_FLOAT_EQ(MapView::RiverY(0, 0.05f), 0.3203f);
    EXPECT_FLOAT_EQ(MapView::RiverY(0, 7), 0.4481f);
    for (int32_t seed : {0, 1, -2, 3, 2'000'000'011, -2'000'000'000}) {
        auto& plan = MapView::Grid(seed);
        // The sets compare floats exactly, so a path must take over the street coordinates and not
        // compute them anew.
        std::set<float> xs(plan.streetX.begin(), plan.streetX.end()),
            ys(plan.streetY.begin(), plan.streetY.end());
        for (int32_t route = 0; route < 200; route++) {
            auto path = MapView::CityPath(seed, route * 104729 + seed);
            ASSERT_TRUE(path.size() >= 2 && path.size() <= 4);
            for (size_t i = 0; i < path.size(); i++) {
                EXPECT_TRUE(xs.contains(path[i].x) && ys.contains(path[i].y));
                if (i == 0) continue;
                // Exactly one coordinate may stay the same, which rules out both diagonals and a
                // repeated point.
                EXPECT_NE(path[i].x == path[i - 1].x,
                          path[i].y == path[i - 1].y);  // one street at a time
            }
        }
    }
}

TEST(Map, NamesStandDry) {
    for (int32_t variant = 0; variant < MapView::CityPlans; variant++) {
        auto names = MapView::CityNames(variant);
        EXPECT_EQ(names.size(), MapView::CityNames(variant + 1000).size());
        size_t streets = 0, wet = 0;
        for (auto& name : names) {
            // Both comparisons rest on the order of the kinds in the enum: streets come first, and
            // what follows District is not tested against the river.
            if (name.kind <= MapView::CityName::Minor) streets++;
            if (name.kind > MapView::CityName::District) continue;
            if (std::abs(name.place.y - MapView::RiverY(variant, name.place.x)) < 0.07f) wet++;
        }
        EXPECT_EQ(streets, 13u);
        EXPECT_LE(wet, 1u);  // one embankment follows the river all the way
    }
}

}  // namespace
