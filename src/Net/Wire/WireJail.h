// Who sits in jail: phones tell the server of their player, and it lists the others. Field names are the wire
// format; times are Unix seconds of the server.
#pragma once
#include "Net/Link/Net.h"

struct NInmate {
    int64_t id = 0;
    int64_t until = 0;  // when he is released
    std::string nick;
    std::string why;
    int32_t avatar = 0, photo = 0;
    int32_t level = 0;
    int32_t role = 0;
    bool online = false;
    FIELDS(id, until, nick, why, avatar, photo, level, role, online)
};
struct NJailRes : NRes {
    std::vector<NInmate> inmates;
    FIELDS(ok, error, inmates)
};
struct NJailReq {
    int64_t until = 0;  // 0 = free
    std::string why;
    FIELDS(until, why)
};
