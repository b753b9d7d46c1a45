// MFilter: what the player looks for on the marketplace. A condition at its first value lets everything pass.
// Brand, body, origin and kind are facts of a model: the server does not know them and is told which models
// fit.
#pragma once
#include <cstdint>
#include <string>

#include "Net/Wire/WireMarket.h"

struct MFilter {
    std::string brand;
    int32_t body = -1, origin = -1, kind = -1;  // indexes of MarketOnline::Bodies, Origins, Kinds
    int32_t color = -1;                         // of ColorNames
    int32_t ymin = 0, ymax = 0;                 // year
    int32_t mmax = 0;                           // mileage, km
    int32_t cmin = 0;                           // condition, per cent
    int64_t pmin = 0, pmax = 0;                 // asking price
    bool plate = false;                         // is sold with its plate
    bool online = false;                        // the seller is online
    bool orig = false;                          // the title looks genuine
    bool fresh = false;                         // is marked new

    std::string Key() const;  // differs for different filters
    int32_t Count() const;    // conditions set; a range counts once
    bool Models() const { return !brand.empty() || body >= 0 || origin >= 0 || kind >= 0; }
    bool ModelOk(size_t model) const;  // index into Data::Cars
    bool Ok(const NListing& listing) const;
    std::string Query() const;  // its part of the feed's address, without price and models
};
