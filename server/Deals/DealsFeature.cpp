// Deals: cars from player to player by listings, contracts and the live auction.
#include "server/Deals/Deals.h"
#include "server/Features.h"

namespace Server {

void AddMarketRoutes(Routes& routes);        // listings,
void SellTooMany(Call& call);                // of which nobody keeps more than he may,
void DropOffers(Call& call, int64_t buyer);  // for which nobody waits whose buyer can't pay,
void AddNotaryRoutes(Routes& routes);        // contracts,
void EndContracts(Call& call);               // some of which nobody signs,
void MendContracts(Call& call);              // also after a clock that was ahead,
void TellOfContracts(Call& call);            // or sees before his phone is on again,
void AddLiveRoutes(Routes& routes);          // and lots of the live auction,
void LookAtListings(Call& call);
void MendLooks(Call& call);
void EndLiveLots(Call& call);   // whose time runs out,
void MendLiveLots(Call& call);  // also after a clock that was ahead

namespace {

// Older servers did not know whose a number is: the deals tell it.
void TakeOverNumbers(Database& db) {
    if (!db.Find("SELECT 1 FROM sqlite_schema WHERE name = 'serials'")) return;
    Transaction all(db);
    db.Script(R"(
        UPDATE deals SET sn = coalesce(CAST(json_extract(car, '$.sn') AS INTEGER), 0) WHERE json_valid(car);
        INSERT INTO cars(sn, owner) SELECT sn, account FROM serials;
        INSERT INTO cars(sn, owner) SELECT sn, buyer FROM deals
            WHERE sn > 0 AND status = iif(kind = 0, 2, 1) ORDER BY closed
            ON CONFLICT DO UPDATE SET owner = excluded.owner;
        INSERT OR REPLACE INTO settings(key, value) SELECT 'old_numbers', coalesce(max(sn), 0) FROM cars;
        DROP TABLE serials;
    )");
    all.Commit();
}

// Older servers let cars wait for buyers who had deleted their accounts or whose money was frozen.
void SetFreeForSale(Database& db) {
    db.Script(R"(
        DELETE FROM personal_prices WHERE buyer NOT IN (SELECT id FROM accounts WHERE NOT frozen);
        UPDATE offers SET status = 2 WHERE status < 2 AND buyer NOT IN (SELECT id FROM accounts);
        UPDATE deals SET status = 0 WHERE kind = 0 AND status = 1 AND
            NOT EXISTS(SELECT 1 FROM offers WHERE listing = deals.id AND status = 1);
    )");
}

void Tables(Database& db) {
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
        CREATE INDEX IF NOT EXISTS reviews_author ON reviews(author);

        -- what a lot of the live auction has besides its deal; of its bids the last one leads
        CREATE TABLE IF NOT EXISTS live_lots(
            deal INTEGER PRIMARY KEY REFERENCES deals ON DELETE CASCADE, ends INTEGER NOT NULL,
            step INTEGER NOT NULL, value INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS live_bids(
            id INTEGER PRIMARY KEY AUTOINCREMENT, lot INTEGER NOT NULL REFERENCES deals ON DELETE CASCADE,
            player INTEGER NOT NULL, amount INTEGER NOT NULL, time INTEGER NOT NULL, nick TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS live_bids_lot ON live_bids(lot);

        -- serial numbers: whose the car is, and by what the phone that asked for the number called it
        CREATE TABLE IF NOT EXISTS cars(
            sn INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL, account INTEGER NOT NULL DEFAULT 0,
            car INTEGER NOT NULL DEFAULT 0, model INTEGER NOT NULL DEFAULT 0, year INTEGER NOT NULL DEFAULT 0,
            boughtAt REAL NOT NULL DEFAULT 0);
        -- what each player's phone told last of the cars that it had, under the ids that it uses
        CREATE TABLE IF NOT EXISTS cars_told(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, car INTEGER NOT NULL, sn INTEGER NOT NULL,
            model INTEGER NOT NULL, year INTEGER NOT NULL, cond INTEGER NOT NULL, pts INTEGER NOT NULL,
            PRIMARY KEY(player, car)) WITHOUT ROWID;
        -- who has sold which: a copy left with him is none of his
        CREATE TABLE IF NOT EXISTS cars_sold(
            sn INTEGER NOT NULL, seller INTEGER NOT NULL, PRIMARY KEY(sn, seller)) WITHOUT ROWID;
    )");
    AddColumn(db, "cars_told", "gold", "INTEGER NOT NULL DEFAULT 0");  // a gold edition
    AddColumn(db, "deals", "told", "INTEGER NOT NULL DEFAULT 0");  // the receiver of a contract knows of it
    AddColumn(db, "deals", "sn", "INTEGER NOT NULL DEFAULT 0");    // the car's serial number
    AddColumn(db, "deals", "stranger",
              "TEXT NOT NULL DEFAULT ''");  // which of the market's own buyers has it
    // When the next of them looks at a listing. Those that are older than this table are spread over an hour.
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS listing_looks(
            listing INTEGER PRIMARY KEY REFERENCES deals ON DELETE CASCADE, next INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS listing_looks_next ON listing_looks(next);
        INSERT INTO listing_looks(listing, next) SELECT id, strftime('%s', 'now') + abs(random() % 3600) FROM deals
            WHERE kind = 0 AND status = 0 AND NOT EXISTS(SELECT 1 FROM listing_looks);
    )");
    AddColumn(db, "listing_looks", "tooDear", "INTEGER NOT NULL DEFAULT 0");  // the last one found it so
    AddColumn(db, "listing_looks", "since", "INTEGER NOT NULL DEFAULT 0");    // when that wait began
    AddColumn(db, "cars", "item", "INTEGER NOT NULL DEFAULT 0");              // the delivery that brought it
    AddColumn(db, "cars", "was", "INTEGER NOT NULL DEFAULT 0");  // its number before a backup was put back
    AddColumn(db, "accounts", "setBack", "INTEGER NOT NULL DEFAULT 0");  // when he last kept cars after that
    db.Script("CREATE INDEX IF NOT EXISTS deals_sn ON deals(sn) WHERE sn > 0");
    db.Script(R"(
        CREATE INDEX IF NOT EXISTS cars_given ON cars(account, item, model, year, boughtAt, car);
        DROP INDEX IF EXISTS cars_account;
    )");
    // All that the marketplace looks at before it shows a listing: the rows themselves hold whole cars.
    db.Script(
        R"(CREATE INDEX IF NOT EXISTS deals_feed ON deals(created, price, region, model, year, color, mileage,
        pts, cond, seller, bumped, views, plate, title, kind, status) WHERE kind = 0 AND status = 0)");
    db.Script("CREATE INDEX IF NOT EXISTS deals_closed ON deals(closed) WHERE closed > 0 AND car != ''");
    // What has gone from player to player, for the staff
    db.Script("CREATE INDEX IF NOT EXISTS deals_done ON deals(closed) WHERE closed > 0 AND buyer > 0");
    // Older servers kept their own row of a brand's design.
    db.Script("UPDATE deals SET model = -1 WHERE kind = 0 AND status < 2 AND model >= 0 AND cm != ''");
    SetFreeForSale(db);
    TakeOverNumbers(db);
    // Nor are they given again after a power cut: waiting for the disk with each new car would cost more.
    GoOnAbove(db, "cars", 100);  // whole garages come in one moment, and players read these numbers
    GoOnAbove(db, "deals");
}

// Whose car it was, and what it cost, stays; the car itself is its buyer's. Some at a time: all wait
// meanwhile.
void ForgetSoldCars(Database& db, int64_t now) {
    db.Run(
        "UPDATE deals SET car = '' WHERE id IN (SELECT id FROM deals WHERE closed > 0 AND car != '' AND "
        "closed < ? ORDER BY closed LIMIT 1000)",
        now - 90 * SecondsOfDay);
}

}  // namespace

Feature DealsFeature() {
    return {
        .tables = Tables,
        .routes = {AddMarketRoutes, AddNotaryRoutes, AddLiveRoutes},
        .eachSecond = {EndLiveLots, TellOfContracts, LookAtListings},
        .eachMinute = {EndContracts, SellTooMany},
        .clockSetBack = {MendContracts, MendLiveLots, MendLooks},
        .cleanUp = {ForgetSoldCars},
        .leaves = {EndDealsOf, DropOffers},
        .losesAll = {EndDealsOf, DropBids},
        .frozen = {GiveBackOffered, ReturnBids, DropOffers},
    };
}

}  // namespace Server
