/*
 * Picks the fixed Russian phrases for a celebration by its effect key, adding the car's name where
 * one was won.
 */
#include "Net/Wire/WireCelebrate.h"

#include "Game/Tables/Data.h"

namespace Celebration {

std::string Kicker(const std::string& fx) {
    if (fx == "vip") return "⭐ НОВЫЙ VIP";
    return fx == "upg" ? "🎉 ВЫИГРЫШ В DIVAZIDA" : "🎉 ДЖЕКПОТ В КОНТЕЙНЕРЕ";
}

std::string Action(const NMsg& message) {
    if (message.fx == "vip") return "стал VIP-игроком";
    // A message's cm is -1 by default, so Data::Has must precede the cast and lookup; failing it,
    // the text ends in "машину".
    return (message.fx == "upg" ? "выбил в Divazida " : "выбил из контейнера ") +
           (Data::Has(Data::Cars(), message.cm) ? Data::Cars()[static_cast<size_t>(message.cm)].name
                                                : "машину");
}

}  // namespace Celebration
