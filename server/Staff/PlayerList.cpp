// The staff's list of players, and how many there are of each sort.
#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Sync/Logins.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// Answers the staff's request for one page of players. A key from the query picks a filter, whose
// SQL condition and order are pasted into a query that fetches ids only; a full row is then built
// for each id, with time not yet booked for those online. The figures of all filters are counted
// anew on each request, and without a search the filter's own figure also serves as the number
// found. Fragments and queries share numbered parameters, so ?1 has to stay the present time in
// both.
constexpr int64_t PageLength = 100;

// Condition and order go into the SQL as plain text, so they have to stay constants of this table;
// a request chooses among them by key and adds no text of its own.
struct Filter {
    std::string_view key, condition, order;
    int32_t NStaffListRes::* count;  // how many there are, without a search
};
// ?1 is the present time
constexpr Filter filters[] = {
    {"online", "id IN (SELECT player FROM here WHERE online = 1)",
     "(SELECT since FROM here WHERE player = id)", &NStaffListRes::online},
    {"offline", "id NOT IN (SELECT player FROM here WHERE online = 1)", "seen DESC", &NStaffListRes::offline},
    {"banned", "(bannedUntil = 0 OR bannedUntil > ?1)", "seen DESC", &NStaffListRes::banned},
    {"muted", "muteUntil > ?1", "muteUntil", &NStaffListRes::muted},
    {"new", "created > ?1 - 86400", "created DESC", &NStaffListRes::fresh},
    {"staff", "rank > 0", "rank DESC, id", &NStaffListRes::staff},
    {"all", "1", "seen DESC", &NStaffListRes::total},
    {"playtime", "1", "played DESC", &NStaffListRes::total},
};
// An empty or unknown key falls back to index 6, which is "all". Whoever reorders the table or
// inserts a filter before it must change that index too.
const Filter& FilterOf(const std::string& key) {
    const auto* found = std::ranges::find(filters, key, &Filter::key);
    return found == std::end(filters) ? filters[6] : *found;
}

// A comparison is 0 or 1 in SQLite, so each sum counts the rows where it holds. A sum over no rows
// is NULL, hence ifnull.
void Count(Call& call, NStaffListRes& reply) {
    const auto row = call.db.Find(
        "SELECT count(*), (SELECT count(*) FROM here WHERE online = 1), "
        "ifnull(sum(bannedUntil = 0 OR bannedUntil > ?1), 0), ifnull(sum(muteUntil > ?1), 0), "
        "ifnull(sum(rank > 0), 0), ifnull(sum(created > ?1 - 86400), 0), "
        "(SELECT count(*) FROM gone_players) FROM accounts",
        call.now);
    // Same order as the columns of the query above. A new figure needs its column, its pointer
    // here and a higher bound in the loop.
    int32_t* const counts[] = {&reply.total, &reply.online, &reply.banned, &reply.muted,
                               &reply.staff, &reply.fresh,  &reply.deleted};
    for (int i = 0; i < 7; i++) *counts[i] = static_cast<int32_t>(row.Number(i));
    // With 500 accounts and 40 players online this gives 460. It agrees with the "offline" filter
    // as long as each online row of here belongs to an account.
    reply.offline = reply.total - reply.online;
}

