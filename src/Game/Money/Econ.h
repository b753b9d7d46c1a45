// Econ: the fixed rates of the economy.
#pragma once
#include <cstdint>

namespace Econ {

inline constexpr int64_t MostMoney = 1'000'000'000'000'000;  // no honest sum comes near it
inline constexpr double Income = 5.0 / 9;                    // of the base pay of jobs and the loot of crimes
inline constexpr float Vat = 0.22f;                          // on new cars
inline constexpr int32_t Ndfl = 13;                          // income tax on wages, percent

int64_t Inc(int64_t v);       // a base income, scaled
int64_t UtilFee(int32_t hp);  // recycling fee of a new car

}  // namespace Econ
