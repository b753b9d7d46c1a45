/*
 * Sums up the transactions in S->txns for display: income by minute of age, and spending by
 * category. Both walk the whole list on each call and keep nothing between calls.
 */
#include "Game/Money/Ledger.h"

#include <algorithm>
#include <cmath>

#include "Core/Painter.h"
#include "Engine/Strings.h"
#include "Game/Money/Titles.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

using Engine::Strings::Contains;

struct Category {
    std::string name;
    const char* color;
};
// SpentOn serves as the index into this table and into the sums, so a change of order must be made
// in both.
const Category Categories[] = {
    // in the order of SpentOn
    {"Diza и номера", "#8B5CF6"}, {"Документы", "#3B82F6"}, {"Ремонт", "#F59E0B"},
    {"Кредиты", "#EF4444"},       {"Прочее", "#64748B"},
};

}  // namespace

std::vector<float> IncomeHistory(int32_t n) { return IncomeHistory("", n); }

std::vector<float> IncomeHistory(const std::string& filter, int32_t n) {
    std::vector<float> minutes(static_cast<size_t>(std::max(0, n)));
    for (auto& txn : S->txns) {
        if (txn->amount <= 0 || !Contains(txn->title, filter)) continue;
        // Age in whole minutes: 59 seconds give 0, the last slot, and 61 give 1, the one before
        // it. If n is 0 or less no age passes the check below, so the empty vector is never
        // indexed.
        const double age = std::trunc((Now() - txn->time) / 60);
        if (age >= 0 && age < n)
            minutes[minutes.size() - 1 - static_cast<size_t>(age)] += static_cast<float>(txn->amount);
    }
    return minutes;
}

std::array<Spending, 5> SpendingByCategory() {
    std::array<Spending, 5> sums;
    for (size_t i = 0; i < sums.size(); i++)
        sums[i] = {Categories[i].name, 0, Painter::Hex(Categories[i].color)};
    for (auto& txn : S->txns) {
        if (txn->amount >= 0) continue;
        const auto title = FindTitle(txn->title);
        // A title that FindTitle does not know counts as Rest. Amounts are negative here, so
        // subtracting makes the sum positive.
        sums[static_cast<size_t>(title ? title->on : SpentOn::Rest)].sum -= txn->amount;
    }
    return sums;
}

}  // namespace Game
