#include "Game/War/Cities.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Game/Fmt.h"

namespace War {
namespace {

// People in each region's main city, in thousands
constexpr std::array<int16_t, Cities> PopK{
    13100, 310,  5600, 95,   1100, 1140, 1310, 1540, 1630, 600, 620, 620,  330,  1230, 680, 1150,  //
    1200,  1050, 1190, 1030, 610,  490,  850,  400,  900,  88,  61,  1030, 1120, 570,  570, 470,   //
    550,   470,  630,  550,  550,  620,  340,  270,  360,  470, 180, 500,  900,  250,  400, 150,   //
    110,   20,   1160, 530,  500,  260,  440,  300,  380,  320, 330, 420,  350,  360,  270, 310,   //
    310,   220,  190,  280,  300,  180,  240,  60,   470,  640, 500, 280,  300,  550,  310, 410,   //
    350,   540,  190,  120,  65,   430,  350,  240,  70,   200, 180, 90,   15,   50,   110, 25,    //
    100,   280,  100,  100,  140,  110,  250,  300,  120,  130, 270, 190,  140,  250,  230, 320,   //
    220,   280,  520,  260,  70,   220,  220,  220,  240,  140, 170, 340,  550,  80,   75,  210};

constexpr Tier Capital{"Столица", 8, 40'000'000, 4000, 1'500'000},
    North{"Северная столица", 6, 25'000'000, 3000, 1'000'000},
    Million{"Город-миллионник", 5, 15'000'000, 2000, 600'000},
    Large{"Крупный город", 3, 6'000'000, 1000, 250'000}, Small{"Малый город", 2, 3'000'000, 500, 120'000};

}  // namespace

int64_t PopOf(int32_t city) {
    constexpr int64_t unknown = 50'000;
    return city < 0 || city >= Cities ? unknown : PopK[static_cast<size_t>(city)] * int64_t(1000);
}

std::string PopText(int64_t population) {
    if (population < 1'000'000) return std::to_string(std::max<int64_t>(1, population / 1000)) + " тыс.";
    return Fmt::UpTo(std::round(static_cast<double>(population) / 100'000) / 10, 1) + " млн";
}

std::string Accusative(std::string city) {
    if (city.ends_with("а")) city.replace(city.size() - 2, 2, "у");
    return city;
}

int32_t TasksOf(int32_t city) {
    constexpr int64_t from[] = {100'000, 250'000, 500'000, 1'000'000, 5'000'000};
    return 1 + static_cast<int32_t>(
                   std::ranges::count_if(from, [people = PopOf(city)](int64_t n) { return people >= n; }));
}

const Tier& TierOf(int32_t city) {
    const int64_t people = PopOf(city);
    return city == 0             ? Capital
           : city == 2           ? North
           : people >= 1'000'000 ? Million
           : people >= 250'000   ? Large
                                 : Small;
}

}  // namespace War
