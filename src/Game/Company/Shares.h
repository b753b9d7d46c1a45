// Shares: what the phones and the server reckon alike about companies on the exchange.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>

#include "Game/Money/Econ.h"

namespace Game::Shares {

inline constexpr int64_t ListingFee = 300'000'000;
inline constexpr int32_t ListingLevel = 80;
inline constexpr int32_t ShortestName = 2, LongestName = 40, ShortestTicker = 2, LongestTicker = 5;
inline constexpr int32_t LongestAdvert = 70;
inline constexpr std::array<int32_t, 6> Policies{0, 5, 10, 20, 30, 50};  // dividends, percent of the profit
// New shares of a day, in percent of those that there are: at all, and without the board
inline constexpr int64_t MostIssued = 50, FreelyIssued = 10;
inline constexpr int64_t MostSum = Econ::MostMoney;  // a sum that reaches it is refused

// Of so many shares; MostSum for all that is more.
constexpr int64_t Worth(int64_t shares, int64_t price) {
    if (shares < 1 || price < 1) return 0;
    return shares > (MostSum - 1) / price ? MostSum : shares * price;
}

// What the exchange keeps of a sale
constexpr int64_t FeeOf(int64_t sum) { return sum / 100; }

// No company earns more in an hour: four hundred of the dearest bus on the best route, with all that helps.
inline constexpr int64_t MostIncomeHour = 400 * 5'000'000;

// Of one share: 30 days of the business's income, divided by the number of shares.
constexpr int64_t FairPrice(int64_t incomeHour, int64_t shares) {
    constexpr int64_t hours = 30 * 24, withoutIncome = 200'000;
    const int64_t company = std::clamp<int64_t>(incomeHour, 0, MostIncomeHour) * hours;
    return std::max<int64_t>(1, std::max(company, withoutIncome) / std::max<int64_t>(1, shares));
}
constexpr int64_t LeastListingPrice(int64_t fair) { return std::max<int64_t>(1, fair / 3); }
constexpr int64_t MostListingPrice(int64_t fair) { return fair * 3; }

}  // namespace Game::Shares
