// The seasonal pass: its levels, rewards, tasks and the gift of the day. Times are Unix seconds of the
// server. What a reward brings arrives through the inbox: NBpPay.
#pragma once
#include "Net/Link/Net.h"

struct NBpRew {
    std::string t;           // "money", "xp", "vip", "car" (limited, at its exact price), "rcar" (any other)
    std::string title, sub;  // of an "rcar" sub begins with its class
    int64_t a = 0;           // what it is worth, in roubles
    int32_t m = -1, c = 0, y = 0;  // a car's model, colour and year
    FIELDS(t, title, sub, a, m, c, y)
};
struct NBpTask {
    std::string id, title, cat;
    int32_t span = 0;  // 0 of the day, 1 of the week, 2 of the season
    int32_t xp = 0;    // points
    int64_t goal = 0, prog = 0;
    bool done = false;
    FIELDS(id, title, cat, span, xp, goal, prog, done)
};
struct NBpGift {
    int64_t from = 0, amount = 0, time = 0;
    std::string nick;
    FIELDS(from, amount, time, nick)
};
struct NBpReq {
    static constexpr int32_t LeastGift = 100, MostGift = 450;  // thousands of roubles, by chance
    static constexpr int32_t MostGiftsADay = 3;                // for one player
    int32_t level = 0;                                         // 0 = all that can be claimed
    bool vip = false;
    std::string nick;  // of whoever gets the gift
    FIELDS(level, vip, nick)
};
struct NBpRes : NRes {
    static constexpr int32_t Levels = 100, EachCar = Levels / 4;  // a limited car at each so many
    int32_t level = 0, maxLevel = Levels;
    int64_t xp = 0, cur = 0, need = 0,
            total = 0;  // points: of the season, in this level, it needs, of all levels
    int64_t end = 0, now = 0, nextDay = 0, nextWeek = 0, vipUntil = 0;
    bool vip = false, over = false;
    bool giftCan = false;
    std::string giftWhy;              // not
    std::string msg;                  // how a claim or a gift went
    std::vector<int32_t> free, vipc;  // levels whose reward has been claimed
    std::vector<NBpRew> rf, rv;       // the rewards, from level 1
    std::vector<NBpTask> tasks;
    std::vector<NBpGift> gifts;  // that the player got
    FIELDS_OF(NRes, level, maxLevel, xp, cur, need, total, end, now, nextDay, nextWeek, vipUntil, vip, over,
              giftCan, giftWhy, msg, free, vipc, rf, rv, tasks, gifts)
};
