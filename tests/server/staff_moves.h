// What a member of the staff may do for and against other players, by chance: for tests in which phones and
// the server die at any moment. The first player is the owner.
#pragma once
#include "Game/Model.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WireOversight.h"
#include "Net/Wire/WirePlayerCard.h"
#include "server/Players/Passwords.h"
#include "server/Staff/Staff.h"

namespace StaffMoves {

constexpr auto Password = "общий пароль";

inline void AddRoute(Server::Routes& routes) {
    routes.Post<NEmpty, NRes>("/api/test/owner", [](Server::Call& call, const NEmpty&, NRes&) {
        static const auto hash = Server::Passwords::Hash(Password);
        if (call.me != 1) return;
        call.server.SetSetting("staff_password", hash);
        call.db.Run("DELETE FROM staff_errors");  // logins from before would lock him out
        Server::Staff::Appoint(call, 1, Server::Staff::Owner, false, 0);
    });
    // As if the others had earned more than one can
    routes.Post<NEmpty, NRes>("/api/test/hold", [](Server::Call& call, const NEmpty&, NRes&) {
        call.db.Run(
            "INSERT INTO eco_flags(player, time, amount, kind, what) SELECT id, ?, 1000 + abs(random() % "
            "90000), 'hold', 'Доход' FROM accounts WHERE id IN (2, 3)",
            call.now);
    });
}

inline void Judge() {
    if (!Net::Me || Net::Me->id != 1) return;
    if (Game::R.Next(3) == 0) return Net::Post<NRes>("/api/test/owner", NEmpty());
    if (Game::R.Next(3) == 0) return Net::Post<NQelMeRes>("/api/qel/login", NQelLoginReq{Password});
    const int64_t sum = Game::R.Range(1000, 90'000);
    const NStaffPlayerReq measures[] = {
        {.action = "compensate", .reason = "Сбой", .amount = sum},
        {.action = "takemoney", .reason = "Сбой", .amount = sum},
        {.action = "givecar", .reason = "Приз", .model = 7, .year = 2012, .color = 1},
    };
    auto measure = measures[Game::R.Next(3)];
    measure.player = Game::R.Range(2, 4);
    Net::PostPaid<NStaffPlayerRes>("/api/qel/admin/player", measure, 0, "");
}

inline void PayHeld() {
    if (!Net::Me || Net::Me->id != 1) return;
    Net::Get<NEcoRes>("/api/qel/admin/eco?all=0", [](auto reply) {
        if (!reply->ok) return Judge();  // not on duty
        if (reply->flags.empty()) return Net::Post<NRes>("/api/test/hold", NEmpty());
        const auto route = "/api/qel/admin/eco/" + std::to_string(reply->flags[0].id) + "?pay=1";
        for (int i = 0; i < 2; i++) Net::PostPaid<NRes>(route, NRes(), 0, "");
    });
}

// Lines of the players' ledgers, and what the server's books say of them
constexpr auto Given = "title = 'Компенсация от администрации QEL'",
               GivenBooks =
                   "SELECT sum(amount) FROM inbox WHERE owner = ? AND title = 'Компенсация от "
                   "администрации QEL'",
               Taken = "title = 'Списание администрацией QEL'",
               TakenBooks =
                   "SELECT -sum(json_extract(payload, '$.amount')) FROM inbox WHERE owner = ? AND kind = "
                   "'admin' AND payload LIKE '%\"takemoney\"%'",
               Held = "title = 'Удержанный доход выплачен'",
               HeldBooks = "SELECT sum(amount) FROM eco_flags WHERE resolved = 1 AND player = ?",
               Cars = "inbox WHERE kind = 'admin' AND payload LIKE '%\"givecar\"%'";

}  // namespace StaffMoves
