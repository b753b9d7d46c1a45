#include "Net/Sync/JailSync.h"

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "Game/Player/Life.h"
#include "Net/Wire/WireJail.h"

namespace {

constexpr float RetryAfter = 10;  // seconds

int64_t told = -1;  // what the server knows; the first report is always sent
float retryAt = 0;
Game::SameRecord owner;

}  // namespace

void JailSync::Tick() {
    if (!Game::S || !Net::Ready()) return;
    if (!owner) {  // another player: the server's word on him is not known
        owner = {};
        told = -1;
        retryAt = 0;
    }
    const int64_t until = Game::Jailed() ? static_cast<int64_t>(Game::S->jailUntil) : 0;
    if (until == told || Engine::Clock::Real() < retryAt) return;
    retryAt = Engine::Clock::Real() + RetryAfter;
    Net::Post<NRes>("/api/jail/state", NJailReq{until, until > 0 ? Game::S->jailWhy : ""},
                    [until, same = Game::SameRecord()](auto reply) {
                        if (!reply->ok || !same) return;
                        told = until;
                        retryAt = 0;
                    });
}
