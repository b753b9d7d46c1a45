// LinesKept: phones report line after line that the server keeps for months. No game writes as many as this
// allows; by hand somebody could else fill the disk within minutes.
#pragma once
#include "server/GameServer.h"

namespace Server {

inline void LimitLines(Call& call, size_t lines) {
    constexpr int most = 100'000;  // an hour
    call.Limit("lines", most, 3600, "Слишком много операций", static_cast<double>(lines));
}

}  // namespace Server
