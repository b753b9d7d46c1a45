// What is exchanged with the game server about careers in the services. Field names and order are the wire
// format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Wire/WirePlayers.h"  // NGsBook

// A service as the employment exchange offers it
struct NGsFac {
    int32_t id = 0;
    int32_t members = 0, ranks = 0;
    int32_t best = -1;  // rank from earlier service, -1 = never served there
    std::string key, name, tag, full, text, req, first, top, color;
    int64_t payFrom = 0, payTo = 0;  // per 30 game days
    bool can = false, here = false;  // requirements met; serves here now
    bool levels = false;             // has levels of a job instead of ranks
    FIELDS(id, members, ranks, best, key, name, tag, full, text, req, first, top, color, payFrom, payTo, can,
           here, levels)
};

// A kind of shift
struct NGsDuty {
    int32_t k = 0;  // what starts it
    int32_t sec = 0;
    std::string name, text;
    bool special = false;
    FIELDS(k, sec, name, text, special)
};

// A task on the way to the next rung
struct NGsTask {
    std::string title, text;
    int32_t have = 0, need = 0;
    int64_t prize = 0;
    bool done = false;
    FIELDS(title, text, have, need, prize, done)
};

struct NGsRank {
    std::string name, sub, ins;  // ins: code of the insignia
    int64_t pay = 0;
    FIELDS(name, sub, ins, pay)
};

// What the crime group does and the police may stop
struct NGsCase {
    static constexpr int64_t ArrestTime = 90;  // seconds after copAt
    static constexpr int64_t FinishTime = 60;  // then, to complete it
    enum Status : int32_t { Live, Got, Busted, Dropped };
    int64_t id = 0, at = 0, until = 0, copAt = 0, loot = 0;
    int32_t kind = 0;  // 0 racket, 1 raid
    int32_t status = Live;
    std::string nick, target, city, copNick;
    bool taken = false, mine = false;
    std::string copFac;  // the service that is after him: "ФСБ"
    FIELDS(id, at, until, copAt, loot, kind, status, nick, target, city, copNick, taken, mine, copFac)
};

// A player's whole career: the answer to everything
struct NGsRes : NRes {
    static constexpr int32_t PayDays = 30, MonthsOnARung = 3;  // game days from pay to pay; so many at least
    static constexpr int BookLength = 100;
    int64_t now = 0;  // not sent: the same career reads the same
    int64_t pay = 0, nextPay = 0, payAt = 0;
    int64_t gateAt = 0;  // promotion is possible from then on
    int64_t dutyFrom = 0, dutyAt = 0, since = 0;
    int32_t fac = -1, rank = 0, ranks = 0;
    int32_t duty = -1;  // row of `duties`
    int32_t month = 0, thanks = 0, shifts = 0;
    std::string key, facName, facFull, rankName, rankSub, nextName, ins, pill, why, news, newsTitle;
    bool canPromote = false, top = false, levels = false;
    std::vector<NGsFac> facs;
    std::vector<NGsDuty> duties;
    std::vector<NGsTask> tasks;
    std::vector<NGsRank> ladder;
    std::vector<NGsBook> book;
    std::vector<NGsCase> cases;
    int64_t caseId = 0, caseAt = 0;  // of the officer's arrest
    bool crime = false, cop = false;
    FIELDS_OF(NRes, now, pay, nextPay, payAt, gateAt, dutyFrom, dutyAt, since, fac, rank, ranks, duty, month,
              thanks, shifts, key, facName, facFull, rankName, rankSub, nextName, ins, pill, why, news,
              newsTitle, canPromote, top, levels, facs, duties, tasks, ladder, book, cases, caseId, caseAt,
              crime, cop)
};

struct NGsReq {
    int32_t f = -1, k = -1;  // service, kind of shift
    FIELDS(f, k)
};
struct NGsCaseReq {
    int64_t id = 0;
    FIELDS(id)
};
