// DealBar: the talk about a listing of the marketplace has a bar under its header, with the price for this
// buyer and the next step of the deal.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "Net/Wire/WireMarket.h"

namespace TgChat {

struct Deal {
    int64_t listing = 0, buyer = 0;
};
Deal DealOf(const std::string& channel);  // "deal:41:8"; zeros for any other name

void DealBar();                         // loads and draws it
std::shared_ptr<NListing> OwnOnSale();  // what the open talk is about, if the player sells it

}  // namespace TgChat
