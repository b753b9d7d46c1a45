// Radio: stations of the server's own, so that the phone's radio plays without the internet too. Each is a loop
// that is shipped with the game, sent without an end at the pace at which it is heard.
#include <algorithm>
#include <map>

#include "Engine/Resources.h"
#include "Net/Wire/WireRadio.h"
#include "server/Features.h"

namespace Server {
namespace {

struct Station {
    const char *id, *name, *sub, *color;
};
constexpr Station stations[] = {
    {"hit", "Вендаро Хит", "Популярная музыка", "#1E6FD9"},
    {"retro", "Вендаро Ретро", "Песни прошлых лет", "#E5247B"},
    {"dvor", "Вендаро Двор", "Музыка двора", "#C8102E"},
    {"trassa", "Вендаро Трасса", "Музыка для дороги", "#F5B700"},
    {"noch", "Вендаро Ночь", "Спокойная музыка", "#FFD400"},
    {"rock", "Вендаро Рок", "Громко и по делу", "#B5302C"},
};

// The address by which the phone has reached this server: it is the one to ask for the streams too.
std::string HostOf(const Call& call) {
    const auto host = call.http.Header("host");
    const bool plain =
        host.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789.:-[]") ==
        std::string::npos;
    return plain && host.size() <= 100 ? host : "";
}

// The last page of a loop counts the samples up to its end. Less is told: a phone whose clock is a little faster than
// ours would run out of sound after some hours, and stutter.
double SecondsOf(const std::string& ogg) {
    constexpr double perSecond = 48000, haste = 1.001;
    constexpr size_t place = 6;  // of that number in a page
    int64_t samples = 0;
    if (const auto page = ogg.rfind("OggS"); page != std::string::npos)
        ogg.copy(reinterpret_cast<char*>(&samples), sizeof samples, page + place);
    return std::max(static_cast<double>(samples) / perSecond / haste, 1.0);
}

// Read once, and shared by all who listen. Without bytes: it was not shipped.
struct Loops : std::map<std::string, Loop> {
    const Loop& Of(const std::string& station) {
        const auto [known, isNew] = try_emplace(station);
        if (auto bytes = isNew ? Engine::Resources::TextFile("VendaroRadio/" + station) : std::nullopt) {
            known->second.seconds = SecondsOf(*bytes);
            known->second.bytes = std::make_shared<const std::string>(std::move(*bytes));
        }
        return known->second;
    }
};

void List(Call& call, NRadioRes& reply) {
    const auto host = HostOf(call);
    if (host.empty()) return;
    for (auto& station : stations)
        if (call.server.Kept<Loops>().Of(station.id).bytes)
            reply.stations.push_back({station.id,
                                      station.name,
                                      station.sub,
                                      station.color,
                                      {"http://" + host + "/radio/" + station.id}});
}

std::string Stream(Call& call) {
    for (auto& station : stations)
        if (station.id == call.arg) call.loop = call.server.Kept<Loops>().Of(station.id);
    if (!call.loop.bytes) throw NotFound("Такой станции нет");
    return "";
}

}  // namespace

Feature RadioFeature() {
    return {.routes = {[](Routes& routes) {
                routes.Get<NRadioRes>("/api/radio", List);
                routes.GetBytes("/radio/{}", Stream);
            }}};
}

}  // namespace Server
