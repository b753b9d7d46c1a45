// Wiping: who has stayed away for a week, or is banned for ever, begins anew. His level, nick, club and VIP
// status stay.
//
// There may be thousands of them. They are written down when the owner decides, and then lose their things a
// few at a time: the server answers others meanwhile, and one that was killed goes on where it was.
#include "Net/Wire/WireOwner.h"
#include "server/Features.h"
#include "server/Staff/StaffFeature.h"

namespace Server {

void WipePlayer(Call& call, int64_t player, const std::string& why) {
    TakeAll(call, player);  // some of it would come back to him
    // What waits for him is lost, unless the staff gives back a copy from before (SaveRoutes.cpp).
    call.db.Run("UPDATE inbox SET claimed = -? WHERE owner = ? AND claimed = 0", call.now, player);
    call.db.Run("UPDATE refunds SET due = '' WHERE account = ? AND due != ''", player);
    call.db.Run("DELETE FROM plates WHERE owner = ?", player);
    call.db.Run("UPDATE accounts SET money = 0, safe = 0, netWorth = 0, carsCount = 0 WHERE id = ?", player);
    call.db.Run("UPDATE papers SET garage = '' WHERE account = ?", player);
    Deliver(call, player, "wipe", "", 0, why);
}

namespace Staff {
namespace {

constexpr int64_t LongAway = 7 * SecondsOfDay;

// Who was wiped since he was last seen has nothing left. ?1: who was not seen since then has been away too
// long.
constexpr auto Wiped =
    "(id IN (SELECT player FROM wipes_due) OR "
    "EXISTS(SELECT 1 FROM inbox WHERE owner = accounts.id AND kind = 'wipe' AND time >= accounts.seen))";
// Whom nobody has entered yet still has to begin. Who was banned could not come.
constexpr auto Due = "seen > 0 AND (seen <= ?1 AND abs(bannedUntil) <= ?1 OR bannedUntil = 0) AND bot = 0";

int32_t Count(Call& call, const std::string& what, const std::string& players) {
    return static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM " + what + " IN (SELECT value FROM json_each(?))", players)
            .Number(0));
}

void CountThings(Call& call, const std::string& players, NWipeRes& reply) {
    reply.works = Count(call, "works WHERE owner", players);
    reply.brands = Count(call, "brands WHERE owner", players);
    reply.companies = Count(call, "companies WHERE founder", players);
    reply.holdings =
        Count(call, "holdings JOIN companies ON id = company WHERE founder != player AND player", players);
    reply.listings = Count(call, "deals WHERE kind = 0 AND status = 0 AND seller", players);
    reply.plateLots = Count(call, "plate_lots WHERE status = 0 AND seller", players);
    reply.plates = Count(call, "plates WHERE owner", players);
    const std::string among = " IN (SELECT value FROM json_each(?))";
    const auto inbox = call.db.Find(
        "SELECT count(*), ifnull(sum(iif(kind = 'money', amount, 0)), 0) FROM inbox "
        "WHERE claimed = 0 AND kind != 'wipe' AND owner" +
            among,
        players);
    reply.inbox = static_cast<int32_t>(inbox.Number(0));
    reply.inboxMoney = inbox.Number(1);
    const auto garages = call.db.Find(
        "SELECT sum(cars), sum(carsValue), sum(props), sum(propsValue) FROM garage_sums WHERE player" + among,
        players);
    reply.cars = static_cast<int32_t>(garages.Number(0));
    reply.carsValue = garages.Number(1);
    reply.props = static_cast<int32_t>(garages.Number(2));
    reply.propsValue = garages.Number(3);
    reply.wallet =
        call.db.Find("SELECT ifnull(sum(money), 0) FROM accounts WHERE id" + among, players).Number(0);
}

void Wipe(Call& call, const Member& staff, const NWipeReq& request, NWipeRes& reply) {
    std::vector<int64_t> players;
    for (auto row = call.db.Find(std::string("SELECT id, rank > 0, bannedUntil = 0 FROM accounts WHERE ") +
                                     Due + " AND NOT " + Wiped,
                                 call.now - LongAway);
         row; row.Next()) {
        if (row.Number(1)) {
            reply.staff++;
            continue;
        }
        players.push_back(row.Number(0));
        row.Number(2) ? reply.banned++ : reply.inactive++;
    }
    reply.players = static_cast<int32_t>(players.size());
    const auto list = Engine::Json::Write(players);
    CountThings(call, list, reply);
    if (request.dry || players.empty()) return;
    call.db.Run("INSERT INTO wipes_due(player) SELECT value FROM json_each(?)", list);
    staff.Log(call, {"wipe", 0, "Обнулено неактивных: " + std::to_string(players.size()), reply.wallet});
}

bool WipeIfDue(Call& call, int64_t player) {
    if (!call.db.Run("DELETE FROM wipes_due WHERE player = ?", player)) return false;
    WipePlayer(call, player, "");
    return true;
}

}  // namespace

void AddWipeTable(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS wipes_due(  -- who is still to lose all
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE);
    )");
}

void WipeSome(Call& call) {
    WorkAWhile([&] {
        const int64_t next = call.db.Find("SELECT player FROM wipes_due LIMIT 1").Number(0);
        return next && WipeIfDue(call, next);
    });
}

// Whoever comes back before it was his turn begins anew at once.
void WipeWhoComes(Call& call, int64_t player) { WipeIfDue(call, player); }

void AddWipe(Desk& desk) { desk.Post<NWipeReq, NWipeRes>("/api/qel/owner/wipe", Owner, Wipe); }

}  // namespace Staff
}  // namespace Server
