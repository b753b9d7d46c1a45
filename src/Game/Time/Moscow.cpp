/*
 * Writes a Unix time as Moscow date and time: it adds the fixed lead first and then reads the sum
 * as universal time, so the device's zone plays no part.
 */
#include "Game/Time/Moscow.h"

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"

namespace Game {

std::string InMoscow(int64_t unix, std::string_view form) {
    const auto date = Engine::Clock::Universal(static_cast<double>(unix + MoscowAhead));
    const std::pair<const char*, int> parts[] = {{"yyyy", date.year}, {"MM", date.month},
                                                 {"dd", date.day},    {"HH", date.hour},
                                                 {"mm", date.minute}, {"ss", date.second}};
    std::string text(form);
    // The length of a name sets the padding: month 7 under "MM" becomes "07".
    for (auto& [name, value] : parts)
        text = Engine::Strings::Replace(text, name, Fmt::Digits(value, std::string_view(name).size()));
    return text;
}

}  // namespace Game
