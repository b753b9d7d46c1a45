/*
 * Creates the server's basic SQLite tables and brings older databases up to the same shape.
 * CreateTables runs the script for the core tables, accounts above all, then hands the same
 * Database to six helpers, one for each area such as chat, saves, trade or clubs. It can run again
 * on a filled database, since each CREATE says IF NOT EXISTS and AddColumn looks before it alters.
 * For the same reason a changed column list in a script does not reach a table that stands
 * already: a new column for it must go through AddColumn.
 */
#include "server/Schema.h"

namespace Server {
namespace {

// A column that an older server did not have yet.
void AddColumn(Database& db, const std::string& table, const std::string& name, const std::string& kind) {
    // SQLite has no ADD COLUMN IF NOT EXISTS, and adding a column twice is an error, so the
    // table's own column list is asked first. This comparison minds case while SQLite's column
    // names do not: asking for "Login" where "login" stands would find nothing, and the ALTER
    // would then fail.
    if (db.Find("SELECT 1 FROM pragma_table_info(?) WHERE name = ?", table, name)) return;
    // Names and types cannot be bound as parameters, so the statement is put together from text;
    // the callers pass literals. A kind with NOT NULL needs a default other than NULL, or SQLite
    // refuses the column. The table must exist by now: for an unknown one the lookup above finds
    // no row and the ALTER fails.
    db.Script(("ALTER TABLE " + table + " ADD COLUMN " + name + " " + kind).c_str());
}

// Needs accounts to exist. Rows that are already there take each default at once, so a default has
// to suit a player who has not touched the feature yet, as 0 and '' do here.
void AddPlayerTables(Database& db) {
    AddColumn(db, "accounts", "search", "TEXT NOT NULL DEFAULT ''");  // nick and name in small letters
    AddColumn(db, "accounts", "jailUntil", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "jailWhy", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "vipUntil", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "deals", "INTEGER NOT NULL DEFAULT 0");
    // Sum and count are kept instead of a mean: a new review of 4 stars turns 10 over 2 into 14
    // over 3 without reading the others again. Both start at 0, so a mean needs a check for that
    // first.
    AddColumn(db, "accounts", "ratingSum", "INTEGER NOT NULL DEFAULT 0");  // stars of all reviews
    AddColumn(db, "accounts", "ratingCount", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "bp", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "contactsOnly", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "frozen", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "frozenWhy", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "summonedBy", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "summonWhy", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "renamed", "INTEGER NOT NULL DEFAULT 0");  // when the nick last changed
    // Deleting an account takes along its rows in the tables that say ON DELETE CASCADE, which
    // SQLite does only while foreign_keys is on for the connection. left_devices, banned_devices
    // and transfers have no such link and outlast the account. SQLite makes no index for a
    // referencing column by itself: sims_owner serves that deletion as well as lookups by owner,
    // while models_owned and counters have account first in their key. The two indexes on
    // transfers give one player's sent or received rows by time without a sort.
    db.Script(R"(
        -- long texts live apart from the accounts, which are searched and sorted
        CREATE TABLE IF NOT EXISTS papers(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
            docs TEXT NOT NULL DEFAULT '', garage TEXT NOT NULL DEFAULT '');

        -- devices whose account has gone, and what their phones are told: "deleted" or "moved"
        CREATE TABLE IF NOT EXISTS left_devices(device TEXT PRIMARY KEY, why TEXT NOT NULL) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS banned_devices(device TEXT PRIMARY KEY) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS models_owned(
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, model INTEGER NOT NULL,
            PRIMARY KEY(account, model)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS counters(
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, kind TEXT NOT NULL,
            amount INTEGER NOT NULL, PRIMARY KEY(account, kind)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS sims(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            number TEXT NOT NULL UNIQUE, op TEXT NOT NULL, created INTEGER NOT NULL, main INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS sims_owner ON sims(owner);

        -- names and numbers as they were then; accounts that are gone leave their transfers to the others
        CREATE TABLE IF NOT EXISTS transfers(
            id INTEGER PRIMARY KEY AUTOINCREMENT, sender INTEGER NOT NULL, receiver INTEGER NOT NULL,
            amount INTEGER NOT NULL, time INTEGER NOT NULL, fromName TEXT NOT NULL, fromPhone TEXT NOT NULL,
            toName TEXT NOT NULL, toPhone TEXT NOT NULL, comment TEXT NOT NULL, kind TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS transfers_sender ON transfers(sender, time);
        CREATE INDEX IF NOT EXISTS transfers_receiver ON transfers(receiver, time);
    )");
}

void AddTalkTables(Database& db) {
    // messages_lid keeps a message that is sent again from standing twice: sender 7 with lid "a1"
    // gets one row, and a second insert of that pair breaks the index. Rows with an empty lid are
    // outside it and may repeat. Once a message is deleted its row no longer guards the lid, hence
    // deleted_messages with the same pair as key. In members, cleared is a message id; ids start
    // at 1, so the default 0 clears nothing. requests_fingerprint allows many NULLs, which SQLite
    // holds to be distinct, but any other value once.
    db.Script(R"(
        -- contacts and blocked players
        CREATE TABLE IF NOT EXISTS social(
            owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            other INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            blocked INTEGER NOT NULL, PRIMARY KEY(owner, other)) WITHOUT ROWID;

        -- body is the message as JSON, without what is looked up anew: the sender's name and look
        CREATE TABLE IF NOT EXISTS messages(
            id INTEGER PRIMARY KEY AUTOINCREMENT, channel TEXT NOT NULL, sender INTEGER NOT NULL,
            time INTEGER NOT NULL, lid TEXT NOT NULL, body TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS messages_channel ON messages(channel, id);
        CREATE UNIQUE INDEX IF NOT EXISTS messages_lid ON messages(sender, lid) WHERE lid != '';

        -- deleted ones: a phone that missed the answer may send them once more
        CREATE TABLE IF NOT EXISTS deleted_messages(
            sender INTEGER NOT NULL, lid TEXT NOT NULL, PRIMARY KEY(sender, lid)) WITHOUT ROWID;

        -- who takes part in a private channel, and up to which message a player has cleared one for himself
        CREATE TABLE IF NOT EXISTS members(
            channel TEXT NOT NULL, player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            cleared INTEGER NOT NULL DEFAULT 0, PRIMARY KEY(channel, player)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS members_player ON members(player);

        CREATE TABLE IF NOT EXISTS chat_groups(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL, creator INTEGER NOT NULL,
            created INTEGER NOT NULL, title TEXT NOT NULL, av INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS group_admins(
            grp INTEGER NOT NULL REFERENCES chat_groups ON DELETE CASCADE,
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, PRIMARY KEY(grp, player)) WITHOUT ROWID;

        -- requests for the staff: reports of problems, messages and players
        CREATE TABLE IF NOT EXISTS requests(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, time INTEGER NOT NULL,
            kind TEXT NOT NULL, text TEXT NOT NULL, about INTEGER NOT NULL DEFAULT 0,
            channel TEXT NOT NULL DEFAULT '', conversation TEXT NOT NULL DEFAULT '',
            diag TEXT NOT NULL DEFAULT '', logs TEXT NOT NULL DEFAULT '',
            fingerprint TEXT, answered INTEGER NOT NULL DEFAULT 0);
        CREATE UNIQUE INDEX IF NOT EXISTS requests_fingerprint ON requests(fingerprint);
    )");
}

// The columns come before the script because it builds an index on login; on a database without
// that column it would fail.
void AddSaveTables(Database& db) {
    // Existing accounts all get the same '' here. A plain unique index would not allow that, so
    // accounts_login leaves empty logins out.
    AddColumn(db, "accounts", "login", "TEXT NOT NULL DEFAULT ''");
    AddColumn(db, "accounts", "password", "TEXT NOT NULL DEFAULT ''");  // a salted hash, "" = none
    AddColumn(db, "accounts", "photoCount", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "seq", "INTEGER NOT NULL DEFAULT 0");  // the last money operation taken
    AddColumn(db, "accounts", "money", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "walletTag", "INTEGER NOT NULL DEFAULT 0");  // of the last answer about it
    AddColumn(db, "accounts", "code", "TEXT NOT NULL DEFAULT ''");  // a hash: of the staff, for one login
    AddColumn(db, "accounts", "codeUntil", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "codeDevice",
              "TEXT NOT NULL DEFAULT ''");  // the only one it still opens it for
    // NOCASE folds only A to Z: "Ivan" and "IVAN" collide in accounts_login, while Cyrillic
    // letters in two cases do not. accounts_hw is not unique, so several accounts may share a
    // value. saves holds one row per account, old_saves any number. With (account, op) as its key,
    // ledger cannot book an operation twice for one account. serials gives each pair of account
    // and car one sn, and AUTOINCREMENT does not hand out a number again after its row is deleted;
    // that matters to cars_sold, which holds sn without a reference.
    db.Script(R"(
        CREATE UNIQUE INDEX IF NOT EXISTS accounts_login ON accounts(login COLLATE NOCASE) WHERE login != '';
        CREATE INDEX IF NOT EXISTS accounts_hw ON accounts(hw);

        -- installations whose account was opened on another phone
        CREATE TABLE IF NOT EXISTS moved_devices(
            device TEXT PRIMARY KEY, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS saves(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
            at INTEGER NOT NULL, level INTEGER NOT NULL, data TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS old_saves(
            id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            at INTEGER NOT NULL, level INTEGER NOT NULL, data TEXT NOT NULL);

        CREATE TABLE IF NOT EXISTS photos(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, data BLOB NOT NULL);

        CREATE TABLE IF NOT EXISTS ledger(
            account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, op INTEGER NOT NULL, title TEXT NOT NULL,
            amount INTEGER NOT NULL, time INTEGER NOT NULL, PRIMARY KEY(account, op)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS serials(
            sn INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL, car INTEGER NOT NULL, UNIQUE(account, car));
        -- who has sold which: a copy left with him is none of his
        CREATE TABLE IF NOT EXISTS cars_sold(
            sn INTEGER NOT NULL, seller INTEGER NOT NULL, PRIMARY KEY(sn, seller)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS gifts(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, silver INTEGER NOT NULL,
            gold INTEGER NOT NULL);
        -- money that a phone is told to take away; tag: of the answer that last told it
        CREATE TABLE IF NOT EXISTS corrections(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, amount INTEGER NOT NULL,
            held INTEGER NOT NULL, note TEXT NOT NULL, tag INTEGER NOT NULL DEFAULT 0);
    )");
}

void AddLotTables(Database& db) {
    // lots_ends has kind first, so the lots of one kind can be read by their end within the index.
    // A deleted lot takes its bids and comments along, found through the indexes on lot. player
    // has no reference in either table and nick is stored beside it, so a row can still show who
    // wrote it after the account is gone.
    db.Script(R"(
        -- owner: the only player who sees the lot, 0 = all; maker: whose phone made it
        CREATE TABLE IF NOT EXISTS lots(
            id INTEGER PRIMARY KEY AUTOINCREMENT, kind INTEGER NOT NULL, created INTEGER NOT NULL, ends INTEGER NOT NULL,
            leader INTEGER NOT NULL DEFAULT 0, leaderNick TEXT NOT NULL DEFAULT '', current INTEGER NOT NULL,
            start INTEGER NOT NULL, step INTEGER NOT NULL, buyNow INTEGER NOT NULL, botMax INTEGER NOT NULL,
            bids INTEGER NOT NULL DEFAULT 0, region INTEGER NOT NULL, pub TEXT NOT NULL, secret TEXT NOT NULL,
            result TEXT NOT NULL DEFAULT '', finished INTEGER NOT NULL DEFAULT 0, owner INTEGER NOT NULL,
            maker INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS lots_ends ON lots(kind, ends);
        CREATE TABLE IF NOT EXISTS lot_bids(
            id INTEGER PRIMARY KEY AUTOINCREMENT, lot INTEGER NOT NULL REFERENCES lots ON DELETE CASCADE,
            player INTEGER NOT NULL, amount INTEGER NOT NULL, time INTEGER NOT NULL, nick TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS lot_bids_lot ON lot_bids(lot);
        CREATE TABLE IF NOT EXISTS lot_comments(
            id INTEGER PRIMARY KEY AUTOINCREMENT, lot INTEGER NOT NULL REFERENCES lots ON DELETE CASCADE,
            player INTEGER NOT NULL, time INTEGER NOT NULL, nick TEXT NOT NULL, text TEXT NOT NULL,
            avatar INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS lot_comments_lot ON lot_comments(lot);
    )");
    // Stands after the script because a new database has no lots before it. Lots made earlier get
    // 0, a time before any present one.
    AddColumn(db, "lots", "nextBot", "INTEGER NOT NULL DEFAULT 0");  // when a bot looks at it again
}

// The table deals carries three sorts of trade, told apart by kind, so a query that leaves kind
// out mixes listings with contracts and auction lots.
void AddTradeTables(Database& db) {
    // Keys set the limits here: one personal price per buyer and listing, one row in favourites
    // and in views per player and listing, one review per author and listing. reviews.listing is
    // no reference, so a review stays when the deal is deleted. live_bids refers to deals and not
    // to live_lots, so deleting a live_lots row alone leaves the bids. plate_lots_key covers only
    // rows with status 0, which a new row has by default: a plate may have many older lots, but a
    // second one with status 0 for the same key fails.
    db.Script(R"(
        -- listings 0, notary contracts 1, lots of the live auction 2; see Deals.h
        CREATE TABLE IF NOT EXISTS deals(
            id INTEGER PRIMARY KEY AUTOINCREMENT, kind INTEGER NOT NULL, status INTEGER NOT NULL DEFAULT 0,
            seller INTEGER NOT NULL, buyer INTEGER NOT NULL, price INTEGER NOT NULL,
            dealPrice INTEGER NOT NULL DEFAULT 0, fee INTEGER NOT NULL, created INTEGER NOT NULL,
            closed INTEGER NOT NULL DEFAULT 0, region INTEGER NOT NULL, model INTEGER NOT NULL, year INTEGER NOT NULL,
            color INTEGER NOT NULL, mileage INTEGER NOT NULL, pts INTEGER NOT NULL, views INTEGER NOT NULL DEFAULT 0,
            cond REAL NOT NULL, bumped INTEGER NOT NULL DEFAULT 0, title TEXT NOT NULL, plate TEXT NOT NULL,
            car TEXT NOT NULL, text TEXT NOT NULL, cm TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS deals_seller ON deals(seller, kind, status);
        CREATE INDEX IF NOT EXISTS deals_buyer ON deals(buyer, kind, status);
        CREATE INDEX IF NOT EXISTS deals_open ON deals(kind, status, created);
        CREATE TABLE IF NOT EXISTS offers(
            id INTEGER PRIMARY KEY AUTOINCREMENT, listing INTEGER NOT NULL REFERENCES deals ON DELETE CASCADE,
            buyer INTEGER NOT NULL, price INTEGER NOT NULL, time INTEGER NOT NULL, status INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS offers_listing ON offers(listing);
        CREATE INDEX IF NOT EXISTS offers_buyer ON offers(buyer);
        CREATE TABLE IF NOT EXISTS personal_prices(
            listing INTEGER NOT NULL REFERENCES deals ON DELETE CASCADE, buyer INTEGER NOT NULL,
            price INTEGER NOT NULL, time INTEGER NOT NULL, PRIMARY KEY(listing, buyer)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS favourites(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            listing INTEGER NOT NULL REFERENCES deals ON DELETE CASCADE, PRIMARY KEY(listing, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS views(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            listing INTEGER NOT NULL REFERENCES deals ON DELETE CASCADE, PRIMARY KEY(listing, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS reviews(
            id INTEGER PRIMARY KEY AUTOINCREMENT, author INTEGER NOT NULL,
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, listing INTEGER NOT NULL,
            stars INTEGER NOT NULL, text TEXT NOT NULL, time INTEGER NOT NULL, UNIQUE(listing, author));
        CREATE INDEX IF NOT EXISTS reviews_player ON reviews(player);

        -- what a lot of the live auction has besides its deal; of its bids the last one leads
        CREATE TABLE IF NOT EXISTS live_lots(
            deal INTEGER PRIMARY KEY REFERENCES deals ON DELETE CASCADE, ends INTEGER NOT NULL,
            step INTEGER NOT NULL, value INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS live_bids(
            id INTEGER PRIMARY KEY AUTOINCREMENT, lot INTEGER NOT NULL REFERENCES deals ON DELETE CASCADE,
            player INTEGER NOT NULL, amount INTEGER NOT NULL, time INTEGER NOT NULL, nick TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS live_bids_lot ON live_bids(lot);

        -- plates by their registry key. `until`: held for an owner who has not reported it yet; 0 = he has.
        -- `missing`: since when he does not any more. `bought`: his for ever.
        CREATE TABLE IF NOT EXISTS plates(
            key TEXT PRIMARY KEY, owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            until INTEGER NOT NULL, missing INTEGER NOT NULL DEFAULT 0, bought INTEGER NOT NULL DEFAULT 0)
            WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS plates_owner ON plates(owner);
        -- plates that players sell to one another; the states are those of NPlateLot
        CREATE TABLE IF NOT EXISTS plate_lots(
            id INTEGER PRIMARY KEY AUTOINCREMENT, seller INTEGER NOT NULL, buyer INTEGER NOT NULL DEFAULT 0,
            key TEXT NOT NULL, num TEXT NOT NULL, reg TEXT NOT NULL, price INTEGER NOT NULL,
            time INTEGER NOT NULL, closed INTEGER NOT NULL DEFAULT 0, status INTEGER NOT NULL DEFAULT 0);
        CREATE UNIQUE INDEX IF NOT EXISTS plate_lots_key ON plate_lots(key) WHERE status = 0;
        CREATE INDEX IF NOT EXISTS plate_lots_open ON plate_lots(status, time);
        CREATE INDEX IF NOT EXISTS plate_lots_seller ON plate_lots(seller, status);
        CREATE TABLE IF NOT EXISTS antibot(
            account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, since INTEGER NOT NULL,
            last INTEGER NOT NULL, code TEXT NOT NULL DEFAULT '', left INTEGER NOT NULL DEFAULT 3,
            blockUntil INTEGER NOT NULL DEFAULT 0);
    )");
    // Deals that exist already start with 0, as not yet told, whatever their kind.
    AddColumn(db, "deals", "told", "INTEGER NOT NULL DEFAULT 0");  // the receiver of a contract knows of it
}

// Deleting a club clears its logo, members, requests, businesses, counts and log by cascade.
// club_deeds and club_notes hang on the player instead and stay.
void AddClubTables(Database& db) {
    // club_members has player alone as key, so a player is in one club at most; club_requests has
    // both, so he can ask several clubs, each once. club_deeds has no day in its key: there is one
    // row per player and kind, and day says which day the amount belongs to. On a new day the
    // amount has to be replaced, not added to. period in club_counts works the same way, with
    // separate rows for day and week under ofWeek. clubs_tag compares exactly, so "abc" and "ABC"
    // are two tags.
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
        CREATE TABLE IF NOT EXISTS club_log(
            id INTEGER PRIMARY KEY AUTOINCREMENT, club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE,
            time INTEGER NOT NULL, kind TEXT NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS club_log_club ON club_log(club);
        -- lines of the log that sum up a day
        CREATE TABLE IF NOT EXISTS club_sums(
            club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE, kind TEXT NOT NULL, day INTEGER NOT NULL,
            amount INTEGER NOT NULL, line INTEGER NOT NULL, PRIMARY KEY(club, kind)) WITHOUT ROWID;
        -- for players who were away
        CREATE TABLE IF NOT EXISTS club_notes(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            title TEXT NOT NULL, text TEXT NOT NULL);
    )");
    AddColumn(db, "clubs", "logoCount", "INTEGER NOT NULL DEFAULT 0");  // the newest logo's version
}

}  // namespace

// The core tables come first because AddPlayerTables and AddSaveTables alter accounts. Renaming or
// removing something in a script changes new databases only, and old ones would then differ from
// them.
void CreateTables(Database& db) {
    // accounts.id uses AUTOINCREMENT, so the id of a deleted account is not given to a new player.
    // This matters to transfers, journal and operations, which keep ids without a reference.
    // device is unique, yet any number of accounts may have NULL there. operations is keyed by
    // account and op together, so two accounts can use the same op. journal has no key and takes
    // equal lines.
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS settings(key TEXT PRIMARY KEY, value TEXT NOT NULL);

        -- device, login and password are hashes or public names, never what the player typed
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

        -- paid operations by the phone's own id: applied 1, refused 0, asked about before they came -1
        CREATE TABLE IF NOT EXISTS operations(
            account INTEGER NOT NULL, op TEXT NOT NULL, answer TEXT NOT NULL, applied INTEGER NOT NULL,
            time INTEGER NOT NULL, PRIMARY KEY(account, op)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS inbox(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            time INTEGER NOT NULL, amount INTEGER NOT NULL, refId INTEGER NOT NULL, kind TEXT NOT NULL,
            title TEXT NOT NULL, payload TEXT NOT NULL, claimed INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS inbox_owner ON inbox(owner, claimed);

        CREATE TABLE IF NOT EXISTS journal(
            account INTEGER NOT NULL, time INTEGER NOT NULL, amount INTEGER NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS journal_account ON journal(account, time);
    )");
    // from the shell, see Orders.cpp
    db.Script("CREATE TABLE IF NOT EXISTS orders(id INTEGER PRIMARY KEY, words TEXT NOT NULL, outcome TEXT)");
    // The helpers could change places among themselves: each refers only to accounts and its own
    // tables, and alters only accounts or a table it has just made.
    AddPlayerTables(db);
    AddTalkTables(db);
    AddSaveTables(db);
    AddLotTables(db);
    AddTradeTables(db);
    AddClubTables(db);
}

}  // namespace Server
