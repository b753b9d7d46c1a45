/*
 * Replaces the model in received listings and contracts with this device's own row for the car's
 * design key.
 */
#include "Net/Wire/WireMarket.h"

#include "Game/Cars/CustomCars.h"

// Takes NListing and NNotary alike, which share only these field names.
static void FindRow(auto& deal) { deal.model = CustomCars::ModelFor(deal.cm, deal.model); }

void NListingsRes::Arrived() {
    if (listing) FindRow(*listing);
    for (auto& l : listings) FindRow(l);
    for (auto& l : deals) FindRow(l);
}

void NHistoryRes::Arrived() {
    for (auto& l : deals) FindRow(l);
}

void NPlayerRes::Arrived() {
    for (auto& l : listings) FindRow(l);
}

void NNotaryRes::Arrived() {
    // Null unless the reply carries a single contract.
    if (deal) FindRow(*deal);
    for (auto& c : incoming) FindRow(c);
    for (auto& c : outgoing) FindRow(c);
}
