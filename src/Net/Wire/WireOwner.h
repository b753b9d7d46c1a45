// What is exchanged with the game server about the owner's tools. Field names and order are the wire
// format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

struct NRestoreReq {
    bool dry = true;
    FIELDS(dry)
};

// The answer of the restore and refund tools
struct NRestoreRes : NRes {
    int32_t companies = 0;  // items restored, or players refunded; with dry, those that would be
    int32_t already = 0;    // items already in place
    int32_t skipped = 0;    // items left out by the tool's rule
    int64_t takenBack = 0;  // money returned, roubles
    int64_t removed = 0;
    std::vector<std::string> lines;  // report lines
    FIELDS_OF(NRes, companies, already, skipped, takenBack, removed, lines)
};

// The refund of the server's "Корректировка" write-offs
struct NCorrReq {
    bool dry = true;
    // every such write-off of the period, instead of only those made after purchases dearer than 2 billion
    // roubles
    bool all = false;
    int32_t days = 60;  // how many days back to look
    FIELDS(dry, all, days)
};

struct NCorrRes : NRes {
    int32_t players = 0;             // players who get money back
    int32_t count = 0;               // write-offs found
    int32_t done = 0;                // players refunded
    int64_t total = 0;               // their sum
    int64_t bug = 0;                 // the part made after dear purchases
    int64_t other = 0;               // the rest
    int64_t since = 0;               // the earliest time the server's journal covers
    std::vector<std::string> lines;  // report lines
    FIELDS_OF(NRes, players, count, done, total, bug, other, since, lines)
};

struct NAmnestyReq {
    bool dry = true;
    FIELDS(dry)
};

struct NAmnestyRes : NRes {
    int32_t inmates = 0;    // players now in jail, who go free
    int32_t cancelled = 0;  // jail decisions not yet carried out, which are cancelled
    FIELDS_OF(NRes, inmates, cancelled)
};

struct NWipeReq {
    bool dry = true;
    FIELDS(dry)
};

// What a wipe removes (or would remove): accounts not seen for a week and those banned for ever.
struct NWipeRes : NRes {
    int32_t players = 0;   // accounts wiped
    int32_t inactive = 0;  // not seen for 7 days or more
    int32_t banned = 0;    // banned for ever
    int32_t donors = 0;    // who have paid real money, spared: nobody does here
    int32_t staff = 0;     // staff accounts, spared
    // counts of what is removed
    int32_t cars = 0, props = 0, works = 0, brands = 0, companies = 0, holdings = 0, listings = 0,
            plateLots = 0, plates = 0, inbox = 0;
    int64_t wallet = 0, carsValue = 0, propsValue = 0, inboxMoney = 0;  // sums in roubles
    FIELDS_OF(NRes, players, inactive, banned, donors, staff, cars, props, works, brands, companies, holdings,
              listings, plateLots, plates, inbox, wallet, carsValue, propsValue, inboxMoney)
};

// The version record the owner sets
struct NVersionReq {
    std::string min, latest, url, notes;
    FIELDS(min, latest, url, notes)
};
