// The view of a map, and where the names of cities stand on it.
#include <gtest/gtest.h>

#include <numeric>

#include "Game/Map/Country.h"
#include "Game/Tables/Data.h"
#include "UI/Map/CityMarks.h"
#include "UI/Map/MapCamera.h"

using Engine::Box;
using Engine::Vec2;

namespace {

// Checks the arithmetic of the map without a phone or a canvas. The camera is given the size of a
// card and stepped by hand until its glide ends; the marks are placed anew for each zoom, and
// their names compared as boxes. Places on the map are shares of its side, so they are multiplied
// by the side before offsets in units are added. The list built here holds every row of the table
// of regions, so the checks cover all cities.
std::vector<int32_t> AllRegions() {
    std::vector<int32_t> regions(Data::Regions().size());
    std::iota(regions.begin(), regions.end(), 0);
    return regions;
}

TEST(MapCamera, EveryGlideEndsWhereverItLeads) {
    for (Vec2 card : {Vec2{398, 440}, Vec2{398, 230}, Vec2{900, 230}})
        for (int32_t region : AllRegions()) {
            MapCamera camera;
            camera.Resize(card);
            camera.Focus(MapView::RegionPos(region), std::nullopt);
            // The limit of 300 frames, 5 seconds, turns a glide that never settles into a failure
            // instead of an endless loop.
            for (int frame = 0; frame < 300 && camera.Gliding(); frame++) camera.Step(1.0f / 60);
            EXPECT_FALSE(camera.Gliding()) << Data::Regions()[size_t(region)].city;
            EXPECT_NEAR(camera.Zoom(), 2.6f, 0.001f);
            camera.ZoomBy(0.625f);
            for (int frame = 0; frame < 300 && camera.Gliding(); frame++) camera.Step(1.0f / 60);
            EXPECT_FALSE(camera.Gliding()) << "after minus, " << Data::Regions()[size_t(region)].city;
        }
}

TEST(MapCamera, ThePointUnderTheFingersStays) {
    MapCamera camera;
    camera.Resize({400, 300});
    EXPECT_EQ(camera.Center().x, 0.5f);
    camera.Drag({1000, 1000});
    // The map is 400 wide, just as the card is, so x cannot move at all. Half the card's height is
    // 150, and 150 / 400 = 0.375 is as near to the edge as the centre may come.
    EXPECT_EQ(camera.Center(), (Vec2{0.5f, 0.375f}));  // the map ends there
    camera.Focus({0.5f, 0.5f}, std::nullopt, false);
    const Vec2 finger{60, -40};
    // The place on the map beneath the finger, whose offset is measured from the middle of the
    // card.
    auto under = [&] { return camera.Center() + finger * (1 / camera.Side()); };
    const Vec2 before = under();
    for (int i = 0; i < 5; i++) camera.ZoomAround(finger, 1.2f);
    EXPECT_NEAR(under().x, before.x, 1e-4);
    EXPECT_NEAR(under().y, before.y, 1e-4);

    camera.ShowAll();
    while (camera.Gliding()) camera.Step(0.1f);
    // No step passes between the taps, so each must multiply the goal, not the zoom reached so
    // far: 1.6 * 1.6 * 1.6 = 4.096.
    for (int i = 0; i < 3; i++) camera.ZoomBy(1.6f);  // taps in a row add up
    while (camera.Gliding()) camera.Step(0.1f);
    EXPECT_NEAR(camera.Zoom(), 4.096f, 0.01f);
}

// Where two names lie on each other, nobody can read either.
TEST(CityMarks, NamesNeverOverlapAtAnyZoom) {
    CityMarks marks(AllRegions(), 0, 0, 17);
    EXPECT_EQ(marks.All()[0].region, 0);
    EXPECT_EQ(marks.All()[1].region, 17);  // the goal chooses its place right after the player's own city
    size_t shown = 0, moved = 0;
    std::vector<CityMark::Side> before;
    for (float zoom = 1; zoom <= 12; zoom *= 1.02f) {
        const float side = 440 * zoom;
        marks.Place(side, zoom);
        std::vector<Box> names;
        for (size_t i = 0; i < marks.All().size(); i++) {
            auto& mark = marks.All()[i];
            // Counts names that were shown and now change sides or vanish; a name that newly
            // appears is no jump.
            if (!before.empty() && before[i] != mark.side && before[i] != CityMark::Nowhere) moved++;
            if (mark.side == CityMark::Nowhere) continue;
            const Vec2 corner = mark.place * side + mark.NamePlace();
            const Box name{corner.x, corner.y, mark.nameSize.x, mark.nameSize.y};
            for (auto& other : names)
                EXPECT_FALSE(name.x < other.Right() && other.x < name.Right() && name.y < other.Top() &&
                             other.y < name.Top())
                    << mark.name << " at zoom " << zoom;
            names.push_back(name);
        }
        // Overwritten at each zoom, so the check after the loop sees the count at the last one.
        shown = names.size();
        before.clear();
        for (auto& mark : marks.All()) before.push_back(mark.side);
    }
    EXPECT_GT(shown, 120u);
    EXPECT_LT(moved, 150u) << "names jump about while the map grows";
    for (auto& mark : marks.All()) {
        if (mark.side == CityMark::Nowhere) continue;
        // The marks still stand as placed in the last step, a little below zoom 12. A touch in the
        // middle of a name must find its own city.
        const Vec2 middle = mark.place * (440 * 12) + mark.NamePlace() + mark.nameSize * 0.5f;
        EXPECT_EQ(marks.RegionAt(middle, 440 * 12), mark.region);
    }
}

}  // namespace
