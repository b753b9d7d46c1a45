// What is exchanged with the game server about loot cases. Field names are the wire format; times are Unix
// seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

struct NCaseItem {
    int32_t m = 0;      // model
    int32_t tier = 0;   // 0 … 4
    double chance = 0;  // in percent
    int64_t value = 0;  // 0 = not known
    FIELDS(m, tier, chance, value)
};

struct NCaseView {
    std::string id, title;
    int64_t opened = 0;  // by the player
    int32_t have = 0;    // that he holds unopened
    std::vector<NCaseItem> items;
    FIELDS(id, title, opened, have, items)
};

// One win
struct NCaseDrop {
    int64_t t = 0;                   // when
    int64_t p = 0;                   // whose
    std::string n;                   // his nick
    int32_t m = 0, tier = 0, c = 0;  // the car: model, tier, colour
    FIELDS(t, p, n, m, tier, c)
};

// An unopened case that a player offers
struct NCaseLot {
    int64_t id = 0, seller = 0, buyer = 0;
    int64_t price = 0;
    int64_t created = 0, closed = 0;
    std::string sellerNick, buyerNick;
    std::string cid;      // which case
    int32_t status = 0;   // 0 offered, 1 sold, 2 withdrawn
    bool online = false;  // the seller is
    FIELDS(id, seller, buyer, price, created, closed, sellerNick, buyerNick, cid, status, online)
};

// The answer to everything
struct NCasesRes : NRes {
    int64_t now = 0;
    std::vector<NCaseView> cases;
    std::vector<NCaseDrop> drops, mine;  // the newest first: of all players and the own
    std::vector<NCaseLot> lots, myLots;  // offered now; the cheapest first
    int32_t onMarket = 0;
    int64_t minPrice = 0;  // 0 = nothing is offered
    // What was just won, and how many cases are left
    int32_t m = -1, c = 0, tier = 0, left = 0;
    int64_t value = 0;
    FIELDS_OF(NRes, now, cases, drops, mine, lots, myLots, onMarket, minPrice, m, c, tier, left, value)
};

struct NCaseReq {
    std::string id;     // the case, when one is opened or sold
    int64_t lot = 0;    // when one is bought or withdrawn
    int64_t price = 0;  // asked or paid
    FIELDS(id, lot, price)
};
