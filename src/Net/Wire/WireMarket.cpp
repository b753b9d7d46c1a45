#include "Net/Wire/WireMarket.h"

#include "Game/Cars/CustomCars.h"

void NListingsRes::Arrived() {
    auto fix = [](NListing& l) {
        if (!l.cm.empty()) l.model = CustomCars::ModelFor(l.cm, l.model);
    };
    if (listing) fix(*listing);
    for (auto& l : listings) fix(l);
    for (auto& l : deals) fix(l);
}
