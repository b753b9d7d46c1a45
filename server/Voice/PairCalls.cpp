// Calls between two players.
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Voice/Switchboard.h"

namespace Server::Voice {
namespace {

// The smaller id goes first, so both players get the same channel: 7 and 3 give "dm:3:7", as do 3
// and 7. std::minmax returns references, which hold here because both parameters live until the
// return.
std::string Private(int64_t one, int64_t other) {
    const auto [first, second] = std::minmax(one, other);
    return "dm:" + std::to_string(first) + ":" + std::to_string(second);
}

NEvt Event(const Talk& talk, const std::string& what, const std::string& title = "") {
    return {.type = "call", .title = title, .text = what, .refId = talk.id};
}

// Seen from the asking player's side: the same talk shows each of the two the other's card, and
// outgoing is true for the caller alone.
void Show(Call& call, const Talk& talk, NCallRes& reply) {
    const auto other = CardOrGone(call, talk.Other(call.me));
    reply.id = talk.id;
    reply.with = other.id;
    reply.since = talk.since;
    reply.state = talk.since ? "active" : "ring";
    reply.nick = other.nick;
    reply.avatar = other.avatar;
    reply.photo = other.photo;
    reply.outgoing = talk.owner == call.me;
}

// Also when the yes came before, and its answer was lost
void Connect(Call& call, Talk& talk, NCallRes& reply) {
    // since is set once, so a repeated yes neither restarts the clock nor pushes "active" again;
    // it just gets the state.
    if (!talk.since) {
        talk.since = call.now;
        // Both entries are made anew: the called one becomes joined and loses his ring, and the
        // time of both counts from the answer.
        for (auto& guest : talk.guests) guest = Present(call, guest.player);
        call.Push(talk.Other(call.me), Event(talk, "active"));
    }
    Show(call, talk, reply);
}

void Start(Call& call, const NCallReq& request, NCallRes& reply) {
    NeedPhone(call);
    if (request.to == call.me) throw Refuse("Нельзя позвонить самому себе");
    Chat::NeedWrite(call, Private(call.me, request.to));
    auto& board = Board(call);
    auto before = board.With(call.me);
    // Must be known before LeaveOthers, which would end the very call that is being repeated or
    // answered.
    const bool same = before && !before->group && before->Other(call.me) == request.to;
    if (same && before->owner == call.me && !before->since) return Show(call, *before, reply);  // asked again
    if (same && before->owner != call.me) return Connect(call, *before, reply);  // both called at one moment
    call.Limit("calls", 10, 60);
    LeaveOthers(call);
    if (Jailed(call, request.to)) throw Refuse("Игрок в СИЗО — телефон у него изъят");
    if (!call.server.Online(request.to)) throw Refuse("Игрок не в сети");
    // Asked after LeaveOthers, or an earlier call between these same two would make the line look
    // busy. A group call, or a phone that merely rings, counts as busy too.
    if (board.With(request.to)) throw Refuse("Линия занята");
    auto& talk = board.Open(call, 0);
    // The talk has to be open by now, since the event carries its id.
    auto ring = Event(talk, "ring", Card(call, call.me).nick);
    ring.app = std::to_string(call.me);
    talk.guests = {Present(call, call.me), Called(call, request.to, ring)};
    Show(call, talk, reply);
}

// The call of that number, when the player belongs to it
Talk* Own(Call& call, int64_t id) {
    auto talk = Board(call).Find(id);
    // Unlike in group calls, one whose phone still rings belongs to it too; he must be able to
    // answer or hang up.
    return talk && !talk->group && talk->Find(call.me) ? talk : nullptr;
}

void Answer(Call& call, const NCallReq& request, NCallRes& reply) {
    auto talk = Own(call, request.id);
    if (!request.accept) {
        // The caller is joined from the start, so a no from him does nothing here; he cancels
        // through End.
        if (talk && !talk->Find(call.me)->joined) Part(call, *talk, call.me);
        return;
    }
    NeedPhone(call);
    if (!talk) throw Refuse("Звонок уже завершён");
    // Once the call is active the caller may pass: Connect then changes nothing and shows him the
    // state.
    if (!talk->since && talk->owner == call.me) throw Refuse("Ответить может только тот, кому звонят");
    Connect(call, *talk, reply);
}

void End(Call& call, const NCallReq& request, NRes&) {
    if (auto talk = Own(call, request.id)) Part(call, *talk, call.me);
}

void State(Call& call, NCallRes& reply) {
    auto talk = Board(call).With(call.me);
    if (!talk || talk->group) return;
    talk->Find(call.me)->seen = call.now;
    Show(call, *talk, reply);
}

enum Outcome { Talked = 1, NoAnswer, Declined, Cancelled };  // as NMsg::cl

// Written in the caller's name, whoever ended it. NoAnswer and Cancelled share one text and differ
// in cl alone. A talk begun at 1000 and ended at 1065 gets vd = 65.
void Record(Call& call, const Talk& talk, Outcome outcome) {
    NMsg record;
    record.from = talk.owner;
    record.channel = Private(talk.owner, talk.Other(talk.owner));
    record.text = outcome == Talked     ? "📞 Звонок"
                  : outcome == Declined ? "📞 Звонок отклонён"
                                        : "📞 Звонок без ответа";
    record.cl = outcome;
    if (outcome == Talked) record.vd = static_cast<int32_t>(call.now - talk.since);
    Chat::Say(call, std::move(record));
}

// The order matters: a call that was answered is Talked, whoever leaves. If 5 rings 8 and 5 parts,
// it is Cancelled; if 8 parts, it is Declined when he did so himself, else NoAnswer.
Outcome OutcomeOf(const Talk& talk, int64_t parted, bool himself) {
    if (talk.since) return Talked;
    if (parted == talk.owner) return Cancelled;
    return himself ? Declined : NoAnswer;
}

}  // namespace

// Whoever leaves ends it for both.
void PartTwo(Call& call, Talk& talk, int64_t player, const std::string& why) {
    // A copy, because Close destroys the entry that talk refers to, and the pushes and the record
    // still need it.
    const auto ended = talk;
    Board(call).Close(talk.id);
    const auto outcome = OutcomeOf(ended, player, why.empty());
    const std::string missed = "Пропущенный звонок";
    const std::map<Outcome, std::string> told{{Talked, why.empty() ? "Звонок завершён" : why},
                                              {NoAnswer, "Нет ответа"},
                                              {Declined, "Вызов отклонён"},
                                              {Cancelled, missed}};
    call.Push(ended.Other(player), Event(ended, "end", told.at(outcome)));
    // An empty why means he left by himself and needs no word. Otherwise he is told as well, and
    // one who did not answer reads of a missed call.
    if (!why.empty()) call.Push(player, Event(ended, "end", outcome == NoAnswer ? missed : why));
    Record(call, ended, outcome);
}

void AddCallRoutes(Routes& routes) {
    routes.Post<NCallReq, NCallRes>("/api/call/start", Start);
    routes.Post<NCallReq, NCallRes>("/api/call/answer", Answer);
    routes.Post<NCallReq, NRes>("/api/call/end", End);
    routes.Get<NCallRes>("/api/call/state", State);
}

}  // namespace Server::Voice
