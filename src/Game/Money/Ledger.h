// Ledger: what the lines of GameState::txns tell. They are understood by the words in their titles, so a new
// title keeps to them: "Покупка" or "Аукцион" for a purchase, "Госпошлина" for a fee of the state,
// "Платёж" for an instalment, "Погашение" for a repayment.
#pragma once
#include <array>

#include "Engine/Types.h"
#include "Game/Model.h"

namespace Game {

bool P2POut(const std::string& title);       // money sent to another player
bool CashbackFor(const std::string& title);  // a payment that earns cashback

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
