// Invitations: who came by whose code, and what both get for it.
#pragma once
#include "Net/Link/Net.h"

struct NRefStep {
    int32_t need = 0;  // players who count
    int32_t vipDays = 0;
    int64_t money = 0;
    std::string frame, title;
    bool got = false;
    FIELDS(need, vipDays, money, frame, title, got)
};
struct NRefRow {
    int64_t id = 0, joined = 0;
    std::string nick;
    int32_t level = 0;
    bool counted = false;  // he has reached the level
    FIELDS(id, joined, nick, level, counted)
};
struct NRefRes : NRes {
    std::string code, myCode;
    std::string invitedBy, enterNote;
    int32_t invited = 0, counted = 0;
    int32_t levelNeed = 0;     // from which a player counts
    int64_t perInvite = 0;     // for whoever invited one that counts
    int64_t welcome = 0;       // for the newcomer, at once
    int64_t bonusAtLevel = 0;  // and when he counts
    bool canEnter = false;     // a code of somebody else's
    std::vector<NRefStep> steps;
    std::vector<NRefRow> list;
    FIELDS_OF(NRes, code, myCode, invitedBy, enterNote, invited, counted, levelNeed, perInvite, welcome,
              bonusAtLevel, canEnter, steps, list)
};
struct NRefReq {
    static constexpr int32_t ShortestOwn = 3, LongestCode = 16;  // a code that the staff sets
    std::string code;
    int64_t player = 0;  // whose code the staff sets; 0 = the one that asks enters one
    FIELDS(code, player)
};
