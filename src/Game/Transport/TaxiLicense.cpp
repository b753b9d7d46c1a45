#include "Game/Transport/TaxiLicense.h"

#include <algorithm>
#include <array>

#include "Game/Cars/CarFacts.h"

namespace Game {

int32_t TaxiClassOf(const Car& car) {
    constexpr std::array<int64_t, 4> from{1'200'000, 2'500'000, 4'500'000,
                                          9'000'000};  // of all but the lowest
    return static_cast<int32_t>(std::ranges::upper_bound(from, Value(car)) - from.begin());
}

}  // namespace Game
