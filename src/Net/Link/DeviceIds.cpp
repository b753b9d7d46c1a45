#include "Net/Link/DeviceIds.h"

#include "Engine/Crypto.h"
#include "Engine/Prefs.h"
#include "Net/Link/Sec.h"

namespace Prefs = Engine::Prefs;

namespace DeviceIds {
namespace {

constexpr std::string_view Usual = "vendaro_device";

std::string KeyOf(std::string_view server) { return std::string(Usual) + "_" + std::string(server); }
std::string For(std::string_view server) { return Prefs::Text(KeyOf(server), Prefs::Text(Usual)); }
std::string ThisServer() { return Sec::Kid(Sec::ServerKey()); }

}  // namespace

std::string Here() { return For(ThisServer()); }

void Keep(std::string_view server) {
    const auto id = For(server);
    if (id.empty()) return;
    Prefs::Set(KeyOf(server), id);
    Prefs::Save();
}

void Change() {
    Prefs::Delete(KeyOf(ThisServer()));
    Prefs::Set(Usual, Engine::Crypto::Guid());
    Prefs::Save();
}

}  // namespace DeviceIds
