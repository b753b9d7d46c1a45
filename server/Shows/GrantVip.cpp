#include "server/Shows/GrantVip.h"

#include <algorithm>

#include "Game/Lasts.h"
#include "server/Money/Activity.h"
#include "server/Notes/Notes.h"
#include "server/Players/Players.h"
#include "server/Shows/Celebrate.h"

namespace Server {

constexpr int64_t MostDays = 100 * 365;
constexpr int64_t LeastCelebrated = 7;  // a day out of a promo code, which hundreds use, is no news

static void Grant(Call& call, int64_t player, int64_t days, const std::string& from, AppId app,
                  const std::string& why) {
    days = std::clamp<int64_t>(days, 0, MostDays);
    const bool known = CardOrGone(call, player).vipUntil > call.now;
    if (days < 1 ||
        !call.db.Run("UPDATE accounts SET vipUntil = min(max(vipUntil, ?1) + ?2, ?1 + ?3) WHERE id = ?4",
                     call.now, days * SecondsOfDay, MostDays * SecondsOfDay, player))
        return;
    const auto time = Fmt::Days(days);
    NoteFor(call, player, app, "VIP-статус", from + ": +" + time + why);
    NoteActivity(call, player, "vip", 0, "VIP на " + time + " · " + from + why);
    if (!known && days >= LeastCelebrated) Celebrate(call, player, "vip", "Статус на " + time);
}

constexpr auto Staff = "Администрация QEL";
static std::string Because(const std::string& why) { return why.empty() ? "" : " · " + why; }

void GrantVip(Call& call, int64_t player, int64_t days, const std::string& from) {
    Grant(call, player, days, from, AppId::Vip, "");
}

void GiveVip(Call& call, int64_t player, int64_t days, const std::string& why) {
    Grant(call, player, days, Staff, AppId::Qel, Because(why));
}

void EndVip(Call& call, int64_t player, const std::string& why) {
    call.db.Run("UPDATE accounts SET vipUntil = 0 WHERE id = ?", player);
    NoteFor(call, player, AppId::Qel, "VIP-статус снят", Staff + Because(why));
    NoteActivity(call, player, "vip", 0, "VIP снят" + Because(why));
}

}  // namespace Server
