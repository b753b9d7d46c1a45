// Jail: who sits there now.
#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Wire/WireJail.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr int64_t LongestTerm = 7 * SecondsOfDay;
constexpr int32_t LongestReason = 80, MostShown = 100;

// A term that has run out drops off the list by itself, since its end is compared with the present
// time. Beyond a hundred inmates, those seen longest ago are left out.
void Inmates(Call& call, NJailRes& reply) {
    for (auto row =
             call.db.Find("SELECT id, jailUntil, jailWhy FROM accounts WHERE jailUntil > ? AND id != ? "
                          "ORDER BY seen DESC LIMIT ?",
                          call.now, call.me, MostShown);
         row; row.Next()) {
        // Card is asked once per row, so the limit also bounds these calls.
        const auto card = Card(call, row.Number(0));
        reply.inmates.push_back({.id = card.id,
                                 .until = row.Number(1),
                                 .nick = card.nick,
                                 .why = row.Text(2),
                                 .avatar = card.avatar,
                                 .photo = card.photo,
                                 .level = card.level,
                                 .role = card.role,
                                 .online = card.online});
    }
}

void TellState(Call& call, const NJailReq& request, NRes&) {
    // The phone names the end itself. If it asks for thirty days, seven from now are stored.
    const int64_t until = std::min(request.until, call.now + LongestTerm);
    // An end that is 0 or already past means he is free, and clears both the term and the reason.
    const bool jailed = until > call.now;
    const auto why = Engine::Strings::Cut(OneLine(request.why), LongestReason);
    call.db.Run("UPDATE accounts SET jailUntil = ?, jailWhy = ? WHERE id = ?", jailed ? until : 0,
                jailed ? why : "", call.me);
}

}  // namespace

void AddJailRoutes(Routes& routes) {
    routes.Get<NJailRes>("/api/jail", Inmates);
    routes.Post<NJailReq, NRes>("/api/jail/state", TellState);
}

}  // namespace Server
