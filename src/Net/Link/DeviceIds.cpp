#include "Net/Link/DeviceIds.h"

#include "Engine/Crypto.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"

using namespace Engine;

namespace DeviceIds {
namespace {

constexpr std::string_view Usual = "vendaro_device";

std::string KeyOf(std::string_view server) { return std::string(Usual) + "_" + std::string(server); }
std::string For(std::string_view server) { return Prefs::Text(KeyOf(server), Prefs::Text(Usual)); }
std::string ThisServer() { return Sec::Kid(Sec::ServerKey()); }

}  // namespace

void Keep(std::string_view server) {
    const auto id = For(server);
    if (id.empty()) return;
    Prefs::Set(KeyOf(server), id);
    Prefs::Save();
}

void Change() {
    Prefs::Delete(KeyOf(ThisServer()));
    Prefs::Set(Usual, Crypto::Guid());
    Prefs::Save();
}

}  // namespace DeviceIds

std::string Net::DeviceId() {
    auto id = DeviceIds::For(DeviceIds::ThisServer());
    if (Strings::Length(id) > 7) return id;
    id = Game::S ? Game::S->device : "";  // the settings are lost: it still is the same installation
    if (id.empty()) id = Crypto::Guid();
    Prefs::Set(DeviceIds::Usual, id);
    Prefs::Save();
    return id;
}
