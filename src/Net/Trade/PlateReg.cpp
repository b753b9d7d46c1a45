/*
 * Keeps the player's plates in step with the server's registry, where a number has one holder.
 * Before a number is made, Issue or Claim asks the server; Issue leaves what was granted in
 * `granted`, where the model fetches it through a hook. Numbers given up wait in the preferences
 * until the server has confirmed them. Tick reports the player's holdings from time to time, and
 * the answer may bring plates back, drop copies or renumber cars. Answers that touch the record
 * first check that it is still the same one.
 */
#include "Net/Trade/PlateReg.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Hooks.h"
#include "Game/Plates/Plates.h"
#include "Game/Save/Save.h"
#include "Net/Link/Screen.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/CloudSwitch.h"
#include "Net/Trade/PlateMarket.h"

using namespace Engine;
using Game::PlateNumber;

namespace PlateReg {
namespace {

constexpr float FirstSync = 15, NextSync = 120, AfterRelease = 5;  // seconds
constexpr float TakenEvery = 300, GrantLasts = 90;
constexpr int Candidates = 12;
constexpr std::string_view ReleaseKey = "plate_release";

std::unordered_set<std::string> taken;    // keys that other players have
Game::SameRecord takenFor;                // other players than this one
// They start unequal, so the first look asks for the list. One comes with the answer to a sync,
// the other with the list, which is out of date while they differ.
int64_t version = -1, takenVersion = -2;  // of the registry, and of that set
float untilSync = FirstSync, takenAt = -999;
bool syncing = false, issuing = false, releasing = false;

struct {
    std::string kind;  // "" = none
    PlateNumber plate;
    float at = 0;
    Game::SameRecord same;
} granted;
std::vector<std::function<void()>> claims;  // wait for the one under way

std::string KeyOf(const PlateNumber& plate) { return Key(plate.num, plate.reg); }
std::string KeyOf(const Plate& plate) { return Key(plate.num, plate.reg); }
std::string KeyOf(const Car& car) { return Key(car.plateNum, car.plateReg); }

NPlateItem Item(const PlateNumber& plate, bool car) {
    return {KeyOf(plate), Plates::Tier(Plates::Score(plate.num, plate.reg)), car};
}

bool Mine(const std::string& key) {
    return Game::S &&
           (std::ranges::any_of(Game::S->plates, [&](auto& plate) { return KeyOf(*plate) == key; }) ||
            std::ranges::any_of(Game::S->cars,
                                [&](auto& car) { return car->registered && KeyOf(*car) == key; }));
}

void SetIssuing(bool on) {
    issuing = on;
    Game::MarkChanged();  // pages show it
}

void IssueEnded() {
    SetIssuing(false);
    // The list is emptied before the calls: the first claim sets `issuing` again, and those after
    // it queue up in the new list. Of three waiting claims one is sent and two wait on.
    for (auto& claim : std::exchange(claims, {})) claim();
}

}  // namespace

std::string Key(const std::string& num, const std::string& reg) { return Plates::Key(num, reg); }

bool Taken(const std::string& num, const std::string& reg) {
    const auto key = Key(num, reg);
    return taken.contains(key) && !Mine(key);
}

// Issuing -------------------------------------------------------------------------------------------------

bool Issuing() { return issuing; }

void Issue(const std::string& kind, Generator generate, std::function<void()> then) {
    if (issuing) return;
    granted.kind.clear();
    if (!CloudSave::MaySync()) return then();
    SetIssuing(true);
    NPlateIssueReq request{.kind = kind};
    std::unordered_map<std::string, PlateNumber> offered;
    for (int i = 0; i < Candidates; i++) {
        const auto plate = generate();
        // The generator may repeat itself, so between 1 and 12 candidates are sent. The first is
        // always new, which is why cands[0] exists for the answer below.
        if (offered.try_emplace(KeyOf(plate), plate).second) request.cands.push_back(Item(plate, false));
    }
    Net::Post<NPlateIssueRes>("/api/plates/issue", request, [=, same = Game::SameRecord()](auto reply) {
        // This comes first, and for another record too: while `issuing` is on, Issue returns at
        // once, and the retry after the captcha would do nothing.
        IssueEnded();
        if (!same) return;
        if (!reply->ok &&
            (reply->error == NPlateIssueRes::Captcha || reply->error.starts_with(NPlateIssueRes::Blocked)))
            return Screen::ProveHuman(reply->error, [=] { same ? Issue(kind, generate, then) : void(); });
        if (reply->error == NPlateIssueRes::Taken) {
            for (auto& [key, plate] : offered) taken.insert(key);
            return then();
        }
        // Should only the answer be lost, the server has granted the first one.
        const auto plate = offered.find(reply->ok ? reply->k : request.cands[0].k);
        if (plate != offered.end()) granted = {kind, plate->second, Clock::Real()};
        then();
    });
}

void Claim(const std::string& num, const std::string& reg, std::function<void(bool free)> done) {
    if (!CloudSave::MaySync()) return done(true);
    if (issuing) return claims.push_back([=] { Claim(num, reg, done); });
    SetIssuing(true);
    NPlateIssueReq request;
    request.cands.push_back(Item({num, reg}, false));
    Net::Post<NPlateIssueRes>("/api/plates/issue", request, [=, same = Game::SameRecord()](auto reply) {
        // Only a plain Taken counts as a no. A lost answer or another error lets the player go on,
        // and a later sync settles who has the number.
        const bool free = reply->ok || reply->error != NPlateIssueRes::Taken;
        if (!free) taken.insert(Key(num, reg));
        if (same) done(free);
        IssueEnded();  // now the next one sees what this one has bought
    });
}

namespace {

// The number granted for this kind, once and while it is fresh
PlateNumber TakeGranted(const std::string& kind) {
    // A grant of another kind is left where it is, and an empty PlateNumber means there is none.
    // One made at second 100 still serves at 189 and no longer at 190.
    if (granted.kind != kind || !granted.same || Clock::Real() - granted.at >= GrantLasts) return {};
    granted.kind.clear();
    return granted.plate;
}

// Giving back ---------------------------------------------------------------------------------------------

// Each with the account that had it: when the line is back, another one may play on this phone.
struct GivenBack {
    std::string key, player;

