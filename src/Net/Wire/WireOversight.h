// What is exchanged with the game server about what players do with money and names, for its staff. Field names
// and order are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include <vector>

#include "Net/Link/Net.h"

constexpr int64_t LargeSum = 5'000'000;  // at once, or to one player in a day: somebody should look at it

struct NNoteRes : NRes {
    std::string note;  // what was done, for the one who asked for it
    FIELDS_OF(NRes, note)
};

// What went from one to another, or was done about him
struct NAuditRow {
    int64_t time = 0;
    int64_t from = 0, to = 0;  // players; below 1: none
    int64_t amount = 0;
    std::string kind;  // "money", "car", "staff" or "club"
    std::string fromNick, toNick, text;
    std::string why;  // it is suspicious
    bool suspicious = false;
    FIELDS(time, from, to, amount, kind, fromNick, toNick, text, why, suspicious)
};

struct NAuditRes : NRes {
    std::vector<NAuditRow> rows;
    int32_t suspicious24 = 0;  // of the last day, whatever was asked for
    FIELDS_OF(NRes, rows, suspicious24)
};

// What a player did
struct NActivityRow {
    int64_t id = 0, time = 0, player = 0;
    int64_t amount = 0;  // above 0 received, below 0 spent
    std::string nick, kind, text;
    FIELDS(id, time, player, amount, nick, kind, text)
};

struct NActivityRes : NRes {
    std::vector<NActivityRow> rows;
    bool more = false;
    int64_t total = 0, since = 0;  // of the whole log
    int64_t next = 0, nextAt = 0;  // down to which line, and when, it was looked through; 0 = to the end
    FIELDS_OF(NRes, rows, more, total, since, next, nextAt)
};

// The players' money all together, at one moment
struct NEcoPoint {
    int64_t t = 0, money = 0, safe = 0, worth = 0, top10 = 0;
    int32_t players = 0;
    int32_t active = 0;  // in the last week
    FIELDS(t, money, safe, worth, top10, players, active)
};

struct NEcoTop {
    int64_t id = 0, money = 0, worth = 0;
    std::string nick;
    FIELDS(id, money, worth, nick)
};

struct NEcoStatsRes : NRes {
    int64_t now = 0;
    int64_t money24 = 0, money7 = 0, worth24 = 0, worth7 = 0;  // a day and a week ago; below 1: not known
    int64_t avg = 0, median = 0, avgActive = 0;
    NEcoPoint cur;
    std::vector<NEcoPoint> hours, days;  // the oldest first
    std::vector<NEcoTop> top;
    FIELDS_OF(NRes, now, money24, money7, worth24, worth7, avg, median, avgActive, cur, hours, days, top)
};

// A mark on money that came to a player in a strange way
struct NEcoFlag {
    int64_t id = 0, player = 0, time = 0, amount = 0;
    std::string nick, what;
    std::string kind;  // "hold" = money held back, "noop" = money without an operation
    std::string resolvedBy;
    bool resolved = false;
    FIELDS(id, player, time, amount, nick, what, kind, resolvedBy, resolved)
};

struct NEcoRes : NRes {
    std::vector<NEcoFlag> flags;
    FIELDS_OF(NRes, flags)
};

// Money between a player and others
struct NMoneyRow {
    int64_t time = 0;
    int64_t amount = 0;  // below 0: he paid
    int64_t other = 0;
    std::string kind, text, otherNick;
    FIELDS(time, amount, other, kind, text, otherNick)
};

struct NCounterpart {
    int64_t id = 0;
    int64_t sent = 0, got = 0;  // by the player to this one, and from this one
    int32_t count = 0;
    std::string nick;
    bool sameDevice = false;
    FIELDS(id, sent, got, count, nick, sameDevice)
};

struct NMoneyRes : NRes {
    std::vector<NMoneyRow> rows;
    std::vector<NCounterpart> parts;
    int64_t sent24 = 0, got24 = 0, sentAll = 0, gotAll = 0;
    FIELDS_OF(NRes, rows, parts, sent24, got24, sentAll, gotAll)
};

// What players have named or painted
struct NNamed {
    std::string kind;  // "club", "stock", "work", "brand" or "photo"
    std::string id;    // of a photo its player's
    std::string name, tag, ownerNick, sub, desc;
    int64_t owner = 0;
    int32_t logoVer = 0;
    bool logo = false, bot = false;
    FIELDS(kind, id, name, tag, ownerNick, sub, desc, owner, logoVer, logo, bot)
};

struct NNamedRes : NRes {
    std::vector<NNamed> list;
    int32_t total = 0;  // that match; the list is one page of them
    FIELDS_OF(NRes, list, total)
};

struct NNamedReq {
    std::string kind, id, name, tag, reason;
    bool clearDesc = false;
    FIELDS(kind, id, name, tag, reason, clearDesc)
};
