// Celebrations: what a phone reports as a great win, and what chat messages with an effect say of one.
#pragma once
#include <string>

#include "Net/Wire/WireChat.h"

struct NCelebrateReq {
    std::string kind;    // what was won: "box" is a car out of a container
    std::string origin;  // where it came from
    int32_t model = -1;
    int32_t year = 0;
    int32_t color = 0;
    int64_t value = 0, paid = 0;  // roubles
    FIELDS(kind, origin, model, year, color, value, paid)
};

// Of a message's `fx`: "vip" is a new VIP player, "upg" a car from the wheel of chance, all else a container
namespace Celebration {

std::string Kicker(const std::string& fx);  // "🎉 ДЖЕКПОТ В КОНТЕЙНЕРЕ"
std::string Action(const NMsg& message);    // "выбил из контейнера Audi A6"

}  // namespace Celebration
