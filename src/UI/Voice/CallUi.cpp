/*
 * Runs the call between two players as one state machine, held in the file-wide call object. Three
 * sources move it: the player's taps, the replies to its own posts, and "call" events pushed by
 * the server. Posts are answered later, when the player may have hung up or dialled again, so
 * replies and events are matched against id_ and with_ before they change anything. A successful
 * reply to a dial or an answer that no longer fits makes the client end that call on the server.
 * CallWindow draws the card or pill from the state kept here. Install() connects the events, and
 * Tick() has to run for the watch over the link and the repeated question to the server.
 */
#include "UI/Voice/CallUi.h"

#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "Net/Wire/WireCalls.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Voice/CallWindow.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Voice/Mic.h"
#include "UI/Voice/VoiceAudio.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// Inside PairCall this is written ::Ended, since there the plain name is the method.
constexpr auto Ended = "Звонок завершён";

class PairCall : public CallWindow {
  public:
    PairCall()
        : CallWindow({.top = U::Hex("#163A5F"),
                      .bottom = U::Hex("#07111D"),
                      .header = "Звонок в Вендарое",
                      .headerAlpha = 0.5f,
                      .pillIcon = Ic::Handset,
                      .pillWidth = 96,
                      .pillText = 15,
                      .buttonText = 13,
                      .buttonTextWidth = 120,
                      .askEvery = 10}) {}

    // Runs from None to Calling or Incoming, from there to Talking, and from any of them back to
    // None. The way back is Ended(), reached through Finish() or Fail().
    enum class St { None, Calling, Incoming, Talking };
    St State() const { return state_; }
    bool Live() const override { return state_ != St::None; }
    bool Ringing() const override { return state_ == St::Incoming; }

    void Call(int64_t to, const std::string& nick, int32_t photo);
    void HangUp() override;
    void Resync() override;
    void Hear(const NEvt& event);

  private:
    using Reply = Net::Reply<NCallRes>;
    void Dial();
    void Dialled(const Reply& reply, int64_t to);
    void Answer();
    void Rung(const NEvt& event);
    void Connected(int64_t since);
    void Meet(const NCallRes& reply);
    // Live() is needed because id_ falls back to 0 without a call, and an event whose id is 0
    // would otherwise match an idle window.
    bool Same(int64_t id) const { return id == id_ && Live(); }

    std::string Status() const override;
    std::string PillText() const override { return state_ == St::Talking ? Fmt::Timer(Passed()) : "вызов"; }
    bool OthersSpeak() const override { return state_ == St::Talking && VoiceNet::Voices().Speaking(with_); }
    // The rings pulse steadily until somebody answers. From then on they show the other one's
    // voice and vanish while he is silent.
    float RingStrength() const override { return state_ != St::Talking ? 0.28f : OthersSpeak() ? 0.35f : 0; }
    void Build(ObjectArg card) override;
    // with_, nick_ and the pictures may stay, as Call() and Rung() set them anew before the next
    // card is drawn. A leftover early_ or answering_ would leak into the next call.
    void Ended() override {
        state_ = St::None;
        id_ = early_ = 0;
        answering_ = false;
    }

    St state_ = St::None;
    int64_t id_ = 0;     // the server's; 0 = not known yet
    int64_t early_ = 0;  // a call that was answered before the server told us its id
    int64_t with_ = 0;
    std::string nick_;
    int32_t photo_ = 0, face_ = 0;
    bool answering_ = false;  // the server has not yet said that it knows
};
PairCall call;

// The other phone must not go on ringing, nor its player talk to nobody.
void EndOnServer(int64_t id) {
    // Id 0 means that the reply to the dial is still on its way. Nothing is posted then, and
    // Dialled() ends the call once the id is there.
    if (id > 0) Net::Post<NRes>("/api/call/end", NCallReq{.id = id});
}
// The same path as accepting; what tells them apart is that accept is not set here.
void Decline(int64_t id) { Net::Post<NCallRes>("/api/call/answer", NCallReq{.id = id}); }

// Whether it was placed is not known: the answer was lost.
void EndLost(int64_t to) {
    // The id never arrived, so the server is asked which call it has. That call is ended if it is
    // with the same player, is outgoing or already active, and no call has begun here meanwhile,
    // for then it might be the new one.
    CallRules::Ask<NCallRes>("/api/call/state", [to](auto reply) {
        const bool ours = reply->outgoing || reply->state == "active";  // else he calls, too
        if (reply->ok && reply->with == to && ours && !call.Live()) EndOnServer(reply->id);
    });
}

// Calling --------------------------------------------------------------------------------------------------

