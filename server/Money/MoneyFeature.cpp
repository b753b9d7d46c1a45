// Money: the ledger of the players' money, transfers between them, and what the server sends them.
#include "server/Features.h"

namespace Server {

// These are declared here and not in a header, so a signature changed where the function is
// defined shows up only when linking.
void AddInboxRoutes(Routes& routes);
void AddTransferRoutes(Routes& routes);  // money between players
void AddWalletRoutes(Routes& routes);    // the ledger of the players' money

namespace {

// It can run on a database that has all this already: tables and indexes are made only where they
// are wanting, and the move from corrections finds nothing the second time. The last index is on
// inbox, which isn't made here and has to exist before.
void Tables(Database& db) {
    // SQLite adds a NOT NULL column to a table with rows only when it has a default, so older
    // accounts start at 0.
    AddColumn(db, "accounts", "money", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "walletTag", "INTEGER NOT NULL DEFAULT 0");  // of the last answer about it
    AddColumn(db, "accounts", "ahead", "INTEGER NOT NULL DEFAULT 0");      // see Missing.h
    // Corrections with a tag were told to a phone already and move to corrected. They are copied
    // before they are deleted, and OR IGNORE keeps a row that is there with the same account and
    // tag. Those with tag 0 stay until Correct in WalletRoutes.cpp gives them one.
    db.Script(R"(
        -- names and numbers as they were then; accounts that are gone leave their transfers to the others
        CREATE TABLE IF NOT EXISTS transfers(
            id INTEGER PRIMARY KEY AUTOINCREMENT, sender INTEGER NOT NULL, receiver INTEGER NOT NULL,
            amount INTEGER NOT NULL, time INTEGER NOT NULL, fromName TEXT NOT NULL, fromPhone TEXT NOT NULL,
            toName TEXT NOT NULL, toPhone TEXT NOT NULL, comment TEXT NOT NULL, kind TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS transfers_sender ON transfers(sender, time);
        CREATE INDEX IF NOT EXISTS transfers_receiver ON transfers(receiver, time);
        CREATE INDEX IF NOT EXISTS transfers_time ON transfers(time);

        CREATE TABLE IF NOT EXISTS ledger(
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, op INTEGER NOT NULL, title TEXT NOT NULL,
            amount INTEGER NOT NULL, time INTEGER NOT NULL, PRIMARY KEY(account, op)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS gifts(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, silver INTEGER NOT NULL,
            gold INTEGER NOT NULL);
        -- money that a phone is to take away, and has not been told of
        CREATE TABLE IF NOT EXISTS corrections(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, amount INTEGER NOT NULL,
            held INTEGER NOT NULL, note TEXT NOT NULL, tag INTEGER NOT NULL DEFAULT 0);
        -- and what it was told, in the answer with that tag; see WalletRoutes.cpp
        CREATE TABLE IF NOT EXISTS corrected(
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, tag INTEGER NOT NULL,
            amount INTEGER NOT NULL, held INTEGER NOT NULL, note TEXT NOT NULL, taken INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY(account, tag)) WITHOUT ROWID;
        INSERT OR IGNORE INTO corrected(account, tag, amount, held, note)
            SELECT account, tag, amount, held, note FROM corrections WHERE tag > 0;
        DELETE FROM corrections WHERE tag > 0;

        -- what is forgotten after some time is found by it
        CREATE INDEX IF NOT EXISTS ledger_time ON ledger(time);
        -- the few among millions that the owner may pay back
        CREATE INDEX IF NOT EXISTS ledger_corrections ON ledger(time) WHERE title GLOB 'Корректировка баланса*';
        CREATE INDEX IF NOT EXISTS inbox_taken ON inbox(claimed) WHERE claimed > 0 AND payload != '';
    )");
}

// Whoever has sent his record a day after he took an item will not ask for it again. Some at a time: all wait
// meanwhile.
void ForgetTakenItems(Database& db, int64_t now) {
    // Only the payload goes; the row stays and still tells that the item was claimed. An item
    // claimed on day 0 is emptied after day 90, and only if the owner's save is from later than
    // day 1. An emptied one no longer matches, so the next run goes on with others.
    db.Run(
        "UPDATE inbox SET payload = '' WHERE id IN (SELECT inbox.id FROM inbox JOIN saves ON account = owner "
        "WHERE claimed > 0 AND payload != '' AND claimed < ? AND saves.at > claimed + ? LIMIT 1000)",
        now - 90 * SecondsOfDay, SecondsOfDay);
}

// The time is that of the server when it received the operation, as Keep writes it. The table has
// no rowid, so rows are picked by their whole key, account and op. What is above the limit waits
// for the next second.
void ForgetLedger(Call& call) {
    call.db.Run(
        "DELETE FROM ledger WHERE (account, op) IN (SELECT account, op FROM ledger WHERE time < ? LIMIT ?)",
        call.now - 90 * SecondsOfDay, ForgottenAtOnce);
}

}  // namespace

// The two kinds of forgetting have different signatures: what runs each second gets a Call, while
// the clean-up gets only the database and the time.
Feature MoneyFeature() {
    return {
        .tables = Tables,
        .routes = {AddInboxRoutes, AddTransferRoutes, AddWalletRoutes},
        .eachSecond = {ForgetLedger},
        .cleanUp = {ForgetTakenItems},
    };
}

}  // namespace Server
