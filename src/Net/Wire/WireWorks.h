// What is exchanged with the game server about businesses that a player owns and others work in. Field names and order
// are the wire format; money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

// The body of every request; an action that needs no data sends it empty.
struct NWorkReq {
    int32_t type = 0;    // of a new business
    int32_t pos = 0;     // position, counted from 0
    int32_t stars = 0;   // of a review
    int32_t amount = 0;  // of whatever the action is about
    int64_t salary = 0;  // money, or the id of what the action is about
    std::string name, desc;
    std::string text;   // of a review
    bool open = false;  // on or off
    FIELDS(type, pos, stars, amount, salary, name, desc, text, open)
};

struct NWorksRes : NRes {
    int64_t paidOut = 0;  // what went to the player's inbox
    FIELDS_OF(NRes, paidOut)
};
