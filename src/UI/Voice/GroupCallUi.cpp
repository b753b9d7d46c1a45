/*
 * Runs the one group call the player is in or is called to, as a state machine of None, Incoming
 * and Joined. Posts change the call on the server, and their replies bring the full list of
 * members, which Apply() takes over; "gcall" events report rings, changes and the end. Replies and
 * events are held against id_, and a successful join that no longer fits is left again on the
 * server. Besides its own state the code keeps GroupCallUi::SetCall() up to date, from which
 * StartOrJoin() learns whether a group has a call to join. Install() must run before events can
 * arrive.
 */
#include "UI/Voice/GroupCallUi.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone/IosSheet.h"
#include "UI/Voice/CallUi.h"
#include "UI/Voice/GroupCall.h"
#include "UI/Voice/Mic.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace {

constexpr auto CallOver = "Звонок завершён";
constexpr float NoteLasts = 3.5f;

GroupCall call;

// With id 0 the server's reply is still due; Entered() then leaves the call when it comes.
void LeaveOnServer(int64_t id) {
    if (id > 0) Net::Post<NRes>("/api/gcall/leave", NGCallReq{.id = id});
}
// Declining uses the same path as joining, only without accept.
void DeclineOnServer(int64_t id) { Net::Post<NGCallRes>("/api/gcall/join", NGCallReq{.id = id}); }

// Whether the player was let in is not known: the answer was lost.
void LeaveLost(int64_t group) {
    // Asks which call the server has the player in, and leaves it if it belongs to this group. If
    // he is in a call here again by then, it may be that very one, so nothing is done.
    CallRules::Ask<NGCallRes>("/api/gcall/state", [group](auto reply) {
        if (reply->ok && reply->chat == group && !call.Live()) LeaveOnServer(reply->id);
    });
}

}  // namespace

GroupCall::GroupCall()
    : CallWindow({.top = U::Hex("#2A1B5E"),
                  .bottom = U::Hex("#08060F"),
                  .header = "Групповой звонок",
                  .headerAlpha = 0.55f,
                  .pillIcon = Ic::Users,
                  .pillWidth = 118,
                  .pillText = 14,
                  .buttonText = 12,
                  .buttonTextWidth = 100,
                  .askEvery = 8}) {}

size_t GroupCall::Joined() const {
    return static_cast<size_t>(std::ranges::count(members_, true, &NGCallMember::joined));
}

bool GroupCall::Waiting() const {
    // Decides about the dialling tone. With no id yet it sounds in any case; later with one joined
    // of three members, but not with one of one, as nobody is left to answer.
    return state_ == St::Joined && Alone() && (!id_ || Joined() < members_.size());
}

// Coming in ------------------------------------------------------------------------------------------------

void GroupCall::StartOrJoin(int64_t group, const std::string& title, int64_t running) {
    VoiceAudio::Ensure();
    if (auto refusal = CallRules::Refusal(); !refusal.empty()) return CallRules::Tell(refusal, true);
    // Comes before the check for a running call: a second tap on the same group opens its card
    // again instead of being refused.
    if (state_ == St::Joined && group_ == group) return Minimize(false);
    if (Live() || CallUi::Live()) return CallRules::Tell("Сначала завершите текущий звонок", true);
    VoiceAudio::StopRecording(false);
    // 0 means that the caller does not know of a call, so the one noted for the group is taken. -1
    // skips this and forces a new call.
    if (running == 0) running = GroupCallUi::GroupOf(group).call;
    Mic::WithPermission([=, this] {
        // The permission may take a while, and another call may have come in since.
        if (!Live()) Enter(group, title, running);
    });
}

void GroupCall::Enter(int64_t group, const std::string& title, int64_t running) {
    group_ = group;
    title_ = title.empty() ? "Группа" : title;
    members_.clear();
    // The player stands in the list before the server has replied, so the first card is not empty.
    // Apply() later replaces the whole list.
    if (Net::Me) members_.push_back({Net::Me->id, Net::Me->nick, Net::Me->avatar, Net::Me->photo, true});
    state_ = St::Joined;
    since_ = static_cast<double>(NetUi::Now());
    VoiceAudio::NewTalk();
    Begin();
    // A running call is named by its own id, a new one by its group. Running 42 sends id 42, chat
    // 0 and accept to join; 0 or -1 sends id 0 and the group to start.
    const bool joining = running > 0;
    const NGCallReq request{.id = joining ? running : 0, .chat = joining ? 0 : group, .accept = joining};
    Net::Post<NGCallRes>(joining ? "/api/gcall/join" : "/api/gcall/start", request,
                         [=, this](auto reply) { Entered(reply, group, joining); });
}

