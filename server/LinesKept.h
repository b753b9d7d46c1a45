// LinesKept: phones report line after line that the server keeps for months. No game writes as much as this
// allows; by hand somebody could else fill the disk within minutes.
#pragma once
#include <string_view>

#include "server/GameServer.h"

namespace Server {

constexpr size_t BytesOfLine(std::string_view text) { return 50 + text.size(); }

inline void LimitLines(Call& call, size_t bytes) {
    constexpr int most = 8 << 20;  // an hour; the largest taxi park writes 3 MB
    call.Limit("lines", most, 3600, "Слишком много операций", static_cast<double>(bytes));
}

}  // namespace Server
