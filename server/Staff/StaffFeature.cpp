// The administration: its members and their rights, the support desk, and the tools of the staff.
#include "server/Staff/StaffFeature.h"

#include "server/Features.h"
#include "server/Staff/Intelligence.h"

namespace Server {
namespace Staff {
namespace {

// Creates or extends the tables of the administration. The order matters: the columns of accounts
// come first, because the script's first statement and its partial index already read rank. What
// extends a table of the script, such as staff_moves.played, has to follow it.
void Tables(Database& db) {
    AddColumn(db, "accounts", "rank", "INTEGER NOT NULL DEFAULT 0");    // 1 to 7, 0 = not of the staff
    AddColumn(db, "accounts", "deputy", "INTEGER NOT NULL DEFAULT 0");  // of the chief administrator, rank 6
    AddColumn(db, "accounts", "staffSince", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "postSince", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "appointedBy", "INTEGER NOT NULL DEFAULT 0");  // 0 = from the shell
    AddColumn(db, "accounts", "muteUntil", "INTEGER NOT NULL DEFAULT 0");    // may not write in chats
    AddColumn(db, "accounts", "nickColor", "TEXT NOT NULL DEFAULT ''");  // these three: "#F472B6" or a text
    AddColumn(db, "accounts", "prefix", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "prefixColor", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "saveConflictAt", "INTEGER NOT NULL DEFAULT 0");  // a phone sent a lower level
    AddColumn(db, "accounts", "madeBy", "INTEGER NOT NULL DEFAULT 0");  // the owner who made the account
    AddColumn(db, "accounts", "bot",
              "INTEGER NOT NULL DEFAULT 0");  // plays the part of a player; none is made here
    // Written to be run again on a filled database: tables and indexes are made only if they are
    // absent, and the updates touch only rows that still match. Accounts with role 2 and rank 0
    // get rank 1 each time it runs. Old requests become tickets only above the highest ticket id:
    // with requests 1 to 40 and no tickets all 40 are copied, on the next run none. That works
    // because OpenTicket gives a request and its ticket the same id. The last update keeps a rule
    // that Write keeps for new messages: a ticket in work has waits 0.
    db.Script(R"(
        UPDATE accounts SET rank = 1 WHERE role = 2 AND rank = 0;  -- from before there were ranks
        CREATE INDEX IF NOT EXISTS accounts_staff ON accounts(rank) WHERE rank > 0;

        CREATE TABLE IF NOT EXISTS staff_sessions(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, seal TEXT NOT NULL,
            until INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS staff_errors(  -- wrong passwords
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, errors INTEGER NOT NULL,
            last INTEGER NOT NULL, lockedUntil INTEGER NOT NULL);

        -- who did what to whom; both may have left since
        CREATE TABLE IF NOT EXISTS staff_journal(
            id INTEGER PRIMARY KEY AUTOINCREMENT, time INTEGER NOT NULL, staff INTEGER NOT NULL,
            whom INTEGER NOT NULL, action TEXT NOT NULL, kind TEXT NOT NULL, text TEXT NOT NULL,
            amount INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS staff_journal_staff ON staff_journal(staff, id);
        CREATE INDEX IF NOT EXISTS staff_journal_whom ON staff_journal(whom, time);
        CREATE TABLE IF NOT EXISTS staff_moves(
            id INTEGER PRIMARY KEY AUTOINCREMENT, time INTEGER NOT NULL, player INTEGER NOT NULL,
            by INTEGER NOT NULL, fromRank INTEGER NOT NULL, fromDeputy INTEGER NOT NULL,
            toRank INTEGER NOT NULL, toDeputy INTEGER NOT NULL);

        -- what players tell the staff, whole, with what came along for the staff alone
        CREATE TABLE IF NOT EXISTS requests(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, time INTEGER NOT NULL,
            kind TEXT NOT NULL, text TEXT NOT NULL, about INTEGER NOT NULL DEFAULT 0,
            channel TEXT NOT NULL DEFAULT '', conversation TEXT NOT NULL DEFAULT '',
            diag TEXT NOT NULL DEFAULT '', logs TEXT NOT NULL DEFAULT '',
            fingerprint TEXT);
        CREATE UNIQUE INDEX IF NOT EXISTS requests_fingerprint ON requests(fingerprint);

        -- the ticket of each request under the same number, apart from the long texts: lists are made of these
        CREATE TABLE IF NOT EXISTS tickets(
            id INTEGER PRIMARY KEY, player INTEGER NOT NULL, created INTEGER NOT NULL, updated INTEGER NOT NULL,
            waits INTEGER NOT NULL,  -- since when the player waits for an answer, 0 = he has one
            category INTEGER NOT NULL, status INTEGER NOT NULL DEFAULT 0, isPublic INTEGER NOT NULL DEFAULT 0,
            assignee INTEGER NOT NULL DEFAULT 0, target INTEGER NOT NULL DEFAULT 0,
            replies INTEGER NOT NULL DEFAULT 0, implemented INTEGER NOT NULL DEFAULT 0,  -- when
            repliedBy INTEGER NOT NULL DEFAULT 0, repliedAt INTEGER NOT NULL DEFAULT 0,  -- the staff's first word
            doneBy INTEGER NOT NULL DEFAULT 0, doneAt INTEGER NOT NULL DEFAULT 0,  -- counts once for its closer
            title TEXT NOT NULL, resolution TEXT NOT NULL DEFAULT '', meta TEXT NOT NULL DEFAULT '');
        CREATE INDEX IF NOT EXISTS tickets_status ON tickets(status, waits);
        CREATE INDEX IF NOT EXISTS tickets_player ON tickets(player);
        CREATE INDEX IF NOT EXISTS tickets_public ON tickets(updated) WHERE isPublic = 1;
        CREATE INDEX IF NOT EXISTS tickets_target ON tickets(target) WHERE target > 0;
        CREATE INDEX IF NOT EXISTS tickets_implemented ON tickets(implemented) WHERE implemented > 0;
        CREATE INDEX IF NOT EXISTS tickets_done ON tickets(doneBy, doneAt) WHERE doneBy > 0;
        INSERT INTO tickets(id, player, created, updated, waits, category, target, title)  -- from before
            SELECT id, player, time, time, time, iif(kind = 'Жалоба', 3, 0), about,
                iif(kind = 'Жалоба', 'Жалоба из чата', 'Отчёт о проблеме')
            FROM requests WHERE id > (SELECT ifnull(max(id), 0) FROM tickets);
        -- from before a player's words put his ticket back into the queue: no other one in work is awaited
        UPDATE tickets SET status = 0 WHERE status = 1 AND waits > 0;

        CREATE TABLE IF NOT EXISTS ticket_messages(
            id INTEGER PRIMARY KEY AUTOINCREMENT, ticket INTEGER NOT NULL, author INTEGER NOT NULL,
            time INTEGER NOT NULL, staff INTEGER NOT NULL, note INTEGER NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS ticket_messages_ticket ON ticket_messages(ticket, id);

        -- what is left of a deleted account
        CREATE TABLE IF NOT EXISTS gone_players(
            id INTEGER PRIMARY KEY, time INTEGER NOT NULL, created INTEGER NOT NULL, nick TEXT NOT NULL,
            search TEXT NOT NULL, by INTEGER NOT NULL, why TEXT NOT NULL DEFAULT '');
        CREATE TABLE IF NOT EXISTS silenced(player INTEGER PRIMARY KEY);  -- his messages are still to be deleted

        -- for the figures of members
        CREATE INDEX IF NOT EXISTS staff_journal_time ON staff_journal(staff, time, kind);
        CREATE INDEX IF NOT EXISTS tickets_replied ON tickets(repliedBy, repliedAt, created) WHERE repliedBy > 0;
    )");
    // Stands after the script because staff_moves is created there. Moves written down before this
    // column existed count as 0 seconds.
    AddColumn(db, "staff_moves", "played", "INTEGER NOT NULL DEFAULT 0");  // seconds of that day, until then
    AddPayTable(db);
    AddStatsTables(db);
    AddRepairTables(db);
    AddWipeTable(db);
    AddActivityTables(db);
    AddEconomyTables(db);
    Intelligence::AddTables(db);
}

// Has to run while the account's row still exists, since nick, search and created are copied out
// of it; without that row the SELECT finds nothing and nothing is kept. The parameters are the
// time, who deletes and who is deleted, in that order.
void RememberGone(Call& call, int64_t player) {
    // A second call for the same id replaces the first row. The column why is not named, so it
    // falls back to its default and has to be filled in afterwards by whoever knows the reason.
    // The trim removes the space that is left over when first or last is empty.
    call.db.Run(
        "INSERT OR REPLACE INTO gone_players(id, time, created, nick, search, by) "
        "SELECT id, ?, created, trim(first || ' ' || last), search, ? FROM accounts WHERE id = ?",
        call.now, call.me, player);
}

// Older servers left open what he had offered.
void TakeBackOfFrozen(Call& call) {
    // The name of the mark that this work is done. Under another name the whole pass would run
    // once more on each server.
    constexpr auto done = "frozen_offers_back";
    // It is called each minute but works only once: as soon as the setting holds something, each
    // later call ends here after one look.
    if (!call.server.Setting(done).empty()) return;
    call.server.SetSetting(done, "yes");
    for (const int64_t player : call.db.Numbers("SELECT id FROM accounts WHERE frozen"))
        TakeBackOffers(call, player);
}

// The Desk lives only as long as this function. That is enough, because the handlers it registers
// copy the function and the Right and do not refer back to the Desk. A Right holds its key as a
// string_view, though, so a theme must pass a literal or another text that lives as long as the
// routes.
void AddDesks(Routes& routes) {
    Desk desk(routes);
    // A theme a line
    for (auto* add : {
             // The type of add is deduced from the whole list, so each entry must be a plain
             // function that takes a Desk& and returns nothing. One with another signature, or an
             // overloaded name, does not compile here.
             AddTicketDesk,   AddPlayerListRoutes, AddPlayerCardRoutes, AddMeasures,
             AddChatReview,   AddSaveCopies,       AddPayRoutes,        AddRosterRoutes,
             AddOwnerPage,    AddStatsRoutes,      AddHealthRoutes,     AddRepairs,
             AddWipe,         AddAccountDesk,      AddBroadcasts,       AddNamedThings,
             AddAudit,        AddActivityLog,      AddEconomy,          AddMoneyFlows,
             AddIntelligence,
         })
        add(desk);
}

// The feature has one field for orders, so the two lists are joined, those of StaffOrders first.
std::vector<Order> Orders() {
    auto all = StaffOrders();
    for (auto& order : SignInOrders()) all.push_back(order);
    return all;
}

}  // namespace
}  // namespace Staff

// Ties the folder to the server: nothing here is called directly, the server calls these functions
// at the moments the fields name. The fields must stay in the order in which Feature declares
// them, as C++ demands of designated initializers. The first three route functions get the Routes
// themselves, so no Desk checks a right for them; only what AddDesks brings passes through
// Staff::Need. MeasureMoney is called each minute although it is meant for each hour, so this list
// does not set its pace.
Feature StaffFeature() {
    return {
        .tables = Staff::Tables,
        .routes = {AddRequestRoutes, Staff::AddSignInRoutes, Staff::AddTicketRoutes, Staff::AddDesks},
        .eachSecond = {Intelligence::LookAtNew, Staff::WipeSome, Staff::RefundSome, Staff::SilenceSome},
        .eachMinute = {Staff::TakeBackOfFrozen, Staff::PayStaff, Staff::SumUpDays, Staff::MeasureMoney,
                       Intelligence::LookAgain},
        .cleanUp = {Intelligence::CleanUp},
        .leaves = {Staff::RememberGone},
        .comes = {Staff::WipeWhoComes},
        .allows = {Staff::RefuseFrozen},
        .orders = Staff::Orders(),
    };
}

}  // namespace Server
