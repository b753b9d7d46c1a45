// What a player may do with loot cases, by chance: for tests in which phones and the server die at any
// moment.
#pragma once
#include <gtest/gtest.h>

#include "Game/Cases/LootCase.h"
#include "Game/Money/Payments.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WireCases.h"
#include "server/Database.h"

namespace CaseMoves {

constexpr int64_t First = 500;  // cases that each player begins with
inline constexpr auto Paid = "title IN ('ReruDuvo: «Кейс от QEL 2026»', 'Возврат: кейс не куплен')";
inline constexpr auto Sold = "title = 'ReruDuvo: продан «Кейс от QEL 2026»'";

inline void Deed(const char* route, const NCaseReq& request) {
    Net::PostPaid<NCasesRes>(std::string("/api/cases/") + route, request, 0, "");
}
inline void Buy(const NCaseLot& lot) {
    if (!Game::Pay(lot.price, "ReruDuvo: «Кейс от QEL 2026»")) return;
    Net::PostPaid<NCasesRes>("/api/cases/buy", NCaseReq{.lot = lot.id, .price = lot.price}, lot.price,
                             "Возврат: кейс не куплен");
}

inline void Act() {
    const NCaseReq sale{.id = LootCase::CaseId, .price = LootCase::LeastPrice + Game::R.Next(90'000)};
    switch (Game::R.Next(3)) {
        case 0:
            return Deed("open", {.id = LootCase::CaseId});
        case 1:
            return Deed("sell", sale);
        default:
            Net::Get<NCasesRes>("/api/cases/market", [](auto reply) {
                if (!reply->ok || reply->lots.empty() || !Net::Me) return;
                const auto& lot = Game::R.Pick(reply->lots);
                lot.seller == Net::Me->id ? Deed("unsell", {.lot = lot.id}) : Buy(lot);
            });
    }
}

inline void GiveAll(Server::Database& db) {
    db.Run("INSERT INTO cases SELECT id, ? FROM accounts WHERE true ON CONFLICT DO NOTHING", First);
}

// Every case is in a storage, on offer, or has become a car.
inline void ExpectNoneLost(Server::Database& db, int64_t players) {
    const auto number = [&](const char* what) { return db.Find(what).Number(0); };
    const int64_t opened = number("SELECT count(*) FROM case_openings");
    EXPECT_EQ(number("SELECT sum(count) FROM cases") + opened +
                  number("SELECT count(*) FROM case_lots WHERE status = 0"),
              players * First);
    EXPECT_EQ(number("SELECT count(*) FROM inbox WHERE kind = 'casecar'"), opened);
}

}  // namespace CaseMoves
