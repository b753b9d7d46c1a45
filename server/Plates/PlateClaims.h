// Claims: what becomes of plates when this server is set back to a backup. It gives those back that were sold
// since, while they are on their buyers' phones. A buyer claims his with his first report, and keeps it until
// the other one's phone reports: if that, too, knows more than this server and has it no more, it is the buyer's.
#pragma once
#include <set>

#include "Net/Wire/WirePlates.h"
#include "server/Routes.h"

namespace Server {

// The first report of a phone that knows more than this server. Once for each player, as with his cars.
bool FirstAfterBackup(Call& call, int64_t confirmed);
void ClaimPlates(Call& call, const std::vector<NPlateItem>& reported);
// For the one that asks: `reported` is what he has, `lots` what his phone believes to be on the market.
void AnswerClaims(Call& call, const std::set<std::string>& reported, const std::vector<std::string>& lots);

// Ends the plate's lot, if it is on the market. `unpaid`: the seller has not heard of that.
bool SoldBefore(Call& call, const std::string& key, int64_t buyer, bool unpaid);

// Whether the plate isn't the player's to go with a car: another one has it, it is on the market or promised with
// another car of his that is on offer.
bool OthersPlate(Call& call, const std::string& key, int64_t player);
// It goes with a car that the one who asks offers, and nobody else gets it meanwhile. False: it may not.
bool PromisePlate(Call& call, const std::string& key);

}  // namespace Server
