// LinesKept: phones report line after line that the server keeps for months. No game writes as many as this
// allows; by hand somebody could else fill the disk within minutes.
#pragma once
#include "server/GameServer.h"

namespace Server {

inline void LimitLines(Call& call, size_t lines) {
    constexpr int most = 100'000;  // an hour
    const auto who = "lines " + std::to_string(call.me);
    for (size_t i = 0; i < lines; i++)
        if (!call.server.limits.Take(who, most, 3600, static_cast<double>(call.now)))
            throw Refuse("Слишком много операций");
}

}  // namespace Server
