#include "server/Players/Players.h"
#include "server/Staff/Pay.h"

namespace Server::Staff {

// The chat and profiles know only that somebody belongs to the staff (accounts.role), rights go by his rank.
void Appoint(Call& call, int64_t player, int32_t rank, bool deputy, int64_t by) {
    NeedPlayer(call, player);
    const auto before = MemberOf(call, player);
    const Member after{player, rank, deputy && rank == 6};
    if (before.rank == after.rank && before.deputy == after.deputy) return;
    call.db.Run(
        "UPDATE accounts SET role = ?2, rank = ?3, deputy = ?4, postSince = ?5, appointedBy = ?6, "
        "staffSince = CASE WHEN ?3 = 0 THEN 0 WHEN staffSince = 0 THEN ?5 ELSE staffSince END WHERE id = ?1",
        player, rank ? 2 : 0, rank, after.deputy, call.now, by);
    if (!rank) call.db.Run("DELETE FROM staff_sessions WHERE player = ?", player);
    call.db.Run(
        "INSERT INTO staff_moves(time, player, by, fromRank, fromDeputy, toRank, toDeputy, played) "
        "VALUES(?, ?, ?, ?, ?, ?, ?, ?)",
        call.now, player, by, before.rank, before.deputy, rank, after.deputy, PlayedToday(call, player));
    Member{by}.Log(call, {rank ? "appoint" : "dismiss", player,
                          rank ? "Назначение: " + after.Title() : "Снятие с должности: " + before.Title()});
    call.Push(player, NEvt{.type = "relogin"});  // the phone learns of it with its next login
}

}  // namespace Server::Staff
