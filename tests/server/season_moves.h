// What a player may get by the season, by chance: for tests in which phones and the server die at any moment.
#pragma once
#include "Game/Model.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WirePass.h"
#include "Net/Wire/WireStart.h"
#include "server/Season/Pass.h"

namespace SeasonMoves {

// Nobody plays for weeks here: points come by themselves, and a day has many gifts.
inline void AddRoute(Server::Routes& routes) {
    routes.Post<NEmpty, NRes>("/api/test/points", [](Server::Call& call, const NEmpty&, NRes&) {
        Server::AddPassPoints(call, call.me, 150);
        call.db.Run("UPDATE pass_gifts SET time = 0");
    });
}

inline void Play() {
    switch (Game::R.Next(4)) {
        case 0:
            return Net::Post<NRes>("/api/test/points", NEmpty());
        case 1:
            return Net::PostPaid<NBpRes>("/api/bp/claim", NBpReq(), 0, "");
        case 2:
            return Net::PostPaid<NBpRes>("/api/bp/gift", NBpReq{.nick = std::to_string(Game::R.Range(1, 4))},
                                         0, "");
        default:
            return Net::Get<NStartRes>("/api/start", [](auto reply) {
                if (!reply->tasks.empty())
                    Net::Post<NStartRes>("/api/start/claim", NStartReq{Game::R.Pick(reply->tasks).id});
            });
    }
}

// Lines of a player's ledger that belong to rewards of the pass: one alone has a name of its own.
inline const std::string& Rewards() {
    static const std::string lines = [] {
        std::string titles = "title IN ('Новогодний пропуск'";
        for (auto& reward : Server::PassRewards(false))
            if (reward.t == "money") titles += ", '" + reward.title + "'";
        return titles + ")";
    }();
    return lines;
}

}  // namespace SeasonMoves
