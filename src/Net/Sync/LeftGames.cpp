#include "Net/Sync/LeftGames.h"

#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Files.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"
#include "Net/Link/DeviceIds.h"
#include "Net/Link/Sec.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"

using namespace Engine;

namespace LeftGames {
namespace {

// GameState::server: "KEY:DATA", in old records "KEY". A server too old to name its data is known by its key.
struct Server {
    std::string_view key, data;
    explicit Server(std::string_view text)
        : key(text.substr(0, text.find(':'))), data(text.substr(std::min(text.size(), key.size() + 1))) {}
};

std::string PathOf(const Server& server, int64_t player) {
    const auto name =
        std::string(server.data.empty() ? server.key : server.data) + " " + std::to_string(player);
    return Files::Data() + "/vendaro_save.left-" + Crypto::Hex(Crypto::Sha256(name)).substr(0, 16) + ".json";
}
std::string PathHere(int64_t player) { return PathOf(Server(ThisServer()), player); }

// As the game has written it: it is no way around the signature of the save.
bool Sound(const NSaveRes& left) {
    std::string record;
    return Game::SignState(CloudSave::Unpack(left.data).value_or(""), record) == Game::Signature::Good;
}

}  // namespace

std::string ThisServer() { return Sec::Kid(Sec::ServerKey()) + ":" + Net::World; }

bool Elsewhere() {
    if (!Game::S || Game::S->server.empty()) return false;
    const Server last(Game::S->server);
    if (last.data.empty() || Net::World.empty()) return last.key != Sec::Kid(Sec::ServerKey());
    return last.data != Net::World;
}

bool Keep() {
    const Server server(Game::S->server);
    DeviceIds::Keep(server.key);
    NSaveRes left;
    left.data = CloudSave::Pack(Game::Signed(Json::Write(*Game::S)));
    left.serverAt = CloudSave::LastAt();
    // What the server has stored until now came from here, too, though its answer may have been lost.
    left.at = std::max(left.serverAt, static_cast<int64_t>(ServerClock::Now()));
    return Files::WriteSafely(PathOf(server, Game::S->player), Json::Write(left));
}

std::optional<NSaveRes> Waiting(int64_t copyAt) {
    if (!Net::Me || CloudSwitch::ByPassword()) return {};  // the account was on another phone
    auto left = Json::Read<NSaveRes>(Files::Read(PathHere(Net::Me->id)).value_or(""));
    if (!left || left->at < copyAt || !Sound(*left)) return {};
    return left;
}

void CameBack(int64_t player) { Files::Remove(PathHere(player)); }

}  // namespace LeftGames
