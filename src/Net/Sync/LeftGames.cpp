#include "Net/Sync/LeftGames.h"

#include <algorithm>
#include <vector>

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

// GameState::server: "ID:DATA", by the server's key, or else its address, and by Net::World. Older versions have written
// only the beginning of the id, and no sign behind the name of the data, or no data.
struct Server {
    std::string_view id, data;
    explicit Server(std::string_view text)
        : id(text.substr(0, text.find(':'))), data(text.substr(std::min(text.size(), id.size() + 1))) {}

    std::string_view Name() const { return data.substr(0, data.find('.')); }
    bool Old() const { return Name().size() == data.size(); }
    bool Proven() const { return !Old() && !data.ends_with('.'); }
};

// What a record was last played on is the server that is here now.
bool IsHere(std::string_view server) {
    const Server last(server);
    const auto key = Sec::ServerKey(), address = Net::BaseUrl();
    // Whoever listens on the way to a server hears the sign, too: elsewhere than here the key has to be the same.
    const bool heard = !key.empty() && !Net::OnThisMachine(address);
    if (!heard && last.Proven() && last.data == Net::World) return true;
    // A name alone is known to every guest there, who could have his own server say it.
    bool sameId =
        Sec::Fingerprint(key).starts_with(last.id) || Sec::Fingerprint(address).starts_with(last.id);
    // Older versions had a wrong key for servers of this machine that now go without.
    if (last.Old() && !last.data.empty() && key.empty() && Net::OnThisMachine(address)) sameId = true;
    const bool named = !last.data.empty() && !Net::World.empty();
    return sameId && (!named || last.Name() == Net::World.substr(0, Net::World.find('.')));
}

constexpr std::string_view Begin = "vendaro_save.left-";

struct Left {
    std::string path;
    NSaveRes copy;
    int64_t player = 0;
    std::string device;
};

// The games that wait for this server. Only as the game has written them: they are no way around the save's signature.
std::vector<Left> AllHere() {
    std::vector<Left> found;
    for (auto& name : Files::List(Files::Data())) {
        if (!name.starts_with(Begin)) continue;
        const auto path = Files::Data() + "/" + name;
        auto copy = Json::Read<NSaveRes>(Files::Read(path).value_or(""));
        std::string json;
        if (!copy ||
            Game::SignState(CloudSave::Unpack(copy->data).value_or(""), json) != Game::Signature::Good)
            continue;
        const auto record = Json::Read<GameState>(json);
        if (record && IsHere(record->server))
            found.push_back({path, std::move(*copy), record->player, record->device});
    }
    return found;
}

std::vector<Left> AllFor(int64_t player) {
    auto found = AllHere();
    std::erase_if(found, [=](auto& left) { return left.player != player; });
    return found;
}

}  // namespace

std::string ThisServer() {
    const auto key = Sec::ServerKey();
    return Sec::Fingerprint(key.empty() ? Net::BaseUrl() : key) + ":" + Net::World;
}

bool Elsewhere() { return Game::S && !Game::S->server.empty() && !IsHere(Game::S->server); }

bool Keep() {
    const auto& record = *Game::S;
    NSaveRes left;
    left.data = CloudSave::Pack(Game::Signed(Json::Write(record)));
    left.serverAt = CloudSave::LastAt();
    // What the server has stored until now came from here, too, though its answer may have been lost.
    left.at = std::max(left.serverAt, static_cast<int64_t>(ServerClock::Now()));
    // A server may call itself another one at each login: that costs none of the games on others.
    const auto ofServer = std::string(Begin) + Sec::Kid(Server(record.server).id) + "-";
    const auto name = ofServer + Sec::Kid(record.server + " " + std::to_string(record.player)) + ".json";
    if (!Files::WriteSafely(Files::Data() + "/" + name, Json::Write(left))) return false;
    constexpr size_t most = 4;
    Files::KeepFew(Files::Data(), ofServer, most);
    return true;
}

std::optional<NSaveRes> Waiting(int64_t copyAt) {
    if (!Net::Me || CloudSwitch::ByPassword()) return {};  // the account was on another phone
    std::optional<NSaveRes> newest;
    for (auto& left : AllFor(Net::Me->id))
        if (left.copy.at >= (newest ? newest->at : copyAt)) newest = std::move(left.copy);
    return newest;
}

std::string Device() {
    if (Game::S && !Elsewhere()) return Game::S->device;
    const auto found = AllHere();
    const auto last = std::ranges::max_element(found, {}, [](auto& left) { return left.copy.at; });
    return last == found.end() ? "" : last->device;
}

void CameBack(int64_t player) {
    for (auto& left : AllFor(player)) Files::Remove(left.path);
}

}  // namespace LeftGames
