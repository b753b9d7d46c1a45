#include "server/Players/Visits.h"

#include <algorithm>

#include "server/Features.h"

namespace Server {
namespace {

constexpr int64_t Hour = 3600, BriefBreak = 5 * 60;  // seconds; whoever is back so soon has not left
constexpr int64_t LongestGap = 7 * SecondsOfDay;     // what a clock that was wrong can add
constexpr int64_t LongestSilence = 150;              // of a phone that tells of itself each minute
constexpr int64_t DaysKept = 100;
constexpr int64_t MostPhones = 20;  // and addresses: each login may tell another one

void Tables(Database& db) {
    AddColumn(db, "accounts", "played", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "appVersion", "TEXT NOT NULL DEFAULT ''");
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS here(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
            since INTEGER NOT NULL, counted INTEGER NOT NULL, online INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS here_online ON here(player) WHERE online = 1;
        UPDATE here SET online = 0;  -- nobody was told when the server ended

        CREATE TABLE IF NOT EXISTS play_days(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, day INTEGER NOT NULL,
            seconds INTEGER NOT NULL DEFAULT 0, visits INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY(player, day)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS play_days_day ON play_days(day, seconds, visits);

        CREATE TABLE IF NOT EXISTS online_hours(
            hour INTEGER PRIMARY KEY, seconds INTEGER NOT NULL DEFAULT 0, peak INTEGER NOT NULL DEFAULT 0,
            peakAt INTEGER NOT NULL DEFAULT 0);

        CREATE TABLE IF NOT EXISTS phones_used(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, kind TEXT NOT NULL, id TEXT NOT NULL,
            first INTEGER NOT NULL, last INTEGER NOT NULL, PRIMARY KEY(player, kind, id)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS phones_used_id ON phones_used(kind, id);
    )");
    AddColumn(db, "here", "told", "INTEGER NOT NULL DEFAULT 0");
}

// Adds the time since it was counted last to each day and hour in which it passed. For the players whose
// numbers lie between the two.
void CountUntilNow(Call& call, int64_t first, int64_t last) {
    const auto row = call.db.Find(
        "SELECT min(counted), count(*) FROM here WHERE online = 1 AND player BETWEEN ? AND ?", first, last);
    if (!row.Number(1)) return;
    const int64_t from = std::max(row.Number(0), call.now - LongestGap);
    for (int64_t day = MoscowDay(from); day <= MoscowDay(call.now); day++) {
        const int64_t midnight = day * SecondsOfDay - MoscowAhead;
        call.db.Run(
            "INSERT INTO play_days(player, day, seconds) SELECT player, ?, ?4 - max(counted, ?5) FROM here "
            "WHERE online = 1 AND player BETWEEN ?2 AND ?3 AND counted < ?4 "
            "ON CONFLICT DO UPDATE SET seconds = seconds + excluded.seconds",
            day, first, last, std::min(midnight + SecondsOfDay, call.now), std::max(midnight, from));
    }
    for (int64_t hour = from / Hour; hour <= call.now / Hour; hour++)
        call.db.Run(
            "INSERT INTO online_hours(hour, seconds) SELECT ?, ifnull(sum(?4 - max(counted, ?5)), 0) FROM "
            "here WHERE online = 1 AND player BETWEEN ?2 AND ?3 AND counted < ?4 ON CONFLICT DO UPDATE SET "
            "seconds = seconds + excluded.seconds",
            hour, first, last, std::min((hour + 1) * Hour, call.now), std::max(hour * Hour, from));
    call.db.Run(
        "UPDATE accounts SET played = played + max(0, ?1 - max(counted, ?4)) FROM here "
        "WHERE here.player = accounts.id AND online = 1 AND here.player BETWEEN ?2 AND ?3",
        call.now, first, last, from);
    call.db.Run("UPDATE here SET counted = ? WHERE online = 1 AND player BETWEEN ? AND ?", call.now, first,
                last);
}

void NotePeak(Call& call) {
    call.db.Run(
        "INSERT INTO online_hours(hour, peak, peakAt) SELECT ?, count(*), ?2 FROM here WHERE online = 1 "
        "ON CONFLICT DO UPDATE SET peak = excluded.peak, peakAt = ?2 WHERE excluded.peak > peak",
        call.now / Hour, call.now);
}

// Whose phone has told of itself not long ago without a line was there all the time: some networks break each
// line soon.
void Comes(Call& call, int64_t player) {
    call.db.Run("UPDATE here SET online = 1 WHERE player = ? AND told >= ?", player,
                call.now - LongestSilence);
    CountUntilNow(call, player, player);  // a new line that takes the place of one
    const auto last = call.db.Find("SELECT counted FROM here WHERE player = ?", player);
    if (last && call.now - last.Number(0) <= BriefBreak) {
        call.db.Run("UPDATE here SET counted = ?, online = 1 WHERE player = ?", call.now, player);
    } else {
        call.db.Run("INSERT OR REPLACE INTO here(player, since, counted, online) VALUES(?1, ?2, ?2, 1)",
                    player, call.now);
        call.db.Run(
            "INSERT INTO play_days(player, day, visits) VALUES(?, ?, 1) "
            "ON CONFLICT DO UPDATE SET visits = visits + 1",
            player, MoscowDay(call.now));
    }
    NotePeak(call);
}

void Goes(Call& call, int64_t player) {
    CountUntilNow(call, player, player);
    call.db.Run("UPDATE here SET online = 0 WHERE player = ?", player);
}

void CountAll(Call& call) {
    CountUntilNow(call, 0, INT64_MAX);
    NotePeak(call);  // each hour has one
}

void CleanUp(Database& db, int64_t now) {
    db.Run("DELETE FROM play_days WHERE day < ?", MoscowDay(now) - DaysKept);
    db.Run("DELETE FROM phones_used WHERE last < ?", now - DaysKept * SecondsOfDay);
}

}  // namespace

void RememberPhone(Call& call, int64_t player, const std::string& hw, const std::string& drm) {
    const std::pair<const char*, const std::string&> seen[] = {
        {"phone", hw}, {"drm", drm}, {"address", call.http.from}};
    for (auto& [kind, id] : seen) {
        if (id.empty()) continue;
        call.db.Run(
            "INSERT INTO phones_used(player, kind, id, first, last) VALUES(?1, ?2, ?3, ?4, ?4) "
            "ON CONFLICT DO UPDATE SET last = ?4",
            player, std::string(kind), id, call.now);
        call.db.Run(
            "DELETE FROM phones_used WHERE player = ?1 AND kind = ?2 AND id NOT IN (SELECT id FROM phones_used "
            "WHERE player = ?1 AND kind = ?2 ORDER BY last DESC, id = ?3 DESC LIMIT ?4)",
            player, std::string(kind), id, MostPhones);
    }
    call.db.Run("UPDATE accounts SET appVersion = ? WHERE id = ?",
                call.http.Header("x-version").substr(0, 20), player);
}

// The first time nothing counts yet: with each login a phone tells of itself before its line is there.
void CountWithoutLine(Call& call) {
    if (call.server.Online(call.me)) return;
    Comes(call, call.me);
    call.db.Run("UPDATE here SET online = 0, told = ? WHERE player = ?", call.now, call.me);
}

bool Plays(Call& call, int64_t player) {
    return call.server.Online(player) || call.db.Find("SELECT 1 FROM here WHERE player = ? AND told >= ?",
                                                      player, call.now - LongestSilence);
}

Feature VisitsFeature() {
    return {
        .tables = Tables,
        .eachMinute = {CountAll},
        .cleanUp = {CleanUp},
        .comes = {Comes},
        .goes = {Goes},
        .sentAway = {Goes},  // the server tells nobody of the end of a line that it has closed itself
    };
}

}  // namespace Server
