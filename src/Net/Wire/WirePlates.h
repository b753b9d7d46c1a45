// What is exchanged with the game server's registry of plates, and the check that a person draws them.
#pragma once
#include <algorithm>

#include "Net/Link/Net.h"

struct NPlateItem {
    std::string k;     // "А123ВС|77"
    int32_t t = 0;     // tier, 0 to 4
    bool car = false;  // on a registered car, not in the reserve
    FIELDS(k, t, car)
};

struct NPlateIssueReq {
    std::vector<NPlateItem> cands;  // the server grants one of them
    std::string kind;               // "spin", "reg" or "roll"; "" asks for the one number given
    FIELDS(cands, kind)
};
struct NPlateIssueRes : NRes {
    static constexpr auto Taken = "taken", Captcha = "captcha";
    static constexpr auto Blocked = "blocked:";  // and until when
    std::string k;
    FIELDS_OF(NRes, k)
};

struct NPlateSyncReq {
    std::vector<NPlateItem> items;  // all that the player holds
    std::vector<std::string> lots;  // what he has on the market, as far as his phone knows
    int64_t srvSeq = 0;             // as in NWalletReq
    FIELDS(items, lots, srvSeq)
};
struct NPlateSyncRes : NRes {
    std::vector<std::string> drop;     // copies in the reserve
    std::vector<std::string> replace;  // copies on cars
    std::vector<std::string> restore;  // what is his and missing
    int64_t ver = 0;                   // of the registry
    FIELDS_OF(NRes, drop, replace, restore, ver)
};

struct NPlateTakenRes : NRes {
    std::vector<std::string> keys;  // of other players
    int64_t ver = 0;
    FIELDS_OF(NRes, keys, ver)
};
struct NPlateReleaseReq {
    std::vector<std::string> keys;
    FIELDS(keys)
};

// A number that the player has made up: whether it is free, and buying it
struct NPlateCustomReq {
    std::string k;
    FIELDS(k)
};
struct NPlateCustomRes : NRes {
    std::string k;
    int32_t tier = 0;
    FIELDS_OF(NRes, k, tier)
};

// The market of plates between players
struct NPlateLot {
    static constexpr int64_t DaysOnSale = 14;
    enum : int32_t { OnSale = 0, Sold = 2, Withdrawn = 3, Expired = 4 };
    int64_t id = 0;
    int64_t seller = 0, buyer = 0;
    int64_t price = 0, value = 0;  // roubles
    int64_t time = 0, sold = 0;    // Unix seconds: when it was put up, and when sold
    int32_t tier = 0, status = OnSale;
    int32_t sellerAvatar = 0, sellerPhoto = 0, sellerLevel = 0;
    std::string sellerNick, buyerNick;
    std::string num, reg, key;
    FIELDS(id, seller, buyer, price, value, time, sold, tier, status, sellerAvatar, sellerPhoto, sellerLevel,
           sellerNick, buyerNick, num, reg, key)
};
struct NRynokRes : NRes {
    std::vector<NPlateLot> lots;  // on sale, of all players
    std::vector<NPlateLot> mine;  // the player's own, on sale and past
    static constexpr int32_t FeePct = 5, MaxLots = 5, MinTier = 2;
    int32_t feePct = FeePct, maxLots = MaxLots, minTier = MinTier;
    std::shared_ptr<NPlateLot> lot;
    FIELDS_OF(NRes, lots, mine, feePct, maxLots, minTier, lot)
};
struct NPlateSellReq {
    static constexpr int64_t Least = 1000;
    static constexpr int64_t Most(int64_t value) { return std::max<int64_t>(1'000'000, 20 * value); }
    std::string num, reg;
    int64_t price = 0;
    FIELDS(num, reg, price)
};
struct NPlateBuyReq {
    int64_t price = 0;  // to which the buyer agreed
    FIELDS(price)
};

// The special plate that the player's service gives him a right to
struct NGsPlateRes : NRes {
    static constexpr int64_t Fee = 50'000;
    int32_t kind = 0;  // 0 = none, else a Game::PlateKind
    int64_t fee = Fee;
    std::string service, rank;
    std::string need;  // what he lacks when there is none
    FIELDS_OF(NRes, kind, fee, service, rank, need)
};

// The code that a person types
struct NAntiBotReq {
    std::string answer;
    FIELDS(answer)
};
struct NAntiBotRes : NRes {
    std::string code;  // to show; "" = none is due
    std::string note;  // on an answer: "ok", "blocked", "ban"; anything else = wrong
    int32_t left = 3;  // attempts
    int64_t blockUntil = 0;
    FIELDS_OF(NRes, code, note, left, blockUntil)
};
