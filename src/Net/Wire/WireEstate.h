// Commercial real estate: premises that firms own, let and sell to one another. Field names are the wire
// format; times are Unix seconds of the server, money is whole roubles, and what is said of a day is a game
// day's. A building type is its place in `types`; sizes go from 0 to 2, classes from 0 ("C") to 3 ("A+").
#pragma once
#include "Net/Link/Net.h"

struct NEstateType {
    int32_t id = 0;
    int32_t bonus = 0;  // percent that a building of class C adds to the revenue of its owner's businesses
    std::string name, desc;
    std::vector<int32_t> areas;  // by size
    int64_t m2 = 0;              // price of a square metre of class C
    double yield = 0;            // rent of a day as a share of the price
    FIELDS(id, bonus, name, desc, areas, m2, yield)
};

// A new building in the region that was asked for
struct NEstateOffer {
    int32_t type = 0, size = 0, cls = 0;
    int32_t area = 0;   // m²
    int32_t days = 0;   // of construction
    int32_t bonus = 0;  // percent
    int64_t price = 0;  // of a ready one
    int64_t build = 0;  // of construction
    int64_t rent = 0;   // the least that the state pays for it in a day
    FIELDS(type, size, cls, area, days, bonus, price, build, rent)
};

struct NEstate {
    enum Lease { Free, ToState, ToFirm };
    static constexpr int32_t LongestName = 40;
    static constexpr int32_t MostBonus = 10;                   // percent, of all that a player's firm uses
    static constexpr int32_t DaysPerWear = 20, MostWear = 60;  // a percent each so many days, up to that
    // In percent of the price. Of what one firm pays to another, the exchange keeps a part.
    static constexpr int32_t BuildingDiscount = 15, StatePays = 75, SellerGets = 97, LandlordGets = 95;

    int64_t id = 0;
    int64_t owner = 0;  // 0: the state
    int64_t created = 0;
    int64_t readyAt = 0;                                  // end of construction, 0 when it is built
    int64_t value = 0;                                    // its appraisal
    int64_t sellState = 0;                                // what the state pays for it
    int64_t salePrice = 0, rentPrice = 0;                 // asked of other firms; the rent is a day's
    int64_t repairCost = 0, classCost = 0, areaCost = 0;  // 0: there is nothing to improve
    int64_t tenant = 0, leaseFrom = 0, leaseTill = 0;
    int64_t leaseRent = 0;             // what the tenant pays for a day
    int64_t accrued = 0;               // income that waits for its owner
    int64_t rentMin = 0, rentMax = 0;  // what he may ask for a day
    int32_t type = 0, region = 0, cls = 0, size = 0;
    int32_t ext = 0;   // extensions built
    int32_t wear = 0;  // percent
    int32_t area = 0;
    int32_t bonus = 0;     // percent for the firm that uses it itself
    int32_t rentDays = 0;  // term that is offered to tenants
    int32_t lease = Free;
    std::string name, address, city, ownerNick, tenantNick, typeName, className;
    bool forSale = false, forRent = false, mine = false, tenantMe = false;
    std::vector<int64_t> stateRent;  // a day's, by the terms of NEstateRes
    FIELDS(id, owner, created, readyAt, value, sellState, salePrice, rentPrice, repairCost, classCost,
           areaCost, tenant, leaseFrom, leaseTill, leaseRent, accrued, rentMin, rentMax, type, region, cls,
           size, ext, wear, area, bonus, rentDays, lease, name, address, city, ownerNick, tenantNick,
           typeName, className, forSale, forRent, mine, tenantMe, stateRent)
};

struct NEstateRes : NRes {
    int64_t now = 0;
    bool firm = false;   // the player has one: he may buy, build and rent
    int32_t region = 0;  // of `offers`
    int32_t bonus = 0;   // percent that his businesses get now
    int32_t maxOwn = 0, maxLease = 0;
    std::vector<NEstateType> types;
    std::vector<NEstateOffer> offers;
    std::vector<int32_t> terms;  // of contracts, in days
    std::vector<NEstate> mine, leased;
    std::vector<NEstate> market;  // a page of the exchange
    std::string note;             // what the player is told after an act
    FIELDS_OF(NRes, now, firm, region, bonus, maxOwn, maxLease, types, offers, terms, mine, leased, market,
              note)
};

// An act on premises; the server knows them by name (server/Estate/Acts.cpp).
struct NEstateReq {
    enum Offer { Sale, Rent };             // kind of "list"
    enum Upgrade { Repair, Class, Area };  // kind of "upgrade"

    int64_t id = 0;
    int64_t price = 0;  // paid for it, or asked of a buyer
    int64_t rent = 0;   // asked for a day
    int32_t type = -1, region = -1, cls = 0, size = 0;
    int32_t days = 0;  // term of the contract
    int32_t kind = 0;
    bool build = false;  // in place of buying a ready one
    bool on = false;     // offers it; false withdraws the offer
    std::string act, name;
    FIELDS(id, price, rent, type, region, cls, size, days, kind, build, on, act, name)
};
