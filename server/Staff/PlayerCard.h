// PlayerCard: all that the staff sees of one player.
#pragma once
#include <functional>

#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WirePlayerCard.h"
#include "server/Staff/Staff.h"

namespace Server::Staff {

std::shared_ptr<NStaffPlayer> PlayerFor(Call& call,
                                        int64_t player);  // a deleted one too; none where nobody was
// His things as his phone reported them last; what the staff takes disappears from there at once.
NGarage GarageOf(Call& call, int64_t player);
void ChangeGarage(Call& call, int64_t player, const std::function<void(NGarage&)>& change);

}  // namespace Server::Staff
