// PlateMarket: rare plates that players sell to one another. A plate leaves the reserve when it is offered;
// what the server decides reaches both sides through the inbox.
#pragma once
#include <optional>

#include "Game/Plates/CarPlates.h"
#include "Game/Records.h"
#include "Net/Wire/WirePlates.h"

namespace NetGame {

// Every reply brings the whole market. Without an answer the plate stays away until there is one
// (Offers.cpp).
void SellPlate(const Plate& plate, int64_t price, Net::Callback<NRynokRes> done);
std::optional<Game::PlateNumber> OfferedPlate(const Offering& offering);  // none: it is a car
bool OfferingPlate();           // the server has not yet said whether one is on the market
void AskForPlateLots();         // whether the server still knows of the player's: else the plates come back
void EndPlateLot(int64_t lot);  // the plate has been sold, or is here again
void BuyPlate(const NPlateLot& lot, Net::Callback<NRynokRes> done);
void WithdrawPlate(const NPlateLot& lot, Net::Callback<NRynokRes> done);

}  // namespace NetGame
