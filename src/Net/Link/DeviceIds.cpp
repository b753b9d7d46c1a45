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

std::string KeyOf(const std::string& serverId) { return std::string(OneForAll) + "_" + serverId; }

// Older versions have noted it under the fingerprint's beginning, for which a host can find a key of his own.
std::string OldKeyOf(const std::string& place) { return place.substr(0, KeyOf(Sec::Kid("")).size()); }

// By what this server may be known, the surest first. One on this machine is found with its key and without. Elsewhere
// an address is nobody's: tomorrow another server may have it. All that are reached there without a key share an id, as
// whoever listens could learn it anyway.
std::vector<std::string> Places() {
    const auto key = Sec::ServerKey(), address = Net::BaseUrl();
    const bool open = Net::InTheOpen(address);
    std::vector<std::string> places;
    if (open || !key.empty()) places.push_back(KeyOf(Sec::Fingerprint(key)));
    if (!open) places.push_back(KeyOf(Sec::Fingerprint(address)));
    return places;
}

std::string Here() {
    for (auto& place : Places())
        if (auto id = Prefs::Text(place, Prefs::Text(OldKeyOf(place))); !id.empty()) return id;
    return "";
}

// The one for all stays with the server on which the record here was last played. For those before it the older version
// has noted it, too.
void Inherit() {
    const auto id = Prefs::Text(OneForAll);
    if (id.empty()) return;
    const auto last = Game::S ? Game::S->server : "";
    const auto place = last.empty() ? Places()[0] : KeyOf(last.substr(0, last.find(':')));
    if (!Prefs::Has(place)) Prefs::Set(place, id);
    Prefs::Delete(OneForAll);
    Prefs::Save();
}

}  // namespace

void Remember(const std::string& id) {
    const auto last = Here();
    for (auto& place : Places()) {
        const auto known = Prefs::Text(place);  // another server may take turns with this one at its address
        if (known.empty() || known == last) Prefs::Set(place, id);
        Prefs::Delete(OldKeyOf(place));
    }
}

void Change() {
    Remember(Crypto::Guid());
    Prefs::Save();
}

}  // namespace DeviceIds

std::string Net::DeviceId() {
    DeviceIds::Inherit();
    auto id = DeviceIds::Here();
    if (Strings::Length(id) > 7) return id;
    // The settings are lost, or he has the key now of a server where he played without: his game there tells.
    id = LeftGames::Device();
    if (id.empty()) id = Crypto::Guid();
    DeviceIds::Remember(id);
    Prefs::Save();
    return id;
}
