#include "Net/Sync/LeftGames.h"

#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Files.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Sec.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"

using namespace Engine;

namespace LeftGames {
namespace {

// GameState::server: "ID:DATA", by Net::ServerId and Net::World. Older versions have written no sign behind the name of
// the data, or only "ID".
struct Server {
    std::string_view whole, id, data;
    explicit Server(std::string_view text)
        : whole(text),
          id(text.substr(0, text.find(':'))),
          data(text.substr(std::min(text.size(), id.size() + 1))) {}

    std::string_view Name() const { return data.substr(0, data.find('.')); }
    bool Old() const { return Name().size() == data.size(); }
    // A name alone is known to every guest there, who could have his own server say it.
    bool Proven() const { return !Old() && !data.ends_with('.'); }
    std::string_view Identity() const { return data.empty() ? id : Proven() || Old() ? data : whole; }
};

constexpr std::string_view Begin = "vendaro_save.left-";

// Those that one server has left, whatever it calls itself
std::string BeginFor(const Server& server) { return std::string(Begin) + Sec::Kid(server.id) + "-"; }

// There is one for each game, wherever its server was reached.
std::string PathOf(const Server& server, int64_t player) {
    const auto name = std::string(server.Identity()) + " " + std::to_string(player);
    const auto end = Crypto::Hex(Crypto::Sha256(name)).substr(0, 16) + ".json";
    for (auto& file : Files::List(Files::Data()))
        if (file.starts_with(Begin) && file.ends_with("-" + end)) return Files::Data() + "/" + file;
    return Files::Data() + "/" + BeginFor(server) + end;
}

// As the game has written it: it is no way around the signature of the save.
bool Sound(const NSaveRes& left) {
    std::string record;
    return Game::SignState(CloudSave::Unpack(left.data).value_or(""), record) == Game::Signature::Good;
}

}  // namespace

std::string ThisServer() { return Net::ServerId() + ":" + Net::World; }

bool Elsewhere() {
    if (!Game::S || Game::S->server.empty()) return false;
    const Server last(Game::S->server);
    if (last.Proven() && last.data == Net::World) return false;
    // Older versions gave all servers without a key the same id.
    const bool sameId = last.id == Net::ServerId() || last.id == Sec::Kid(Sec::ServerKey());
    if (last.data.empty() || Net::World.empty()) return !sameId;
    const auto here = ThisServer();
    return !sameId || last.Name() != Server(here).Name();
}

bool Keep() {
    const Server server(Game::S->server);
    NSaveRes left;
    left.data = CloudSave::Pack(Game::Signed(Json::Write(*Game::S)));
    left.serverAt = CloudSave::LastAt();
    // What the server has stored until now came from here, too, though its answer may have been lost.
    left.at = std::max(left.serverAt, static_cast<int64_t>(ServerClock::Now()));
    if (!Files::WriteSafely(PathOf(server, Game::S->player), Json::Write(left))) return false;
    // A server may call itself another one at each login: that costs none of the games on others.
    constexpr size_t most = 4;
    Files::KeepFew(Files::Data(), BeginFor(server), most);
    return true;
}

std::optional<NSaveRes> Waiting(int64_t copyAt) {
    if (!Net::Me || CloudSwitch::ByPassword()) return {};  // the account was on another phone
    const auto here = ThisServer();
    auto file = Files::Read(PathOf(Server(here), Net::Me->id));
    // He may have left before servers had signs.
    if (!file) file = Files::Read(PathOf(Server(here.substr(0, here.find('.'))), Net::Me->id));
    auto left = Json::Read<NSaveRes>(file.value_or(""));
    if (!left || left->at < copyAt || !Sound(*left)) return {};
    return left;
}

void CameBack(int64_t player) {
    const auto here = ThisServer();
    Files::Remove(PathOf(Server(here), player));
}

}  // namespace LeftGames
