// What is exchanged with the game server about its staff: who one is, and the list of players. Field names
// and order are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include <array>

#include "Net/Link/Net.h"

// The titles of the ranks 1 to 6, and of the chief administrator's deputy, who has rank 6 too
constexpr std::array<const char*, 7> StaffRankNames = {"",
                                                       "Модератор",
                                                       "Мл. Администратор",
                                                       "Администратор",
                                                       "Сл. Администратор",
                                                       "Ст. Администратор",
                                                       "Гл. Администратор"};
constexpr auto DeputyName = "Зам. Гл. Администратора";

// Colours of nicks and prefixes. Players choose from the first seven, the last two are given by the staff.
struct NickPaint {
    std::string_view key, name, hex;
};
constexpr std::array<NickPaint, 9> NickPaints = {{{"pink", "Розовый", "#F472B6"},
                                                  {"white", "Белый", "#F8FAFC"},
                                                  {"purple", "Фиолетовый", "#A855F7"},
                                                  {"orange", "Оранжевый", "#FB923C"},
                                                  {"turquoise", "Бирюзовый", "#2DD4BF"},
                                                  {"green", "Зелёный", "#4ADE80"},
                                                  {"blue", "Синий", "#3B82F6"},
                                                  {"gold", "Золотой", "#FFD66B"},
                                                  {"red", "Красный", "#F87171"}}};

constexpr int32_t ShortestPrefix = 2, LongestPrefix = 12;  // before a nick

struct NQelLoginReq {
    std::string password;
    FIELDS(password)
};

struct NQelMeRes : NRes {
    int32_t staff = 0;             // 0 no session of the staff, 1 a member, 2 the owner
    int32_t appointed = 0;         // the player has a rank, signed in or not; not read by the client
    int32_t alerts = 0;            // suspicious transfers of the last day
    int64_t until = 0;             // when the session ends; not read by the client
    std::string role;              // the rank's name
    int32_t rank = 0;              // 1 to 7, 0 = not given
    std::vector<std::string> can;  // rights
    int64_t compMax = 0;           // largest compensation in roubles; below 1 = no limit named
    int64_t takeMax = 0;           // the same for taking money
    int64_t banMax = 0;            // longest ban in minutes; 0 = for ever
    FIELDS_OF(NRes, staff, appointed, alerts, until, role, rank, can, compMax, takeMax, banMax)
};

// One player in the staff's list
struct NStaffRow {
    int64_t id = 0;
    int64_t netWorth = 0;
    int64_t lastSeen = 0;
    int64_t created = 0;
    int64_t muteUntil = 0;
    int64_t playSec = 0;    // in the game in all
    int64_t playToday = 0;  // since midnight in Moscow
    int64_t session = 0;    // of the present visit
    std::string nick, name;
    std::string banReason;
    int32_t avatar = 0;
    int32_t photo = 0;
    int32_t level = 0;
    int32_t region = 0;
    int32_t staff = 0;       // 0 a player, 1 of the staff, 2 the owner
    int32_t complaints = 0;  // about the player
    int32_t staffRole = 0;   // rank 1 to 7
    bool online = false;
    bool banned = false;
    bool deleted = false;
    bool zga = false;  // the chief administrator's deputy
    FIELDS(id, netWorth, lastSeen, created, muteUntil, playSec, playToday, session, nick, name, banReason,
           avatar, photo, level, region, staff, complaints, staffRole, online, banned, deleted, zga)
};

struct NStaffListRes : NRes {
    std::vector<NStaffRow> rows;
    // Of all players, whatever the filter
    int32_t online = 0, offline = 0, banned = 0, muted = 0, staff = 0, fresh = 0, deleted = 0, total = 0;
    int32_t found = 0;  // that match; there may be more than rows
    FIELDS_OF(NRes, rows, online, offline, banned, muted, staff, fresh, deleted, total, found)
};
