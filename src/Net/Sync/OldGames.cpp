#include "Net/Sync/OldGames.h"

#include <algorithm>
#include <set>

#include "Engine/Files.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"
#include "Net/Wire/WireAccount.h"

using namespace Engine;
using ServerFolders::Server;

namespace OldGames {
namespace {

// GameState::server was "ID:DATA.SIGN", before that "ID:DATA" with only an ID's beginning, and at first only that.
std::string IdIn(const std::string& old) { return old.substr(0, old.find(':')); }
bool Short(const std::string& old) { return IdIn(old).size() < Sec::Fingerprint("").size(); }

struct Left {
    int64_t at = 0;
    GameState game;
};

// The newest first. Only as the phone has written them: they are no way around the save's signature.
std::vector<Left> LeftOnes() {
    std::vector<Left> found;
    for (auto& name : Files::List(Files::Home())) {
        if (!name.starts_with("vendaro_save.left-")) continue;
        const auto left = Json::Read<NSaveRes>(Files::Read(Files::Home() + "/" + name).value_or(""));
        const auto save = left ? CloudSave::Unpack(left->data).value_or("") : "";
        std::string json;
        if (Game::SignState(save, json) != Game::Signature::Good) continue;
        if (auto game = Json::Read<GameState>(json)) found.push_back({left->at, std::move(*game)});
    }
    std::ranges::sort(found, std::greater(), &Left::at);
    return found;
}

// The settings tell where he was last. The record may have been played elsewhere: then he has only knocked there. And
// on this machine the settings had at times another server's key.
Server LastOne(const std::string& playedOn) {
    const Server last{.key = Sec::ServerKey(), .addresses = {Net::BaseUrl()}};
    const auto id = IdIn(playedOn), key = Sec::Fingerprint(last.key);
    const bool its = Net::OnThisMachine(Net::BaseUrl())
                         ? key == id
                         : key.starts_with(id) || Sec::Fingerprint(Net::BaseUrl()).starts_with(id);
    return playedOn.empty() || its ? last : Server{.old = playedOn};
}

}  // namespace

bool Take(std::vector<Server>& servers) {
    Game::Load();
    const auto playedOn = Game::S->server;
    if (!playedOn.empty() && Short(playedOn)) {
        NoteId(Net::DeviceId());
        // If he has begun anew on another server, that one is told this id since. The one for this server was noted then.
        if (const auto its = Prefs::Text("vendaro_device_" + IdIn(playedOn)); !its.empty()) {
            Prefs::Set("vendaro_device", its);
            NoteId(its);
        }
    }
    servers.push_back(LastOne(playedOn));
    const auto plain = [](auto& old) { return IdIn(old) + ":" + ServerFolders::DataIn(old); };
    std::set<std::string> taken{plain(playedOn)};
    for (auto& [at, game] : LeftOnes()) {
        if (!taken.insert(plain(game.server)).second) continue;
        const auto folder = "guest/" + Sec::Fingerprint(plain(game.server));
        if (!Files::Exists(Files::Home() + "/" + folder) && !ServerFolders::Make(folder, game)) return false;
        servers.push_back({.folder = folder, .old = game.server});
    }
    return true;
}

bool Is(const std::string& old, const Server& here) {
    const bool anybodys = Short(old) && !Net::OnThisMachine(here.addresses[0]);
    if (old.empty() || anybodys) return false;
    const auto data = ServerFolders::DataIn(old);
    const auto begins = [id = IdIn(old)](auto& text) {
        return !text.empty() && Sec::Fingerprint(text).starts_with(id);
    };
    const bool sameId = begins(here.key) || begins(here.addresses[0]);
    if (data.empty() || here.data.empty()) return sameId;
    return data == here.data && (sameId || Short(old));  // on this machine that may be another one's ID
}

void NoteId(const std::string& id) {
    const auto others = Prefs::Text(IdsBefore);
    if (!Strings::Contains(others, id)) Prefs::Set(IdsBefore, others.empty() ? id : id + " " + others);
}

void ExpectAccount(GameState& game, const Server& here) {
    const auto ids = Strings::Split(Prefs::Text(IdsBefore), " ");
    if (ids[0].empty()) return;
    game.player = CloudSwitch::Outdated;  // that account may have a game of its own
    // An older server can't open a sealed one: it is told the oldest as it is. On this machine nobody else hears that.
    if (here.data.empty() && Net::OnThisMachine(here.addresses[0])) game.device = ids.back();
}

std::vector<std::string> SealedIds() {
    const auto key = Sec::ServerKey();
    if (key.empty() || !Prefs::Has(IdsBefore)) return {};
    auto ids = Strings::Split(Prefs::Text(IdsBefore), " ");
    for (auto& id : ids) id = Sec::SealId(id, key);
    return ids;
}

}  // namespace OldGames
