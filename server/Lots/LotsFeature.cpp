// Lots: the state's auctions of cars and containers, which run by themselves.
#include "server/Features.h"
#include "server/Lots/Lots.h"

namespace Server {

void AddLotRoutes(Routes& routes);
void TickLots(Call& call);
// Brings a lot's end down to at most 900 seconds from now and its next bot to at most 25;
// otherwise times written by the fast clock would keep lots open far too long.
void MendLotTimes(Call& call);  // after a clock that was ahead

namespace {

void Tables(Database& db) {
    // Bids and comments hang on their lot by ON DELETE CASCADE, so TickLots deletes from lots
    // alone; SQLite obeys this only while foreign keys are switched on.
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
    GoOnAbove(db, "lots");
    // A running lot that gets 0 here counts as long overdue: BidOfBot finds so many missed pauses
    // that only botMax limits the bid.
    AddColumn(db, "lots", "nextBot", "INTEGER NOT NULL DEFAULT 0");   // when a bot looks at it again
    AddColumn(db, "lots", "nextWord", "INTEGER NOT NULL DEFAULT 0");  // when an onlooker says something
    AddColumn(db, "lots", "worth", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "accounts", "lessonCars", "INTEGER NOT NULL DEFAULT 0");  // that he has won, ever
    // Bid refuses more than three times the worth, so 0 would block every bid. With start 100000
    // and buyNow 0, worth becomes 100000 and bids may reach 300000.
    db.Run("UPDATE lots SET worth = max(buyNow, start) WHERE worth = 0");
}

}  // namespace

// Only the tick closes a lot whose time has run out; until then Running just refuses it.
Feature LotsFeature() {
    return {
        .tables = Tables,
        .routes = {AddLotRoutes},
        .eachSecond = {TickLots},
        .clockSetBack = {MendLotTimes},
        .losesAll = {DropLotBids},
    };
}

}  // namespace Server
