// Missing: an older copy of a player's record has come back, as on a new phone. What he was given since then
// comes again, and what he has paid for since then is charged: cars, plates and roubles exist once.
//
// The record tells which deliveries and payments it knows of. Missing is only what happened in an earlier
// session and when his ledger was at least as far as the record: of all before that it knew once.
#pragma once
#include "Net/Wire/WireWallet.h"
#include "server/GameServer.h"

namespace Server {

// A phone says which of its operations the server has confirmed. If that never took them, it was set back to a
// backup: accounts.ahead is 1 until the player's plates have been looked at, and then tells when that was. Once after
// each start: a server can't be set back while it runs.
constexpr int64_t BackupSettled = 14 * SecondsOfDay;  // by then all phones have reported
void NoticeBackup(Call& call, int64_t confirmed);

// Items of the inbox by which the staff takes something from a player or locks him up. When it gives back a copy of
// his record, what it took before stays as that copy has it; what it gave, and a new name, come again.
#define TAKEN_BY_STAFF                                                                                  \
    "(kind = 'wipe' OR kind = 'admin' AND iif(json_valid(payload), payload ->> 'act', '') IN ('jail', " \
    "'fz115', 'delcar', 'delprop', 'takemoney', 'zeromoney'))"

void LookForMissing(Call& call, const NWalletReq& report, NWalletRes& reply);

}  // namespace Server
