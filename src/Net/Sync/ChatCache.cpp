#include "Net/Sync/ChatCache.h"

#include <algorithm>
#include <set>

#include "Engine/Http.h"
#include "Game/Model.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Events.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Social.h"

namespace Net {
namespace {

constexpr size_t Most = 200, MostDeep = 1000;

// The list that was filled from its channel's newest page, and up to which message it has no gaps: one that
// was pushed or sent from here says nothing of those before it. Another list in its place is not loaded.
struct Filled {
    ChatList list;
    int64_t upTo = 0;
    int32_t line = 0;  // the live line that has told of all changes since
};
std::map<std::string, Filled> chatFull;
int32_t line = 0;            // how often it has come up
std::set<std::string> deep;  // the player looks far back
std::set<int64_t> gone;      // deleted for all since the line came up: a page on its way may still have them
std::map<std::string, int32_t> editsCh;
int32_t forgotten = 0;  // how often; a page that was asked for before may be another player's

size_t Limit(const std::string& channel) { return deep.contains(channel) ? MostDeep : Most; }

ChatList Listed(const std::string& channel) {
    auto& list = Chat[channel];
    if (!list) list = std::make_shared<List<NMsg>>();
    return list;
}

// What no live line has told of is news, if it was written while he plays and is fresh: after a night the list of
// talks tells enough.
void AddAll(const NChatRes& page, int64_t from = 0) {
    constexpr int64_t fresh = 120;  // seconds
    const int64_t since = std::max(HereSince, static_cast<int64_t>(ServerClock::Now()) - fresh);
    for (auto& message : page.messages) {
        if (message.id < from) continue;
        const auto m = std::make_shared<NMsg>(message);
        const bool news = MayHaveMissed() && PrivateCh(m->channel) && m->time > since;
        news ? Handle({.type = "chat", .msg = m}) : void(AddMsg(m));
    }
}

// Between the newest page and what was known before it there may be a gap. An open chat shows it anew, from
// where there is none.
void ForgetBefore(const NChatRes& page, const std::string& channel) {
    if (page.messages.empty()) return;
    std::erase_if(*Listed(channel), [&](auto& m) { return m->id < page.messages[0].id; });
    MarkEdit(channel);
    ChatVersion++;
}

std::string PageOf(const std::string& channel, int64_t after, int64_t before = 0) {
    return "/api/chat?channel=" + Engine::Http::Escape(channel) + "&after=" + std::to_string(after) +
           (before ? "&before=" + std::to_string(before) : "");
}

// Makes what is known the same as on the server: some of it is gone there, some reads otherwise. The page has
// all messages from its first one up to `upTo`.
void Correct(const std::string& channel, const NChatRes& page, int64_t upTo) {
    if (page.more && page.messages.empty()) return;  // then it says nothing of what is known
    const int64_t from = page.more ? page.messages.front().id : 0;
    bool changed = false;
    std::erase_if(*Listed(channel), [&](auto& known) {
        if (known->id < from || known->id > upTo) return false;
        auto now = std::ranges::lower_bound(page.messages, known->id, {}, &NMsg::id);
        const bool gone = now == page.messages.end() || now->id != known->id;
        if (gone) ForgetNote(known->id);
        if (!gone && Engine::Json::Write(*known) == Engine::Json::Write(*now)) return false;
        if (!gone) *known = *now;
        changed = true;
        return gone;
    });
    if (!changed) return;
    MarkEdit(channel);
    ChatVersion++;
}

// Loads the newest page, and compares all that is known of the channel with the server, a page at a time.
void LoadAnew(const std::string& channel, std::function<void()> done, Filled filled, int64_t before = 0) {
    const auto known = CachedChat(channel);
    const int64_t newest = before ? before - 1 : known && !known->empty() ? known->back()->id : 0;
    const auto edits = EditsIn(channel);
    Get<NChatRes>(PageOf(channel, 0, before), [=, asked = forgotten](auto page) mutable {
        if (!page->ok || asked != forgotten) return done();
        const int64_t first = page->messages.empty() ? 0 : page->messages.front().id;
        // A change that came meanwhile may be newer than the page: the next look compares.
        const bool comparable = edits == EditsIn(channel);
        if (comparable) Correct(channel, *page, newest);

        const bool joins = ChatLoaded(channel) && (before || !page->more || first <= chatFull[channel].upTo);
        if (!joins && page->more) ForgetBefore(*page, channel);
        filled.list = Listed(channel);
        const int64_t oldest = joins && !filled.list->empty() ? filled.list->front()->id : first;
        const bool last = !page->more || first <= oldest;
        if (last) ChatMore[channel] = page->more || first < oldest;
        AddAll(*page, oldest);
        if (!before && !page->messages.empty()) filled.upTo = page->messages.back().id;
        if (comparable && !last) return LoadAnew(channel, done, filled, first);
        if (!comparable) filled.line--;
        chatFull[channel] = filled;
        done();
    });
}

// What was deleted for all leaves the notes, too.
void CheckNotes() {
    if (!Game::S) return;
    constexpr double fresh = 2 * 86400;  // the server itself drops letters that are three days old
    constexpr size_t mostTalks = 5;
    std::map<std::string, std::set<int64_t>> told;  // by channel
    for (auto& note : Game::S->notes)
        for (auto& [channel, id] : note->messages)
            if (Game::Now() - note->time < fresh && (told.size() < mostTalks || told.contains(channel)))
                told[channel].insert(id);
    for (auto& [channel, ids] : told)
        Get<NChatRes>(PageOf(channel, *ids.begin() - 1, *ids.rbegin() + 1),
                      [ids, same = Game::SameRecord()](auto page) {
                          if (!page->ok || !same) return;
                          auto& there = page->messages;
                          for (const auto id : ids) {
                              const bool beyond = page->more && (there.empty() || id < there[0].id);
                              if (!beyond && !std::ranges::binary_search(there, id, {}, &NMsg::id))
                                  ForgetNote(id);
                          }
                      });
}

}  // namespace

ChatList CachedChat(const std::string& channel) {
    auto found = Chat.find(channel);
    return found == Chat.end() ? nullptr : found->second;
}

bool AddMsg(const std::shared_ptr<NMsg>& m) {
    if (IsBlocked(m->from) || gone.contains(m->id)) return false;
    auto list = Listed(m->channel);
    auto place = std::ranges::lower_bound(*list, m->id, {}, [](auto& other) { return other->id; });
    if (place != list->end() && (*place)->id == m->id) return false;
    const bool full = list->size() >= Limit(m->channel);
    if (full) ChatMore[m->channel] = true;
    if (full && place == list->begin()) return false;  // it would be the one to go
    list->insert(place, m);
    if (full) list->erase(list->begin());
    ChatVersion++;
    if (PrivateCh(m->channel)) DialogVersion++;
    return true;
}

bool DropMsg(const std::string& channel, int64_t id) {
    gone.insert(id);
    const auto list = CachedChat(channel);
    return list && std::erase_if(*list, [=](auto& m) { return m->id == id; }) > 0;
}

void ChangeMsg(const NMsg& now) {
    const auto list = CachedChat(now.channel);
    if (!list) return;
    const auto known = std::ranges::find(*list, now.id, [](auto& m) { return m->id; });
    if (known == list->end()) {
        // A page of new ones that is on its way may bring it as it was: the next look compares.
        if (auto& filled = chatFull[now.channel]; now.id > filled.upTo) filled.line--;
        return;
    }
    (*known)->text = now.text;
    (*known)->edited = now.edited;
    (*known)->reactions = now.reactions;
    (*known)->pg = now.pg;
}

void LoadChat(const std::string& channel, std::function<void()> done) {
    if (!done) done = [] {};
    if (!ChatLoaded(channel) || chatFull[channel].line != line)
        return LoadAnew(channel, done, {.list = {}, .line = line});
    Get<NChatRes>(PageOf(channel, chatFull[channel].upTo), [=, asked = forgotten](auto page) {
        if (page->ok && asked == forgotten) {
            if (page->more) ForgetBefore(*page, channel);
            if (page->more) ChatMore[channel] = true;
            AddAll(*page);
            if (auto& known = chatFull[channel]; !page->messages.empty())
                known.upTo = std::max(known.upTo, page->messages.back().id);
        }
        done();
    });
}

void DoubtChats() {
    line++;
    gone.clear();  // a server that was set back to a backup gives their numbers to others
    CheckNotes();
}

void LoadOlder(const std::string& channel, std::function<void(int32_t)> done) {
    auto list = CachedChat(channel);
    // A full list would lose again what it gets.
    if (!list || list->empty() || list->front()->id <= 0 || list->size() >= MostDeep) return done(0);
    deep.insert(channel);
    const int64_t oldest = list->front()->id;
    Get<NChatRes>(PageOf(channel, 0, oldest), [=, asked = forgotten](auto page) {
        if (!page->ok || asked != forgotten) return done(-1);
        const auto before = Listed(channel)->size();
        if (!before || Listed(channel)->front()->id != oldest) return done(0);  // it begins elsewhere now
        ChatMore[channel] = page->more;
        AddAll(*page);
        done(static_cast<int32_t>(Listed(channel)->size() - before));
    });
}

bool ChatLoaded(const std::string& channel) {
    auto list = CachedChat(channel);
    auto full = chatFull.find(channel);
    return list && full != chatFull.end() && full->second.list == list;
}

void RemoveFrom(int64_t player) {
    for (auto& [channel, list] : Chat) std::erase_if(*list, [=](auto& m) { return m->from == player; });
    RedrawAll++;
    ChatVersion++;
}

void DropChat(const std::string& channel) {
    Chat.erase(channel);
    ChatMore.erase(channel);
    ChatVersion++;
    DialogVersion++;
}

void ForgetChats() {
    forgotten++;
    gone.clear();
    Chat.clear();
    UnreadDm = 0;
    ForgetSocial();
}

bool PrivateCh(const std::string& channel) {
    return channel.starts_with("dm:") || channel.starts_with("deal:") || channel.starts_with("qel:") ||
           channel.starts_with("grp:");
}

bool OwnDeed(const NMsg& m) {
    return m.from == 0 && m.channel.starts_with("deal:") && Me &&
           !m.channel.ends_with(":" + std::to_string(Me->id));  // there stands the buyer
}

std::shared_ptr<NMsg> NewestNews(const std::string& channel) {
    auto known = CachedChat(channel);
    if (!known) return nullptr;
    auto newest = std::find_if_not(known->rbegin(), known->rend(), [](auto& m) { return OwnDeed(*m); });
    return newest == known->rend() ? nullptr : *newest;
}

std::string DmChannel(int64_t other) {
    const int64_t own = Me ? Me->id : 0;
    return "dm:" + std::to_string(std::min(own, other)) + ":" + std::to_string(std::max(own, other));
}

void MarkEdit(const std::string& channel) {
    ChatEdits++;
    if (!channel.empty()) editsCh[channel]++;
}

int32_t EditsIn(const std::string& channel) {
    auto found = editsCh.find(channel);
    return found == editsCh.end() ? 0 : found->second;
}

}  // namespace Net
