/*
 * Turns regions into marks sorted by rank, then gives each name a side of its dot, the higher
 * ranks choosing first. The calls build on each other: the constructor sets sizes and ranks,
 * Follow may copy sides from an earlier set, Place settles them for one map size, and RegionAt
 * tests taps against what Place left behind. RegionAt therefore needs the same `side` as the last
 * Place. Map places run from 0 to 1, while dots, names and taps are in units.
 */
#include "UI/Map/CityMarks.h"

#include <algorithm>
#include <cmath>

#include "Core/Painter.h"
#include "Engine/Strings.h"
#include "Game/Map/Country.h"
#include "Game/Tables/Data.h"

using namespace Engine;

namespace {

constexpr int32_t FirstSmall = 50;  // regions from here on are small towns
constexpr float TapReach = 18;

// The first four regions count whatever their coef; small towns never do, even with a high one.
bool Big(int32_t region) {
    return region < 4 || (region < FirstSmall && Data::At(Data::Regions(), region).coef >= 1);
}

// The parts add up, so roles can outdo each other: a picked home has at least 1250 and can beat a
// plain `here` with 1000. An ordinary region 0 with a coef of 1.5 would get 150 + 200 + 60 = 410,
// less than home's 500 alone.
int32_t Rank(const CityMark& mark, bool here, bool pick) {
    return (here ? 1000 : 0) + (pick ? 750 : 0) + (mark.home ? 500 : 0) +
           static_cast<int32_t>(Data::At(Data::Regions(), mark.region).coef * 100) +
           (mark.region == 0 || mark.region == 2 ? 200 : 0) + (mark.region < FirstSmall ? 60 : 0);
}

// Strict comparisons: boxes that only touch do not meet.
bool Meet(const Box& a, const Box& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}
bool Free(const Box& box, const std::vector<Box>& taken) {
    return std::none_of(taken.begin(), taken.end(), [&](auto& other) { return Meet(box, other); });
}

}  // namespace

// The gap of 3 or 2 keeps a name off its own dot, which Place counts as taken. With a dot of 8 and
// a name 16 high, Right gives {7, -8}. Nowhere gives the same as Right, so callers must check the
// side themselves.
Vec2 CityMark::NamePlace() const {
    const float r = dot / 2;
    switch (side) {
        case Left:
            return {-r - 3 - nameSize.x, -nameSize.y / 2};
        case Above:
            return {-nameSize.x / 2, r + 2};
        case Below:
            return {-nameSize.x / 2, -r - 2 - nameSize.y};
        default:
            return {r + 3, -nameSize.y / 2};
    }
}

CityMarks::CityMarks(const std::vector<int32_t>& regions, int32_t home, int32_t here, int32_t pick) {
    if (here < 0) here = home;
    for (int32_t region : regions) {
        CityMark mark{.region = region,
                      .name = Data::At(Data::Regions(), region).city,
                      .place = MapView::RegionPos(region)};
        mark.focus = region == here || region == pick;
        mark.home = region == home;
        mark.notable = mark.focus || mark.home || Big(region);
        // One region can have several roles; the pick's colour wins over that of `here`, and that
        // over home's.
        mark.color = Painter::Hex(region == pick   ? "#4C8DFF"
                                  : region == here ? "#FC3F1D"
                                  : mark.home      ? "#FFCC00"
                                                   : "#E5E7EB");
        mark.dot = mark.focus ? 16 : mark.home ? 12 : Big(region) ? 8 : 6;
        mark.letters = mark.focus ? 13 : Big(region) ? 11 : 10;
        const auto letters = static_cast<float>(mark.letters);
        // The width is an estimate, not measured: six letters of size 10 give 6 * 10 * 0.58 + 8 =
        // 42.8, by a height of 16.
        mark.nameSize = {static_cast<float>(Strings::Length(mark.name)) * letters * 0.58f + 8, letters + 6};
        mark.rank = Rank(mark, region == here, region == pick);
        marks_.push_back(std::move(mark));
    }
    // Stable, so equal ranks keep the order of `regions` and choose their sides in the same order
    // each time.
    std::stable_sort(marks_.begin(), marks_.end(), [](auto& a, auto& b) { return a.rank > b.rank; });
}