    bool Own() const { return player == "0" || player == std::to_string(CloudSwitch::Owner()); }
};

std::vector<GivenBack> AllPending() {
    std::vector<GivenBack> all;
    // An entry is number, region and account: "X|77|42;Y|99" gives key X|77 of account 42 and key
    // Y|99 of account 0, which Own accepts for whoever plays. An entry without a region is
    // skipped.
    for (auto& entry : Strings::Split(Prefs::Text(ReleaseKey), ";")) {
        const auto parts = Strings::Split(entry, "|");
        if (parts.size() > 1) all.push_back({parts[0] + "|" + parts[1], parts.size() > 2 ? parts[2] : "0"});
    }
    return all;
}

std::vector<std::string> Pending() {
    std::vector<std::string> keys;
    for (auto& plate : AllPending())
        if (plate.Own()) keys.push_back(plate.key);
    return keys;
}

void Store(const std::vector<GivenBack>& plates) {
    std::vector<std::string> entries;
    for (auto& plate : plates) entries.push_back(plate.key + "|" + plate.player);
    Prefs::Set(ReleaseKey, Strings::Join(entries, ";"));
    Prefs::Save();
}

void SendRelease() {
    const auto batch = Pending();
    if (releasing || batch.empty() || !CloudSave::MaySync()) return;
    releasing = true;
    Net::Post<NRes>("/api/plates/release", NPlateReleaseReq{batch}, [batch](auto reply) {
        releasing = false;
        if (!reply->ok) return;
        auto left = AllPending();  // some may have come meanwhile
        // Only what was in this batch goes. If A and B were sent and C was given back meanwhile, C
        // stays for the next batch, as do the entries of other accounts.
        std::erase_if(left,
                      [&](auto& plate) { return plate.Own() && std::ranges::count(batch, plate.key) > 0; });
        Store(left);
    });
}

}  // namespace

void Release(const std::vector<PlateNumber>& plates) {
    auto all = AllPending();
    for (auto& plate : plates)
        if (!std::ranges::count(Pending(), KeyOf(plate)))
            all.push_back({KeyOf(plate), std::to_string(CloudSwitch::Owner())});
    // Stored before it is sent, so a plate given back without a connection, or just before the
    // game closes, is not forgotten.
    Store(all);
    SendRelease();
}

// The sync: what the player has, and what the registry says to it -----------------------------------------

namespace {

// An offered plate is an item and, once it has a lot number, its key is among the lots as well.
// What stands in plateLots is reported as a lot alone.
NPlateSyncReq Holdings() {
    NPlateSyncReq request;
    auto add = [&](const Car& car) {
        if (car.registered && !car.plateNum.empty())
            request.items.push_back(Item({car.plateNum, car.plateReg}, true));
    };
    for (auto& car : Game::S->cars) add(*car);
    for (auto& spin : Game::S->spins)  // his, whatever the outcome
        for (auto& car : spin->cars) add(*car);
    for (auto& held : Game::S->netHeld)
        if (auto car = Json::Read<Car>(held->car)) add(*car);
    for (auto& plate : Game::S->plates) request.items.push_back(Item({plate->num, plate->reg}, false));
    for (auto& offering : Game::S->offered)
        if (const auto plate = NetGame::OfferedPlate(*offering)) {
            request.items.push_back(Item(*plate, false));  // it may come back
            if (offering->lot > 0) request.lots.push_back(KeyOf(*plate));
        }
    for (auto& offering : Game::S->plateLots)
        request.lots.push_back(KeyOf(*NetGame::OfferedPlate(*offering)));
    request.srvSeq = Game::S->walletSrvSeq;
    return request;
}

void Restore(const std::vector<std::string>& keys) {
    // Sync does not ask while anything is pending, so what stands here was given back after the
    // question went out. Without this check it would return to the player.
    const auto pending = Pending();
    int count = 0;
    for (auto& key : keys) {
        const auto parts = Strings::Split(key, "|");
        if (parts.size() != 2 || parts[0].empty() || Mine(key) || std::ranges::count(pending, key)) continue;
        Game::AddPlate({parts[0], parts[1]});
        count++;
    }
    if (count < 1) return;
    Game::Notify(AppId::Gos, count == 1 ? "Номер возвращён" : "Номера возвращены: " + std::to_string(count),
                 "Номера закреплены за вами на сервере — они снова в резерве Госслуги");
    Game::Save();
    Game::MarkChanged();
}

// `asked`: the next record's id when the question was sent. A plate that has come since is no copy.
bool DropCopy(const std::string& key, int32_t asked) {
    // With nextId at 40 when the question went out, plate 39 can be dropped while plate 40 stays.
    auto& plates = Game::S->plates;
    const auto copy =
        std::ranges::find_if(plates, [&](auto& plate) { return KeyOf(*plate) == key && plate->id < asked; });
    if (copy == plates.end()) return false;
    plates.erase(copy);
    return true;
}

bool Renumber(const std::string& key) {
    for (auto& car : Game::S->cars) {
        if (!car->registered || KeyOf(*car) != key) continue;
        // Taken reports this number only once the car below has lost it, because it asks Mine as
        // well. The region stays the same.
        taken.insert(key);
        car->plateNum = Plates::Fair(Game::R, car->plateReg);
        return true;
    }
    return false;
}

void DropCopies(const NPlateSyncRes& reply, int32_t asked) {
    // Both predicates change the record while they are counted. A key that matches nothing adds
    // nothing, and without a change there is neither notice nor save.
    const auto count = std::ranges::count_if(reply.drop, [=](auto& key) { return DropCopy(key, asked); }) +
                       std::ranges::count_if(reply.replace, Renumber);
    if (count < 1) return;
    Game::Notify(AppId::Gos, "ГИБДД: дубликаты номеров",
                 count == 1 ? "Один номер оказался копией чужого и аннулирован"
                            : "Аннулировано копий номеров: " + std::to_string(count) +
                                  ". Номер существует в одном экземпляре");
    Game::Save();
    Game::MarkChanged();
}

void Sync(const std::function<void()>& then = [] {}) {
    if (syncing) return then();
    if (!Pending().empty()) {  // what is given back is reported no more
        SendRelease();
        untilSync = AfterRelease;
        return then();
    }
    syncing = true;
    Net::Post<NPlateSyncRes>("/api/plates/sync", Holdings(),
                             [then, same = Game::SameRecord(), next = Game::S->nextId](auto reply) {
                                 syncing = false;
                                 if (!same) return;
                                 if (!reply->ok || CloudSave::Conflict) return then();
                                 version = reply->ver;
                                 Restore(reply->restore);
                                 DropCopies(*reply, next);
                                 then();
                             });
}

void LoadTaken() {
    // Marked when asked and not when answered, so a failed request also waits TakenEvery seconds.
    takenAt = Clock::Real();
    Net::Get<NPlateTakenRes>("/api/plates/taken", [same = Game::SameRecord()](auto reply) {
        if (!reply->ok || !same) return;
        // The whole set is replaced, and with it the keys that Issue, Claim and Renumber have
        // added.
        taken = {reply->keys.begin(), reply->keys.end()};
        takenVersion = reply->ver;
        takenFor = same;
    });
}

}  // namespace

void ReportThen(const std::function<void()>& then) { CloudSave::MaySync() ? Sync(then) : then(); }

void Tick(float dt) {
    if (!CloudSave::MaySync() || CloudSave::Conflict) return;
    if ((untilSync -= dt) > 0) return;
    // Set before Sync, which may shorten it to AfterRelease while plates are being given back.
    untilSync = NextSync;
    Sync();
    // If the list was asked for at second 15 and looks follow at 135, 255 and 375, only the last
    // is more than 300 seconds later.
    if ((version != takenVersion || !takenFor) && Clock::Real() - takenAt > TakenEvery) LoadTaken();
}

void Install() {
    Hooks::PlateTaken = Taken;
    Hooks::GrantedPlate = TakeGranted;
    Hooks::ReleasePlates = Release;
    Net::Begun.Add([] {
        // A flag left on would hold back later requests of its kind. Waiting claims are dropped
        // without calling their `done`.
        syncing = issuing = releasing = false;
        untilSync = FirstSync;
        claims.clear();
    });
}

}  // namespace PlateReg
