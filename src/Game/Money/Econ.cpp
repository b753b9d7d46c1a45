/*
 * Scales base incomes and looks up the recycling fee by engine power.
 */
#include "Game/Money/Econ.h"

#include <cmath>

namespace Econ {

// Rounded to the nearest whole: 900 becomes 500, and 100 becomes 56.
int64_t Inc(int64_t v) { return static_cast<int64_t>(std::nearbyint(static_cast<double>(v) * Income)); }

int64_t UtilFee(int32_t hp) {
    struct Step {
        int32_t upTo;
        int64_t fee;
    };
    // Must stay in ascending order, as the first fitting step wins. Bounds are inclusive: 160 hp
    // costs 3,400, 161 hp 900,000.
    static constexpr Step steps[] = {
        {160, 3'400},     {190, 900'000},   {220, 952'800},   {250, 1'010'400}, {280, 1'142'400},
        {310, 1'299'600}, {340, 1'471'200}, {370, 1'634'400}, {400, 1'809'600}, {500, 2'400'000},
    };
    for (auto& step : steps)
        if (hp <= step.upTo) return step.fee;
    return 3'200'000;
}

}  // namespace Econ