void PairCall::Call(int64_t to, const std::string& nick, int32_t photo) {
    VoiceAudio::Ensure();
    const bool busy = Live() || GroupCallUi::Live();
    // Asked for even when the player is busy: if both hold, he reads the refusal and not the
    // request to end his call.
    const auto refusal = CallRules::Refusal();
    if (busy || !refusal.empty())
        return CallRules::Tell(refusal.empty() ? "Сначала завершите текущий звонок" : refusal, true);
    VoiceAudio::StopRecording(false);
    // [=] copies nick out of the reference, so the callback does not depend on the caller's string
    // still being there.
    Mic::WithPermission([=, this] {
        // Checked again because a call may have come in while the permission was being asked for.
        if (Live()) return;
        with_ = to;
        nick_ = nick.empty() ? "Игрок" : nick;
        photo_ = photo;
        face_ = TgChat::FaceFor(to);
        Dial();
    });
}

// The state is set before Begin(), because Rebuild() draws nothing while Live() is false. The card
// thus appears at once, and the id follows with the reply.
void PairCall::Dial() {
    state_ = St::Calling;
    since_ = static_cast<double>(NetUi::Now());
    Begin();
    // The reply carries along whom it was meant for, since with_ may belong to another dial by
    // then.
    Net::Post<NCallRes>("/api/call/start", NCallReq{.to = with_},
                        [this, to = with_](auto reply) { Dialled(reply, to); });
}

// Takes the reply if a dial to the same player still waits for its id. Say he calls player 7,
// hangs up and calls 7 again: the first reply, with id 50, serves the second dial. If the second
// reply brings 50 too, it equals id_ and is left alone; any other id is ended on the server.
void PairCall::Dialled(const Reply& reply, int64_t to) {
    const bool waits = state_ == St::Calling && with_ == to && !id_;
    // EndLost() acts when its own reply comes. By then Fail() below has closed the window, so its
    // check for a live call lets it through unless the player has begun another.
    if (!reply->ok && reply->word == NRes::Word::Nobody) EndLost(to);
    if (!waits) {  // he has hung up meanwhile, and may have called again: then it is the same call
        if (reply->ok && reply->id != id_) EndOnServer(reply->id);
        return;
    }
    if (!reply->ok) return Fail(reply->error);
    id_ = reply->id;
    if (!reply->nick.empty()) nick_ = reply->nick;
    Meet(*reply);
    // The "active" event can overtake this reply. Hear() has then put its id into early_, and the
    // two meet here.
    if (reply->state == "active" || early_ == id_) Connected(reply->since);
}

// Whoever calls is known by his name alone until the server has told more.
void PairCall::Meet(const NCallRes& reply) {
    // exchange() stores the new face and hands back the old one, so the pairs compare before and
    // after. Resync() comes here again and again, and without the comparison each time would tear
    // down the card and build it anew. A reply without a photo keeps the one already known.
    const auto before = std::pair(std::exchange(face_, reply.avatar), photo_);
    if (reply.photo > 0) photo_ = reply.photo;
    if (before != std::pair(face_, photo_)) Rebuild();
}

// Takes the server's start time if there is one, otherwise the present moment. Rebuild() swaps the
// answer buttons for the microphone and hang-up ones, or brings the pill if the player asked for
// it while it rang.
void PairCall::Connected(int64_t since) {
    state_ = St::Talking;
    since_ = static_cast<double>(since > 0 ? since : NetUi::Now());
    VoiceAudio::NewTalk();
    Rebuild();
}

// Being called ---------------------------------------------------------------------------------------------

void PairCall::Rung(const NEvt& event) {
    const int64_t from = Strings::ToInt(event.app).value_or(0);
    // This and the next check must come before CanRing(), which is false during any call. A
    // repeated ring would otherwise decline the very call that is going on.
    if (Same(event.refId)) return;                       // told once more: the line was down
    if (state_ == St::Calling && from == with_) return;  // both call each other: the server connects them
    if (!CallRules::CanRing()) return Decline(event.refId);
    VoiceAudio::Ensure();
    id_ = event.refId;
    with_ = from;
    nick_ = event.title;
    // The event brings no photo. Until Meet() takes one from a reply, the face from the chat has
    // to do.
    photo_ = 0;
    face_ = TgChat::FaceFor(from);
    state_ = St::Incoming;
    since_ = static_cast<double>(NetUi::Now());
    Begin();
    Device::Vibrate();
}

void PairCall::Answer() {
    if (state_ != St::Incoming || answering_) return;
    Mic::WithPermission([this] {
        // Two taps can both pass the check above while the permission is pending. exchange() lets
        // the first one through and stops the second, so a single post goes out.
        if (state_ != St::Incoming || std::exchange(answering_, true)) return;
        Net::Post<NCallRes>("/api/call/answer", NCallReq{.id = id_, .accept = true},
                            [this, id = id_](auto reply) {
                                // The reply was lost, so the server may have connected the two. It
                                // is told to end the call, as this side is about to fail.
                                if (!reply->ok && reply->word == NRes::Word::Nobody) EndOnServer(id);
                                if (!Same(id))
                                    return reply->ok ? EndOnServer(id) : void();  // he has changed his mind
                                answering_ = false;
                                reply->ok ? Connected(reply->since) : Fail(reply->error);
                            });
    });
}

