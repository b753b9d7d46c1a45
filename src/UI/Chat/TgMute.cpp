/*
 * Keeps the lists of muted and silent players and of pinned chats, each in memory and as text in
 * Prefs. Both Mine functions hand out the lists of the current account and read them again when
 * the owner has changed, so the other functions go through them and keep no copy. A change goes
 * into memory first and is then written out whole under a key with the account's id.
 */
#include "UI/Chat/TgMute.h"

#include <algorithm>
#include <map>

#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr size_t MostStored = 1000;

int64_t OwnId() { return Net::Me ? Net::Me->id : 0; }
// For account 42 "tg_muted_" becomes "tg_muted_42"; with nobody logged in the number is 0.
std::string Key(const char* name) { return name + std::to_string(OwnId()); }

using Ids = std::vector<int64_t>;  // in the order in which they came

Ids ReadIds(const std::string& key) {
    Ids ids;
    for (auto& part : Strings::Split(Prefs::Text(key), ","))
        if (auto id = Strings::ToInt(part); id && *id > 0) ids.push_back(*id);
    return ids;
}

void WriteIds(const std::string& key, const Ids& ids) {
    std::vector<std::string> parts;
    // Of 1200 ids the first 200 are left out. With 40 the min makes this 0, where a plain
    // subtraction would wrap around.
    const size_t first = ids.size() - std::min(ids.size(), MostStored);  // the newest are kept
    for (size_t i = first; i < ids.size(); i++) parts.push_back(std::to_string(ids[i]));
    Prefs::Set(key, Strings::Join(parts, ","));
    Prefs::SaveSoon();
}

bool Has(const Ids& ids, int64_t id) { return std::ranges::find(ids, id) != ids.end(); }

// An id already in the list keeps its place, so it never stands there twice.
void Put(Ids& ids, int64_t id, bool in) {
    if (!in) std::erase(ids, id);
    if (in && !Has(ids, id)) ids.push_back(id);
}

struct Lists {
    int64_t owner = -1;
    Ids muted, silent;
    std::map<int64_t, std::string> nicks;
};

std::map<int64_t, std::string> ReadNicks() {
    std::map<int64_t, std::string> nicks;
    for (auto& line : Strings::Split(Prefs::Text(Key("tg_mnick_")), "\n"))
        if (auto tab = line.find('\t'); tab != std::string::npos)
            if (auto id = Strings::ToInt(line.substr(0, tab))) nicks[*id] = line.substr(tab + 1);
    return nicks;
}

Lists& Mine() {  // of the account that is logged in now
    static Game::OfPlayer<Lists> lists;
    // The owner starts as -1, which differs even from the 0 of nobody, so the first call reads
    // from Prefs.
    if (lists->owner != OwnId())
        *lists = {OwnId(), ReadIds(Key("tg_muted_")), ReadIds(Key("tg_silent_")), ReadNicks()};
    return *lists;
}

// Call it after Put: only names of players still on one of the lists are written. An empty nick
// leaves the known one. Line breaks and tabs become spaces, because they separate the entries and
// the id from the name.
void KeepNick(int64_t player, const std::string& nick) {
    auto& lists = Mine();
    if (!nick.empty()) lists.nicks[player] = Strings::Replace(Strings::Replace(nick, "\n", " "), "\t", " ");
    std::vector<std::string> lines;
    for (auto& [id, name] : lists.nicks)
        if ((Has(lists.muted, id) || Has(lists.silent, id)) && lines.size() < MostStored)
            lines.push_back(std::to_string(id) + "\t" + name);
    Prefs::Set(Key("tg_mnick_"), Strings::Join(lines, "\n"));
}

void Tell(const std::string& text) {
    if (Phone::I) Phone::I->Toast(Strings::Literal(text));
}

}  // namespace

