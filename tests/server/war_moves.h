// What a player may do in the clubs' war between its battles, by chance: for tests in which phones and the
// server die at any moment.
#pragma once
#include "Game/Money/Payments.h"
#include "Net/Wire/WireWar.h"
#include "server/War/War.h"

namespace WarMoves {

// Whoever asks has a club with a city. What he has declared or begun is over at once: nobody waits for hours.
inline void AddRoute(Server::Routes& routes) {
    routes.Post<NEmpty, NRes>("/api/test/war", [](Server::Call& call, const NEmpty&, NRes&) {
        if (!Server::ClubOf(call, call.me)) {
            const auto name = "Клуб " + std::to_string(call.me);
            call.db.Run(
                "INSERT INTO clubs(name, tag, about, color, joinMode, minLevel, region, created, dayEnds) "
                "VALUES(?1, ?1, '', '', 0, 0, 0, 1, 1 << 40)",
                name);
            Server::EnterClub(call, Server::FindClub(call, call.db.LastId()), call.me,
                              Server::ClubRank::President);
        }
        Server::TakeCity(call, static_cast<int32_t>(call.me), Server::ClubOf(call, call.me));
        call.db.Run("UPDATE war_declared SET at = at - 86400 WHERE player = ? AND state = 0", call.me);
        call.db.Run("UPDATE terr_runs SET ends = ? WHERE player = ?", call.now, call.me);
        call.db.Run("UPDATE terr_taken SET time = 1 WHERE player = ?", call.me);
    });
}

inline void Fight() {
    constexpr int64_t price = Server::DeclarePrice;
    if (Game::R.Next(2)) return Net::Post<NRes>("/api/test/war", NEmpty());
    if (Game::R.Next(2))
        return Net::Post<NTerrRes>(Game::R.Next(4) ? "/api/territory/start" : "/api/territory/cancel",
                                   NTerrStartReq{static_cast<int32_t>(Net::Me ? Net::Me->id : 0), 0});
    if (Game::Pay(price, "Война клубов: объявление войны за Казань"))
        Net::PostPaid<NWarRes>("/api/war/declare", NWarDeclareReq{Game::R.Next(128)}, price,
                               "Возврат: объявление войны не прошло");
}

// Lines of the ledger, and what the server's books say of them
inline constexpr const char
    *Declared = "title LIKE 'Война клубов: %' OR title = 'Возврат: объявление войны не прошло'",
    *DeclaredBooks = "SELECT -sum(price) FROM war_declared WHERE player = ?",
    *PaidBack = "title LIKE 'Возврат: война за город %'",
    *PaidBackBooks = "SELECT sum(price) FROM war_declared WHERE state = 2 AND player = ?",
    *Tasks = "title LIKE 'Территория: %'",
    *TasksBooks =
        "SELECT sum(amount) FROM inbox WHERE kind = 'club' AND title LIKE 'Территория%' AND owner = ?";

inline constexpr const char* Happens[] = {"ledger WHERE title LIKE 'Возврат: война за %'",
                                          "ledger WHERE title LIKE 'Территория: %'"};

}  // namespace WarMoves
