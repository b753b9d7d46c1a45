// What is exchanged with the game server about the link itself: reports of problems, and operations whose
// fate is unknown. Field names and order are the wire format.
#pragma once
#include "Net/Link/Net.h"

struct NProblemReq {
    std::string deviceId;  // the server finds the account by its hash
    std::string text;      // the player's words
    std::string diag, logs;
    std::string kind;  // the occasion, when it has a name
    FIELDS(deviceId, text, diag, logs, kind)
};
struct NProblemRes : NRes {
    static constexpr auto Known = "Отчёт уже отправлен";  // and under which number
    int64_t id = 0;                                       // of the support request
    FIELDS_OF(NRes, id)
};

struct NOpsReq {
    std::vector<std::string> ops;
    std::vector<int64_t> payers;  // accounts that paid, 0 = the one that asks; older phones name none
    std::vector<int64_t> items;   // deliveries of money: a server that was set back may not know them
    FIELDS(ops, payers, items)
};
struct NOpsRes : NRes {
    std::vector<std::string> applied;
    std::vector<int64_t> amounts;  // what each of the items has brought, 0 if no money; -1: it never was
    FIELDS_OF(NRes, applied, amounts)
};
