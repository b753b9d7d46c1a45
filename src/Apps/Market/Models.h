// Models: the feed shows the listings folded into one group for each model of car, and a page for each model
// with all who sell it.
#pragma once
#include <limits>

#include "Apps/Market/MarketOnline.h"

namespace MarketOnline {

using Listings = std::vector<ListingPtr>;

struct MGroup {
    int32_t model = 0;                                           // index into Data::Cars
    Listings items;                                              // in the order they came
    int64_t min = std::numeric_limits<int64_t>::max(), max = 0;  // asking prices
    int64_t hitAt = 0;                                           // when the latest hit was put on top
    int64_t newest = 0;                                          // when the latest was listed
    bool hit = false, vip = false;                               // whether one of them is
    int32_t online = 0;                                          // sellers online
    ListingPtr face;                                             // the one that stands for all
};

Listings Shown(const std::shared_ptr<NListingsRes>& reply);          // what the player's filter lets pass
std::vector<MGroup> Group(const Listings& listings, int32_t order);  // order: Sort
Listings Sellers(Listings items);                                    // hits, then VIP, then dear ones first

void ModelTile(const Ui& grid, const Ui& page, const MGroup& group);
void Tile(const Ui& grid, const Ui& page, const ListingPtr& listing);
void SellerRow(Ui& page, const ListingPtr& listing);

}  // namespace MarketOnline
