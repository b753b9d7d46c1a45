// Stocks: the player's own company on the exchange, and the part of his profit that its other shareholders
// are due. Each payout of his business puts that part aside (Hooks::DividendShare); once a minute it goes to
// the server, which divides it. What the screens show of the exchange they ask for themselves.
#pragma once

#include "Net/Wire/WireStocks.h"

namespace NetGame {

void InstallStocks();
void TickStocks(float dt);
// The company whose dividends his business pays; none: he has not listed one, or the server has not said so
// yet.
std::shared_ptr<const NCompany> OwnCompany();
void OwnCompanyChanged();  // its shares or its policy: the server is asked at once

}  // namespace NetGame
