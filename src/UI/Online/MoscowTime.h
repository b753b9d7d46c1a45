// MoscowTime: real moments (Unix seconds) as everybody in the game reads them: by Moscow's clock, in whatever
// zone the phone is.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace QelUi {

std::string MskAt(int64_t t, std::string_view form);  // forms as for Engine::Clock::Format
std::string Msk(int64_t t, bool year = false);  // "05.12 21:05", "05.12.2026 21:05:33 МСК"; "—" for none
std::string MskDate(int64_t t);                 // "05.12.2026"
std::string MskClock();                         // "21:05:33 МСК"
std::string Seen(int64_t t);                    // "вчера в 21:05 МСК", "только что", "давно"

}  // namespace QelUi
