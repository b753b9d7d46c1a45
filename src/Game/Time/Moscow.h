// Moscow time, by which the server's day begins. It is three hours ahead, all the year round. For what
// players read of it see UI/Online/MoscowTime.h.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Game {

// Days that begin at midnight in Moscow and weeks that begin with its Mondays, numbered since 1970
constexpr int64_t MoscowAhead = 3 * 3600, SecondsOfDay = 24 * 3600;
constexpr int64_t MoscowDay(int64_t time) { return (time + MoscowAhead) / SecondsOfDay; }
constexpr int64_t MoscowWeek(int64_t time) { return (MoscowDay(time) + 3) / 7; }
constexpr int64_t MidnightInMoscow(int64_t time) { return MoscowDay(time) * SecondsOfDay - MoscowAhead; }

std::string InMoscow(int64_t unix, std::string_view form);  // forms as for Engine::Clock::Format

}  // namespace Game
