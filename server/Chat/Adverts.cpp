#include "server/Chat/Adverts.h"

namespace Server::Chat {

void Advertise(Call& call, NMsg card, int32_t region, double every) {
    const std::string what = card.ck + " " + (card.cr ? std::to_string(card.cr) : card.cid);
    if (!call.server.limits.Take("advert of " + what, 1, every, static_cast<double>(call.now)))
        throw Refuse("Об этом недавно писали — реклама выходит раз в " +
                     std::to_string(static_cast<int>(every / 60)) + " минут");
    for (const auto& channel : {std::string("global"), "region:" + std::to_string(region)}) {
        card.channel = channel;
        Say(call, card);
    }
}

int64_t NextAdvert(Call& call, const std::string& what, double every) {
    return static_cast<int64_t>(
        call.server.limits.FreeAt("advert of " + what, 1, every, static_cast<double>(call.now)));
}

}  // namespace Server::Chat
