#include "server/Staff/Sanctions.h"

#include <algorithm>

#include "Game/Time/Moscow.h"
#include "server/Chat/Chat.h"
#include "server/Features.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"

namespace Server {

void Ban(Call& call, int64_t player, int64_t minutes, const std::string& reason) {
    NeedPlayer(call, player);
    call.db.Run("UPDATE accounts SET bannedUntil = ?, banReason = ? WHERE id = ?",
                minutes > 0 ? call.now + minutes * 60 : 0, reason, player);
    SendAway(call, player);
}

void Unban(Call& call, int64_t player) {
    call.db.Run("UPDATE accounts SET bannedUntil = ? WHERE id = ?", -call.now, player);
    call.db.Run(
        "DELETE FROM banned_devices WHERE device IN (SELECT hw FROM accounts WHERE id = ?1 UNION "
        "SELECT drm FROM accounts WHERE id = ?1)",
        player);
}

void DeleteProfile(Call& call, int64_t player, const std::string& why) {
    auto row = call.db.Find("SELECT device FROM accounts WHERE id = ?", player);
    if (!row) throw Refuse("Игрок не найден");
    const auto device = row.Text(0);
    if (!device.empty()) call.db.Run("INSERT OR REPLACE INTO left_devices VALUES(?, 'deleted')", device);
    call.server.Push({player}, NEvt{.type = "deleted"});
    call.server.EndSessions(player);
    TakeLeave(call, player);
    call.db.Run("DELETE FROM accounts WHERE id = ?", player);
    call.db.Run("UPDATE gone_players SET why = ? WHERE id = ?", why, player);
    call.db.Run("INSERT OR IGNORE INTO silenced VALUES(?)", player);
}

namespace Staff {

// One message of somebody whose profile was deleted. Phones show those of the last day again and again: they
// drop them.
static bool SilenceNext(Call& call) {
    const int64_t player = call.db.Find("SELECT player FROM silenced LIMIT 1").Number(0);
    if (!player) return false;
    const auto message = call.db.Find(
        "SELECT id, time FROM messages WHERE sender = ? AND channel NOT LIKE 'kept:%' LIMIT 1", player);
    const int64_t id = message.Number(0);
    if (!message)
        call.db.Run("DELETE FROM silenced WHERE player = ?", player);
    else if (message.Number(1) > call.now - SecondsOfDay)
        Chat::Remove(call, Chat::Find(call, id));
    else
        Chat::Erase(call, id);
    return true;
}

void SilenceSome(Call& call) {
    WorkAWhile([&] { return SilenceNext(call); });
}

// What a player may not do whose deals are frozen: also what would bring his money to others by a way round.
// Transfers, gifts and whoever lets others at his club's treasury say so themselves. Who waits for a race may
// still leave it, with his stake.
constexpr std::string_view deals[] = {
    "/api/notary",       "/api/market",   "/api/offers",    "/api/pauction",      "/api/stocks",
    "/api/estate",       "/api/rynok",    "/api/races",     "/api/cases/sell",    "/api/cases/buy",
    "/api/club/deposit", "/api/club/pay", "/api/brand/buy", "/api/club/salaries",
};

void NeedUnfrozen(Call& call) {
    const auto row = call.db.Find("SELECT frozen, frozenWhy FROM accounts WHERE id = ?", call.me);
    if (row.Number(0)) throw Refuse("Сделки заморожены администрацией: " + row.Text(1));
}

void RefuseFrozen(Call& call, const std::string& path) {
    const bool isDeal = std::ranges::any_of(deals, [&](auto deal) { return path.starts_with(deal); });
    if (isDeal && !path.ends_with("/leave")) NeedUnfrozen(call);
}

static int64_t MutedUntil(Call& call) {
    return call.db.Find("SELECT muteUntil FROM accounts WHERE id = ?", call.me).Number(0);
}

bool Muted(Call& call) { return MutedUntil(call) > call.now; }

std::string Spoken(Call& call, const std::string& words) { return Muted(call) ? "" : words; }

void NeedVoice(Call& call) {
    const int64_t until = MutedUntil(call);
    if (until > call.now)
        throw Refuse("Чат ограничен администрацией до " + Game::InMoscow(until, "dd.MM HH:mm") + " МСК");
}

}  // namespace Staff
}  // namespace Server
