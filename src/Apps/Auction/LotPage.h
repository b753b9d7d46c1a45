// LotPage: the parts of a running lot's page.
#pragma once
#include "Apps/Auction/AuctionApp.h"

namespace LotPage {

using LotPtr = AuctionApp::LotPtr;

void Bidding(Ui& ui, const LotPtr& lot);  // the price, the clock and every way to bid
void Riddle(Ui& ui, const Lot& lot);      // what nobody knows, and what the seller says
void Seller(Ui& ui, const Lot& lot);
void History(Ui& ui, const LotPtr& lot);
void Talk(Ui& ui, const LotPtr& lot);

}  // namespace LotPage
