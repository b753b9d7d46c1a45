// Tenders: sealed bids for a region's routes and transport orders. The company offers a cut of the price, up to
// three rivals bid against it. Who wins earns more with buses and lorries there for 20 minutes.
#pragma once
#include "Game/Model.h"

struct TenderBid {
    std::string name;
    int32_t ava = 0;  // 0 is the player's
    float cut = 0;    // of the price: 0 to 0.2
    float score = 0;  // the commission's, with one decimal
    bool me = false;
    bool win = false;  // one of them all
};

struct TenderResult {
    bool win = false;
    float bonus = 0;      // of the contract at the player's cut, also when he lost
    int64_t deposit = 0;  // paid and given back
    int32_t region = 0;
    std::vector<TenderBid> bids;  // the player's first
};

namespace Game {

Refusal TenderWhyNot(int32_t region);
int64_t TenderPrice(int32_t region);  // the deposit
float TenderChance(int32_t region);
float TenderChanceAt(int32_t region, float cut);
float TenderBonusAt(float cut);
int64_t TenderLogisticsPerMin(int32_t region);  // what a bonus there would raise
List<Rival> TenderRivals(int32_t region);       // who bids

Refusal TenderBidRun(int32_t region, float cut, TenderResult& result);

}  // namespace Game