void GroupCall::Entered(const Reply& reply, int64_t group, bool joining) {
    // The reply counts if the player still waits for an id in the same group. If he left and came
    // back, the first reply to arrive serves the new try, and a later one with the same id is left
    // alone.
    const bool waits = state_ == St::Joined && group_ == group && !id_;
    if (!reply->ok && reply->word == NRes::Word::Nobody) LeaveLost(group);
    if (!waits) {  // he has left meanwhile, and may have come back
        if (reply->ok && reply->id != id_) LeaveOnServer(reply->id);
        return;
    }
    // The call was over before he could join, so he gets a new one. Finish() must come first, or
    // StartOrJoin() would find the group joined and merely open its card. The -1 keeps it from
    // looking up the old call, and since a start is no joining, this cannot go round in circles.
    if (!reply->ok && joining && reply->error == NGCallRes::Over) {
        const auto title = title_;
        Finish("", false);
        GroupCallUi::SetCall(group, 0);
        return StartOrJoin(group, title, -1);
    }
    if (!reply->ok) return Fail(reply->error);
    Apply(*reply);
    // After Apply(), which sets the id and may correct the group.
    GroupCallUi::SetCall(group_, id_);
    if (!joining) Note("Вызываем участников…");
}

// A group, title or start time that the reply leaves empty keeps its old value; the id and the
// members are always taken from it.
void GroupCall::Apply(const NGCallRes& reply) {
    id_ = reply.id;
    if (reply.chat > 0) group_ = reply.chat;
    if (!reply.title.empty()) title_ = reply.title;
    if (reply.since > 0) since_ = static_cast<double>(reply.since);
    members_ = reply.members;
    BuildGrid();
}

// Being called ---------------------------------------------------------------------------------------------

void GroupCall::Rung(const NEvt& event) {
    const int64_t group = Strings::ToInt(event.app).value_or(0);
    // Both checks stand before CanRing(), which is false during a call. Otherwise a repeated ring
    // would decline the call the player is in.
    if (Same(event.refId)) return;                                // told once more, or he is in it already
    if (state_ == St::Joined && !id_ && group == group_) return;  // two began at one moment: it is one call
    if (!CallRules::CanRing()) return DeclineOnServer(event.refId);
    VoiceAudio::Ensure();
    id_ = event.refId;
    group_ = group;
    caller_ = event.title;
    title_ = GroupCallUi::GroupOf(group).title;
    constexpr std::string_view between = " · ";
    // If the group is not known here, its name is cut from the event's title. In "Nick · Club" the
    // separator is found at byte 4 and is 4 bytes long, the dot taking two, so the name starts at
    // byte 8: "Club". A title that begins with the separator is not split.
    if (const auto at = caller_.find(between); title_.empty() && at != caller_.npos && at > 0)
        title_ = caller_.substr(at + between.size());
    if (title_.empty()) title_ = "Группа";
    members_.clear();
    state_ = St::Incoming;
    since_ = static_cast<double>(NetUi::Now());
    GroupCallUi::SetCall(group_, id_);
    Begin();
    Device::Vibrate();
}

void GroupCall::Answer() {
    if (state_ != St::Incoming || answering_) return;
    if (CallUi::Live()) return CallRules::Tell("Сначала завершите текущий звонок", true);
    Mic::WithPermission([this] {
        // A tap during the question for permission gets past the check above; exchange() stops it
        // here, so one post goes out.
        if (state_ != St::Incoming || std::exchange(answering_, true)) return;
        Net::Post<NGCallRes>("/api/gcall/join", NGCallReq{.id = id_, .accept = true},
                             [this, id = id_](auto reply) {
                                 // The reply was lost and the server may count him in, so it is
                                 // told that he is out.
                                 if (!reply->ok && reply->word == NRes::Word::Nobody) LeaveOnServer(id);
                                 // The id alone would not do, since it also matches once he has
                                 // joined. If he declined meanwhile but the server let him in, he
                                 // leaves again.
                                 if (!Same(id) || state_ != St::Incoming)
                                     return reply->ok ? LeaveOnServer(id) : void();
                                 answering_ = false;
                                 if (!reply->ok) return Fail(reply->error);
                                 // Must be set before Rebuild(), which asks Ringing() and would
                                 // otherwise build the invitation once more.
                                 state_ = St::Joined;
                                 VoiceAudio::NewTalk();
                                 Apply(*reply);
                                 GroupCallUi::SetCall(group_, id_);
                                 Rebuild();
                             });
    });
}

