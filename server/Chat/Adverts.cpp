/*
 * Places a player's advert card into the common chat and his region's chat, within two limits: one
 * for the thing advertised and one for all adverts of the player. Advertise checks and uses up
 * both; NextAdvert asks the same limits when the next advert is possible.
 */
#include "server/Chat/Adverts.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "server/Staff/Staff.h"

namespace Server::Chat {
namespace {

constexpr int MostOfPlayer = 5;  // in AdvertEvery, for all that is his

std::string LimitOf(const std::string& what) { return "advert of " + what; }
std::string LimitOf(const Call& call) { return "adverts by " + std::to_string(call.me); }

}  // namespace

// The player's own limit is asked first: what found no room may be advertised as soon as there is some.
bool Advertise(Call& call, NMsg card, int32_t region, double every) {
    // The kind and the number, or cid where the number is 0, as in "stock 12". NextAdvert must be
    // given the same text to find this limit.
    const std::string what = card.ck + " " + (card.cr ? std::to_string(card.cr) : card.cid);
    auto& limits = call.server.limits;
    const auto now = static_cast<double>(call.now);
    // Only looks, so a refusal here uses up nothing of the player's own limit.
    if (limits.FreeAt(LimitOf(what), 1, every, now) > now)
        throw Refuse("Об этом недавно писали — реклама выходит раз в " +
                     std::to_string(static_cast<int>(every / 60)) + " минут");
    if (!limits.Take(LimitOf(call), MostOfPlayer, AdvertEvery, now)) return false;
    limits.Take(LimitOf(what), 1, every, now);
    for (const auto& channel : {std::string("global"), "region:" + std::to_string(region)}) {
        card.channel = channel;
        Say(call, card);
    }
    return true;
}

// Line breaks become spaces because each line of a card is a fact of its own.
std::string Said(Call& call, const std::string& words) {
    const auto said = Engine::Strings::Replace(Staff::Spoken(call, words), "\n", " ");
    return said.empty() ? "" : "\n«" + said + "»";
}

void NeedAdvertised(bool written) {
    if (!written) throw Refuse("Слишком много рекламы — подождите несколько минут");
}

int64_t NextAdvert(Call& call, const std::string& what, double every) {
    const auto now = static_cast<double>(call.now);
    // The later of both times counts. Rounding up turns 100.4 into 101; cutting it to 100 would be
    // too early.
    return static_cast<int64_t>(
        std::max(call.server.limits.FreeAt(LimitOf(what), 1, every, now),
                 std::ceil(call.server.limits.FreeAt(LimitOf(call), MostOfPlayer, AdvertEvery, now))));
}

}  // namespace Server::Chat
