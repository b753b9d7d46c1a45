// Promo codes: what a player types, and what the one who made them sees. Times are Unix seconds of the
// server.
#pragma once
#include "Net/Link/Net.h"

struct NPromo {
    std::string code, frame, byNick, note;
    int64_t money = 0;
    int64_t until = 0;  // 0 = for ever
    int64_t created = 0;
    int32_t vipDays = 0;
    int32_t maxUses = 0;  // 0 = as many as want it
    bool off = false;
    std::vector<int64_t> used;  // by these players
    FIELDS(code, frame, byNick, note, money, until, created, vipDays, maxUses, off, used)
};
// A new code; or only `code` and `off`, to switch one.
struct NPromoReq {
    static constexpr int32_t ShortestCode = 3, LongestCode = 24;
    std::string code, frame, note;
    int64_t money = 0;
    int32_t vipDays = 0, maxUses = 0, days = 0;
    bool off = false;
    FIELDS(code, frame, note, money, vipDays, maxUses, days, off)
};
struct NPromoRes : NRes {
    std::string note;  // what the player has got
    std::vector<NPromo> list;
    FIELDS_OF(NRes, note, list)
};
