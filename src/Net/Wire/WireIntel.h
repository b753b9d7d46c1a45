// What is exchanged with the game server about farms of accounts and players with several. Field names and order
// are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include <vector>

#include "Net/Wire/WireOversight.h"

struct NIntelMember {
    int64_t id = 0, ageDays = 0, playMin = 0, sent = 0, got = 0;
    std::string nick, role;
    std::string ips, devs;  // as they are shown
    int32_t level = 0;
    bool banned = false;
    bool main = false;  // to whom the money went
    FIELDS(id, ageDays, playMin, sent, got, nick, role, ips, devs, level, banned, main)
};

struct NIntelCase {
    int64_t id = 0, at = 0, main = 0, sum = 0, liftedAt = 0;
    std::string kind;    // "farm" or "twink"
    std::string status;  // "review" waits for a decision, "ban", "lifted"
    std::string title, mainNick, liftedNick;
    int32_t members = 0, payments = 0;
    int32_t bannedN = 0;  // blocked because of this case
    std::vector<std::string> evidence;
    std::vector<NIntelMember> list;
    FIELDS(id, at, main, sum, liftedAt, kind, status, title, mainNick, liftedNick, members, payments, bannedN,
           evidence, list)
};

struct NIntelRes : NRes {
    int32_t mode = 0;   // 0 off, 1 observes, 2 blocks
    int32_t total = 0;  // of the kind that was asked for
    int32_t all = 0, cases7 = 0, banned7 = 0, review = 0;
    std::vector<NIntelCase> cases;
    FIELDS_OF(NRes, mode, total, all, cases7, banned7, review, cases)
};

struct NIntelActReq {
    int64_t id = 0;      // the case
    std::string act;     // "scan", "mode", "ban" or "lift"
    std::string reason;  // for the journal
    int32_t mode = 0;
    FIELDS(id, act, reason, mode)
};

struct NIntelCaseRes : NRes {
    NIntelCase c;
    FIELDS_OF(NRes, c)
};

struct NIntelLink {
    int64_t id = 0, sent = 0, got = 0;  // by the linked one, and by him from the player
    std::string nick;
    std::string how;  // "только деньги", "IP", or a text with "телефон"
    int32_t level = 0;
    bool banned = false;
    FIELDS(id, sent, got, nick, how, level, banned)
};

struct NIntelPlayerRes : NRes {
    int64_t id = 0, ageDays = 0, playMin = 0;
    std::string nick;
    int32_t level = 0, devices = 0;
    bool banned = false;
    std::vector<std::string> ips;
    std::vector<NIntelLink> links;
    std::vector<NIntelCase> cases;
    FIELDS_OF(NRes, id, ageDays, playMin, nick, level, devices, banned, ips, links, cases)
};
