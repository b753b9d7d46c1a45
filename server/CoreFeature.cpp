// What all features stand on: accounts, sessions, paid operations, the inbox.
#include "server/Features.h"

namespace Server {

void AddServiceRoutes(Routes& routes);  // version, status, operations

namespace {

// Older servers gave the lines no numbers of their own.
void NumberJournal(Database& db) {
    if (!db.Find("SELECT 1 FROM sqlite_schema WHERE name = 'journal'") ||
        db.Find("SELECT 1 FROM pragma_table_info('journal') WHERE name = 'id'"))
        return;
    Transaction all(db);
    db.Script(R"(
        CREATE TABLE numbered_journal(
            id INTEGER PRIMARY KEY, account INTEGER NOT NULL, time INTEGER NOT NULL, amount INTEGER NOT NULL,
            text TEXT NOT NULL, kind TEXT NOT NULL DEFAULT 'game');
        INSERT INTO numbered_journal(account, time, amount, text)
            SELECT account, time, amount, text FROM journal ORDER BY time;
        DROP TABLE journal;
        ALTER TABLE numbered_journal RENAME TO journal;
    )");
    all.Commit();
}

void Tables(Database& db) {
    NumberJournal(db);
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS settings(key TEXT PRIMARY KEY, value TEXT NOT NULL);
        INSERT OR IGNORE INTO settings VALUES('world', lower(hex(randomblob(8))));  -- see NMeRes

        -- device, hw and drm are hashes
        CREATE TABLE IF NOT EXISTS accounts(
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            device TEXT UNIQUE, hw TEXT NOT NULL DEFAULT '', drm TEXT NOT NULL DEFAULT '',
            first TEXT NOT NULL DEFAULT '', last TEXT NOT NULL DEFAULT '', middle TEXT NOT NULL DEFAULT '',
            region INTEGER NOT NULL DEFAULT 0, avatar INTEGER NOT NULL DEFAULT 0, photo INTEGER NOT NULL DEFAULT 0,
            terms INTEGER NOT NULL DEFAULT 0, role INTEGER NOT NULL DEFAULT 0,
            created INTEGER NOT NULL, seen INTEGER NOT NULL DEFAULT 0,
            bannedUntil INTEGER NOT NULL DEFAULT -1, banReason TEXT NOT NULL DEFAULT '',
            level INTEGER NOT NULL DEFAULT 1, netWorth INTEGER NOT NULL DEFAULT 0, carsCount INTEGER NOT NULL DEFAULT 0,
            bankruptUntil INTEGER NOT NULL DEFAULT 0, bizForm INTEGER NOT NULL DEFAULT 0,
            bizName TEXT NOT NULL DEFAULT '');

        CREATE TABLE IF NOT EXISTS sessions(
            token TEXT PRIMARY KEY, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            key BLOB NOT NULL, since INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS sessions_account ON sessions(account);

        -- hashes of keys that have come, see UseUp; for good, since an older phone's login has no date
        CREATE TABLE IF NOT EXISTS used_keys(key TEXT PRIMARY KEY) WITHOUT ROWID;

        -- paid operations by the phone's own id: applied 1, refused 0, asked about before they came -1
        CREATE TABLE IF NOT EXISTS operations(
            account INTEGER NOT NULL, op TEXT NOT NULL, answer TEXT NOT NULL, applied INTEGER NOT NULL,
            time INTEGER NOT NULL, PRIMARY KEY(account, op)) WITHOUT ROWID;

        -- claimed: when the phone took it; 0 = it waits; below 0: when he was wiped before he took it
        CREATE TABLE IF NOT EXISTS inbox(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            time INTEGER NOT NULL, amount INTEGER NOT NULL, refId INTEGER NOT NULL, kind TEXT NOT NULL,
            title TEXT NOT NULL, payload TEXT NOT NULL, claimed INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS inbox_owner ON inbox(owner, claimed);

        CREATE TABLE IF NOT EXISTS journal(  -- see Money/Activity.h
            id INTEGER PRIMARY KEY, account INTEGER NOT NULL, time INTEGER NOT NULL, amount INTEGER NOT NULL,
            text TEXT NOT NULL, kind TEXT NOT NULL DEFAULT 'game');
        -- a line that comes again is looked for whole: many may have been written in one second
        CREATE INDEX IF NOT EXISTS journal_lines ON journal(account, time, amount, text);
        DROP INDEX IF EXISTS journal_account;
    )");
    GoOnAbove(db, "inbox", 1);  // hundreds may come in one moment
    // What is needed to tell whether a player's record knows of something (Money/Missing.cpp): how far his
    // ledger was at that moment, and in which of his sessions it happened. Before this was kept: -1.
    AddColumn(db, "accounts", "seq", "INTEGER NOT NULL DEFAULT 0");    // the last money operation taken
    AddColumn(db, "accounts", "visit", "INTEGER NOT NULL DEFAULT 0");  // sessions so far
    for (auto* table : {"inbox", "operations"}) {
        AddColumn(db, table, "seq", "INTEGER NOT NULL DEFAULT -1");
        AddColumn(db, table, "visit", "INTEGER NOT NULL DEFAULT 0");
    }
    // Phones may have taken what still waits here according to a backup, and pass over it: nothing is added to
    // it any more (DeliverMore).
    db.Run(
        "UPDATE inbox SET seq = 0 WHERE id IN (SELECT inbox.id FROM accounts CROSS JOIN inbox ON owner = "
        "accounts.id AND claimed = 0 WHERE inbox.seq < 0)");
    AddColumn(db, "operations", "cost", "INTEGER NOT NULL DEFAULT 0");  // what was paid, less cashback
    // by which the phone restores what it has bought, "" = it needs not
    AddColumn(db, "operations", "recover", "TEXT NOT NULL DEFAULT ''");
    db.Script(R"(
        CREATE INDEX IF NOT EXISTS inbox_seq ON inbox(owner, seq) WHERE claimed > 0;
        CREATE INDEX IF NOT EXISTS operations_seq ON operations(account, seq) WHERE cost > 0;
    )");
    // from the shell, see Orders.cpp
    db.Script("CREATE TABLE IF NOT EXISTS orders(id INTEGER PRIMARY KEY, words TEXT NOT NULL, outcome TEXT)");
    AddColumn(db, "orders", "obeyed", "INTEGER NOT NULL DEFAULT 0");  // when
    // What is forgotten after some time is found by it.
    db.Script(R"(
        CREATE INDEX IF NOT EXISTS journal_time ON journal(time);
        CREATE INDEX IF NOT EXISTS operations_answered ON operations(time) WHERE answer != '';
        CREATE INDEX IF NOT EXISTS operations_latest ON operations(account, time) WHERE applied = 1 AND answer != '';
    )");
}

void CleanUp(Database& db, int64_t now) {
    db.Run("DELETE FROM sessions WHERE account IN (SELECT id FROM accounts WHERE seen < ?)",
           now - 60 * SecondsOfDay);
}

// That an operation was applied is never forgotten: a phone may ask after a year in a drawer. Refused and void ones
// count as not applied in any case.
void ForgetAnswers(Call& call) {
    const std::string oldest =
        "answer != '' AND time <= (SELECT max(time) FROM (SELECT time FROM operations WHERE answer != '' AND time < ? "
        "ORDER BY time LIMIT ?))";
    const int64_t since = call.now - 30 * SecondsOfDay;
    call.db.Run("DELETE FROM operations WHERE applied != 1 AND " + oldest, since, ForgottenAtOnce);
    call.db.Run("UPDATE operations SET answer = '' WHERE applied = 1 AND " + oldest, since, ForgottenAtOnce);
}

void ForgetJournal(Call& call) {
    call.db.Run("DELETE FROM journal WHERE id IN (SELECT id FROM journal WHERE time < ? LIMIT ?)",
                call.now - 90 * SecondsOfDay, ForgottenAtOnce);
}

}  // namespace

Feature CoreFeature() {
    return {
        .tables = Tables,
        .routes = {AddServiceRoutes},
        .eachSecond = {ForgetAnswers, ForgetJournal},
        .cleanUp = {CleanUp},
    };
}

}  // namespace Server
