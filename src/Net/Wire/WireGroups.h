// What is exchanged with the game server about group chats. Field names and order are the wire format; times
// are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

struct NGroupMember {
    int64_t id = 0;  // the player
    std::string nick;
    int32_t avatar = 0;    // index of his drawn avatar
    int32_t photo = 0;     // version of his profile photo, 0 when none
    int32_t level = 0;     // his level
    int32_t role = 0;      // 0 player, 1 VIP, 2 staff
    bool online = false;   // he is online now
    bool owner = false;    // he owns the group
    bool admin = false;    // he is one of its administrators
    bool creator = false;  // he has made it
    FIELDS(id, nick, avatar, photo, level, role, online, owner, admin, creator)
};

struct NGroupView {
    int64_t id = 0;
    int64_t owner = 0;    // the player who owns it now
    int64_t creator = 0;  // the one who has made it
    int64_t created = 0;  // when
    int64_t call = 0;     // id of its call in progress, 0 when none
    std::string title;
    std::string channel;    // "grp:" and its id
    int32_t av = 0;         // its avatar: a colour and a glyph
    int32_t callCount = 0;  // players in the call
    std::vector<NGroupMember> members;
    FIELDS(id, owner, creator, created, call, title, channel, av, callCount, members)
};

struct NGroupRes : NRes {
    static constexpr auto NotIn = "Вы не в этой группе", Gone = "Такой группы нет";
    std::shared_ptr<NGroupView> group;  // as it is after the action
    FIELDS_OF(NRes, group)
};

struct NGroupReq {
    static constexpr int32_t ShortestTitle = 2, LongestTitle = 40;
    static constexpr int64_t LeastGift = 1'000, MostGift = 5'000'000, GiftEvery = 24 * 3600;  // seconds
    int64_t id = 0;                                                                           // the group
    int64_t who = 0;           // the player whom the action is about
    int64_t amount = 0;        // of a gift of money
    std::string title;         // to create and to edit
    std::string channel;       // of a gift of money
    std::string text;          // not used
    int32_t av = 0;            // to create and to edit
    std::vector<int64_t> ids;  // players to begin with, or to add
    FIELDS(id, who, amount, title, channel, text, av, ids)
};
