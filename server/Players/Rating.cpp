// The reward for rating the game in its store: once for an account and a device. Whether somebody has rated
// it only the store knows.
#include "Game/Tables/RuleTables.h"
#include "Net/Wire/WireRating.h"
#include "server/Features.h"

namespace Server {
namespace {

void Tables(Database& db) {
    db.Script(R"(
        -- stays when a player leaves: the device has had its reward
        CREATE TABLE IF NOT EXISTS rated(player INTEGER PRIMARY KEY, hw TEXT NOT NULL, drm TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS rated_hw ON rated(hw);
        CREATE INDEX IF NOT EXISTS rated_drm ON rated(drm);
    )");
}

bool Rewarded(Call& call) {
    return bool(call.db.Find(
        "SELECT 1 FROM accounts JOIN rated ON player = id OR (rated.hw = accounts.hw AND rated.hw "
        "!= '') OR (rated.drm = accounts.drm AND rated.drm != '') WHERE id = ?",
        call.me));
}

// Somebody may have had it before he came to this server.
void Mark(Call& call, const NEmpty&, NRateRes&) {
    call.db.Run("INSERT OR IGNORE INTO rated SELECT id, hw, drm FROM accounts WHERE id = ?", call.me);
}

void Claim(Call& call, const NEmpty& request, NRateRes& reply) {
    reply.already = Rewarded(call);
    Mark(call, request, reply);
    if (reply.already) return;
    reply.amount = Game::RateReward;
    Deliver(call, call.me, "money", "Награда за оценку игры", reply.amount);
}

void AddRoutes(Routes& routes) {
    routes.Post<NEmpty, NRateRes>("/api/rate/mark", Mark);
    routes.Post<NEmpty, NRateRes>("/api/rate/claim", Claim);
}

}  // namespace

Feature RatingFeature() { return {.tables = Tables, .routes = {AddRoutes}}; }

}  // namespace Server
