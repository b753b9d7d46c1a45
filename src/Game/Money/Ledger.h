// Ledger: what the lines of GameState::txns tell together. What one line is, its title tells: Titles.h.
#pragma once
#include <array>

#include "Engine/Types.h"
#include "Game/Model.h"

namespace Game {

// Income of each of the last n minutes, the present one last; with a filter, of the titles that contain it.
std::vector<float> IncomeHistory(int32_t n);
std::vector<float> IncomeHistory(const std::string& filter, int32_t n);

struct Spending {
    std::string name;
    int64_t sum = 0;
    Engine::Color color;
};
std::array<Spending, 5> SpendingByCategory();

}  // namespace Game
