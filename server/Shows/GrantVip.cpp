/*
 * Lengthens a player's VIP time, notes it for him and celebrates it when it is news. Days for
 * somebody who is away wait in vip_waiting until BeginVip runs in his own call and grants them in
 * their order. GrantVip names a source and GiveVip the staff with a reason; byStaff remembers
 * which of them a waiting row came through.
 */
#include "server/Shows/GrantVip.h"

#include <algorithm>

#include "Game/Lasts.h"
#include "server/Features.h"
#include "server/Money/Activity.h"
#include "server/Notes/Notes.h"
#include "server/Players/Players.h"
#include "server/Shows/Celebrate.h"

namespace Server {

// Limits both a single grant and the time left in total.
constexpr int64_t MostDays = 100 * 365;
constexpr int64_t LeastCelebrated = 7;  // a day out of a promo code, which hundreds use, is no news

static void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS vip_waiting(  -- days of players who are away
            id INTEGER PRIMARY KEY, player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            days INTEGER NOT NULL, byStaff INTEGER NOT NULL, text TEXT NOT NULL);  -- its reason, or where they are from
        CREATE INDEX IF NOT EXISTS vip_waiting_player ON vip_waiting(player);
    )");
}

// Whoever asks for himself never waits. BeginVip relies on it: otherwise its grants could be
// queued again, and then deleted with the rest.
static bool Waits(Call& call, int64_t player, int64_t days, bool byStaff, const std::string& text) {
    if (player == call.me || call.server.Online(player)) return false;
    call.db.Run("INSERT INTO vip_waiting(player, days, byStaff, text) VALUES(?, ?, ?, ?)", player, days,
                byStaff, text);
    return true;
}

static void Grant(Call& call, int64_t player, int64_t days, const std::string& from, AppId app,
                  const std::string& why) {
    days = std::clamp<int64_t>(days, 0, MostDays);
    // Read before the update, after which he would always count as a VIP already.
    const bool known = CardOrGone(call, player).vipUntil > call.now;
    // Days are added to the end of a running VIP time, or to now if it is over. With now = 1000,
    // one day makes 87400 out of 400, but 136400 out of 50000. If no row was changed, nothing is
    // noted or celebrated.
    if (days < 1 ||
        !call.db.Run("UPDATE accounts SET vipUntil = min(max(vipUntil, ?1) + ?2, ?1 + ?3) WHERE id = ?4",
                     call.now, days * SecondsOfDay, MostDays * SecondsOfDay, player))
        return;
    const auto time = Fmt::Days(days);
    NoteFor(call, player, app, "VIP-статус", from + ": +" + time + why);
    NoteActivity(call, player, "vip", 0, "VIP на " + time + " · " + from + why);
    // 30 days for a new VIP are celebrated; 3 days, or 30 more for one who has it, are just noted.
    if (!known && days >= LeastCelebrated) Celebrate(call, player, "vip", "Статус на " + time);
}

constexpr auto Staff = "Администрация QEL";
static std::string Because(const std::string& why) { return why.empty() ? "" : " · " + why; }

void GrantVip(Call& call, int64_t player, int64_t days, const std::string& from) {
    if (!Waits(call, player, days, false, from)) Grant(call, player, days, from, AppId::Vip, "");
}

void GiveVip(Call& call, int64_t player, int64_t days, const std::string& why) {
    if (!Waits(call, player, days, true, why)) Grant(call, player, days, Staff, AppId::Qel, Because(why));
}

void BeginVip(Call& call) {
    // Granting changes accounts but not vip_waiting, so the rows being read stay as they are until
    // all are done.
    for (auto row = call.db.Find("SELECT days, text, byStaff FROM vip_waiting WHERE player = ? ORDER BY id",
                                 call.me);
         row; row.Next())
        (row.Number(2) ? GiveVip : GrantVip)(call, call.me, row.Number(0), row.Text(1));
    DropWaitingVip(call, call.me);
}

// Tells whether any days were waiting.
bool DropWaitingVip(Call& call, int64_t player) {
    return call.db.Run("DELETE FROM vip_waiting WHERE player = ?", player) > 0;
}

// The waiting days go too, or they would make him a VIP again later.
void EndVip(Call& call, int64_t player, const std::string& why) {
    DropWaitingVip(call, player);
    call.db.Run("UPDATE accounts SET vipUntil = 0 WHERE id = ?", player);
    NoteFor(call, player, AppId::Qel, "VIP-статус снят", Staff + Because(why));
    NoteActivity(call, player, "vip", 0, "VIP снят" + Because(why));
}

Feature VipFeature() { return {.tables = Tables}; }

}  // namespace Server
