/*
 * Remembers the groups the phone has met and refreshes that memory from the server. Install hands
 * the chat window, the notes and the call screen functions that read from it, so it must run
 * before they ask about groups. Rows of the chat list bring brief facts through Remember; answers
 * about a group pass through Store, which updates the brief and the full view together. Ask
 * fetches a group, Act changes one, and both treat a refusal that ends the membership apart from
 * the rest.
 */
#include "Apps/Chat/TgGroups.h"

#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Voice/GroupCallUi.h"

using namespace Engine;

namespace TgGroups {
namespace {

// `briefs` may hold a group that `opened` lacks: Remember fills only the first, Store both. So Of
// can give a title while Opened still returns null.
struct Known {
    std::map<int64_t, Brief> briefs;
    std::map<int64_t, View> opened;
    int64_t actedOn = 0;  // the group that `acting` is about
};
Game::OfPlayer<Known> known;

// Only these two words end a membership; a bad line doesn't, and the group stays as it was last seen.
bool Ended(const NGroupRes& reply) {
    return reply.error == NGroupRes::NotIn || reply.error == NGroupRes::Gone;
}

ServerAction<NGroupRes> acting{[](auto& reply) {
    if (Ended(*reply)) Left(known->actedOn);
}};

using Reply = Net::Reply<NGroupRes>;

// `then` runs after a refusal as well, so callers must look at the reply themselves. An answer for
// another record is dropped, and `then` with it.
void Ask(int64_t id, std::function<void(const Reply&)> then) {
    Net::Get<NGroupRes>("/api/groups/" + std::to_string(id), [=, same = Game::SameRecord()](auto reply) {
        if (!same) return;
        if (reply->ok) Store(reply->group);
        then(reply);
    });
}

// A note names its group. The phone may not know one that was founded a moment ago, and what the game itself
// writes may tell of a new name.
void Meet(const NMsg& message, Action then) {
    const int64_t id = Id(message.channel);
    // A player's message in a known group goes on at once. One without a sender asks first even if
    // the group is known. `then` follows whatever the answer, so a refusal doesn't hold the note
    // back.
    if (id == 0 || (message.from && known->briefs.contains(id))) return then();
    Ask(id, [then](auto&) { then(); });
}

}  // namespace

void Install() {
    Net::GroupTitle = [](auto& channel) { return Of(channel).title; };
    Net::MeetGroup = Meet;
    TgChat::GroupOf = [](auto& channel) {
        if (!Is(channel)) return TgChat::GroupNow();
        // The picture function keeps this copy, so it draws the group as it was when asked for.
        const Brief group = Of(channel);
        return TgChat::GroupNow{
            .members = group.n, .call = group.call, .avatar = [group](auto holder, float size) {
                AvatarInto(holder, group.av, group.title, size);
            }};
    };
    GroupCallUi::GroupOf = [](int64_t id) {
        // Checked first because `[]` would add an empty entry for a strange id. An unknown group
        // gets an empty title here, not the default one of Brief.
        const bool met = known->briefs.contains(id);
        const Brief group = met ? known->briefs[id] : Brief();
        return GroupCallUi::Group{met ? group.title : "", group.call, [group](auto holder, float size) {
                                      AvatarInto(holder, group.av, group.title, size);
                                  }};
    };
    GroupCallUi::SetCall = SetCall;
    TgChat::LoadGroup = [](auto& channel) { Load(Id(channel)); };
    Net::On("chat", [](auto& event) {  // without a message: who is in the group has changed
        if (!event.msg && Is(event.channel)) Load(Id(event.channel));
    });
}

bool Is(const std::string& channel) { return channel.starts_with("grp:"); }
int64_t Id(const std::string& channel) {
    // "grp:41" gives 41; a tail that is no number gives 0, like a channel of another kind.
    return Is(channel) ? Strings::ToInt(channel.substr(4)).value_or(0) : 0;
}
std::string ChannelOf(int64_t id) { return "grp:" + std::to_string(id); }

// What is known -------------------------------------------------------------------------------------------

Brief Of(const std::string& channel) {
    auto found = known->briefs.find(Id(channel));
    return found == known->briefs.end() ? Brief() : found->second;
}

View Opened(int64_t id) {
    auto found = known->opened.find(id);
    return found == known->opened.end() ? nullptr : found->second;
}

void Remember(const NDialog& d) {
    if (const int64_t id = Id(d.channel); id > 0) known->briefs[id] = {d.nick, d.gav, d.members, d.call};
}

void Store(const View& group) {
    if (!group) return;
    // Replaces the pointer, not the contents: whoever holds the earlier view keeps the old
    // members.
    known->opened[group->id] = group;
    known->briefs[group->id] = {group->title, group->av, static_cast<int32_t>(group->members.size()),
                                group->call};
}

void SetCall(int64_t id, int64_t call) {
    // Updates both records so they don't disagree, and doesn't add a group that isn't known. The
    // view is changed in place, so its other holders see the call too.
    if (auto brief = known->briefs.find(id); brief != known->briefs.end()) brief->second.call = call;
    if (auto group = Opened(id)) group->call = call;
}

void Changed(const View& group) {
    // `group` must not be null: Store lets that pass, but the channel is read below.
    Store(group);
    Net::ChatVersion++;
    Net::LoadChat(group->channel);  // the game tells there what has changed
}

void Forget(int64_t id) {
    known->opened.erase(id);
    known->briefs.erase(id);
}

bool Manager(const NGroupView& group) {
    const int64_t own = Net::Me ? Net::Me->id : 0;
    return group.owner == own ||
           std::ranges::any_of(group.members, [=](auto& m) { return m.id == own && m.admin; });
}

// What the server is asked for ----------------------------------------------------------------------------

void Load(int64_t id, Action done) {
    Ask(id, [=](auto& reply) {
        // Other refusals still reach `done`, which therefore can't take the stored group for
        // fresh.
        if (Ended(*reply)) return PutOut(id);
        if (done) done();
    });
}

void Act(const std::string& path, const NGroupReq& request, const std::string& okText, Action done) {
    // A request that is still under way keeps its own id here, because the handler of `acting`
    // uses it to tell which group was left.
    if (!acting) known->actedOn = request.id;
    acting.Ask(path, request, [=](auto& reply) {
        // Stored before `done` runs, so `done` already finds the new view through Opened.
        if (reply->group) Changed(reply->group);
        if (!okText.empty()) Phone::I->Toast(Strings::Literal(okText));
        if (done) done();
    });
}

}  // namespace TgGroups
