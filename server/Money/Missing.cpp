#include "server/Money/Missing.h"

#include <algorithm>
#include <set>

#include "Game/Fmt.h"
#include "Net/Sync/Missing.h"

namespace Server {
namespace {

// A car that has gone to somebody else since does not come again: its price does. Nor is a photo removed again: it is
// no part of the record, and may be a new one. What he was told he has heard.
constexpr auto MissingItems =
    "SELECT inbox.id FROM inbox JOIN accounts ON accounts.id = owner WHERE owner = ? AND claimed > 0 AND "
    "inbox.seq >= ? AND inbox.visit < accounts.visit AND NOT (claimed <= restored AND " TAKEN_BY_STAFF
    ") AND NOT (kind = 'admin' AND payload LIKE '%\"act\":\"delphoto\"%') AND kind != 'note' AND "
    "NOT EXISTS(SELECT 1 FROM cars WHERE cars.account = inbox.owner AND cars.item = inbox.id AND cars.owner "
    "!= inbox.owner)";
constexpr auto MissingPayments =
    "SELECT op, cost, recover FROM operations JOIN accounts ON id = account WHERE account = ? AND cost > 0 "
    "AND operations.seq >= ? AND operations.visit < accounts.visit";
// Lots are paid when they come. One that has gone to somebody else does not come again, but has its price.
constexpr auto MissingLots =
    "SELECT inbox.id, amount FROM inbox JOIN accounts ON accounts.id = owner WHERE owner = ? AND claimed > 0 "
    "AND inbox.seq >= ? AND inbox.visit < accounts.visit AND inbox.kind IN ('lot', 'box') AND "
    "EXISTS(SELECT 1 FROM cars WHERE cars.account = inbox.owner AND cars.item = inbox.id AND cars.owner != "
    "inbox.owner)";

// A lot in the list of payments
std::string PaidLot(int64_t item) { return "lot:" + std::to_string(item); }

void DeliverAgain(Call& call, const NWalletReq& report, NWalletRes& reply) {
    const std::set known(report.items.begin(), report.items.end());
    const std::set paid(report.paid.begin(), report.paid.end());
    std::vector<int64_t> missing;
    for (auto row = call.db.Find(MissingItems, call.me, report.srvSeq); row; row.Next())
        if (!known.contains(row.Number(0)) && !paid.contains(PaidLot(row.Number(0))))
            missing.push_back(row.Number(0));
    for (const int64_t item : missing) call.db.Run("UPDATE inbox SET claimed = 0 WHERE id = ?", item);
    reply.again = static_cast<int32_t>(missing.size());
}

bool GoneSince(Call& call, int64_t item) {
    return bool(
        call.db.Find("SELECT 1 FROM cars WHERE account = ?1 AND item = ?2 AND owner != ?1", call.me, item));
}

void Charge(Call& call, const NWalletReq& report, NWalletRes& reply) {
    std::set known(report.paid.begin(), report.paid.end());
    for (auto& open : report.pend) known.insert(open.op);
    int64_t sum = 0;
    for (auto row = call.db.Find(MissingPayments, call.me, report.srvSeq); row; row.Next()) {
        if (known.contains(row.Text(0))) continue;
        reply.paid.push_back(row.Text(0));
        reply.recover.push_back(GoneSince(call, Missing::MarkOf(row.Text(0))) ? "" : row.Text(2));
        sum = Sum(sum, row.Number(1));
    }
    for (auto row = call.db.Find(MissingLots, call.me, report.srvSeq); row; row.Next()) {
        if (std::ranges::count(report.items, row.Number(0)) || known.contains(PaidLot(row.Number(0))))
            continue;
        reply.paid.push_back(PaidLot(row.Number(0)));
        reply.recover.emplace_back();
        sum = Sum(sum, row.Number(1));
    }
    if (sum < 1) return;
    reply.clamp = Sum(reply.clamp, sum);
    if (!reply.note.empty()) reply.note += " · ";
    reply.note +=
        "На телефон вернулась более ранняя копия игры. Платежи, которых в ней не было, списаны снова: −" +
        Fmt::Rub(sum);
}

}  // namespace

void NoticeBackup(Call& call, int64_t confirmed) {
    call.db.Run("UPDATE accounts SET ahead = 1 WHERE id = ? AND ahead < ? AND seq < ?", call.me,
                call.server.Started(), confirmed);
}

void LookForMissing(Call& call, const NWalletReq& report, NWalletRes& reply) {
    if (report.lists != NWalletReq::Complete) return;
    DeliverAgain(call, report, reply);
    Charge(call, report, reply);
}

}  // namespace Server
