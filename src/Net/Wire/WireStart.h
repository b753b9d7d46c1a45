// The newcomer's tasks: the server's list, and what it pays for each. Whether one is done, the phone knows
// first.
#pragma once
#include "Net/Link/Net.h"

struct NStartTask {
    std::string id, title, hint;
    int64_t reward = 0;
    bool done = false;  // and paid
    FIELDS(id, title, hint, reward, done)
};
struct NStartRes : NRes {
    std::vector<NStartTask> tasks;
    std::string note;  // after a claim
    FIELDS_OF(NRes, tasks, note)
};
struct NStartReq {
    std::string id;
    FIELDS(id)
};
