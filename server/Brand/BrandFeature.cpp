/*
 * Sets up the storage for players' car brands and tells the server when to call the brand code.
 * Tables makes the schema, which is the state the rest shares: models, factories and batches point
 * to their brand by number, and a batch carries the time it is due. BrandFeature gathers the
 * routes, the work of each second and the handling of a player who leaves or loses everything into
 * one description. MakeDealer answers an order by writing a brand with cars in stock straight into
 * these tables.
 */
#include "Engine/Strings.h"
#include "Game/Trade/Showroom.h"
#include "server/Brand/Brands.h"
#include "server/Features.h"

namespace Server {
namespace {

// Can run again on a database that already has the tables, since each statement skips what exists.
// For the same reason a column added to a CREATE TABLE here would not reach an existing database;
// a new one has to go through AddColumn, after the script has made its table.
void Tables(Database& db) {
    // The unique index on owner covers only owners above 0, so a player can have one brand at
    // most, while any number of sold brands may share owner 0. The dealers' index holds only
    // models in stock and on sale; SQLite can use it only for queries that ask for both
    // conditions.
    db.Script(R"(
        -- a brand without an owner has been sold
        CREATE TABLE IF NOT EXISTS brands(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL, created INTEGER NOT NULL,
            name TEXT NOT NULL, folded TEXT NOT NULL UNIQUE, company TEXT NOT NULL, color TEXT NOT NULL,
            motto TEXT NOT NULL, revenue INTEGER NOT NULL DEFAULT 0, soldAll INTEGER NOT NULL DEFAULT 0,
            boostAt INTEGER NOT NULL DEFAULT 0, rushAt INTEGER NOT NULL DEFAULT 0,
            logo INTEGER NOT NULL DEFAULT 0, logoCount INTEGER NOT NULL DEFAULT 0);
        CREATE UNIQUE INDEX IF NOT EXISTS brands_owner ON brands(owner) WHERE owner > 0;
        CREATE TABLE IF NOT EXISTS brand_logos(brand INTEGER PRIMARY KEY, data BLOB NOT NULL);

        -- `key` is empty for what the showroom sells too; `waiting`: a customer on his way, in part
        CREATE TABLE IF NOT EXISTS brand_models(
            id INTEGER PRIMARY KEY AUTOINCREMENT, brand INTEGER NOT NULL, created INTEGER NOT NULL,
            baseModel INTEGER NOT NULL, name TEXT NOT NULL, body INTEGER NOT NULL, cls INTEGER NOT NULL,
            engine INTEGER NOT NULL, quality INTEGER NOT NULL, run INTEGER NOT NULL, cost INTEGER NOT NULL,
            price INTEGER NOT NULL, value INTEGER NOT NULL, colors TEXT NOT NULL, onSale INTEGER NOT NULL,
            made INTEGER NOT NULL DEFAULT 0, sold INTEGER NOT NULL DEFAULT 0, stock INTEGER NOT NULL DEFAULT 0,
            waiting REAL NOT NULL DEFAULT 0, key TEXT NOT NULL DEFAULT '');
        CREATE INDEX IF NOT EXISTS brand_models_brand ON brand_models(brand);
        CREATE INDEX IF NOT EXISTS brand_models_base ON brand_models(baseModel);

        -- players who bought, for whoever has to answer their questions
        CREATE TABLE IF NOT EXISTS brand_buyers(
            player INTEGER NOT NULL, model INTEGER NOT NULL, price INTEGER NOT NULL, time INTEGER NOT NULL);

        CREATE TABLE IF NOT EXISTS brand_factories(
            id INTEGER PRIMARY KEY AUTOINCREMENT, brand INTEGER NOT NULL, built INTEGER NOT NULL,
            kind INTEGER NOT NULL, region INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS brand_factories_brand ON brand_factories(brand);
        CREATE TABLE IF NOT EXISTS brand_batches(
            id INTEGER PRIMARY KEY AUTOINCREMENT, brand INTEGER NOT NULL, model INTEGER NOT NULL,
            readyAt INTEGER NOT NULL, qty INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS brand_batches_due ON brand_batches(readyAt);
        CREATE INDEX IF NOT EXISTS brand_batches_brand ON brand_batches(brand);
        CREATE INDEX IF NOT EXISTS brand_models_dealers ON brand_models(baseModel, price, value)
            WHERE stock > 0 AND onSale = 1;
    )");
    AddColumn(db, "brands", "served", "INTEGER NOT NULL DEFAULT 0");  // its customers, until when
}

// For those who try the game alone: somebody to buy from.
std::string MakeDealer(Call& call, const Words& words) {
    const int64_t player = Number(words, 1);
    NeedPlayer(call, player);
    const auto name = Text(words, 2);
    // Names are compared in lower case, so "Lada" and "LADA" count as the same. This check and the
    // next one mirror the table's two unique rules and come before any write, so a clash ends in a
    // readable refusal and not in a database error.
    if (call.db.Find("SELECT 1 FROM brands WHERE folded = ?", Engine::Strings::Lower(name)))
        throw Refuse("There is a brand of that name already");
    if (call.db.Find("SELECT 1 FROM brands WHERE owner = ?", player))
        throw Refuse("The player has a brand already");
    // Company, color and motto have no defaults and may not be null, so they get fixed values
    // here. Revenue, boosts and logo start at 0 by the schema.
    call.db.Run(
        "INSERT INTO brands(owner, created, name, folded, company, color, motto) VALUES(?, ?, ?, ?, 'ООО', "
        "'#3B82F6', 'Честная цена')",
        player, call.now, name, Engine::Strings::Lower(name));
    // LastId is still the brand's number here, and it has to be taken before AddResold inserts
    // anything. The first model of the showroom is used, so that list must not be empty.
    AddResold(call, {.id = call.db.LastId(), .owner = player, .name = name}, Game::ShowroomModels().front());
    // LastId now has to be the new model's row, which holds as long as that row is the last insert
    // AddResold makes. Made and stock are set together: five made, none sold, five left.
    call.db.Run("UPDATE brand_models SET made = 5, stock = 5 WHERE id = ?", call.db.LastId());
    return "The player deals in cars, and has five of them";
}

}  // namespace

// Finishing batches is listed before serving customers; run in that order, cars that are ready
// this second can be sold in the same second. CloseBrand stands under both leaves and losesAll, so
// it has to suit either case. The 2 in the order counts the words after its name, PLAYER and NAME,
// which MakeDealer reads as 1 and 2.
Feature BrandFeature() {
    return {
        .tables = Tables,
        .routes = {AddBrandRoutes, AddModelRoutes, AddFactoryRoutes},
        .eachSecond = {FinishBatches, ServeCustomers},
        .clockSetBack = {MendBrandTimes},
        .leaves = {CloseBrand},
        .losesAll = {CloseBrand},
        .orders = {{"dealer", "PLAYER NAME", 2, MakeDealer}},
    };
}

}  // namespace Server
