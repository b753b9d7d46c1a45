#include "Net/Link/DeviceIds.h"

#include <vector>

#include "Engine/Crypto.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"
#include "Net/Sync/LeftGames.h"

using namespace Engine;

namespace DeviceIds {
namespace {

constexpr std::string_view OneForAll = "vendaro_device";  // in settings from before each server had its own

// By what this server may be known. A friend's server is reached by another address each evening, and by some without
// its key: all those share an id, as whoever listens there could learn it anyway.
std::vector<std::string> Places() {
    const auto key = Sec::ServerKey(), address = Net::BaseUrl();
    std::vector<std::string> places;
    if (!key.empty()) places.push_back(key);
    places.push_back(address);
    if (key.empty() && Net::InTheOpen(address)) places.emplace_back();
    for (auto& place : places) place = std::string(OneForAll) + "_" + Sec::Kid(place);
    return places;
}

}  // namespace

std::string Here() {
    for (auto& place : Places())
        if (auto id = Prefs::Text(place); !id.empty()) return id;
    return Prefs::Text(OneForAll);
}

void Remember(const std::string& id) {
    for (auto& place : Places()) Prefs::Set(place, id);
}

void Change() {
    Remember(Crypto::Guid());
    Prefs::Save();
}

}  // namespace DeviceIds

std::string Net::DeviceId() {
    auto id = DeviceIds::Here();
    if (Strings::Length(id) > 7) return id;
    // The settings are lost: it still is the same installation.
    id = Game::S && !LeftGames::Elsewhere() ? Game::S->device : "";
    if (id.empty()) id = Crypto::Guid();
    DeviceIds::Remember(id);
    Prefs::Save();
    return id;
}