// Time since h.counted is not yet in played or play_days, so it is added for those online: 5000
// seconds booked and 120 since then show as 5120. Without a row in here, h.online is NULL and iif
// gives 0.
NStaffRow RowOf(Call& call, int64_t id) {
    const auto row = call.db.Find(
        "SELECT a.id, netWorth, seen, created, muteUntil, played + iif(h.online, ?2 - h.counted, 0), "
        "ifnull((SELECT seconds FROM play_days WHERE player = a.id AND day = ?3), 0) + "
        "iif(h.online, ?2 - h.counted, 0), iif(h.online, ?2 - h.since, 0), "
        "trim(first || ' ' || last), trim(last || ' ' || first || ' ' || middle), bannedUntil, banReason, "
        "avatar, photo, level, region, rank, deputy, "
        "(SELECT count(*) FROM tickets WHERE target = a.id AND target > 0), ifnull(h.online, 0) "
        "FROM accounts a LEFT JOIN here h ON h.player = a.id WHERE a.id = ?1",
        id, call.now, MoscowDay(call.now));
    auto number = [&](int column) { return static_cast<int32_t>(row.Number(column)); };
    // Zero counts as banned whatever the time; an account that is not banned holds a nonzero time
    // that has passed.
    const int64_t bannedUntil = row.Number(10);
    // Designated initialisers must follow the order in which NStaffRow declares its fields, so the
    // column numbers jump. A column inserted in the query shifts all numbers after it.
    NStaffRow player{.id = row.Number(0),
                     .netWorth = row.Number(1),
                     .lastSeen = row.Number(2),
                     .created = row.Number(3),
                     .muteUntil = row.Number(4),
                     .playSec = row.Number(5),
                     .playToday = row.Number(6),
                     .session = row.Number(7),
                     .nick = row.Text(8),
                     .name = row.Text(9),
                     .avatar = number(12),
                     .photo = number(13),
                     .level = number(14),
                     .region = number(15),
                     .complaints = number(18),
                     .staffRole = number(16),
                     .online = row.Number(19) != 0,
                     .banned = bannedUntil == 0 || bannedUntil > call.now,
                     .zga = row.Number(17) != 0};
    player.staff = Member{.rank = player.staffRole}.Level();
    if (player.banned) player.banReason = row.Text(11);
    return player;
}

void AddGone(Call& call, const std::string& search, NStaffListRes& reply) {
    for (auto row = call.db.Find("SELECT id, time, created, nick FROM gone_players "
                                 "WHERE id = ?1 OR found(?1, search) ORDER BY time DESC LIMIT ?2",
                                 search, PageLength);
         row; row.Next(), reply.found++)
        reply.rows.push_back({.id = row.Number(0),
                              .lastSeen = row.Number(1),
                              .created = row.Number(2),
                              .nick = row.Text(3),
                              .deleted = true});
}

void List(Call& call, const Member&, NStaffListRes& reply) {
    const auto& filter = FilterOf(call.Query("filter"));
    auto search = Engine::Strings::Trim(call.Query("q"));
    // An id typed in another form becomes bare digits here, so that both "id = ?2" and the order
    // that puts the exact id first can match it.
    if (const int64_t id = Logins::IdTyped(search)) search = std::to_string(id);
    const auto phone = PhoneDigits(search);
    // Numbers of phones are digits, and so are ids.
    const std::string from =
        " FROM accounts WHERE " + std::string(filter.condition) +
        " AND (?2 = '' OR found(?2, search) OR id = ?2 OR id = (SELECT owner FROM sims WHERE number = ?3))";
    // First who is on the page: what is told of a player is looked up for no others.
    const auto page =
        call.db.Numbers("SELECT id" + from + " ORDER BY " + (search.empty() ? "" : "id = ?2 DESC, ") +
                            std::string(filter.order) + " LIMIT ?4 OFFSET ?5",
                        call.now, search, phone, PageLength, std::max<int64_t>(0, call.QueryNumber("skip")));
    for (const int64_t player : page) reply.rows.push_back(RowOf(call, player));
    Count(call, reply);
    // Count has to run before this, since its figure is reused here. A search is counted with the
    // same FROM and WHERE as the page, but without the limit.
    reply.found =
        search.empty()
            ? reply.*filter.count
            : static_cast<int32_t>(call.db.Find("SELECT count(*)" + from, call.now, search, phone).Number(0));
    // Comes last because it appends its rows after the living players and adds them to found,
    // which is assigned just above.
    if (filter.key == "all" && !search.empty()) AddGone(call, search, reply);
}

}  // namespace

void AddPlayerListRoutes(Desk& desk) { desk.Get<NStaffListRes>("/api/qel/admin/players", 1, List); }

}  // namespace Server::Staff