void GroupCall::Decline() {
    if (state_ != St::Incoming) return;
    DeclineOnServer(id_);
    Finish("Звонок отклонён", true);
}

// Going on -------------------------------------------------------------------------------------------------

void GroupCall::HangUp() {
    // A ringing call is declined and a joined one left, by different posts.
    if (state_ == St::Incoming) return Decline();
    if (state_ == St::None) return;
    LeaveOnServer(id_);
    // The text is made before Finish() runs Ended(), which sets id_ to 0. Without an id there was
    // no talk, so no time is shown.
    Finish(id_ ? "Вы вышли из звонка · " + Fmt::Timer(Passed()) : "Вызов отменён", true);
}

void GroupCall::Ended() {
    // With nobody else joined, the group's call is no longer noted, so the next tap starts one
    // instead of joining. This has to stand before the resets below, as it reads the state and the
    // members.
    if (group_ > 0 && state_ == St::Joined && Alone()) GroupCallUi::SetCall(group_, 0);
    state_ = St::None;
    id_ = 0;
    answering_ = false;
    members_.clear();
    rings_.clear();
}

void GroupCall::Hear(const NEvt& event) {
    if (event.text == "ring") return Rung(event);
    const bool ours = Same(event.refId);
    // The event says that something has changed, not what; Resync() fetches the new list. Its
    // title, if any, is shown as a note.
    if (event.text == "update" && ours && state_ == St::Joined) {
        if (!event.title.empty()) Note(event.title);
        Resync();
    }
    if (event.text != "end") return;
    // The end of a group's call also concerns players who are not in it: "grp:17" gives 17, and
    // the call noted for that group is cleared. Any other channel gives 0 and clears nothing.
    const auto group =
        event.channel.starts_with("grp:") ? Strings::ToInt(event.channel.substr(4)).value_or(0) : 0;
    if (const int64_t ended = ours ? group_ : group; ended > 0) GroupCallUi::SetCall(ended, 0);
    if (!ours) return;
    // An invitation that ends goes without a beep, a call that was joined with one.
    if (state_ == St::Incoming)
        Finish(event.title.empty() ? "Групповой звонок: вызов снят" : "Пропущенный групповой звонок", false);
    else
        Finish(event.title.empty() ? CallOver : event.title, true);
}

void GroupCall::Resync() {
    // Nothing is asked while it rings or before the id is known. An unanswered ring is ended by
    // TickMore() instead.
    if (!Talking()) return;
    Net::Get<NGCallRes>("/api/gcall/state", [this, id = id_](auto reply) {
        if (!reply->ok || !Same(id) || state_ != St::Joined) return;
        // Another id, or none, means that the server has ended this call and the event was missed.
        reply->id == id ? Apply(*reply) : Finish(CallOver, true);
    });
}

void GroupCall::TickMore() {
    // since_ holds the moment the ring came in, so an invitation whose "end" was lost still
    // disappears by itself. The server is not told.
    if (state_ == St::Incoming && Passed() > static_cast<double>(RingsFor))
        Finish("Пропущенный групповой звонок", false);
}

void GroupCall::Note(const std::string& text) {
    // Hint() shows it in place of the usual line for 3.5 seconds. A newer note replaces the old
    // one and starts the time anew.
    note_ = text;
    noteUntil_ = Clock::Real() + NoteLasts;
}

// Calling others in ----------------------------------------------------------------------------------------

void GroupCall::Invite() {
    if (!Talking()) return;
    if (members_.size() >= MostInCall)
        return CallRules::Tell("В звонке уже " + std::to_string(MostInCall) + " человек — больше нельзя",
                               true);
    // The id goes along so that a list arriving after this call has ended is not offered in the
    // next one.
    Net::Get<NGroupRes>("/api/groups/" + std::to_string(group_), [this, id = id_](auto reply) {
        if (reply->ok && reply->group && Same(id)) Offer(*reply->group);
    });
}

