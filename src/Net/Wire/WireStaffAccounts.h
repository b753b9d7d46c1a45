// What is exchanged with the game server about accounts that the owner makes and repairs. Field names and
// order are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

struct NAccReq {
    std::string action;       // "edit", "unbind", "create"
    std::string nick;         // edit: "Имя Фамилия"
    std::string first, last;  // create
    std::string middle;       // "" = none
    std::string login;
    std::string password;  // "" = unchanged; create: the server makes one up
    std::string reason;    // for the journal
    int64_t player = 0;
    int32_t vipDays = -1;  // from today; 0 = none any more, -1 = unchanged
    int32_t role = 0;      // create: rank, 0 to 6
    bool zga = false;
    bool temp = false;  // the password lasts a week and must be changed at the next login
    FIELDS(action, nick, first, last, middle, login, password, reason, player, vipDays, role, zga, temp)
};

struct NAccView {
    int64_t id = 0;
    int64_t created = 0, lastSeen = 0;
    int64_t saveAt = 0, saveMoney = 0;  // of the copy of his game; 0 = never played
    int64_t vipUntil = 0, tempUntil = 0;
    int64_t madeBy = 0;  // the owner who made the account
    int32_t level = 0, region = 0, devices = 0, staffRank = 0;
    std::string nick, first, last, middle, login, title, appVer, madeByNick, banReason;
    bool hasPass = false, passReset = false, bound = false, banned = false, online = false, zga = false,
         bot = false, deleted = false;
    FIELDS(id, created, lastSeen, saveAt, saveMoney, vipUntil, tempUntil, madeBy, level, region, devices,
           staffRank, nick, first, last, middle, login, title, appVer, madeByNick, banReason, hasPass,
           passReset, bound, banned, online, zga, bot, deleted)
};

struct NAccRes : NRes {
    std::shared_ptr<NAccView> acc;
    std::vector<NAccView> made;  // by the owner
    std::string note;
    std::string login, password;  // of a new account
    FIELDS_OF(NRes, acc, made, note, login, password)
};
