// What went from one player to another, what the staff did, and what happened in clubs.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireOversight.h"
#include "server/Staff/Nicks.h"
#include "server/Staff/PlayerCard.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// Puts together one list, the newest first, of what moved between players, what the staff did and
// what happened in clubs. Show finds out whom it is about; AddTransfers, AddCars, AddStaff and
// AddClubs read their own tables and append to the shared Asked; then Show sorts by time and cuts.
// Judge marks rows as suspicious while they are added, and Suspicious24 counts by the same rule in
// SQL, so a change to one has to be made in the other.
constexpr int64_t MostListed = 500;
// A running sum for the row `t` of the query around it, that row included. Say he sends 300 at
// noon, 400 at 18:00 and 100 at 13:00 the next day: the sums are 300, 700 and 500, as noon is then
// more than 24 hours ago. So the transfer that reaches the limit is marked, not those before it.
constexpr auto SentInADay =  // to the same player, until then; contracts are told among the cars
    "(SELECT sum(amount) FROM transfers o WHERE o.sender = t.sender AND o.receiver = t.receiver AND kind != "
    "'notary' AND o.time > t.time - 86400 AND o.id <= t.id)";

// Show fills it by position, so the player has to stay the first field.
struct Asked {
    int64_t player = 0;  // 0 = about all
    std::vector<NAuditRow> rows = {};
};

// The price on the marketplace is checked, and everybody may bid at an auction: only a contract can hide money.
void Judge(NAuditRow& row, int64_t sentInADay) {
    // Only one reason is told. The row's own sum goes first, for the sum of the day includes it
    // and would hide which of the two it was.
    if (row.amount >= LargeSum)
        row.why = "Сумма от " + Fmt::Rub(LargeSum);
    else if (sentInADay >= LargeSum)
        row.why = "Одному игроку за сутки: " + Fmt::Rub(sentInADay);
    row.suspicious = !row.why.empty();
}

void AddTransfers(Call& call, Asked& asked) {
    // `?1 = 0` is true when all are asked for and keeps the same two values bound for either text.
    // For one player each half of the UNION can use an index of its own, and a row that both find
    // comes once.
    const std::string whose = asked.player ? "id IN (SELECT id FROM transfers WHERE sender = ?1 UNION "
                                             "SELECT id FROM transfers WHERE receiver = ?1)"
                                           : "?1 = 0";
    for (auto row =
             call.db.Find("SELECT time, sender, receiver, amount, fromName, toName, comment, kind, " +
                              std::string(SentInADay) + " FROM transfers t WHERE kind != 'notary' AND " +
                              whose + " ORDER BY id DESC LIMIT ?2",
                          asked.player, MostListed);
         row; row.Next()) {
        const auto comment = row.Text(6);
        asked.rows.push_back({.time = row.Number(0),
                              .from = row.Number(1),
                              .to = row.Number(2),
                              .amount = row.Number(3),
                              .kind = "money",
                              .fromNick = row.Text(4),
                              .toNick = row.Text(5),
                              .text = (row.Text(7).empty() ? "Перевод" : "Подарок") +
                                      (comment.empty() ? "" : " · «" + comment + "»")});
        // Column 8, counted from 0, is SentInADay. Judge writes into the row, so it gets the one
        // already in the list.
        Judge(asked.rows.back(), row.Number(8));
    }
}

void AddCars(Call& call, Asked& asked) {
    // The kind of a deal is its place here: the order is fixed, and a new kind needs a name at the
    // end.
    constexpr const char* places[] = {"ReruDuvo", "Нотариус", "Живой аукцион"};
    Nicks nicks(call);
    const std::string whose = asked.player ? "(seller = ?1 OR buyer = ?1)" : "?1 = 0";
    // In SQLite `kind = 0` is itself 1 or 0, so a deal of kind 0 is listed with status 2 and the
    // others with status 1.
    for (auto row = call.db.Find("SELECT closed, seller, buyer, dealPrice, title, kind FROM deals WHERE "
                                 "closed > 0 AND buyer > 0 AND status = 1 + (kind = 0) AND " +
                                     whose + " ORDER BY closed DESC LIMIT ?2",
                                 asked.player, MostListed);
         row; row.Next()) {
        const auto kind = static_cast<size_t>(row.Number(5));
        const bool contract = kind == 1;
        asked.rows.push_back({.time = row.Number(0),
                              .from = row.Number(1),
                              .to = row.Number(2),
                              .amount = row.Number(3),
                              .kind = "car",
                              .fromNick = nicks.Of(row.Number(1)),
                              .toNick = nicks.Of(row.Number(2)),
                              .text = std::string(places[kind]) + " · " + row.Text(4) +
                                      (contract && row.Number(3) < 1 ? " · подарок" : "")});
        // Contracts are not summed up over a day, hence the 0: only their own price can mark them.
        if (contract) Judge(asked.rows.back(), 0);
    }
}

