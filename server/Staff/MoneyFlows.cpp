// Where one player's money comes from and goes to.
#include <algorithm>

#include "Net/Wire/WireOversight.h"
#include "server/Staff/Evidence.h"
#include "server/Staff/Nicks.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// MostRows holds for payments and for flags apart, so a reply carries up to 400 rows. The totals
// in Show are taken without either limit and may exceed what the listed rows add up to.
constexpr int64_t MostRows = 200, MostParts = 50;

void AddRows(Call& call, int64_t player, Nicks& nicks, NMoneyRes& reply) {
    // Got minus sent gives one signed amount: 500 sent and nothing got is shown as -500. Own
    // parameters start at ?3 because Payments is handed the player and a 0 ahead of them.
    for (auto row =
             Payments(call, player, 0,
                      "SELECT time, got - sent, other, kind, text FROM payments ORDER BY time DESC LIMIT ?3",
                      MostRows);
         row; row.Next())
        reply.rows.push_back({.time = row.Number(0),
                              .amount = row.Number(1),
                              .other = row.Number(2),
                              .kind = row.Text(3),
                              .text = row.Text(4),
                              .otherNick = nicks.Of(row.Number(2))});
    for (auto row = call.db.Find("SELECT time, amount, what, resolved FROM eco_flags WHERE player = ? "
                                 "ORDER BY id DESC LIMIT ?",
                                 player, MostRows);
         row; row.Next())
        reply.rows.push_back({.time = row.Number(0),
                              .amount = row.Number(1),
                              .kind = row.Number(3) ? "⚠ Отметка (проверена)" : "⚠ Отметка",
                              .text = row.Text(2)});
    // Newest first over both sources. The sort is stable, so at equal times payments stay ahead of
    // flags, and each source keeps the order its query gave it.
    std::ranges::stable_sort(reply.rows, std::greater(), &NMoneyRow::time);
}

void Show(Call& call, const Member&, NMoneyRes& reply) {
    const int64_t player = call.QueryNumber("player");
    Nicks nicks(call);
    AddRows(call, player, nicks, reply);
    // Ranked by turnover, not by balance: a partner with 300 sent and 200 got (500) comes before
    // one with 0 and 400. Each row also costs a CommonOf call, which MostParts keeps to 50. Nicks
    // already met in AddRows are not looked up again.
    for (auto row = Payments(call, player, 0,
                             "SELECT other, sum(sent), sum(got), count(*) FROM payments GROUP BY other "
                             "ORDER BY sum(sent) + sum(got) DESC LIMIT ?3",
                             MostParts);
         row; row.Next())
        reply.parts.push_back({.id = row.Number(0),
                               .sent = row.Number(1),
                               .got = row.Number(2),
                               .count = static_cast<int32_t>(row.Number(3)),
                               .nick = nicks.Of(row.Number(0)),
                               .sameDevice = CommonOf(call, player, row.Number(0)).phone});
    // Sums without GROUP BY come as exactly one row, hence no loop. The comparison is strict: a
    // payment made exactly a day ago no longer counts in the last two sums.
    const auto sums = Payments(call, player, 0,
                               "SELECT sum(sent), sum(got), sum(iif(time > ?3, sent, 0)), "
                               "sum(iif(time > ?3, got, 0)) FROM payments",
                               call.now - SecondsOfDay);
    reply.sentAll = sums.Number(0);
    reply.gotAll = sums.Number(1);
    reply.sent24 = sums.Number(2);
    reply.got24 = sums.Number(3);
}

}  // namespace

void AddMoneyFlows(Desk& desk) { desk.Get<NMoneyRes>("/api/qel/admin/money", "logs", Show); }

}  // namespace Server::Staff
