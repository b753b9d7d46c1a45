// Clubs: players with a common treasury.
#include "server/Clubs/Clubs.h"
#include "server/Features.h"

namespace Server {

void AddClubRoutes(Routes& routes);
// Called each second by the list below, so it has to be quick when no club's day is over.
void EndClubDays(Call& call);   // their incomes and salaries
void MendClubDays(Call& call);  // after a clock that was ahead

namespace {

// Must bear running on a database that already has these tables. "IF NOT EXISTS" then leaves them
// as they are, so a column written into the text below reaches new databases only; older ones need
// AddColumn.
void Tables(Database& db) {
    // The keys carry rules the code leans on. The player is the key of club_members, so he is in
    // one club at most; club_deeds and club_counts have no day or period in theirs, so a new one
    // overwrites the old. Deleting a club takes its rows along by cascade. In club_paid_in the
    // player refers to no account, so what he paid in outlasts him. dayEnds has no default:
    // founding a club must set it.
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS clubs(
            id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL, tag TEXT NOT NULL, about TEXT NOT NULL,
            color TEXT NOT NULL, logo INTEGER NOT NULL DEFAULT 0, joinMode INTEGER NOT NULL,
            minLevel INTEGER NOT NULL, region INTEGER NOT NULL, created INTEGER NOT NULL,
            level INTEGER NOT NULL DEFAULT 1, xp INTEGER NOT NULL DEFAULT 0, treasury INTEGER NOT NULL DEFAULT 0,
            salaries TEXT NOT NULL DEFAULT '[0,0,0,0,0]', boost REAL NOT NULL DEFAULT 1,
            boostText TEXT NOT NULL DEFAULT '', boostUntil INTEGER NOT NULL DEFAULT 0, dayEnds INTEGER NOT NULL);
        CREATE UNIQUE INDEX IF NOT EXISTS clubs_tag ON clubs(tag);
        CREATE TABLE IF NOT EXISTS club_logos(
            club INTEGER PRIMARY KEY REFERENCES clubs ON DELETE CASCADE, data BLOB NOT NULL);

        -- deposited and earned: money between the member and the treasury
        CREATE TABLE IF NOT EXISTS club_members(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
            club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE, rank INTEGER NOT NULL, joined INTEGER NOT NULL,
            contribution INTEGER NOT NULL DEFAULT 0, deposited INTEGER NOT NULL DEFAULT 0,
            earned INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS club_members_club ON club_members(club);
        CREATE TABLE IF NOT EXISTS club_requests(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE, time INTEGER NOT NULL, text TEXT NOT NULL,
            PRIMARY KEY(player, club)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS club_biz(
            club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE, type INTEGER NOT NULL, level INTEGER NOT NULL,
            earned INTEGER NOT NULL DEFAULT 0, idleUntil INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY(club, type)) WITHOUT ROWID;
        -- what counts for tasks: by each player today, in whatever club, and together in a day (0) or week (1)
        CREATE TABLE IF NOT EXISTS club_deeds(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, kind TEXT NOT NULL, day INTEGER NOT NULL,
            amount INTEGER NOT NULL, PRIMARY KEY(player, kind)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS club_counts(
            club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE, ofWeek INTEGER NOT NULL, kind TEXT NOT NULL,
            period INTEGER NOT NULL, amount INTEGER NOT NULL, PRIMARY KEY(club, ofWeek, kind)) WITHOUT ROWID;
        -- what each has paid in of the money that is there now; he may have left since
        CREATE TABLE IF NOT EXISTS club_paid_in(
            club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE, player INTEGER NOT NULL, money INTEGER NOT NULL,
            PRIMARY KEY(club, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS club_log(
            id INTEGER PRIMARY KEY AUTOINCREMENT, club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE,
            time INTEGER NOT NULL, kind TEXT NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS club_log_club ON club_log(club);
        -- lines of the log that sum up a day
        CREATE TABLE IF NOT EXISTS club_sums(
            club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE, kind TEXT NOT NULL, day INTEGER NOT NULL,
            amount INTEGER NOT NULL, line INTEGER NOT NULL, PRIMARY KEY(club, kind)) WITHOUT ROWID;
    )");
    // SQLite adds a NOT NULL column only with a default that isn't null; clubs that were there
    // before start from 0.
    AddColumn(db, "clubs", "logoCount", "INTEGER NOT NULL DEFAULT 0");  // the newest logo's version
}

void CleanUp(Database& db, int64_t now) {
    // A line exactly 90 days old still stays. The ids of club_log are AUTOINCREMENT and not given
    // again, so a number kept elsewhere can't come to mean a newer line.
    db.Run("DELETE FROM club_log WHERE time < ?", now - 90 * SecondsOfDay);
}

}  // namespace

// The fields must stand in the order in which Feature declares them. LeaveClub is needed besides
// the cascades: deleting an account would by itself remove only the membership, and a club whose
// last member went would remain with nobody in it.
Feature ClubsFeature() {
    return {
        .tables = Tables,
        .routes = {AddClubRoutes},
        .eachSecond = {EndClubDays},
        .clockSetBack = {MendClubDays},
        .cleanUp = {CleanUp},
        .leaves = {LeaveClub},
    };
}

}  // namespace Server
