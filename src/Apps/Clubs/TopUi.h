// TopUi: a ranking of players in gold on dark. The podium with the first three, the player's own place and
// how far it is to the next, and the table. All figures come from the server's reply.
//
//     TopUi::Chips(ui, by, [](int32_t picked) { ... });
//     TopUi::Stage(ui, *top, by);
//     TopUi::Mine(ui, *top, by);
//     TopUi::Board(ui, *top, by);
#pragma once
#include <functional>

#include "Net/Wire/WirePlayers.h"
#include "UI/Ui.h"

namespace TopUi {

// `by` is what players are ranked by: 0 money, 1 level, 2 deals, 3 reviews, 4 the season's pass.
void Chips(Ui& ui, int32_t selected, std::function<void(int32_t)> pick);
void Stage(Ui& ui, const NTopRes& top, int32_t by);
void Mine(Ui& ui, const NTopRes& top, int32_t by);
void Board(Ui& ui, const NTopRes& top, int32_t by);

}  // namespace TopUi
