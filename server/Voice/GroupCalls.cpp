// Calls of a whole group: whoever belongs to it may start one, join it, and call others in.
#include <algorithm>

#include "Net/Wire/WireGroups.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"
#include "server/Voice/Switchboard.h"

namespace Server::Voice {
namespace {

std::string ChannelOf(int64_t group) { return "grp:" + std::to_string(group); }

std::string TitleOf(Call& call, int64_t group) {
    return call.db.Find("SELECT title FROM chat_groups WHERE id = ?", group).Text(0);
}

// The text says what happened ("ring", "update" or "end"), the title is what people read, and
// refId lets a phone tell this call from another.
NEvt Event(const Talk& talk, const std::string& what, const std::string& title = "") {
    return {
        .type = "gcall", .title = title, .text = what, .channel = ChannelOf(talk.group), .refId = talk.id};
}

// Goes to those who talk, without the one who acts. Whoever is still being rung gets no updates.
void Tell(Call& call, const Talk& talk, const std::string& note) {
    auto others = talk.Joined();
    std::erase(others, call.me);
    call.Push(others, Event(talk, "update", note));
}

// Lists those whose phones still ring too, with joined false, so that the others see who has been
// called.
void Show(Call& call, const Talk& talk, NGCallRes& reply) {
    reply.id = talk.id;
    reply.chat = talk.group;
    reply.since = talk.since;
    reply.owner = talk.owner;
    reply.title = TitleOf(call, talk.group);
    for (auto& guest : talk.guests) {
        const auto card = CardOrGone(call, guest.player);
        reply.members.push_back({card.id, card.nick, card.avatar, card.photo, guest.joined});
    }
}

void NeedMember(Call& call, int64_t group) {
    if (!Chat::Member(call, ChannelOf(group), call.me)) throw Refuse(NGroupRes::NotIn);
}

// Whose phone may ring now because of the one that asks: not that of who has blocked him, or hears contacts only
bool Free(Call& call, const Talk& talk, int64_t player) {
    // With a row in social, blocked decides; without one, ifnull falls back on contactsOnly. So a
    // contact with blocked = 0 is rung even if the player hears contacts only, while a stranger is
    // not. Whoever is in a call already, this one included, or whose phone rings, is passed over.
    return Chat::Member(call, ChannelOf(talk.group), player) && !Board(call).With(player) &&
           !Jailed(call, player) &&
           !call.db.Find(
               "SELECT 1 FROM accounts LEFT JOIN social ON owner = id AND other = ? "
               "WHERE id = ? AND ifnull(blocked, contactsOnly)",
               call.me, player);
}

// The size is read anew for each player, so ringing stops once talk.guests holds MostInCall. A
// player named twice is rung once: after the first time With finds him in this talk, and Free says
// no.
void Ring(Call& call, Talk& talk, const std::vector<int64_t>& players) {
    auto ring = Event(talk, "ring", Card(call, call.me).nick + " · " + TitleOf(call, talk.group));
    ring.app = std::to_string(talk.group);
    for (int64_t player : players)
        if (talk.guests.size() < MostInCall && Free(call, talk, player))
            talk.guests.push_back(Called(call, player, ring));
}

// A ringing guest already holds a place, so the limit stops newcomers alone. Whoever has joined
// before just gets the state again: his since stays and nobody is told twice.
void Join(Call& call, Talk& talk, NGCallRes& reply) {
    auto guest = talk.Find(call.me);
    if (!guest && talk.guests.size() >= MostInCall)
        throw Refuse("В звонке уже " + std::to_string(MostInCall) + " человек — больше нельзя");
    if (!guest || !guest->joined) {  // else the answer to his yes was lost
        // Replacing the whole entry starts his time anew and drops the ring kept in it.
        if (guest)
            *guest = Present(call, call.me);
        else
            talk.guests.push_back(Present(call, call.me));
        Tell(call, talk, Card(call, call.me).nick + " в звонке");
    }
    Show(call, talk, reply);
}

// A group has one call at a time: a second start becomes a join, and rings nobody.
void Start(Call& call, const NGCallReq& request, NGCallRes& reply) {
    NeedPhone(call);
    NeedMember(call, request.chat);
    auto& board = Board(call);
    if (auto running = board.OfGroup(request.chat)) {  // somebody was a moment earlier
        // Leaving may close another talk, but erasing from a std::map leaves pointers to its other
        // entries valid, so running can still be used.
        LeaveOthers(call, running->id);
        return Join(call, *running, reply);
    }
    Staff::NeedVoice(call);  // it rings the others
    call.Limit("calls", 10, 60);
    LeaveOthers(call);
    auto& talk = board.Open(call, request.chat);
    talk.since = call.now;
    // The starter must be in before Ring, so that With finds him and his own phone is not rung.
    talk.guests = {Present(call, call.me)};
    auto members = Chat::Readers(call, ChannelOf(request.chat));
    std::erase_if(members, [&](int64_t player) { return !call.server.Online(player); });
    Ring(call, talk, members);
    Show(call, talk, reply);
}

void Answer(Call& call, const NGCallReq& request, NGCallRes& reply) {
    auto talk = Board(call).Find(request.id);
    if (!request.accept) {
        // A no counts while the phone rings. From one who has joined, or for a call that is over,
        // it changes nothing and is no error.
        const auto guest = talk && talk->group ? talk->Find(call.me) : nullptr;
        if (guest && !guest->joined) Part(call, *talk, call.me);
        return;
    }
    NeedPhone(call);
    if (!talk || !talk->group) throw Refuse(NGCallRes::Over);
    NeedMember(call, talk->group);
    LeaveOthers(call, talk->id);
    Join(call, *talk, reply);
}

// The group call that the player takes part in
Talk* Own(Call& call, int64_t id) {
    // Being rung is not enough: null comes back until he has joined, so a ringing guest can
    // neither invite nor leave by this way.
    auto talk = Board(call).Find(id);
    const auto guest = talk && talk->group ? talk->Find(call.me) : nullptr;
    return guest && guest->joined ? talk : nullptr;
}

void Leave(Call& call, const NGCallReq& request, NRes&) {
    if (auto talk = Own(call, request.id)) Part(call, *talk, call.me);
}

void Invite(Call& call, const NGCallReq& request, NGCallRes& reply) {
    auto talk = Own(call, request.id);
    if (!talk) throw Refuse(NGCallRes::Over);
    Staff::NeedVoice(call);  // it rings the others
    call.Limit("calls", 10, 60);
    // Taken before Ring, since the growth of the list is the sole sign that somebody was free.
    const auto before = talk->guests.size();
    Ring(call, *talk, request.ids);
    // With one name a refusal tells the caller why nothing rings. With several, those who are not
    // free are skipped silently.
    if (request.ids.size() == 1 && talk->guests.size() == before)
        throw Refuse("Игрок сейчас не может ответить");
    if (talk->guests.size() > before) Tell(call, *talk, "");
    Show(call, *talk, reply);
}

void State(Call& call, NGCallRes& reply) {
    auto talk = Board(call).With(call.me);
    if (!talk || !talk->group) return;
    // With has just found him among the guests, so Find cannot give null here.
    talk->Find(call.me)->seen = call.now;
    Show(call, *talk, reply);
}

}  // namespace

// The player must be among the guests, as Find is used without a check. The talk may be closed
// here, so callers must not touch it afterwards.
void PartGroup(Call& call, Talk& talk, int64_t player, const std::string& why) {
    // Read before the entry is erased, for the pushes and the note below depend on it.
    const bool joined = talk.Find(player)->joined;
    std::erase_if(talk.guests, [=](auto& guest) { return guest.player == player; });
    if (joined && !why.empty())
        call.Push(player, Event(talk, "end", why));  // a phone stops ringing by itself
    // Ringing phones do not keep a call alive. When the last one who talks goes, the end is pushed
    // to the readers of the whole channel, and Close must come after Event, which still reads the
    // talk.
    if (talk.Joined().empty()) {
        call.Push(Chat::Readers(call, ChannelOf(talk.group)), Event(talk, "end"));
        return Board(call).Close(talk.id);
    }
    const auto nick = CardOrGone(call, player).nick;
    Tell(call, talk,
         nick + (joined        ? " больше не в звонке"
                 : why.empty() ? " не может ответить"
                               : " не отвечает"));
}

void AddGroupCallRoutes(Routes& routes) {
    routes.Post<NGCallReq, NGCallRes>("/api/gcall/start", Start);
    routes.Post<NGCallReq, NGCallRes>("/api/gcall/join", Answer);
    routes.Post<NGCallReq, NRes>("/api/gcall/leave", Leave);
    routes.Post<NGCallReq, NGCallRes>("/api/gcall/invite", Invite);
    routes.Get<NGCallRes>("/api/gcall/state", State);
}

}  // namespace Server::Voice
