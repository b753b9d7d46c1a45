// What a player may do in the clubs' war between its battles, by chance: for tests in which phones and the
// server die at any moment.
#pragma once
#include <gtest/gtest.h>

#include "Engine/Random.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Money/Payments.h"
#include "Net/Sync/Wallet.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/WarNews.h"
#include "Net/Wire/WireWar.h"
#include "server/War/War.h"

namespace WarMoves {

// A battle runs at all times, each between two other clubs.
inline void KeepFighting(Server::Call& call) {
    // While a battle is on, no other is begun. With a chance of one in eight its end is moved far
    // into the past, and closing it with prizes and all is left to the server.
    const auto last = Server::LastBattle(call);
    if (last && !last->over) {
        if (Engine::Random().Next(8) == 0) call.db.Run("UPDATE wars SET ends = 1 WHERE id = ?", last->id);
        return;
    }
    // Two different clubs are needed. The list is shuffled and its first two taken, so no club
    // meets itself.
    std::vector<int64_t> clubs;
    for (auto row = call.db.Find("SELECT id FROM clubs"); row; row.Next()) clubs.push_back(row.Number(0));
    if (clubs.size() < 2) return;
    clubs = Engine::Random().Shuffled(clubs);
    // A side is stored in the battle's row as JSON, the way the club stands at this moment.
    const auto side = [&](size_t i) {
        return Engine::Json::Write(Server::SideOf(Server::FindClub(call, clubs[i])));
    };
    // The start lies 1000 seconds back, so the battle is already running. The end, 1 << 40, is too
    // far off to come by itself, so only the chance above ends it.
    call.db.Run(
        "INSERT INTO wars(city, declared, start, ends, a, b) VALUES(9, ?1, ?1 - 1000, 1 << 40, ?2, ?3)",
        call.now, side(0), side(1));
}

// Whoever asks has a club with a city. What he has declared or begun is over at once: nobody waits for hours.
inline void AddRoute(Server::Routes& routes) {
    routes.Post<NEmpty, NRes>("/api/test/war", [](Server::Call& call, const NEmpty&, NRes&) {
        // A player gets his club at his first request, and later requests find it. Name and tag
        // are made of his id, so no two players ask for the same.
        if (!Server::ClubOf(call, call.me)) {
            const auto name = "Клуб " + std::to_string(call.me);
            call.db.Run(
                "INSERT INTO clubs(name, tag, about, color, joinMode, minLevel, region, created, dayEnds) "
                "VALUES(?1, ?1, '', '', 0, 0, 0, 1, 1 << 40)",
                name);
            // LastId is the club just inserted, so nothing else may be inserted between the two
            // statements.
            Server::EnterClub(call, Server::FindClub(call, call.db.LastId()), call.me,
                              Server::ClubRank::President);
        }
        // The city's number is the player's id, so players do not take cities from each other.
        // Fight relies on this when it asks for a task in the city of that number.
        Server::TakeCity(call, static_cast<int32_t>(call.me), Server::ClubOf(call, call.me));
        // Only declarations still in state 0 go back, by 86400 seconds, which is one day. Those
        // already settled keep their time.
        call.db.Run("UPDATE war_declared SET at = at - 86400 WHERE player = ? AND state = 0", call.me);
        call.db.Run("UPDATE terr_runs SET ends = ? WHERE player = ?", call.now, call.me);
        call.db.Run("UPDATE terr_taken SET time = 1 WHERE player = ?", call.me);
        KeepFighting(call);
    });
}

// Half of the calls go to the test route, a quarter to tasks in a city, where three of four begin
// one and the rest cancel, and the last quarter declares war if the money suffices.
inline void Fight() {
    constexpr int64_t price = NWarDeclareReq::Price;
    if (Game::R.Next(2)) return Net::Post<NRes>("/api/test/war", NEmpty());
    // Before the phone knows its player there is no id, so 0 is sent and the server has to cope
    // with it.
    if (Game::R.Next(2))
        return Net::Post<NTerrRes>(Game::R.Next(4) ? "/api/territory/start" : "/api/territory/cancel",
                                   NTerrStartReq{static_cast<int32_t>(Net::Me ? Net::Me->id : 0), 0});
    // The money leaves the phone's ledger first, and the request then carries the same price and
    // the title for a refund. Both titles must fit the pattern in Declared, or the ledger and the
    // books could not be compared.
    if (Game::Pay(price, "Война клубов: объявление войны за Казань"))
        Net::PostPaid<NWarRes>("/api/war/declare", NWarDeclareReq{Game::R.Next(128)}, price,
                               "Возврат: объявление войны не прошло");
}

inline void Battle() {
    // Half of the calls fight, with up to five taps, and only if a battle runs and the player is
    // on one of its sides. The view is null until the first news has come.
    if (Game::R.Next(2)) {
        WarNews::Load(true);
        const auto* war = WarNews::View();
        for (int i = 0; war && war->phase == NWarView::Running && war->mySide > 0 && i < 5; i++)
            WarNews::Tap();
    } else if (Game::Pay(1'000'000, "Война клубов: «Кричалка»")) {
        // The price is the 1000000 by which BoostsBooks multiplies its rows, so the three have to
        // change together.
        Net::PostPaid<NWarRes>("/api/war/boost", NWarBoostReq{1}, 1'000'000, "Возврат: буст войны клубов");
    }
}
inline void Burn(const Car& car) {
    // Keeps the id and not the car, as by the time the wallet is synced the car may be sold or
    // another record loaded. It is then looked up again and left alone if it is gone or busy.
    Wallet::Sync([id = car.id, same = Game::SameRecord()] {
        const auto car = same ? Game::CarById(id) : nullptr;
        if (car && !Game::Busy(*car)) NetGame::SendToBattle(*car, [](auto) {});
    });
}

// All points of a battle are some fighter's.
inline void ExpectPointsBalance(Server::Database& db) {
    // Holds only if the points of a tap reach the battle and the fighter together, even when the
    // server dies in between.
    EXPECT_EQ(db.Find("SELECT sum(scoreA + scoreB) FROM wars").Number(0),
              db.Find("SELECT sum(pts) FROM war_fighters").Number(0));
}

// Lines of the ledger, and what the server's books say of them
inline constexpr const char
    *Declared = "title LIKE 'Война клубов: объявление %' OR title = 'Возврат: объявление войны не прошло'",
    *DeclaredBooks = "SELECT -sum(price) FROM war_declared WHERE player = ?",
    *Boosts = "title LIKE 'Война клубов: «%' OR title = 'Возврат: буст войны клубов'",
    *BoostsBooks = "SELECT -1000000 * count(*) FROM war_feed WHERE kind = 1 AND player = ?",
    *Prizes = "title LIKE 'Война клубов: награда %'",
    *PrizesBooks = "SELECT sum(amount) FROM inbox WHERE title LIKE 'Война клубов: награда %' AND owner = ?",
    *PaidBack = "title LIKE 'Возврат: война за город %'",
    *PaidBackBooks = "SELECT sum(price) FROM war_declared WHERE state = 2 AND player = ?",
    *Tasks = "title LIKE 'Территория: %'",
    *TasksBooks =
        "SELECT sum(amount) FROM inbox WHERE kind = 'club' AND title LIKE 'Территория%' AND owner = ?";

// Each entry is a table with its condition, to be put after FROM. A row found shows that a refund,
// a paid task, a prize, a burnt car or a tap really occurred in the run.
inline constexpr const char* Happens[] = {"ledger WHERE title LIKE 'Возврат: война за %'",
                                          "ledger WHERE title LIKE 'Территория: %'",
                                          "ledger WHERE title LIKE 'Война клубов: награда %'",
                                          "wars WHERE carsBurnt > 0", "war_fighters WHERE taps > 0"};

}  // namespace WarMoves