namespace TgMute {

bool Muted(int64_t player) { return player > 0 && Has(Mine().muted, player); }
bool Silent(int64_t player) { return player > 0 && Has(Mine().silent, player); }

void SetMuted(int64_t player, bool on, const std::string& nick) {
    if (player < 1) return;
    Put(Mine().muted, player, on);
    WriteIds(Key("tg_muted_"), Mine().muted);
    KeepNick(player, nick);
    // Muting changes which messages are seen, so the chats must be drawn again; SetSilent hides
    // nothing and leaves these counters alone.
    Net::ChatEdits++, Net::RedrawAll++, Net::ChatVersion++;
    Tell((nick.empty() ? "Игрок" : nick) +
         (on ? " заглушён — его сообщений в общих чатах и группах не видно" : " снова виден"));
}

void SetSilent(int64_t player, bool on, const std::string& nick, bool toast) {
    if (player < 1) return;
    Put(Mine().silent, player, on);
    WriteIds(Key("tg_silent_"), Mine().silent);
    KeepNick(player, nick);
    if (toast) Tell("Уведомления от " + (nick.empty() ? "игрока" : nick) + (on ? " выключены" : " включены"));
}

bool HiddenIn(const std::string& channel, int64_t from) {
    return from > 0 && !TgChat::IsDm(channel) && Muted(from);
}

std::shared_ptr<NMsg> Newest(const std::string& channel) {
    auto known = Net::CachedChat(channel);
    if (!known) return nullptr;
    // The index is lowered after the test, so three messages are visited as 2, 1, 0 and an empty
    // list not at all.
    for (size_t i = known->size(); i-- > 0;)
        if (auto& m = (*known)[i]; !TgChat::Hidden(m->id) && !Net::OwnDeed(*m) && !HiddenIn(channel, m->from))
            return m;
    return nullptr;
}

// Muted 5, 8 and silent 8, 3 give 5, 8, 3.
std::vector<int64_t> Marked() {
    Ids ids = Mine().muted;
    for (auto id : Mine().silent)
        if (!Has(ids, id)) ids.push_back(id);
    return ids;
}

std::string NickOf(int64_t player) {
    auto found = Mine().nicks.find(player);
    return found == Mine().nicks.end() ? "Игрок ID " + std::to_string(player) : found->second;
}

void AddItems(std::vector<IosSheet::Item>& items, int64_t player, const std::string& nick) {
    if (player < 1 || player == OwnId()) return;
    const bool silent = Silent(player), muted = Muted(player);
    // With a whole long name the lines would be smaller than the others.
    constexpr int longest = 19;
    // A nick of 25 characters becomes 18 and the ellipsis, 19 in all. Only the label is cut; the
    // actions pass on the whole nick, which is what gets stored.
    const auto name = Strings::Length(nick) > longest ? Strings::Cut(nick, longest - 1) + "…" : nick;
    auto named = [&](const std::string& what, const char* before) { return what + before + name; };
    items.push_back({silent ? "Включить уведомления" : named("Без уведомлений", " от "),
                     [=] { SetSilent(player, !silent, nick); }});
    items.push_back({muted ? named("Снять заглушку", " с ") : named("Заглушить", " "),
                     [=] { SetMuted(player, !muted, nick); }});
}

}  // namespace TgMute

namespace TgPins {

struct Pins {
    int64_t owner = -1;
    std::vector<std::string> all;
};

static std::vector<std::string>& Mine() {
    static Game::OfPlayer<Pins> known;
    // The assignment below replaces the contents in place, so this reference stays good and then
    // shows an emptied list.
    auto& pins = known->all;
    if (known->owner == OwnId()) return pins;
    *known = {OwnId()};
    for (auto& channel : Strings::Split(Prefs::Text(Key("tg_pins_")), "\n"))
        if (!channel.empty() && std::ranges::find(pins, channel) == pins.end() && pins.size() < Max)
            pins.push_back(channel);
    return pins;
}

const std::vector<std::string>& All() { return Mine(); }
bool Has(const std::string& channel) { return std::ranges::find(Mine(), channel) != Mine().end(); }

bool Set(const std::string& channel, bool on) {
    if (channel.empty()) return false;
    auto& pins = Mine();
    // Asked before the room is checked, so pinning a pinned chat succeeds even when all ten places
    // are taken. It keeps its place, and nothing is written.
    if (on && Has(channel)) return true;
    if (on && pins.size() >= Max) return false;
    std::erase(pins, channel);
    if (on) pins.insert(pins.begin(), channel);
    Prefs::Set(Key("tg_pins_"), Strings::Join(pins, "\n"));
    Prefs::SaveSoon();
    return true;
}

}  // namespace TgPins
