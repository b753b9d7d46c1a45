/*
 * Puts the model that CustomCars gives in place of each listing's own where `cm` is set.
 */
#include "Net/WireMarket.h"

#include "Game/CustomCars.h"

void NListingsRes::Arrived() {
    auto fix = [](NListing& l) {
        if (!l.cm.empty()) l.model = CustomCars::ModelFor(l.cm, l.model);
    };
    if (listing) fix(*listing);
    for (auto& l : listings) fix(l);
    for (auto& l : deals) fix(l);
}
