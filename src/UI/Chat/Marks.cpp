/*
 * Remembers on this device which messages were read and which the player has hidden. For reading,
 * one time per channel is kept, and Unread counts what is newer. For hiding, the ids of messages
 * and the names of the channels concerned are kept as two lists joined by commas.
 */
#include <algorithm>

#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Online/NetUi.h"

using namespace Engine;

namespace TgChat {

// What is read ---------------------------------------------------------------------------------------------

static std::string ReadKey(const std::string& channel) { return "tg_read_" + channel; }

// Takes the later of the own clock and the newest message. If the clock says 100 and that message
// 103, 103 is stored; with 100 it would count as unread again.
void MarkRead(const std::string& channel) {
    int64_t now = NetUi::Now();
    if (auto known = Net::CachedChat(channel); known && !known->empty())
        now = std::max(now, known->back()->time);  // the server may be a little ahead
    Prefs::Set(ReadKey(channel), std::to_string(now));
}

// Without a readable entry it is 0, so messages with a later time count as unread.
int64_t LastRead(const std::string& channel) {
    return Strings::ToInt(Prefs::Text(ReadKey(channel), "0")).value_or(0);
}

// When NewestNews gives nothing it can't count and answers 1 or 0 from lastTime alone. Otherwise
// own, hidden and muted messages are left out.
int32_t Unread(const std::string& channel, int64_t lastTime) {
    const int64_t read = LastRead(channel), own = Net::Me ? Net::Me->id : -1;
    if (!Net::NewestNews(channel)) return read < lastTime ? 1 : 0;
    return static_cast<int32_t>(std::ranges::count_if(*Net::CachedChat(channel), [=](auto& m) {
        return m->time > read && m->from != own && !Net::OwnDeed(*m) && !TgMute::HiddenIn(channel, m->from);
    }));
}

// What is hidden on this device ----------------------------------------------------------------------------

static constexpr size_t MostHidden = 500, MostHiding = 50;  // messages and channels on the disk

static std::vector<int64_t>& HiddenIds() {  // the last hidden at the end
    struct Kept : std::vector<int64_t> {
        Kept() {
            for (auto& part : Strings::Split(Prefs::Text("tg_hidden"), ","))
                if (auto id = Strings::ToInt(part)) push_back(*id);
        }
    };
    static Game::OfPlayer<Kept> ids;  // on another server others have these numbers
    return *ids;
}

// Of these the server's last message may be a hidden one.
static std::vector<std::string> Hiding() { return Strings::Split(Prefs::Text("tg_hidden_in"), ","); }

bool HidesIn(const std::string& channel) {
    const auto hiding = Hiding();
    return std::ranges::find(hiding, channel) != hiding.end();
}

// Moves the channel to the front without doubling it. Beyond 50 the ones that went longest without
// a newly hidden message fall out.
static void HideIn(const std::string& channel) {
    auto hiding = Hiding();
    std::erase(hiding, channel);
    hiding.insert(hiding.begin(), channel);
    if (hiding.size() > MostHiding) hiding.resize(MostHiding);
    Prefs::Set("tg_hidden_in", Strings::Join(hiding, ","));
}

bool Hidden(int64_t id) { return std::ranges::find(HiddenIds(), id) != HiddenIds().end(); }

void Hide(int64_t id) {
    if (Hidden(id)) return;
    auto& ids = HiddenIds();
    ids.push_back(id);
    std::string text;
    // Writes the last 500 only: with 503 ids it starts at 3, with 120 at 0. The list in memory is
    // not shortened.
    for (size_t i = ids.size() - std::min(ids.size(), MostHidden); i < ids.size(); i++)
        text += (text.empty() ? "" : ",") + std::to_string(ids[i]);
    Prefs::Set("tg_hidden", text);
    // Notes the open channel, so the id has to belong to a message of that chat.
    HideIn(win.channel);
    Prefs::SaveSoon();
}

}  // namespace TgChat
