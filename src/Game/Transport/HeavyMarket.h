// HeavyMarket: buses, lorries and tractor units for limited companies, new from the dealer or used from other
// transport companies. Each needs a place at a depot (Depots.h), and comes registered and insured.
#pragma once
#include "Game/Model.h"

namespace Game {

struct UsedOffer {
    int32_t model = 0, year = 0;
    int32_t mileage = 0;
    float cond = 0;
    int64_t price = 0;
    std::string seller;
    float rating = 0;
    int32_t id = 0;  // 0: new, and on offer again and again
};

int64_t HeavyNewPrice(int32_t model);
UsedOffer NewHeavy(int32_t model);
std::vector<UsedOffer> UsedOffers(int32_t model);  // three, the same ones for three game days
bool OfferSold(const UsedOffer& offer);

Refusal BuyHeavy(const UsedOffer& offer);

}  // namespace Game
