#include "Net/Sync/ServerFolders.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Files.h"
#include "Engine/Http.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Sec.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"
#include "Net/Sync/OldGames.h"

using namespace Engine;

namespace ServerFolders {
namespace {

std::string ListPath() { return Files::Home() + "/servers.json"; }
std::string PathOf(const std::string& folder) { return Files::Home() + "/" + folder; }

std::vector<Server> Known() {
    return Json::Read<std::vector<Server>>(Files::Read(ListPath()).value_or(""))
        .value_or(std::vector<Server>());
}

Server Last() {
    auto known = Known();
    return known.empty() ? Server() : std::move(known[0]);
}

void Enter(const std::string& folder) {
    Prefs::Save();  // else a worker could do so, there
    Files::SetGame(folder);
    Prefs::Load();
}

// Which server it is ---------------------------------------------------------------------------------------

NVersionRes Ask(const std::string& address) {
    constexpr double patience = 2;  // seconds
    const auto call = Http::Send({.url = address + "/api/version", .timeout = patience});
    while (!call->Done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return Json::Read<NVersionRes>(call->Body()).value_or(NVersionRes());
}

bool WasAt(const Server& known, const Server& here) {
    return std::ranges::count(known.addresses, here.addresses[0]) > 0;
}

// What the server says of itself. Older ones have nothing to say.
void Listen(Server& here, const NVersionRes& says) {
    const auto key = Sec::ServerKeyIn(says.publicKey);
    if (key.empty()) return;
    here.key = key;
    if (Net::OnThisMachine(here.addresses[0]))
        here.data = says.world;
    else
        here.told = Sec::Fingerprint(here.key);
}

// Of a key that he was never given the last version kept only the fingerprint.
std::string Print(const Server& of) { return of.key.empty() ? of.told : Sec::Fingerprint(of.key); }

// It is off; or he was given its key, and what the server says of that counts for nothing.
bool KeyStays(const Server& known, const Server& here) {
    const bool given = !known.key.empty() && known.told.empty() && known.data.empty();
    return here.key.empty() || (given && !here.told.empty());
}

bool SameKey(const Server& known, const Server& here) {
    return !here.key.empty() && Print(known) == Print(here);
}

// By what a server is known again, the surest first
constexpr bool (*Signs[])(const Server& known, const Server& here) = {
    // With the same data it may have another key now.
    [](auto& known, auto& here) { return !here.data.empty() && known.data == here.data; },
    // Several may take turns at one address.
    [](auto& known, auto& here) { return SameKey(known, here) && WasAt(known, here); },
    // No other may say that he is there now: he would be asked for the password of the one that belongs there.
    [](auto& known, auto& here) { return KeyStays(known, here) && WasAt(known, here); },
    // At a new address whoever lies gains nothing: he can't read what is locked with that key.
    [](auto& known, auto& here) { return SameKey(known, here); },
    // He has played there without a key.
    [](auto& known, auto& here) { return Print(known).empty() && WasAt(known, here); },
    [](auto& known, auto& here) { return OldGames::Is(known.old, here); },
};

auto Find(std::vector<Server>& servers, const Server& here) {
    for (auto is : Signs) {
        const auto found = std::ranges::find_if(servers, [&](auto& known) { return is(known, here); });
        if (found != servers.end()) return found;
    }
    return servers.end();
}

// The one that he knows, with what is new of it
Server Met(Server known, const Server& here) {
    if (!KeyStays(known, here)) known.key = here.key, known.told = here.told;
    if (!here.data.empty()) known.data = here.data;
    known.old.clear();
    if (!WasAt(known, here)) known.inVain.push_back(here.addresses[0]);  // until LetIn
    std::erase(known.addresses, here.addresses[0]);
    known.addresses.insert(known.addresses.begin(), here.addresses[0]);
    return known;
}

// A server that has never let him in -----------------------------------------------------------------------

// What a record says of its server and phone, and when that game began: its copies say the same
struct Origin {
    std::string server, device;
    double startTime = 0;
    FIELDS(server, device, startTime)
};

Origin OriginOf(const std::string& folder) {
    const auto save = Files::Read(PathOf(folder) + "/vendaro_save.json");
    return Json::Read<Origin>(save.value_or("")).value_or(Origin());
}

// The phone's id of a game that he has brought to a server in vain: it was off, or he had another one's key. Nothing can be
// played there until it lets him in, so by then the copy is out of date.
std::string TriedAs(const Server& known) {
    const auto origin = OriginOf(known.folder);
    return origin.server.empty() ? origin.device : "";
}

bool HasGame(const Server& known) {
    if (known.folder.empty()) return true;                          // his first game was brought nowhere
    const bool whole = !Files::List(PathOf(known.folder)).empty();  // else Make was cut off
    return whole && TriedAs(known).empty();
}

bool HasPlayedAt(const Server& known, const Server& here) {
    return WasAt(known, here) && !std::ranges::count(known.inVain, here.addresses[0]);
}

// The server whose game he has now: the last one that has let him in. One that has begun anew may have another key, too:
// then it is what he had at this address.
Server PresentOne(std::vector<Server> servers, const Server& here) {
    std::ranges::stable_sort(servers, std::greater(), &Server::turn);
    for (const bool anywhere : {false, true})
        for (auto& known : servers)
            if ((anywhere || HasPlayedAt(known, here)) && HasGame(known)) return known;
    return {};
}

// The phone's own settings, and what this installation was given. All else is of the game that it lies beside.
bool GoesAlong(std::string_view setting) {
    constexpr std::string_view all[] = {"bank_hide",     "mymusic_vol", "photos_ru",        "photos_en",
                                        "photos_media",  "ruzu.voice",  "radio_streams",    "save_key",
                                        "server_ip",     "server_url",  "vendaro_dev",      "vendaro_fps60",
                                        "vendaro_terms", "wn_seen",     OldGames::IdsBefore};
    constexpr std::string_view begins[] = {"community_", "kb_", "start_", "store_"};
    return std::ranges::count(all, setting) || setting.ends_with("_music") ||
           std::ranges::any_of(begins, [=](auto begin) { return setting.starts_with(begin); });
}

// A copy of the game that is open. What its server has numbered and delivered is nothing to this one.
bool Bring(const Server& to, bool wasHere) {
    auto game = std::move(*Json::Read<GameState>(Json::Write(*Game::S)));
    game.server.clear();
    game.player = 0;
    // It may have heard the first try, and only its answer was lost.
    const auto tried = TriedAs(to);
    game.device = tried.empty() ? Crypto::Guid() : tried;
    // It may be the same server with another key. It may also find the first one again: then it has heard the new id.
    if (wasHere)
        for (auto& id : {Net::DeviceId(), game.device}) OldGames::NoteId(id);
    OldGames::ExpectAccount(game, to);
    return Make(to.folder, game);
}

std::string NewFolder(const Server& of) {
    return "guest/" + Sec::Fingerprint(of.key.empty() ? of.addresses[0] : of.key);
}

// Of the game that is open: no server has let him in with it.
bool IsNobodys() { return Game::S->server.empty() && !CloudSwitch::Owner(); }

bool HasOthers(const std::vector<Server>& servers) {
    return std::ranges::any_of(servers, [](auto& known) { return !known.folder.empty() && HasGame(known); });
}

// The server that he has tried with his first game gets a copy of the present one when it lets him in.
void PartFromFirstGame(std::vector<Server>& servers) {
    for (auto& tried : servers)
        if (tried.folder.empty()) tried.folder = NewFolder(tried);
}

// His first game goes on here. The phone gets another id: whoever has heard the first one could open his account here.
void TakeFirstGame(Server& here, std::vector<Server>& servers) {
    if (Game::S->registered) OldGames::NoteId(Net::DeviceId());
    Prefs::Delete("vendaro_device");
    PartFromFirstGame(servers);
    here.folder.clear();
}

// Earlier versions left it with that server, while he played on another one.
void PartFromOldTry(std::vector<Server>& servers) {
    const auto first = OriginOf("");
    const auto isCopy = [&](auto& known) {
        return !known.folder.empty() && HasGame(known) && OriginOf(known.folder).startTime == first.startTime;
    };
    if (!first.server.empty() || std::ranges::none_of(servers, isCopy)) return;
    Enter("");
    Game::Load();
    if (Game::S->registered && IsNobodys()) PartFromFirstGame(servers);
}

bool Begin(Server& here, std::vector<Server>& servers) {
    here.inVain = here.addresses;  // until LetIn
    const auto present = PresentOne(servers, here);
    Enter(present.folder);
    Game::Load();
    if (!HasOthers(servers) && IsNobodys()) return TakeFirstGame(here, servers), true;
    if (here.folder.empty()) here.folder = NewFolder(here);
    return HasGame(here) || Bring(here, HasPlayedAt(present, here));
}

void Keep(const std::vector<Server>& servers) {
    Prefs::Set("server_key", servers[0].key);
    Prefs::SaveSoon();
    if (const auto list = Json::Write(servers); list != Files::Read(ListPath()))
        Files::WriteSafely(ListPath(), list);
}

bool OpenFolderOf(Server here) {
    auto servers = Known();
    if (servers.empty() && !OldGames::Take(servers)) return false;
    // Older versions kept a key as a messenger had wrapped it.
    for (auto& known : servers) known.key = Sec::ServerKeyIn(known.key);
    // Earlier versions didn't note who has let him in: most likely the last one.
    if (std::ranges::none_of(servers, &Server::turn)) servers[0].turn = 1;
    PartFromOldTry(servers);
    const auto known = Find(servers, here);
    const bool hasGame = known != servers.end() && HasGame(*known);
    if (known != servers.end()) {
        here = Met(std::move(*known), here);
        servers.erase(known);
    }
    if (!hasGame && !Begin(here, servers)) return Enter(servers[0].folder), false;
    Enter(here.folder);
    Prefs::Set("vendaro_server", here.addresses[0]);
    Prefs::Delete("vendaro_token");  // another server may answer there now: it must not hear the last one's
    servers.insert(servers.begin(), std::move(here));
    Keep(servers);
    return true;
}

void GoOver(const std::function<bool()>& open) {
    constexpr auto noRoom = "На телефоне нет места";
    if (!Game::SaveNow()) return Screen::Refuse(noRoom);
    Screen::StartAnew([open] {
        Game::SaveNow();  // what has come since: a worker could write it into the next folder
        const bool ready = open();
        Game::recordNumber++;
        CloudSave::ForgetCopy();
        ServerClock::Init();
        return ready ? "" : noRoom;
    });
}

}  // namespace

bool Make(const std::string& folder, const GameState& game) {
    const auto place = PathOf(folder), half = place + ".half";
    Files::RemoveFolder(half);   // from a time when this was cut off
    Files::Rename(place, half);  // what he has brought in vain goes whole, too
    Files::RemoveFolder(half);
    if (!Files::MakeFolder(half)) return false;
    for (auto& name : Files::List(Files::Data()))
        if (name == "avatar.jpg" || name.starts_with("wall_"))
            if (!Files::Copy(Files::Data() + "/" + name, half + "/" + name)) return false;
    const bool saved =
        !game.registered || Files::WriteSafely(half + "/vendaro_save.json", Game::Signed(Json::Write(game)));
    return saved && Prefs::CopyTo(half, GoesAlong) && Files::Rename(half, place);
}

bool Open(const std::string& address, const std::string& key) {
    Enter(Last().folder);
    Server here{.key = key, .addresses = {Net::Resolve(address)}};
    if (key.empty() || Net::OnThisMachine(here.addresses[0])) Listen(here, Ask(here.addresses[0]));
    return OpenFolderOf(std::move(here));
}

std::string LastAddress() {
    const auto last = Last();
    if (last.addresses.empty()) return Net::BaseUrl();  // older versions left it in the settings
    return last.addresses[0];
}

void GoTo(const std::string& address, const std::string& key) {
    GoOver([=] { return Open(address, key); });
}

void Heard(const NVersionRes& says) {
    Server here{.addresses = {Net::BaseUrl()}};
    Listen(here, says);
    auto servers = Known();
    if (here.key.empty() || servers.empty()) return;
    const auto known = Find(servers, here);
    if (known == servers.begin()) {
        servers[0] = Met(servers[0], here);
        return Keep(servers);
    }
    // Who says something else each time must neither fill the disk nor keep the phone busy.
    constexpr int most = 5;  // of one address; the next ones are met when the game starts
    const auto toldHere = [&](auto& one) { return !one.told.empty() && WasAt(one, here); };
    if (known == servers.end() && std::ranges::count_if(servers, toldHere) >= most) return;
    constexpr float pause = 30;  // seconds
    static float last = -pause;
    if (Clock::Real() - last < pause) return;
    last = Clock::Real();
    GoOver([here] { return OpenFolderOf(here); });
}

bool Replaced(const NMeRes& login) {
    const auto data = Last().data;
    const bool tellsItsKey = login.receipts;  // older ones do neither, and can't be told apart
    return Net::OnThisMachine(Net::BaseUrl()) && !data.empty() && login.world != data && tellsItsKey;
}

void LetIn() {
    auto servers = Known();
    if (servers.empty()) return;
    auto& here = servers[0];
    std::erase(here.inVain, here.addresses[0]);
    here.turn = 0;  // the last one keeps its number
    here.turn = std::ranges::max(servers, {}, &Server::turn).turn + 1;
    Keep(servers);
}

std::string ThisServer() {
    const auto key = Sec::ServerKey();
    return Sec::Fingerprint(key.empty() ? Net::BaseUrl() : key) + ":" + Net::World;
}

std::string DataIn(const std::string& server) {
    const auto colon = server.find(':');
    if (colon == server.npos) return "";
    const auto data = server.substr(colon + 1);
    return data.substr(0, data.find('.'));  // older versions had a sign of the server after it
}

}  // namespace ServerFolders
