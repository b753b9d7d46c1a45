// Plates: the registry, and what players sell of it to one another.
#include "server/Features.h"

namespace Server {

void AddPlateRoutes(Routes& routes);
void AddPlateMarketRoutes(Routes& routes);
void ReturnOldPlates(Call& call);                   // that nobody has bought
void GiveBackPlatesOf(Call& call, int64_t seller);  // to his inbox

namespace {

void Tables(Database& db) {
    db.Script(R"(
        -- plates by their registry key. `until`: it waits for its owner; 0 = his phone has it. `missing`: since
        -- when that one does not say so. `bought`: his for ever.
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
    GoOnAbove(db, "plate_lots");
    // Who had it on his phone after a backup was put back that knows nothing of that
    AddColumn(db, "plates", "claim", "INTEGER NOT NULL DEFAULT 0");
    // Older servers held what they had granted for two minutes.
    db.Script(R"(
        UPDATE plates SET missing = until, until = 0
            WHERE until BETWEEN 1 AND CAST(strftime('%s', 'now') AS INTEGER) + 86400;
    )");
    // Older servers promised plates with cars that were not their sellers'.
    db.Script(R"(
        UPDATE deals SET plate = '' WHERE kind IN (0, 1, 2) AND status <= (kind = 0) AND plate != '' AND (
            EXISTS (SELECT 1 FROM plates WHERE key = replace(deals.plate, ' ', '|') AND owner != seller) OR
            EXISTS (SELECT 1 FROM plate_lots WHERE key = replace(deals.plate, ' ', '|') AND status = 0));
    )");
}

}  // namespace

Feature PlatesFeature() {
    return {
        .tables = Tables,
        .routes = {AddPlateRoutes, AddPlateMarketRoutes},
        .eachMinute = {ReturnOldPlates},
        .leaves = {GiveBackPlatesOf},
        .losesAll = {GiveBackPlatesOf},
        .frozen = {GiveBackPlatesOf},
    };
}

}  // namespace Server
