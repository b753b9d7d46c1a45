// The charity fund: what players give away for good, and its boards of honour. Field names are the wire
// format; times are Unix seconds of the server.
#pragma once
#include "Net/Link/Net.h"

struct NCharityReq {
    static constexpr int64_t Least = 100;
    static constexpr int32_t LongestText = 60;
    int64_t amount = 0;
    std::string text;  // the donor's wish, may be empty
    FIELDS(amount, text)
};
struct NCharityDonor {
    static constexpr int32_t Patrons = 10;  // so many ranks carry the title
    int64_t id = 0;
    int64_t amount = 0;  // in the board's period
    std::string nick;
    int32_t avatar = 0, photo = 0;
    int32_t rank = 0;  // 1 = the most generous
    bool online = false;
    FIELDS(id, amount, nick, avatar, photo, rank, online)
};
struct NCharityGift {
    int64_t id = 0, player = 0;
    int64_t amount = 0;
    int64_t time = 0;
    std::string nick, text;
    int32_t avatar = 0, photo = 0;
    FIELDS(id, player, amount, time, nick, text, avatar, photo)
};
struct NCharityRes : NRes {
    int64_t total = 0, week = 0, mine = 0;    // given by all, by all in the last seven days, by who asks
    int32_t myRank = 0, donors = 0;           // 0 = he is on no board
    std::vector<NCharityDonor> top, weekTop;  // the best first
    std::vector<NCharityGift> recent;         // the newest first
    FIELDS_OF(NRes, total, week, mine, myRank, donors, top, weekTop, recent)
};
