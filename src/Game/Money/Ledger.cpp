#include "Game/Money/Ledger.h"

#include <algorithm>
#include <cmath>

#include "Core/Painter.h"
#include "Engine/Strings.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

using Engine::Strings::Contains;

bool StartsWithAny(const std::string& title, const Texts& starts) {
    return std::ranges::any_of(starts, [&](auto& start) { return title.starts_with(start); });
}

// Cars of players' brands are sold by players.
bool FromPlayersBrand(const std::string& title) {
    return Contains(title, ": покупка у дилера") || Contains(title, ": покупка у производителя");
}

struct Category {
    std::string name;
    const char* color;
    Texts words;  // any of them; none: whatever is left
};
const std::array<Category, 5>& Categories() {
    static const std::array<Category, 5> rows = {{
        {"Diza и номера", "#8B5CF6", {"Аукцион", "Покупка", "Перевод частному"}},
        {"Документы", "#3B82F6", {"ОСАГО", "КАСКО", "Госпошлина", "налог", "Штраф"}},
        {"Ремонт", "#F59E0B", {"СТО", "Запчасти", "Инструмент"}},
        {"Кредиты", "#EF4444", {"Платёж", "Погашение", "платёж"}},
        {"Прочее", "#64748B", {}},
    }};
    return rows;
}

}  // namespace

bool P2POut(const std::string& title) {
    if (title.starts_with("Нотариус: договор")) return false;  // the notary's own fee
    return StartsWithAny(title, P2PPrefixes()) || FromPlayersBrand(title);
}

bool CashbackFor(const std::string& title) {
    return !StartsWithAny(title, NoCashbackPrefixes()) && !FromPlayersBrand(title);
}

std::vector<float> IncomeHistory(int32_t n) { return IncomeHistory("", n); }

std::vector<float> IncomeHistory(const std::string& filter, int32_t n) {
    std::vector<float> minutes(static_cast<size_t>(std::max(0, n)));
    for (auto& txn : S->txns) {
        if (txn->amount <= 0 || !Contains(txn->title, filter)) continue;
        const double age = std::trunc((Now() - txn->time) / 60);
        if (age >= 0 && age < n)
            minutes[minutes.size() - 1 - static_cast<size_t>(age)] += static_cast<float>(txn->amount);
    }
    return minutes;
}

std::array<Spending, 5> SpendingByCategory() {
    auto& categories = Categories();
    std::array<Spending, 5> sums;
    for (size_t i = 0; i < sums.size(); i++)
        sums[i] = {categories[i].name, 0, Painter::Hex(categories[i].color)};
    for (auto& txn : S->txns) {
        if (txn->amount >= 0) continue;
        auto fits = [&](auto& category) {
            return category.words.empty() || std::ranges::any_of(category.words, [&](auto& word) {
                       return Contains(txn->title, word);
                   });
        };
        const auto found = std::ranges::find_if(categories, fits);
        sums[static_cast<size_t>(found - categories.begin())].sum -= txn->amount;
    }
    return sums;
}

}  // namespace Game
