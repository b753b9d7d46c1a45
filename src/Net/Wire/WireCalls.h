// What is exchanged with the game server about calls. Field names and order are the wire format; times are
// Unix seconds of server time.
//
// Live events: "call" and "gcall", with the call's id as refId and "ring", "active", "update" or "end" as
// text.
//
// Voices go over a socket of their own ("/vws"). A frame from a phone: 2, its number (2 bytes, the low one
// first), the packet. The server puts the speaker's id (4 bytes) before the number. The phone also says
// "ping", and "jail:1" and "jail:0" when it wants to hear the cell, and no longer.
#pragma once
#include "Net/Link/Net.h"

constexpr char VoiceFrameMark = 2;
constexpr size_t LongestVoicePacket = 400;
constexpr int32_t MostInCall = 10;  // who talk in a group or are still called
constexpr int64_t RingsFor = 45;    // seconds

struct NCallReq {
    int64_t to = 0;  // to start
    int64_t id = 0;
    bool accept = false;
    FIELDS(to, id, accept)
};

struct NCallRes : NRes {
    int64_t id = 0;     // 0 = there is no call
    int64_t with = 0;   // the other player
    int64_t since = 0;  // when the talk began
    std::string state;  // "ring" or "active"
    std::string nick;
    int32_t avatar = 0;
    int32_t photo = 0;
    bool outgoing = false;
    FIELDS_OF(NRes, id, with, since, state, nick, avatar, photo, outgoing)
};

struct NGCallReq {
    int64_t id = 0;
    int64_t chat = 0;          // the group, to start
    std::vector<int64_t> ids;  // whom to call in
    bool accept = false;
    FIELDS(id, chat, ids, accept)
};

struct NGCallMember {
    int64_t id = 0;
    std::string nick;
    int32_t avatar = 0;
    int32_t photo = 0;
    bool joined = false;  // else he is still called
    FIELDS(id, nick, avatar, photo, joined)
};

struct NGCallRes : NRes {
    static constexpr auto Over = "Звонок уже завершён";
    int64_t id = 0;  // 0 = there is no call
    int64_t chat = 0;
    int64_t since = 0;
    int64_t owner = 0;
    std::string title;
    std::vector<NGCallMember> members;
    FIELDS_OF(NRes, id, chat, since, owner, title, members)
};
