// The clubs' war for the cities.
#include <algorithm>

#include "Game/Tables/Data.h"
#include "server/Features.h"
#include "server/Staff/Staff.h"
#include "server/War/War.h"

namespace Server {

// Puts the parts of the war together into one Feature: tables, routes, the work of each second,
// the mending after the clock was set back, the cleaning and two orders. The route functions
// declared here are defined beside their handlers and only listed in WarFeature. The order `city`
// gives a city to a club or frees it, while `war` and the owner's test route both start a battle
// through BattleNow.
void AddWarRoutes(Routes& routes);
void AddDeclareRoutes(Routes& routes);
void AddFightRoutes(Routes& routes);

namespace {

void Tables(Database& db) {
    // The city is the key of war_cities, so it has one holder at most, and deleting a club frees
    // its cities. `wars.declared` is a time: SideIn compares it with the time at which a member
    // joined. Fighters and feed go together with their battle.
    db.Script(R"(
        -- what no club holds has no row
        CREATE TABLE IF NOT EXISTS war_cities(
            city INTEGER PRIMARY KEY, club INTEGER NOT NULL REFERENCES clubs ON DELETE CASCADE,
            since INTEGER NOT NULL, held INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS war_cities_club ON war_cities(club);
        -- `against`: the club that held the city then; a war that waits outlives its club until it is paid back
        CREATE TABLE IF NOT EXISTS war_declared(
            id INTEGER PRIMARY KEY AUTOINCREMENT, city INTEGER NOT NULL, club INTEGER NOT NULL,
            against INTEGER NOT NULL, player INTEGER NOT NULL, price INTEGER NOT NULL, at INTEGER NOT NULL,
            state INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS war_declared_state ON war_declared(state, at);
        CREATE INDEX IF NOT EXISTS war_declared_club ON war_declared(club, at);

        -- a and b: the clubs as they were when it was announced (NWarSide)
        CREATE TABLE IF NOT EXISTS wars(
            id INTEGER PRIMARY KEY AUTOINCREMENT, city INTEGER NOT NULL, declared INTEGER NOT NULL,
            start INTEGER NOT NULL, ends INTEGER NOT NULL, over INTEGER NOT NULL DEFAULT 0,
            winner INTEGER NOT NULL DEFAULT 0, scoreA INTEGER NOT NULL DEFAULT 0,
            scoreB INTEGER NOT NULL DEFAULT 0, moneyBurnt INTEGER NOT NULL DEFAULT 0,
            carsBurnt INTEGER NOT NULL DEFAULT 0, a TEXT NOT NULL, b TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS war_fighters(
            war INTEGER NOT NULL REFERENCES wars ON DELETE CASCADE, player INTEGER NOT NULL,
            side INTEGER NOT NULL, pts INTEGER NOT NULL DEFAULT 0, taps INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY(war, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS war_feed(
            id INTEGER PRIMARY KEY AUTOINCREMENT, war INTEGER NOT NULL REFERENCES wars ON DELETE CASCADE,
            time INTEGER NOT NULL, player INTEGER NOT NULL, side INTEGER NOT NULL, kind INTEGER NOT NULL,
            pts INTEGER NOT NULL, nick TEXT NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS war_feed_war ON war_feed(war);
    )");
    // CREATE TABLE IF NOT EXISTS leaves a table that is already there as it is, so these columns
    // are added one by one. The default 0 means that nobody leads and that the host has said
    // nothing yet.
    AddColumn(db, "wars", "lead", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "wars", "said", "INTEGER NOT NULL DEFAULT 0");
    AddColumn(db, "war_fighters", "tapAt", "INTEGER NOT NULL DEFAULT 0");  // up to there his taps are counted
}

void CleanUp(Database& db, int64_t now) {
    // State 0 is what a declared war begins with. Such a row stays however old it is, since a war
    // that still waits has money to be paid back.
    db.Run("DELETE FROM war_declared WHERE state != 0 AND at < ?", now - 2 * SecondsOfDay);
    // Only the lines go. The battle and its fighters stay, because the history and the lists of
    // the best are read from them.
    db.Run("DELETE FROM war_feed WHERE time < ?", now - 2 * SecondsOfDay);
}

// The city by its number or its name
std::string GiveCity(Call& call, const Words& words) {
    // The name is tried first, and its place in Data::Regions() is the city's number. Only a word
    // that names no region is read as a number, which NeedCity then checks.
    const auto named = std::ranges::find(Data::Regions(), Text(words, 1), &Region::city);
    const auto city = static_cast<int32_t>(named != Data::Regions().end() ? named - Data::Regions().begin()
                                                                          : Number(words, 1));
    NeedCity(city);
    // A free city has no row, so giving it to club 0 means deleting the one it has.
    if (!Number(words, 2)) {
        call.db.Run("DELETE FROM war_cities WHERE city = ?", city);
        return CityName(city) + " is free";
    }
    const Club club = FindClub(call, Number(words, 2));
    TakeCity(call, city, club.id);
    return CityName(city) + " belongs to " + club.name;
}

std::string Fight(Call& call, const Words& words) { return BattleNow(call, Number(words, 1)); }

void TestBattle(Call& call, const Staff::Member&, const WarTestReq& request, NRes&) {
    // The text that BattleNow returns is the answer to the order and is dropped here. When no two
    // clubs can fight, it throws instead.
    BattleNow(call, request.minutes);
}
void AddTestRoute(Routes& routes) {
    Staff::Desk(routes).Post<WarTestReq, NRes>("/api/qel/owner/war/test", Staff::Owner, TestBattle);
}

}  // namespace

Feature WarFeature() {
    // The number in each order agrees with the words that its function reads: GiveCity uses words
    // 1 and 2, Fight only word 1.
    return {.tables = Tables,
            .routes = {AddWarRoutes, AddDeclareRoutes, AddFightRoutes, AddTestRoute},
            .eachSecond = {RefundWars, RunBattles},
            .clockSetBack = {MendWarTimes},
            .cleanUp = {CleanUp},
            .orders = {{"city", "CITY CLUB (a number or a name; the club's id, 0 = free)", 2, GiveCity},
                       {"war", "MINUTES (two clubs drawn by lot fight in a minute)", 1, Fight}}};
}

}  // namespace Server
