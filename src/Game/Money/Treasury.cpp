/*
 * Splits an amount into truncated proportional shares, so that for a non-empty list the results
 * add up to the treasury exactly.
 */
#include "Game/Money/Treasury.h"

#include <algorithm>

namespace Game {

std::vector<int64_t> ShareOut(int64_t treasury, const std::vector<int64_t>& paidIn) {
    long double all = 0;
    for (const int64_t money : paidIn) all += static_cast<long double>(std::max<int64_t>(0, money));
    std::vector<int64_t> shares;
    int64_t rest = treasury;
    for (const int64_t money : paidIn) {
        const long double both =
            static_cast<long double>(std::max<int64_t>(0, money)) * static_cast<long double>(treasury);
        shares.push_back(std::min(rest, all > 0 ? static_cast<int64_t>(both / all) : 0));
        rest -= shares.back();
    }
    // 100 among three equal payers gives 33 each, and the 1 left over makes the first 34.
    if (!shares.empty()) shares[0] += rest;
    return shares;
}

}  // namespace Game
