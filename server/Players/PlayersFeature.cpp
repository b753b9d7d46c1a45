// Players: their accounts, cards, names, photos, SIM cards, and the copies of their records.
#include "server/Features.h"

namespace Server {

void AddAccountRoutes(Routes& routes);  // logins, the own card, snapshots
void AddLoginRoutes(Routes& routes);    // logins with a password
void AddPlayerRoutes(Routes& routes);   // profiles, search, rankings
void AddSocialRoutes(Routes& routes);   // contacts, blocked players, dialogs
void AddSimRoutes(Routes& routes);      // SIM cards and phone numbers
void AddPhotoRoutes(Routes& routes);
void AddJailRoutes(Routes& routes);
void AddSaveRoutes(Routes& routes);  // copies of the players' records

namespace {

// How many cars and premises each has, and their worth: for whoever counts thousands of players. Written down
// with each garage that a phone tells of; those from before are counted when the server starts.
void AddGarageSums(Database& db) {
    auto sumsOf = [](const std::string& account, const std::string& garage) {
        const auto things = "iif(" + garage + " = '', '{}', " + garage + ")";
        auto sum = [&](const std::string& list, const std::string& what) {
            return ", (SELECT " + what + " FROM json_each(" + things + ", '$." + list + "'))";
        };
        auto worth = [&](const std::string& list,
                         const std::string& price) {  // whatever a forged phone tells
            return sum(list, "CAST(max(-1e14, min(1e14, total(value ->> '" + price + "'))) AS INTEGER)");
        };
        return "INSERT OR REPLACE INTO garage_sums SELECT " + account + sum("cars", "count(*)") +
               worth("cars", "value") + sum("propList", "count(*)") + worth("propList", "price");
    };
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS garage_sums(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, cars INTEGER NOT NULL,
            carsValue INTEGER NOT NULL, props INTEGER NOT NULL, propsValue INTEGER NOT NULL))");
    db.Script("DROP TRIGGER IF EXISTS garage_told");  // an older one may count in another way
    db.Script(("CREATE TRIGGER garage_told AFTER UPDATE OF garage ON papers BEGIN " +
               sumsOf("new.account", "new.garage") + "; END")
                  .c_str());
    db.Run(sumsOf("account", "garage") +
           " FROM papers WHERE account NOT IN (SELECT player FROM garage_sums) AND garage != ''");
}

void Tables(Database& db) {
    AddColumn(db, "accounts", "search", "TEXT NOT NULL DEFAULT ''");  // nick and name in small letters
    AddColumn(db, "accounts", "jailUntil", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "jailWhy", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "vipUntil", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "deals", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "ratingSum", "INTEGER NOT NULL DEFAULT 0");  // stars of all reviews
    AddColumn(db, "accounts", "ratingCount", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "bp", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "contactsOnly", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "frozen", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "frozenWhy", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "summonedBy", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "summonWhy", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "renamed", "INTEGER NOT NULL DEFAULT 0");    // when the nick last changed
    AddColumn(db, "accounts", "bizIncome", "INTEGER NOT NULL DEFAULT 0");  // of the own company, an hour's
    AddColumn(db, "accounts", "restored", "INTEGER NOT NULL DEFAULT 0");   // when the staff gave back a copy
    db.Script(R"(
        -- long texts live apart from the accounts, which are searched and sorted
        CREATE TABLE IF NOT EXISTS papers(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
            docs TEXT NOT NULL DEFAULT '', garage TEXT NOT NULL DEFAULT '');

        -- devices whose account has gone, and what their phones are told: "deleted"
        CREATE TABLE IF NOT EXISTS left_devices(device TEXT PRIMARY KEY, why TEXT NOT NULL) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS banned_devices(device TEXT PRIMARY KEY) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS models_owned(
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, model INTEGER NOT NULL,
            PRIMARY KEY(account, model)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS showrooms(  -- regions where he has premises for selling cars
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, region INTEGER NOT NULL,
            PRIMARY KEY(player, region)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS counters(
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, kind TEXT NOT NULL,
            amount INTEGER NOT NULL, PRIMARY KEY(account, kind)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS sims(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            number TEXT NOT NULL UNIQUE, op TEXT NOT NULL, created INTEGER NOT NULL, main INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS sims_owner ON sims(owner);
    )");
    AddColumn(db, "counters", "report", "INTEGER NOT NULL DEFAULT 0");  // the last one's number
    AddColumn(db, "accounts", "login", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "password", "TEXT NOT NULL DEFAULT ''");  // a salted hash, "" = none
    AddColumn(db, "accounts", "photoCount", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "code", "TEXT NOT NULL DEFAULT ''");  // a hash: of the staff, for one login
    AddColumn(db, "accounts", "codeUntil", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "codeTemporary", "INTEGER NOT NULL DEFAULT 0");  // 1 = temporary, 2 = his own
    AddColumn(db, "accounts", "safe", "INTEGER NOT NULL DEFAULT 0");           // money in it
    AddColumn(db, "accounts", "codeDevice",
              "TEXT NOT NULL DEFAULT ''");  // the only one it still opens it for
    db.Script(R"(
        CREATE UNIQUE INDEX IF NOT EXISTS accounts_login ON accounts(login COLLATE NOCASE) WHERE login != '';
        CREATE INDEX IF NOT EXISTS accounts_hw ON accounts(hw);
        CREATE INDEX IF NOT EXISTS accounts_seen ON accounts(seen);
        CREATE INDEX IF NOT EXISTS accounts_vip ON accounts(vipUntil) WHERE vipUntil > 0;

        -- installations whose account was opened on another phone
        CREATE TABLE IF NOT EXISTS moved_devices(
            device TEXT PRIMARY KEY, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS saves(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
            at INTEGER NOT NULL, level INTEGER NOT NULL, data TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS old_saves(
            id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            at INTEGER NOT NULL, level INTEGER NOT NULL, data TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS saves_undone(  -- old ones that the staff has put another copy in the place of
            copy INTEGER PRIMARY KEY REFERENCES old_saves ON DELETE CASCADE, at INTEGER NOT NULL);
        DROP INDEX IF EXISTS old_saves_account;  -- it had no lengths: whoever asked for them read all copies
        CREATE INDEX IF NOT EXISTS old_saves_sizes ON old_saves(account, at, level, length(data));

        CREATE TABLE IF NOT EXISTS forbidden_photos(  -- deleted by the staff
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, hash TEXT NOT NULL,
            PRIMARY KEY(account, hash)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS photos(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, data BLOB NOT NULL);
    )");
    for (auto* table : {"saves", "old_saves"})
        AddColumn(db, table, "head", "TEXT NOT NULL DEFAULT ''");  // SaveHead
    AddGarageSums(db);
}

}  // namespace

Feature PlayersFeature() {
    return {
        .tables = Tables,
        .routes = {AddAccountRoutes, AddLoginRoutes, AddPlayerRoutes, AddSocialRoutes, AddSimRoutes,
                   AddPhotoRoutes, AddSaveRoutes, AddJailRoutes},
    };
}

}  // namespace Server