// Only the side is taken over, and it is merely the first one Place tries, so this has to come
// before Place. Regions that are new here keep Nowhere.
void CityMarks::Follow(const CityMarks& before) {
    for (auto& mark : marks_) {
        auto same = std::ranges::find(before.marks_, mark.region, &CityMark::region);
        if (same != before.marks_.end()) mark.side = same->side;
    }
}

// A name looks for a side where it covers neither another name nor a city; then for one where it covers a
// small city; and the names of where the player is and goes are shown at any price, whole if they can be.
void CityMarks::Place(float side, float zoom, Box seen) {
    // Both boxes are in units, hence `seen` times side. A name counts as cut only while its city
    // is in view, and only at the left and right edges.
    auto cut = [&](const CityMark& mark, const Box& name) {
        return seen.Contains(mark.place) && (name.x < seen.x * side || name.Right() > seen.Right() * side);
    };
    // `names` holds what only a focus name may cover: notable dots and names already placed.
    // `dots` holds the small ones that can be covered if need be. All dots are gathered first, so
    // a name also avoids cities that choose after it.
    std::vector<Box> names, dots;
    for (auto& mark : marks_) {
        if (mark.region >= FirstSmall && !mark.notable) mark.dot = zoom < 1.6f ? 4 : 6;
        const Box dot{mark.place.x * side - mark.dot / 2, mark.place.y * side - mark.dot / 2, mark.dot,
                      mark.dot};
        (mark.notable ? names : dots).push_back(dot);
    }
    for (auto& mark : marks_) {
        const auto before = std::exchange(mark.side, CityMark::Nowhere);
        if (!mark.notable && zoom < (mark.region < FirstSmall ? 1.9f : 2.5f)) continue;
        // An ordinary name needs a 2 or better to be shown; a focus name starts at -1 and so
        // accepts even a 0.
        int32_t best = mark.focus ? -1 : 1;  // how good the side found so far is
        Box box;
        auto chosen = CityMark::Nowhere;
        // The old side goes first, and a later one must be strictly better, so a name does not
        // jump between equally good sides.
        for (auto s : {before, CityMark::Right, CityMark::Left, CityMark::Above, CityMark::Below}) {
            if (s == CityMark::Nowhere) continue;  // it had none
            mark.side = s;
            const Vec2 corner = mark.place * side + mark.NamePlace();
            const Box there{corner.x, corner.y, mark.nameSize.x, mark.nameSize.y};
            if (there.x < 2 || there.Right() > side - 2) continue;
            // 1 covers a name or a notable city, 2 only a small city, 3 nothing. For a focus name
            // being cut is worse than any of these, so a whole name over another beats a free one
            // that is cut.
            int32_t good = !Free(there, names) ? 1 : !Free(there, dots) ? 2 : 3;
            if (mark.focus && cut(mark, there)) good = 0;
            if (good <= best) continue;
            best = good, box = there, chosen = s;
            if (good == 3) break;
        }
        // The loop used mark.side to try the sides out, so the result must be put back, even if it
        // is Nowhere.
        mark.side = chosen;
        if (chosen != CityMark::Nowhere) names.push_back(box);
    }
}

// A tap on a name decides at once, even if a nearer dot was found before; otherwise the nearest
// dot within TapReach wins. Marks without a shown name can still be hit by their dot.
int32_t CityMarks::RegionAt(Vec2 point, float side) const {
    int32_t nearest = -1;
    float best = TapReach;
    for (auto& mark : marks_) {
        const Vec2 way = point - mark.place * side, corner = mark.NamePlace();
        const bool named = mark.side != CityMark::Nowhere;
        if (named && Box{corner.x, corner.y, mark.nameSize.x, mark.nameSize.y}.Contains(way))
            return mark.region;
        const float distance = std::hypot(way.x, way.y);
        if (distance < best) best = distance, nearest = mark.region;
    }
    return nearest;
}
