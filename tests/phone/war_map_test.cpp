// The map of the clubs' war: whose land is whose, and where the names of cities stand.
#include <gtest/gtest.h>

#include "Apps/ClubWar/WarMap/WarLands.h"
#include "Apps/ClubWar/WarMap/WarNames.h"
#include "Engine/Resources.h"
#include "Game/Map/Country.h"
#include "Game/Tables/Data.h"
#include "Game/War/Cities.h"
#include "UI/Map/MapCamera.h"

using Engine::Box;
using Engine::Vec2;

namespace {

// Checks the parts of the war map without a phone: reading the grid of lands, painting it, placing
// the names of cities and moving the camera. Cells and Grid write grid files by hand as runs of
// three bytes, a region and then a count with its low byte first. ReadCells turns such a file into
// one region for each cell, and Paint makes a picture from those cells and the clubs' colours.
// Country supplies the real cities as names to be placed at many zooms.
std::string Cells(uint8_t region, size_t count) {
    return {static_cast<char>(region), static_cast<char>(count & 255), static_cast<char>(count >> 8)};
}
// The head contains zero bytes, so its length of 7 must be given; without it the string would end
// after WC1.
std::string Grid(size_t cells, const std::string& head = std::string("WC1\0\4\0\4", 7)) {
    std::string file = head;
    // A count has only two bytes, so longer stretches are split: 70'000 cells become a run of
    // 65'535 and one of 4'465. With 0 cells the head stands alone.
    for (; cells > 0; cells -= std::min<size_t>(cells, 65535))
        file += Cells(7, std::min<size_t>(cells, 65535));
    return file;
}

TEST(WarLands, ReadsOnlyAWholeGrid) {
    constexpr size_t all = size_t(WarLands::Side) * WarLands::Side;
    const struct {
        std::string file;
        // How many cells are expected: the whole grid, or 0 when the file is refused.
        size_t cells;
    } files[] = {{"", 0},
                 {Grid(0), 0},
                 {Grid(all - 1), 0},
                 {Grid(all), all},
                 {Grid(all + 9), all},
                 {Grid(all) + "xx", all},
                 {Grid(all, std::string("WC2\0\4\0\4", 7)), 0},
                 {Grid(all, std::string("WC1\0\4\377\3", 7)), 0}};
    // One cell too few or a different head refuses the whole file, while a surplus at the end is
    // dropped. The number printed on failure is the index of the case.
    for (auto& f : files) EXPECT_EQ(WarLands::ReadCells(f.file).size(), f.cells) << &f - files;
    // A run of land 5 leads and land 7 fills the rest, with a surplus of 1024 cells. What comes
    // first in the file must end up last in the result.
    const auto cells = WarLands::ReadCells(std::string("WC1\0\4\0\4", 7) + Cells(5, 1024) + Grid(all, ""));
    ASSERT_EQ(cells.size(), all);
    EXPECT_EQ(cells[0], 7);
    EXPECT_EQ(cells[all - 1], 5) << "the file begins in the north";
}

TEST(WarLands, EveryCityLiesInItsOwnLand) {
    const auto cells = WarLands::ReadCells(Engine::Resources::TextFile("VendaroMaps/war_cells").value_or(""));
    // A missing resource becomes an empty text and gives no cells. The test has to stop here,
    // because the lookups below index without a check.
    ASSERT_FALSE(cells.empty());
    for (int32_t city = 0; city < War::Cities; city++) {
        // RegionPos is a share of the map's side, so multiplied by Side it gives a column and a
        // row. The index is the row times Side plus the column.
        const Vec2 at = MapView::RegionPos(city) * WarLands::Side;
        EXPECT_EQ(cells[static_cast<size_t>(at.y) * WarLands::Side + static_cast<size_t>(at.x)], city)
            << Data::Regions()[static_cast<size_t>(city)].city;
    }

    const Engine::Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    // City 7 has a club and a colour but isn't marked as owned, so it must stay unpainted.
    const auto picture = WarLands::Paint(cells, {{.city = 0, .club = "1", .owned = true, .col = red},
                                                 {.city = 6, .club = "2", .owned = true, .col = blue},
                                                 {.city = 7, .club = "2", .col = blue}});
    // Points at the four bytes of the city's pixel: red, green, blue, opacity.
    auto at = [&](int32_t city) {
        const Vec2 place = MapView::RegionPos(city) * WarLands::Side;
        return &picture
                    .rgba[4 * (static_cast<size_t>(place.y) * WarLands::Side + static_cast<size_t>(place.x))];
    };
    EXPECT_EQ(at(0)[0], 255);
    EXPECT_EQ(at(6)[2], 255);
    EXPECT_EQ(at(6)[3], 50) << "a faint fill, far from the border";
    EXPECT_EQ(at(7)[3], 0) << "nobody's";
}

// All cities with names of a usual size, the largest first
struct Country {
    std::vector<WarName> names;
    // Points into names, so names must not grow or be copied elsewhere once this is filled.
    std::vector<WarName*> order;

