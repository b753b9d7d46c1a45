// What is exchanged with the game server about the auctions that all players share: the state's cars (kind 0)
// and sea containers (kind 1). Field names and order are the wire format; times are Unix seconds of server
// time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

struct NBid {
    int64_t player = 0, amount = 0, time = 0;
    std::string nick;
    FIELDS(player, amount, time, nick)
};
struct NComment {
    int64_t id = 0, player = 0, time = 0;
    std::string nick, text;
    int32_t avatar = 0, photo = 0;
    FIELDS(id, player, time, nick, text, avatar, photo)
};

struct NLot {
    int64_t id = 0;  // below 2^31: the model's lots have 32-bit ids
    int64_t created = 0, ends = 0;
    int64_t leader = 0;  // player
    int64_t current = 0, start = 0, step = 0, buyNow = 0;
    int32_t kind = 0, bids = 0, region = 0;
    std::string pub;     // the Lot or CargoBox as everybody may see it
    std::string secret;  // the whole one, once it has finished
    std::string leaderNick;
    std::string result;  // how it ended
    bool finished = false;
    bool mine = false;  // for this player alone: a lot of the tutorial
    std::vector<NBid> history;
    std::vector<NComment> comments;
    FIELDS(id, created, ends, leader, current, start, step, buyNow, kind, bids, region, pub, secret,
           leaderNick, result, finished, mine, history, comments)
};
struct NLotsRes : NRes {
    std::vector<NLot> lots;  // all of the kind that the player may see
    bool bots = false;       // they take part
    int32_t online = 0;
    int64_t now = 0;
    FIELDS_OF(NRes, lots, bots, online, now)
};

// Of what a phone proposes the server takes model, region and colour of the car in `secret`, or origin and size of the
// container, and draws all else itself.
struct NSpawnReq {
    static constexpr size_t LongestRecord = 100'000;  // bytes of pub, and of secret
    int32_t kind = 0, region = 0;
    std::string pub, secret;
    int64_t start = 0, step = 0, buyNow = 0;
    int64_t botMax = 0;    // what the server's bots would pay
    int64_t duration = 0;  // seconds
    bool cheap = false;
    bool tutor = false;
    int64_t purse = -1;  // what he can spend, for a lot of the tutorial; −1 = an older phone doesn't tell
    FIELDS(kind, region, pub, secret, start, step, buyNow, botMax, duration, cheap, tutor, purse)
};
struct NBidReq {
    int64_t amount = 0;
    FIELDS(amount)
};
struct NCommentReq {
    static constexpr int32_t LongestText = 120;
    std::string text;
    FIELDS(text)
};