// `only` his own deeds, not what was done about him
void AddStaff(Call& call, Asked& asked, bool only) {
    Nicks nicks(call);
    const std::string whose = !asked.player ? "?1 = 0" : only ? "staff = ?1" : "(staff = ?1 OR whom = ?1)";
    for (auto row = call.db.Find("SELECT time, staff, whom, amount, text FROM staff_journal WHERE " + whose +
                                     " ORDER BY id DESC LIMIT ?2",
                                 asked.player, MostListed);
         row; row.Next())
        asked.rows.push_back({.time = row.Number(0),
                              .from = row.Number(1),
                              .to = row.Number(2),
                              .amount = row.Number(3),
                              .kind = "staff",
                              .fromNick = row.Number(1) ? nicks.Of(row.Number(1)) : "Сервер",
                              .toNick = row.Number(2) ? nicks.Of(row.Number(2)) : "игра",
                              .text = row.Text(4)});
}

// What he had to do with clubs, also with those that he has left
void AddClubsOf(Call& call, Asked& asked) {
    // The same for all rows. Kept as a copy, since the Nicks that it came from ends with this
    // line.
    const auto nick = Nicks(call).Of(asked.player);
    for (auto row =
             call.db.Find("SELECT time, abs(amount), text FROM journal WHERE account = ? AND kind = 'club' "
                          "ORDER BY id DESC LIMIT ?",
                          asked.player, MostListed);
         row; row.Next())
        asked.rows.push_back({.time = row.Number(0),
                              .from = asked.player,
                              .amount = row.Number(1),
                              .kind = "club",
                              .fromNick = nick,
                              .text = row.Text(2)});
}

void AddClubs(Call& call, Asked& asked) {
    if (asked.player) return AddClubsOf(call, asked);
    // Clubs act here, not players, so the rows have no ids and the club's tag and name stand for
    // the sender. The JOIN leaves out lines whose club has no row any more.
    for (auto row = call.db.Find("SELECT l.time, '[' || c.tag || '] ' || c.name, l.text FROM club_log l JOIN "
                                 "clubs c ON c.id = l.club ORDER BY l.id DESC LIMIT ?",
                                 MostListed);
         row; row.Next())
        asked.rows.push_back(
            {.time = row.Number(0), .kind = "club", .fromNick = row.Text(1), .text = row.Text(2)});
}

void Show(Call& call, const Member&, NAuditRes& reply) {
    // Stands before the return below, so that the count arrives even when the search finds nobody.
    reply.suspicious24 = Suspicious24(call);
    const auto query = Engine::Strings::Trim(call.Query("q")), kind = call.Query("kind");
    Asked asked{query.empty() ? 0 : PlayerMeant(call, query)};
    // Going on with 0 would mean everybody: a mistyped name would list them all.
    if (!query.empty() && !asked.player) return;  // nobody is called so
    const bool all = kind.empty();
    if (all || kind == "money") AddTransfers(call, asked);
    if (all || kind == "car") AddCars(call, asked);
    if (all || kind == "staff") AddStaff(call, asked, !all);
    if (all || kind == "club") AddClubs(call, asked);
    // Stable, so rows of the same second stay as they were added: transfers, cars, staff, clubs.
    std::ranges::stable_sort(asked.rows, std::greater(), &NAuditRow::time);
    // Up to 2000 rows may have come, at most 500 from each source. As those were its newest, a row
    // left unread has 500 newer ones before it and would be cut here anyway.
    if (asked.rows.size() > MostListed) asked.rows.resize(MostListed);
    reply.rows = std::move(asked.rows);
}

}  // namespace

// Asked for again and again by every phone of the staff: only those who sent somebody that much are looked at
// closely.
int32_t Suspicious24(Call& call) {
    // Pairs are gathered from two days, not one: a transfer of 23 hours ago is summed with those
    // up to 47 hours back. With no negative amounts, a pair's sum over both days is at least that
    // of any 24 hours within, so none is lost, and SentInADay then decides on each transfer. CROSS
    // JOIN makes SQLite go through the pairs first. Transfers are counted, not pairs: three over
    // the limit to one player are 3.
    const int64_t since = call.now - SecondsOfDay;
    // The plus: those of the last days are found by their time, else all that were ever made would be read.
    const auto transfers = call.db.Find(
        "WITH pairs AS (SELECT sender, receiver FROM transfers WHERE kind != 'notary' AND time > ?1 - 86400 "
        "GROUP BY +sender, receiver HAVING sum(amount) >= ?2) SELECT count(*) FROM pairs CROSS JOIN transfers "
        "t ON t.sender = pairs.sender AND t.receiver = pairs.receiver WHERE kind != 'notary' "
        "AND time > ?1 AND " +
            std::string(SentInADay) + " >= ?2",
        since, LargeSum);
    // The terms of AddCars for kind 1, and of Judge when it is given no sum of the day.
    const auto contracts = call.db.Find(
        "SELECT count(*) FROM deals WHERE closed > ? AND buyer > 0 AND kind = 1 AND status = 1 AND dealPrice >= ?",
        since, LargeSum);
    return static_cast<int32_t>(transfers.Number(0) + contracts.Number(0));
}

void AddAudit(Desk& desk) { desk.Get<NAuditRes>("/api/qel/admin/audit", "logs", Show); }

}  // namespace Server::Staff
