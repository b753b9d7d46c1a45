// Moscow: real moments (Unix seconds) by Moscow's clock, in whatever zone the machine is.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Game {

std::string InMoscow(int64_t unix, std::string_view form);  // forms as for Engine::Clock::Format

}  // namespace Game
