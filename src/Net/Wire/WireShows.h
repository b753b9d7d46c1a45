// Wire records of what the administration shows to players, and of what a player wears around his avatar.
#pragma once
#include <vector>

#include "Net/Link/Net.h"

// An announcement, a personal notice, or a festive greeting.
struct NBroadcast {
    int64_t id = 0;  // one sequence for all kinds
    int64_t time = 0;
    int64_t by = 0;      // the sender
    int64_t target = 0;  // 0 = to all, else the player whom it is for
    std::string nick, title, text, targetNick;
    std::string fx;              // "fest" = a festive greeting, with what follows
    std::string theme;           // "ny" = the New Year's
    std::string bigLabel, sign;  // under the big number; who signs
    std::string lead, body;      // shown in place of title and text
    std::string gift, wish;      // a gift that is no money; what the New Year's letter says
    int64_t amount = 0;          // money for everybody
    int64_t big = 0;             // a number that is counted up
    int32_t year = 0;            // that begins
    FIELDS(id, time, by, target, nick, title, text, targetNick, fx, bigLabel, sign, lead, body, amount, big,
           theme, gift, wish, year)
};

struct NBroadcastRes : NRes {
    std::vector<NBroadcast> items;
    FIELDS_OF(NRes, items)
};

struct NBroadcastReq {
    static constexpr int32_t LongestTitle = 60, ShortestText = 3, LongestText = 600;
    std::string title, text;
    FIELDS(title, text)
};

struct NSeenReq {
    int64_t id = 0;
    FIELDS(id)
};

struct NFramesRes : NRes {
    std::vector<std::string> have;  // ids of the frames that the player may wear (Game/Player/Frames.h)
    std::string frame;              // the one that he has chosen
    FIELDS_OF(NRes, have, frame)
};

struct NFrameReq {
    std::string id;
    FIELDS(id)
};
