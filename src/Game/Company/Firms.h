// Firms: businesses that a player opens and others work in, and what the phones and the server reckon alike
// about them. Supplies are counted in points.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>

namespace Game::Firms {

inline constexpr int32_t OwnersLevel = 50;  // from which a player may open one
inline constexpr int32_t ShortestName = 2, LongestName = 32, LongestAbout = 140;
inline constexpr int64_t MostKept = 100'000'000'000;  // that the accountant leaves in the till

inline constexpr int32_t FullStock = 1000, SuppliesOfShift = 20;  // points

// What a shift brings at this level, in percent of the first one
constexpr int64_t RevenueAt(int32_t level) { return 90 + 10 * level; }

// What the state pays a plant for its goods, in percent of its own price: by an order, and without one
inline constexpr int32_t OrderPays = 135, StatePays = 85;
inline constexpr std::array<int32_t, 6> Discounts{0, 5, 10, 15, 20, 30};  // for players' shops, percent

// Supplies come from the shop's plant at its discount as long as it has goods, the rest from the state.
struct Supplies {
    int64_t price = 0;
    int64_t goods = 0;    // of the plant, at the state's price
    int64_t toPlant = 0;  // what it gets for them
};
constexpr Supplies PriceOfSupplies(int64_t fullStock, int32_t points, int64_t plantHas = 0,
                                   int32_t discount = 0) {
    const int64_t all = fullStock * std::max(0, points) / FullStock;
    const int64_t goods = std::min(all, std::max<int64_t>(0, plantHas));
    const int64_t toPlant = goods * (100 - std::clamp(discount, 0, Discounts.back())) / 100;
    return {all - goods + toPlant, goods, toPlant};
}

}  // namespace Game::Firms
