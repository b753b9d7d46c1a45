/*
 * Stores the cases of intelligence and carries out their blocks and pardons. Keep puts a finding
 * into the open case about its main player, or into a new one, and in mode 2 blocks the suspects
 * marked for it; BlockAll blocks the members of a case when the staff decides so. Both go through
 * Block, which saves the account's earlier ban in intel_members before overwriting it and then
 * bans the phones. Lift needs those saved values to undo the block, and it closes the case for
 * good. Shown and MembersOf only read, for the staff's pages.
 */
#include "server/Staff/Intelligence.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "server/Features.h"
#include "server/Players/Players.h"
#include "server/Staff/Evidence.h"
#include "server/Staff/Nicks.h"
#include "server/Staff/Staff.h"

namespace Server::Intelligence {
namespace {

constexpr int64_t MostShown = 60;  // accounts of a case

// Lift compares this text with banReason to recognise the bans of its own case. If the wording
// changes, bans already stored under the old one no longer match and are not lifted.
std::string ReasonFor(int64_t id) { return "Сеть связанных аккаунтов · дело №" + std::to_string(id); }

// Gives 0 when there is none. There can't be two, because the unique index intel_cases_open allows
// one case per main player that is not lifted.
int64_t OpenCaseAbout(Call& call, int64_t player) {
    return call.db.Find("SELECT id FROM intel_cases WHERE main = ? AND status != 'lifted'", player).Number(0);
}

// Whoever is on that phone just now logs in again, and hears why he may not.
void ShutOut(Call& call, const std::string& device) {
    const auto players = call.db.Numbers("SELECT id FROM accounts WHERE hw = ?1 OR drm = ?1", device);
    for (const int64_t player : players) SendAway(call, player);
}

// Every use that phones_used remembers counts, not only the phone a staff member is on now. One
// such row is enough to spare the device.
bool UsedByStaff(Call& call, const std::string& device) {
    return bool(
        call.db.Find("SELECT 1 FROM phones_used JOIN accounts ON accounts.id = player WHERE kind IN "
                     "('phone', 'drm') AND phones_used.id = ? AND rank > 0",
                     device));
}

// Bans the player's devices and notes in intel_phones which case did it. FreePhones goes by those
// notes, so a device without one is never freed by a lift.
void BlockPhones(Call& call, int64_t id, int64_t player) {
    std::vector<std::string> devices;
    for (auto row =
             call.db.Find("SELECT id FROM phones_used WHERE player = ? AND kind IN ('phone', 'drm')", player);
         row; row.Next())
        devices.push_back(row.Text(0));
    for (auto& device : devices) {
        if (Staff::IsThisMachine(device) || UsedByStaff(call, device)) continue;
        // One that was banned for another reason stays so when this case is lifted.
        const bool isNew = call.db.Run("INSERT OR IGNORE INTO banned_devices VALUES(?)", device) > 0;
        // Already banned and not noted by any case means that the ban came from elsewhere, so this
        // case leaves it alone. If another case banned it, this one adds its own note: with notes
        // from cases 5 and 9, lifting 5 leaves the device banned until 9 is lifted too.
        if (!isNew && !call.db.Find("SELECT 1 FROM intel_phones WHERE device = ?", device)) continue;
        call.db.Run("INSERT OR IGNORE INTO intel_phones(intel, device) VALUES(?, ?)", id, device);
        // A device that was banned before needs no second round of logouts.
        if (isNew) ShutOut(call, device);
    }
}

// Returns true only if the account was blocked by this call. Staff, missing accounts, permanent
// bans and accounts that this case has blocked before all give false, so callers may repeat it.
bool Block(Call& call, int64_t id, int64_t player) {
    if (Staff::MemberOf(call, player).rank) return false;
    const auto before = call.db.Find("SELECT bannedUntil, banReason FROM accounts WHERE id = ?", player);
    if (!before || before.Number(0) == 0) return false;  // gone, or out for ever already
    // Saves the old ban and claims the member in one step. The condition banned = 0 lets this
    // succeed once per case and player; a second run would otherwise save the case's own ban as
    // the earlier state. It also fails for someone who is not a member.
    if (!call.db.Run(
            "UPDATE intel_members SET banned = ?, before = ?, beforeWhy = ? WHERE intel = ? AND player "
            "= ? AND banned = 0",
            call.now, before.Number(0), before.Text(1), id, player))
        return false;
    // 0 is a ban for ever. It is written before SendAway, so that the next login already meets it.
    call.db.Run("UPDATE accounts SET bannedUntil = 0, banReason = ? WHERE id = ?", ReasonFor(id), player);
    SendAway(call, player);
    BlockPhones(call, id, player);
    return true;
}

void FreePhones(Call& call, int64_t id) {
    std::vector<std::string> devices;
    for (auto row = call.db.Find("SELECT device FROM intel_phones WHERE intel = ?", id); row; row.Next())
        devices.push_back(row.Text(0));
    // The case's own notes go first, so that the check below finds only those of other cases. The
    // devices had to be read before that.
    call.db.Run("DELETE FROM intel_phones WHERE intel = ?", id);
    for (auto& device : devices)
        if (!call.db.Find("SELECT 1 FROM intel_phones WHERE device = ?", device))
            call.db.Run("DELETE FROM banned_devices WHERE device = ?", device);
}

// A case waits for the staff as long as somebody in it is free whom they may block.
void SetStatus(Call& call, int64_t id) {
    // Only a ban for ever counts as blocked here: an account banned until tomorrow is still free,
    // and the case stays in review. Accounts that no longer exist drop out through the join.
    const bool free = bool(
        call.db.Find("SELECT 1 FROM intel_members JOIN accounts ON accounts.id = player WHERE intel = ? AND "
                     "bannedUntil != 0 AND rank = 0",
                     id));
    call.db.Run("UPDATE intel_cases SET status = ? WHERE id = ?", free ? "review" : "ban", id);
}

// By an address alone the one who got the money stays free, and nobody has to decide about him.
void SetStatusOfTwins(Call& call, int64_t id) {
    call.db.Run("UPDATE intel_cases SET status = 'ban' WHERE id = ?", id);
}

// The addresses used last come first, masked. A player without any gets a dash instead of an empty
// text.
std::string Addresses(Call& call, int64_t player, const std::string& between, int64_t most) {
    std::string all;
    for (auto row =
             call.db.Find("SELECT id FROM phones_used WHERE player = ? AND kind = 'address' ORDER BY last "
                          "DESC LIMIT ?",
                          player, most);
         row; row.Next())
        all += (all.empty() ? "" : between) + Staff::Masked(row.Text(0));
    return all.empty() ? "—" : all;
}

}  // namespace

// A missing setting or one that is no number means mode 1. Numbers out of range move to the
// nearest mode, so 7 becomes 2 and -3 becomes 0.
int32_t ModeNow(Call& call) {
    const auto mode =
        Engine::Strings::ToInt(call.server.Setting("intelligence", "1")).value_or(Mode::Observes);
    return static_cast<int32_t>(std::clamp<int64_t>(mode, Mode::Off, Mode::Blocks));
}

// May be called again and again with the same finding. Members are added or get a new role, but
// none are removed, and title and evidence are always replaced by the latest.
void Keep(Call& call, const Finding& finding) {
    int64_t id = OpenCaseAbout(call, finding.main);
    const bool isNew = !id;
    if (isNew) {
        call.db.Run(
            "INSERT INTO intel_cases(at, main, kind, status, title, evidence) VALUES(?, ?, ?, 'review', "
            "'', '')",
            call.now, finding.main, finding.kind);
        id = call.db.LastId();
    }
    int64_t joined = 0;
    // Run gives the number of rows changed, and a member with the same role changes none. With one
    // new suspect, one in a new role and one as before, joined is 2.
    for (auto& suspect : finding.suspects)
        joined += call.db.Run(
            "INSERT INTO intel_members(intel, player, role) VALUES(?, ?, ?) ON CONFLICT DO "
            "UPDATE SET role = excluded.role WHERE role != excluded.role",
            id, suspect.player, std::string(suspect.role));
    call.db.Run("UPDATE intel_cases SET kind = ?, title = ?, evidence = ? WHERE id = ?", finding.kind,
                finding.title, Engine::Strings::Join(finding.evidence, "\n"), id);
    // Nobody new and no new role: the status stays as it is, so a case that was decided does not
    // return to the staff just because it was found again.
    if (!joined) return;
    // A new case was inserted as 'review' already. An older one may have been decided and now has
    // somebody new in it, so its status is worked out afresh.
    if (ModeNow(call) != Mode::Blocks) return isNew ? void() : SetStatus(call, id);
    for (auto& suspect : finding.suspects)
        if (suspect.blocked) Block(call, id, suspect.player);
    // A farm waits for the staff if somebody in it is still free. Any other kind counts as
    // decided, whoever was left out above.
    finding.kind == "farm" ? SetStatus(call, id) : SetStatusOfTwins(call, id);
}

// Tries every member, also those whom Keep left free because their suspect was not marked blocked.
int32_t BlockAll(Call& call, int64_t id) {
    const auto players = call.db.Numbers("SELECT player FROM intel_members WHERE intel = ?", id);
    int32_t blocked = 0;
    for (const int64_t player : players) blocked += Block(call, id, player);
    // The staff has decided, so the case stops waiting even if Block passed over some or all of
    // its members.
    call.db.Run("UPDATE intel_cases SET status = 'ban' WHERE id = ?", id);
    return blocked;
}

int32_t Lift(Call& call, int64_t id, int64_t by) {
    // Whom somebody has banned for another reason since stays banned.
    const int64_t freed = call.db.Run(
        "UPDATE accounts SET bannedUntil = iif(m.before > ?3, m.before, -?3), banReason = m.beforeWhy "
        "FROM intel_members m WHERE m.intel = ?1 AND m.banned > 0 AND m.player = accounts.id AND "
        "bannedUntil = 0 AND banReason = ?2",
        id, ReasonFor(id), call.now);
    FreePhones(call, id);
    // Every member is noted, blocked or not. A player cleared before keeps one row, with the newer
    // time.
    call.db.Run(
        "INSERT INTO intel_cleared(player, at) SELECT player, ?2 FROM intel_members WHERE intel = ?1 "
        "ON CONFLICT DO UPDATE SET at = excluded.at",
        id, call.now);
    // The status 'lifted' takes the case out of the unique index, which makes room for a new case
    // about the same player.
    call.db.Run("UPDATE intel_cases SET status = 'lifted', liftedBy = ?, liftedAt = ? WHERE id = ?", by,
                call.now, id);
    return static_cast<int32_t>(freed);
}

NIntelCase Shown(Call& call, int64_t id) {
    // The last two columns are the number and the worth of gifts from members to the main player.
    // They are counted from given each time, so they shrink as CleanUp removes old gifts.
    const auto row = call.db.Find(
        "SELECT id, at, main, liftedAt, kind, status, title, liftedBy, evidence, "
        "(SELECT count(*) FROM intel_members WHERE intel = c.id), "
        "(SELECT count(*) FROM intel_members WHERE intel = c.id AND banned > 0), "
        "(SELECT count(*) FROM given WHERE taker = c.main AND giver IN (SELECT player FROM intel_members "
        "WHERE intel = c.id)), (SELECT ifnull(sum(worth), 0) FROM given WHERE taker = c.main AND giver IN "
        "(SELECT player FROM intel_members WHERE intel = c.id)) FROM intel_cases c WHERE id = ?",
        id);
    if (!row) throw Refuse("Дело не найдено");
    Staff::Nicks nicks(call);
    // The numbers follow the order of the SELECT, not that of the fields; a column added in the
    // middle shifts all that come after it. Splitting the evidence undoes the joining in Keep.
    return {.id = id,
            .at = row.Number(1),
            .main = row.Number(2),
            .sum = row.Number(12),
            .liftedAt = row.Number(3),
            .kind = row.Text(4),
            .status = row.Text(5),
            .title = row.Text(6),
            .mainNick = nicks.Of(row.Number(2)),
            .liftedNick = nicks.Of(row.Number(7)),
            .members = static_cast<int32_t>(row.Number(9)),
            .payments = static_cast<int32_t>(row.Number(11)),
            .bannedN = static_cast<int32_t>(row.Number(10)),
            .evidence = Engine::Strings::Split(row.Text(8), "\n")};
}

std::vector<NIntelMember> MembersOf(Call& call, int64_t id) {
    std::vector<NIntelMember> members;
    // ORDER BY counts columns from 1, row.Number from 0. So 7 is the main player's flag, read as
    // 6, and 9 is what a member gave him, read as 8: the main player leads, then the biggest
    // givers. At most 60 are listed, and deleted accounts are missing, so the list can be shorter
    // than the number in Shown.
    for (
        auto row = call.db.Find(
            "SELECT player, m.role, created, played, level, bannedUntil = 0 OR bannedUntil > ?2, player = c.main, "
            "trim(first || ' ' || last), "
            "(SELECT ifnull(sum(worth), 0) FROM given WHERE giver = m.player AND taker = c.main), "
            "(SELECT ifnull(sum(worth), 0) FROM given WHERE taker = m.player AND giver IN (SELECT player FROM "
            "intel_members WHERE intel = c.id)), "
            "(SELECT count(*) FROM phones_used WHERE player = m.player AND kind = 'phone') "
            "FROM intel_members m JOIN intel_cases c ON c.id = m.intel JOIN accounts a ON a.id = m.player WHERE "
            "m.intel = ?1 ORDER BY 7 DESC, 9 DESC LIMIT ?3",
            id, call.now, MostShown);
        row; row.Next())
        members.push_back({.id = row.Number(0),
                           .ageDays = (call.now - row.Number(2)) / SecondsOfDay,
                           .playMin = row.Number(3) / 60,
                           .sent = row.Number(8),
                           .got = row.Number(9),
                           .nick = row.Text(7),
                           .role = row.Text(1),
                           .ips = Addresses(call, row.Number(0), ", ", 2),
                           .devs = "телефонов: " + row.Text(10),
                           .level = static_cast<int32_t>(row.Number(4)),
                           .banned = row.Number(5) != 0,
                           .main = row.Number(6) != 0});
    return members;
}

// Can run on a database that has these tables already, but then changes nothing in them: a new
// column written here would not reach an existing table.
void AddTables(Database& db) {
    db.Script(R"(
        -- what players gave to one another without getting its worth
        CREATE TABLE IF NOT EXISTS given(
            id INTEGER PRIMARY KEY AUTOINCREMENT, time INTEGER NOT NULL, giver INTEGER NOT NULL,
            taker INTEGER NOT NULL, worth INTEGER NOT NULL, looked INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS given_taker ON given(taker, time);
        CREATE INDEX IF NOT EXISTS given_giver ON given(giver, taker);
        CREATE INDEX IF NOT EXISTS given_time ON given(time);
        CREATE INDEX IF NOT EXISTS given_new ON given(taker) WHERE looked = 0;

        CREATE TABLE IF NOT EXISTS intel_cases(
            id INTEGER PRIMARY KEY AUTOINCREMENT, at INTEGER NOT NULL, main INTEGER NOT NULL, kind TEXT NOT NULL,
            status TEXT NOT NULL, title TEXT NOT NULL, evidence TEXT NOT NULL,
            liftedBy INTEGER NOT NULL DEFAULT 0, liftedAt INTEGER NOT NULL DEFAULT 0);
        CREATE UNIQUE INDEX IF NOT EXISTS intel_cases_open ON intel_cases(main) WHERE status != 'lifted';
        -- banned: when, because of this case; what his account was like before comes back when it is lifted
        CREATE TABLE IF NOT EXISTS intel_members(
            intel INTEGER NOT NULL REFERENCES intel_cases ON DELETE CASCADE, player INTEGER NOT NULL,
            role TEXT NOT NULL, banned INTEGER NOT NULL DEFAULT 0, before INTEGER NOT NULL DEFAULT -1,
            beforeWhy TEXT NOT NULL DEFAULT '', PRIMARY KEY(intel, player)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS intel_members_player ON intel_members(player);
        CREATE TABLE IF NOT EXISTS intel_phones(
            intel INTEGER NOT NULL REFERENCES intel_cases ON DELETE CASCADE, device TEXT NOT NULL,
            PRIMARY KEY(intel, device)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS intel_phones_device ON intel_phones(device);
        CREATE TABLE IF NOT EXISTS intel_cleared(player INTEGER PRIMARY KEY, at INTEGER NOT NULL);
    )");
}

// Only gifts older than 90 days go. Cases and their members stay, with the evidence kept as text.
void CleanUp(Database& db, int64_t now) {
    db.Run("DELETE FROM given WHERE time < ?", now - 90 * SecondsOfDay);
}

}  // namespace Server::Intelligence