// Both -----------------------------------------------------------------------------------------------------

void PairCall::HangUp() {
    // With a dial that has no id yet, EndOnServer() posts nothing; the window closes at once and
    // Dialled() does the rest.
    const auto was = state_;
    if (was == St::None) return;
    was == St::Incoming ? Decline(id_) : EndOnServer(id_);
    Finish(was == St::Incoming  ? "Вызов отклонён"
           : was == St::Calling ? "Вызов отменён"
                                : "Звонок завершён · " + Fmt::Timer(Passed()),
           true);
}

void PairCall::Hear(const NEvt& event) {
    if (event.text == "ring") return Rung(event);
    // Before the id is known there is nothing to compare an event with. An "active" is therefore
    // kept in early_ for Dialled(), and an "end" is taken to mean this dial.
    const bool unknown = state_ == St::Calling && !id_;
    if (event.text == "active") {
        if (unknown) early_ = event.refId;
        // Moves the caller on. Whoever answers gets there through the reply to his own post in
        // Answer().
        if (state_ == St::Calling && Same(event.refId)) Connected(0);
    }
    if (event.text == "end" && (unknown || Same(event.refId))) Finish(event.title, true);
}

// Reached from Tick() every ten seconds and whenever "_up" is heard, to make up for events that
// were missed. A failed reply changes nothing; a link that stays down is the business of Tick().
void PairCall::Resync() {
    if (!Live() || !id_) return;
    Net::Get<NCallRes>("/api/call/state", [this, id = id_](auto reply) {
        if (!reply->ok || !Same(id)) return;
        // The server knows another call or none, so the "end" event has passed this phone by.
        if (reply->id != id) return Finish(::Ended, true);
        Meet(*reply);
        if (state_ == St::Calling && reply->state == "active") Connected(reply->since);
    });
}

// Read anew each frame by ShowTexts(), so a change of state or of the timer needs no rebuild for
// its text.
std::string PairCall::Status() const {
    switch (state_) {
        case St::None:
            return "";
        case St::Calling:
            return id_ ? "Вызов…" : "Соединяем…";
        case St::Incoming:
            return "Входящий звонок · Вендаро";
        case St::Talking:
            return Fmt::Timer(Passed()) + (OthersSpeak() ? "  ·  говорит" : "");
    }
    return "";
}

void PairCall::Build(ObjectArg card) {
    auto face = Face(card);
    // The face spans 110 to 110 + 132 = 242 below the status bar, which leaves 26 to the name at
    // 268.
    Widgets::AvatarInto(face, face_, nick_, 132);
    NetUi::PhotoFor(face, with_, 132, photo_);
    Line(card, nick_, 28, White, U::Wt::Bold, 268, 36);
    StatusLine(card, 16, 0.7f, 302);
    if (Ringing()) return AnswerButtons(card, "Принять", [this] { Answer(); }, [this] { HangUp(); });
    MicButton(card, -100, 64);
    RoundButton(card, 0, 76, Red, Ic::Hangup, "Завершить", [this] { HangUp(); });
    RoundButton(card, 100, 64, Glass, Ic::ChevronD, "Свернуть", [this] { Minimize(true); });
}

}  // namespace

namespace CallUi {

void Install() {
    Net::On("call", [](auto& event) { call.Hear(event); });
    Net::On("_up", [](auto&) { call.Resync(); });
    // Without text and beep the window closes silently, as Tell() skips an empty text. Nothing is
    // posted to the server here.
    for (auto* gone : {&Net::PlayerLeft, &Net::Begun}) gone->Add([] { call.Finish("", false); });
}

void Call(int64_t to, const std::string& nick, int32_t photo) { call.Call(to, nick, photo); }
bool Live() { return call.Live(); }
bool Talking() { return call.State() == PairCall::St::Talking; }
bool MicOpen() { return Talking() && !call.Muted(); }
bool Covers() { return call.Covers(); }
// While it rings, Minimize() merely leaves its mark: Rebuild() keeps the card until the state
// changes, and Connected() then brings the pill.
void Shrink() {
    if (call.Covers()) call.Minimize(true);
}
RingTone Tone() {
    return call.State() == PairCall::St::Incoming  ? RingTone::Incoming
           : call.State() == PairCall::St::Calling ? RingTone::Outgoing
                                                   : RingTone::None;
}
void Tick(float dt) { call.Tick(dt); }

}  // namespace CallUi
