// PlayerCard: all that the staff sees of one player.
#pragma once
#include <functional>

#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WirePlayerCard.h"
#include "server/Staff/Staff.h"

namespace Server::Staff {

std::shared_ptr<NStaffPlayer> PlayerFor(Call& call,
                                        int64_t player);  // a deleted one too; none where nobody was
// Whom the staff means by an id, a login, a phone number, a nick or a part of one; 0 = nobody
int64_t PlayerMeant(Call& call, const std::string& typed);
// His things as his phone reported them last; what the staff takes disappears from there at once.
NGarage GarageOf(Call& call, int64_t player);
void ChangeGarage(Call& call, int64_t player, const std::function<void(NGarage&)>& change);

}  // namespace Server::Staff
