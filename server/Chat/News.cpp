/*
 * Says a line in the "news" channel; callers share one allowance, and a line it refuses is dropped
 * without an error.
 */
#include "server/Chat/News.h"

#include "server/Chat/Chat.h"
#include "server/GameServer.h"

namespace Server::Chat {

void TellTown(Call& call, const std::string& what) {
    constexpr double every = 60;  // seconds
    if (!call.server.limits.Take("news", 1, every, static_cast<double>(call.now))) return;
    Say(call, {.channel = "news", .text = what});
}

}  // namespace Server::Chat
