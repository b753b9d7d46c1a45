// What a player may do in his service, by chance: for tests in which phones and the server die at any moment.
#pragma once
#include "Game/Model.h"
#include "Net/Wire/WireService.h"
#include "server/Service/Careers.h"

namespace ServiceMoves {

// Whoever asks serves: the first player with the police, the others in the crime group. Nobody waits for
// long.
inline void AddRoute(Server::Routes& routes) {
    routes.Post<NEmpty, NRes>("/api/test/serve", [](Server::Call& call, const NEmpty&, NRes&) {
        using namespace Server::Service;
        if (!CareerOf(call, call.me).Serves()) Appoint(call, call.me, call.me == 1 ? Police : Gang, 4);
        call.db.Run("UPDATE careers SET dutyTo = 1, payAt = min(payAt, ?) WHERE player = ?", call.now,
                    call.me);
        call.db.Run("UPDATE service_cases SET copAt = ? WHERE officer = ?", call.now - 90, call.me);
        call.db.Run("UPDATE service_cases SET until = ? WHERE member = ? AND (status != 0 OR officer = 0)",
                    call.now, call.me);
    });
}

inline void Act(const std::string& what, const auto& body) { Net::Post<NGsRes>("/api/gs/" + what, body); }

inline void Serve() {
    static const std::vector<std::string> ends{"finish", "finish", "cancel", "case/finish", "case/finish"};
    if (Game::R.Next(3) == 0) Net::Post<NRes>("/api/test/serve", NEmpty());
    if (Game::R.Next(3) == 0) return Act(Game::R.Pick(ends), NGsReq());
    Net::Get<NGsRes>("/api/gs", [](auto reply) {
        if (reply->cop && !reply->cases.empty()) return Act("case/take", NGsCaseReq{reply->cases[0].id});
        if (!reply->duties.empty()) Act("duty", NGsReq{.k = Game::R.Pick(reply->duties).k});
    });
}

}  // namespace ServiceMoves