    Country() {
        for (int32_t city = 0; city < War::Cities; city++) {
            // A Cyrillic letter takes two bytes in UTF-8, so half the bytes is roughly the number
            // of letters. A name of 12 bytes counts as 6 letters and gets a width of 6.5 * 6 + 40
            // = 79.
            const auto letters =
                static_cast<float>(Data::Regions()[static_cast<size_t>(city)].city.size()) / 2;
            const int64_t people = War::PopOf(city);
            names.push_back({.place = MapView::RegionPos(city),
                             .size = {6.5f * letters + 40, 20},
                             .people = people,
                             .battle = city == 1,
                             .insistent = people >= 1'000'000});
        }
        // A loop of its own, after the last push_back: a growing vector moves its elements and
        // would leave earlier pointers dangling.
        for (auto& name : names) order.push_back(&name);
        // The battle goes first whatever the city's size, then the others by population; equal
        // ones keep their order.
        std::ranges::stable_sort(order, std::greater(),
                                 [](auto* n) { return std::pair(n->battle, n->people); });
    }
};

TEST(WarNames, NeitherOverlapNorJumpAbout) {
    Country country;
    const Vec2 card{398, 600};
    const Box button{0, 0, 60, 130};  // in the card's corner
    std::vector<WarName::Where> before(country.names.size(), WarName::Nowhere);
    size_t moved = 0, most = 0;
    // Steps of 2% lead from 1 to 14 in about 134 zooms, small enough to show a name that flickers
    // between two places.
    for (float zoom = 1; zoom <= 14; zoom *= 1.02f) {
        const float side = card.x * zoom;
        // City 0 stays in the middle of the card: its place on the enlarged map, less half a card.
        const Vec2 corner = MapView::RegionPos(0) * side - card * 0.5f;
        const Box seen{corner.x, corner.y, card.x, card.y};
        PlaceWarNames(country.order, side, seen, {{corner.x, corner.y, button.w, button.h}});
        // The button is taken from the start, so names are checked against it as well.
        std::vector<Box> taken{{corner.x, corner.y, button.w, button.h}};
        for (size_t i = 0; i < country.names.size(); i++) {
            auto& name = country.names[i];
            // A change from one place to another counts as a jump; appearing and vanishing don't.
            if (before[i] != name.where && before[i] != WarName::Nowhere && name.where != WarName::Nowhere)
                moved++;
            before[i] = name.where;
            if (name.where == WarName::Nowhere) continue;
            // The place moves apart with the zoom, while the plate keeps its size.
            const Vec2 low = name.place * side + name.Corner(name.where);
            const Box plate{low.x, low.y, name.size.x, name.size.y};
            for (auto& other : taken)
                EXPECT_FALSE(plate.x < other.Right() && other.x < plate.Right() && plate.y < other.Top() &&
                             other.y < plate.Top())
                    << i << " at zoom " << zoom;
            taken.push_back(plate);
        }
        most = std::max(most, taken.size());
        EXPECT_NE(country.names[1].where, WarName::Nowhere) << "the battle's city has its name at any price";
    }
    // The button is counted too, so more than 20 means at least 20 names at the best zoom.
    EXPECT_GT(most, 20u);
    EXPECT_LT(moved, 120u);
}

TEST(MapCamera, AFlungMapRunsOnAndComesToRest) {
    MapCamera camera(MapCamera::Whole, 14);
    camera.Resize({400, 600});
    EXPECT_EQ(camera.Side(), 400);
    // The 20 asked for is cut to the 14 the camera was made with. The glide must run out before
    // the zoom is compared.
    camera.Show(20, {0.5f, 0.5f});
    while (camera.Gliding()) camera.Step(0.02f);
    EXPECT_EQ(camera.Zoom(), 14);
    camera.Fling({-2000, 0});
    // At most ten seconds of frames, so a map that doesn't come to rest fails the test instead of
    // hanging it.
    for (int frame = 0; frame < 600 && camera.Gliding(); frame++) camera.Step(1 / 60.0f);
    EXPECT_FALSE(camera.Gliding());
    // A speed that dies away at a rate of 4.2 a second covers 2000 / 4.2, about 476 units. The map
    // is 14 * 400 = 5600 wide, so the centre moves by 0.085 to about 0.585, against the direction
    // of the fling.
    EXPECT_NEAR(camera.Center().x, 0.5f + 2000 / 4.2f / (14 * 400), 0.01f);
    // This fling would run about 21'400 units, far more than the map's width, so the edge has to
    // end it.
    camera.Fling({90000, 0});
    camera.Step(1);
    camera.Step(1);
    EXPECT_FALSE(camera.Gliding()) << "at the edge";
}

}  // namespace
