/*
 * Compares the end of the jail term, 0 when free, with what the server last acknowledged, and
 * posts a difference. Only a good answer for the same record settles it; else it is sent again.
 */
#include "Net/Sync/JailSync.h"

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Net/Wire/WireJail.h"

namespace {

constexpr float RetryAfter = 10;  // seconds

struct Told {
    int64_t until = -1;  // what the server knows; the first report is always sent
    float retryAt = 0;
};
Game::OfPlayer<Told> told;

}  // namespace

void JailSync::Tick() {
    if (!Game::S || !Net::Ready()) return;
    const int64_t until = Game::Jailed() ? static_cast<int64_t>(Game::S->jailUntil) : 0;
    if (until == told->until || Engine::Clock::Real() < told->retryAt) return;
    // Set before the answer comes, or each frame until then would post again.
    told->retryAt = Engine::Clock::Real() + RetryAfter;
    Net::Post<NRes>("/api/jail/state", NJailReq{until, until > 0 ? Game::S->jailWhy : ""},
                    [until, same = Game::SameRecord()](auto reply) {
                        if (reply->ok && same) *told = {until};
                    });
}
