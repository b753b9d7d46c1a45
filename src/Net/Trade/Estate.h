// Estate: what a player's firm does with premises. The server decides, and what it pays comes through the
// inbox.
#pragma once
#include "Net/Wire/WireEstate.h"

namespace NetGame {

// `price` is taken first, with `title`; it comes back when the server refuses. False: the player has less,
// and nothing was sent.
bool ActOnEstate(const NEstateReq& act, int64_t price, const std::string& title,
                 Net::Callback<NEstateRes> done);

}  // namespace NetGame
