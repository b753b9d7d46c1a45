// What is exchanged with the game server about the owner's cabinet: the state of the project and of the
// server. Field names and order are the wire format; times are Unix seconds of server time, money is whole
// roubles, percentages are -1 as long as nobody can know them.
#pragma once
#include <array>

#include "Net/Wire/WirePlayerCard.h"

struct NOwnerClub {
    std::string id, name, tag, ownerNick;
    int32_t members = 0, level = 0;
    int64_t treasury = 0;
    int64_t owner = 0;
    FIELDS(id, name, tag, ownerNick, members, level, treasury, owner)
};

struct NOwnerRes : NRes {
    std::string minVersion, latestVersion, storeUrl, updateNotes;
    std::vector<NStaffPlayer> admins;
    std::vector<NStaffLog> log;
    std::array<int32_t, 4> counts{};  // tickets by status
    int32_t players = 0, online = 0, banned = 0;
    std::vector<NOwnerClub> clubs;
    FIELDS_OF(NRes, minVersion, latestVersion, storeUrl, updateNotes, admins, log, counts, players, online,
              banned, clubs)
};

struct NOwnerClubReq {
    std::string id, reason;
    FIELDS(id, reason)
};

// The gift to all players, given once
struct NGift10kRes : NRes {
    bool done = false;
    int64_t at = 0;
    int32_t silver = 0, gold = 0;  // cars given
    int32_t players = 0, vip = 0;  // who would get one now, and those of them who are VIP
    FIELDS_OF(NRes, done, at, silver, gold, players, vip)
};

struct NHealthRow {
    std::string g, k, v;  // group, what is measured, its value
    int32_t lvl = 0;      // 1 a warning, 2 an alarm
    FIELDS(g, k, v, lvl)
};
struct NHealthRes : NRes {
    std::vector<NHealthRow> rows;
    FIELDS_OF(NRes, rows)
};

struct NMaintReq {
    bool on = false;
    std::string text;  // for the players
    FIELDS(on, text)
};
struct NMaintRes : NRes {
    bool on = false;
    std::string text;
    FIELDS_OF(NRes, on, text)
};

// Figures of the project. Days are numbered since 1970, hours too; bots are in none of them.
struct NStatsDay {
    int64_t day = 0, playSec = 0;
    int32_t peak = 0, peakMin = -1;  // when, in minutes after midnight; -1 = nobody counted that day
    int32_t avgX10 = 0, dau = 0, newPlayers = 0, sessions = 0;
    int32_t d1 = -1;  // percent of that day's newcomers who were there on the next day
    FIELDS(day, playSec, peak, peakMin, avgX10, dau, newPlayers, sessions, d1)
};
struct NStatsHour {
    int64_t hour = 0;
    int32_t peak = 0, avgX10 = 0;
    FIELDS(hour, peak, avgX10)
};
struct NStatsCohort {  // who registered on that day, and how many of them came back
    int64_t day = 0;
    int32_t size = 0, ret1 = -1, ret7 = -1, ret30 = -1;
    FIELDS(day, size, ret1, ret7, ret30)
};
struct NStatsKV {
    std::string k;
    int32_t v = 0;
    FIELDS(k, v)
};
struct NStatsRes : NRes {
    int64_t now = 0, today = 0;
    int32_t online = 0, onlineBots = 0;
    int32_t peakToday = 0, peakTodayMin = -1, avgTodayX10 = 0, recordPeak = 0;
    int64_t recordAt = 0;
    int32_t players = 0, bots = 0;
    int32_t newToday = 0, new7 = 0, new30 = 0;
    int32_t dau = 0, wau = 0, mau = 0, dauToday = 0;  // came within 24 hours, 7 days, 30 days; since midnight
    int32_t sessionsToday = 0;
    int64_t playToday = 0;
    int32_t avgSessionSec = 0, avgPlayPerDauSec = 0;
    int32_t ret1 = -1, ret7 = -1, ret30 = -1, ret1Base = 0, ret7Base = 0, ret30Base = 0;
    int32_t listings = 0, businesses = 0, clubs = 0, companies = 0, vip = 0, jailed = 0;
    int64_t statsSince = 0;
    std::vector<NStatsDay> days;
    std::vector<NStatsHour> hours;
    std::vector<NStatsCohort> cohorts;
    std::vector<NStatsKV> versions, regions;
    FIELDS_OF(NRes, now, today, online, onlineBots, peakToday, peakTodayMin, avgTodayX10, recordPeak,
              recordAt, players, bots, newToday, new7, new30, dau, wau, mau, dauToday, sessionsToday,
              playToday, avgSessionSec, avgPlayPerDauSec, ret1, ret7, ret30, ret1Base, ret7Base, ret30Base,
              listings, businesses, clubs, companies, vip, jailed, statsSince, days, hours, cohorts, versions,
              regions)
};