void GroupCall::Offer(const NGroupView& group) {
    auto others = group.members;
    // Drops all who are on the list, also those whose phones still ring.
    std::erase_if(others,
                  [this](auto& m) { return std::ranges::count(members_, m.id, &NGCallMember::id) > 0; });
    if (others.empty()) return CallRules::Tell("Все участники группы уже в звонке", true);
    // Those online come first, and within both halves the group's own order stays.
    std::ranges::stable_partition(others, &NGroupMember::online);

    constexpr size_t mostShown = 12;
    const size_t free = MostInCall - members_.size();
    std::vector<int64_t> online;
    std::vector<IosSheet::Item> items;
    // The rows stop at 12, but the ids of those online are gathered to the end. With 15 others, 13
    // of them online, the sheet lists 12 while the row for all calls 13.
    for (auto& m : others) {
        if (m.online) online.push_back(m.id);
        if (items.size() < mostShown)
            items.push_back({Strings::Literal(m.nick) + (m.online ? " · в сети" : " · не в сети"),
                             [=, this] { CallIn({m.id}, "Вызываем " + m.nick + "…"); }});
    }
    // Worth a row of its own from two players online and two free places. There may be more online
    // than places, hence the "up to" in its text.
    if (online.size() > 1 && free > 1)
        items.insert(items.begin(), {"Позвать всех в сети (до " + std::to_string(free) + ")",
                                     [=, this] { CallIn(online, "Вызываем участников…"); }});
    IosSheet::Actions("Позвать в звонок",
                      "Свободно мест: " + std::to_string(free) + " из " + std::to_string(MostInCall), items);
}

void GroupCall::CallIn(const std::vector<int64_t>& players, const std::string& note) {
    Net::Post<NGCallRes>("/api/gcall/invite", NGCallReq{.id = id_, .ids = players},
                         [=, this, id = id_](auto reply) {
                             // A failure is told even if the player has left meanwhile; a success
                             // changes nothing then, as the id no longer matches.
                             if (!reply->ok) return CallRules::Tell(reply->error, true);
                             if (!Same(id)) return;
                             Apply(*reply);
                             Note(note);
                         });
}

// Texts ----------------------------------------------------------------------------------------------------

std::string GroupCall::Status() const {
    if (state_ == St::Incoming) return "Групповой звонок · Вендаро";
    // Tested before Alone(), which is true at this point as well, with just the player himself on
    // the list.
    if (!id_) return "Соединяем…";
    if (Alone()) return "Ждём, пока ответят…";
    return Fmt::Timer(Passed()) + "  ·  " + std::to_string(Joined()) + " из " + std::to_string(MostInCall);
}

std::string GroupCall::PillText() const {
    return Talking() ? Fmt::Timer(Passed()) + " · " + std::to_string(Joined()) : "вызов";
}

std::string GroupCall::Hint() const {
    // ShowTexts() asks again each frame, so the usual hint returns by itself when the note's time
    // is up.
    return Clock::Real() < noteUntil_ ? Strings::Literal(note_) : CallWindow::Hint();
}

bool GroupCall::OthersSpeak() const { return Talking() && VoiceNet::Voices().AnySpeaking(); }

namespace GroupCallUi {

void Install() {
    Net::On("gcall", [](auto& event) { call.Hear(event); });
    Net::On("_up", [](auto&) { call.Resync(); });
    // Closes without text or beep and posts no leave to the server.
    for (auto* gone : {&Net::PlayerLeft, &Net::Begun}) gone->Add([] { call.Finish("", false); });
}

void StartOrJoin(int64_t group, const std::string& title) { call.StartOrJoin(group, title, 0); }
bool Live() { return call.Live(); }
bool Talking() { return call.Talking(); }
bool MicOpen() { return Talking() && !call.Muted(); }
bool Covers() { return call.Covers(); }
void Shrink() {
    // During an invitation this only sets the wish; the pill appears with the rebuild after
    // joining.
    if (call.Covers()) call.Minimize(true);
}
RingTone Tone() {
    // Ringing and waiting exclude each other, since Waiting() requires Joined. The outgoing tone
    // stops with the second member to join.
    return call.Ringing() ? RingTone::Incoming : call.Waiting() ? RingTone::Outgoing : RingTone::None;
}
void Tick(float dt) { call.Tick(dt); }

}  // namespace GroupCallUi
