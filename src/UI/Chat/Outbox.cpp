/*
 * Holds the player's messages on the disk until the server has taken them, and sends them one at a
 * time. Queue stores a message, PumpOutbox posts the next one due, and Answered removes it or has
 * Refused decide between another try and failure. OutChanged then redraws the chat. An answer does
 * not start the next message, so PumpOutbox has to be called again and again. Messages are found
 * by their lid, since the list may change while a request is under way.
 */
#include "UI/Chat/Outbox.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Link.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Ideas.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace TgChat {
namespace {

constexpr auto Key = "tg_outbox";
constexpr float AnswerWithin = 40;  // seconds; later than that the queue goes on without it
constexpr int32_t TriesInARow = 3, LongestError = 300;
constexpr float WaitForEachTry = 2, WaitWhenTooFast = 0.6f;

// The request under way. One that was given up may still answer; it then no longer counts.
int32_t request = 0;
bool busy = false;
float busySince = 0;
float pausedUntil = 0;  // the server asked for a pause: it holds for all messages

int64_t OwnId() { return Net::Me ? Net::Me->id : 0; }

void Tell(const std::string& text, bool error) {
    if (Phone::I) Phone::I->Toast(Strings::Literal(text), error);
}

// The pointer holds only until the list changes; look the message up anew after that.
OutMsg* Find(const std::string& lid) {
    auto& items = Outbox().items;
    auto found = std::ranges::find(items, lid, &OutMsg::lid);
    return found == items.end() ? nullptr : &*found;
}

bool Remove(const std::string& lid) {
    if (!std::erase_if(Outbox().items, [&](auto& m) { return m.lid == lid; })) return false;
    SaveOut();
    return true;
}

// Takes the first in the list that is due; one that still waits is passed over, while a pause
// holds up all. One in the state Sending counts as well, so a request that was given up is
// repeated.
OutMsg* NextDue(float now) {
    if (now < pausedUntil) return nullptr;
    for (auto& m : Outbox().items)
        if (m.Own() && m.state != OutMsg::Failed && m.nextAt <= now) return &m;
    return nullptr;
}

void WaitForDoor(OutMsg& m) {
    // Takes back the try that PumpOutbox counted, so waiting for the door never uses up the three
    // tries.
    m.tries--;
    m.state = OutMsg::Waiting;
    m.nextAt = Clock::Real() + WaitForEachTry;
}

// Trouble and too much haste are tried again. After the first try it waits 2 seconds, after the
// second 4, and the third makes it fail; haste waits 0.6 seconds each time and holds up the other
// messages too.
void Refused(OutMsg& m, const NRes& reply) {
    const float now = Clock::Real();
    const bool tooFast = reply.error == NRes::TooFast;
    m.later = tooFast || reply.Trouble();  // every other refusal stays one
    if (m.later && m.tries < TriesInARow) {
        m.state = OutMsg::Waiting;
        m.nextAt = now + (tooFast ? WaitWhenTooFast : WaitForEachTry * static_cast<float>(m.tries));
        if (tooFast) pausedUntil = m.nextAt;
    } else {
        m.err = reply.error.empty() ? "Не отправлено" : Strings::Cut(reply.error, LongestError);
        m.state = OutMsg::Failed;
        // In the open chat the row itself shows the failure, so the notice is for the others.
        if (!Shows(m.ch)) Tell("Сообщение не отправлено: " + m.err, true);
    }
}

void Answered(const OutMsg& sent, const NChatRes& reply) {
    if (reply.ok) {
        Remove(sent.lid);
        if (sent.me != OwnId()) return;  // another player has the phone now
        // The cache must have the message before OutChanged runs, so that the real row takes the
        // place of the pale one.
        for (auto& m : reply.messages) Net::AddMsg(std::make_shared<NMsg>(m));
        Sfx::Click();
    } else if (auto* m = Find(sent.lid)) {
        // While the phone logs in anew, or the server is being worked on, nobody looks at messages.
        reply.word == NRes::Word::Door ? WaitForDoor(*m) : Refused(*m, reply);
        SaveOut();
    }
    OutChanged(sent.ch);
}

// An edit does not go through the queue: if it fails, the text stays in the field and the player
// can send it again.
void SaveEdit(const std::string& text) {
    const NMsgEditReq edit{.id = win.editingId, .text = text};
    Net::Post<NRes>("/api/chat/edit", edit, [=, channel = win.channel, me = OwnId()](auto reply) {
        if (me != OwnId()) return;
        if (!reply->ok) return Tell(reply->error, true);
        if (auto known = Net::CachedChat(channel))
            for (auto& m : *known)
                if (m->id == edit.id) {
                    m->text = text;
                    m->edited = NetUi::Now();
                }
        // Who has typed on meanwhile is not yet done with it.
        const bool same = win.input && Strings::Trim(win.input->GetText()) == text;
        // Ends the editing only if the same message is still being edited with the same text in
        // the same chat.
        if (Shows(channel) && win.editingId == edit.id && same) CancelEdit();
        Net::MarkEdit(channel);
        Net::ChatVersion++;
    });
}

}  // namespace

// What is kept ---------------------------------------------------------------------------------------------

OutList& Outbox() {
    struct Kept : OutList {
        // Text that can't be read gives an empty list. A message that was being sent when the
        // program ended goes back to waiting and is sent again under its old lid.
        Kept() : OutList(Json::Read<OutList>(Prefs::Text(Key)).value_or(OutList())) {
            for (auto& m : items) {
                m.nextAt = 0;  // it was a time of another run
                if (m.state == OutMsg::Sending) m.state = OutMsg::Waiting;
            }
        }
    };
    static Game::OfPlayer<Kept> list;
    return *list;
}

void SaveOut() {
    Prefs::Set(Key, Json::Write(Outbox()));
    Prefs::SaveSoon();
}

void Queue(const std::string& channel, const std::string& text, int64_t replyTo) {
    OutMsg m{.lid = Crypto::Guid().substr(0, 16), .ch = channel, .text = text};
    m.replyTo = replyTo;
    m.at = NetUi::Now();
    m.me = OwnId();
    Outbox().items.push_back(std::move(m));
    SaveOut();
    Prefs::Save();  // what the player has said arrives, whatever happens from now on
    PumpOutbox();
}

void Retry(const std::string& lid) {
    auto* m = Find(lid);
    if (!m) return;
    m->err.clear();
    m->tries = 0;
    m->state = OutMsg::Waiting;
    m->nextAt = 0;
    SaveOut();
    // Passes a copy of the name: OutChanged can lead through Fill and Delivered to Remove, which
    // would destroy the message while its name is in use.
    OutChanged(std::string(m->ch));
    PumpOutbox();
}

void Drop(const std::string& lid) {
    auto* m = Find(lid);
    if (!m) return;
    // Copied because Remove destroys the message that holds it.
    const std::string channel = m->ch;
    Remove(lid);
    OutChanged(channel);
}

void Delivered(const std::string& lid) { Remove(lid); }

// Sending --------------------------------------------------------------------------------------------------

void PumpOutbox() {
    const float now = Clock::Real();
    // After 40 seconds without an answer the way is free again, or one lost request would stop the
    // queue for good.
    if (busy && now - busySince > AnswerWithin) busy = false;
    if (busy || Outbox().items.empty() || !Net::Ready() || !OwnId()) return;
    auto* next = NextDue(now);
    if (!next) return;
    busy = true;
    busySince = now;
    next->tries++;
    next->state = OutMsg::Sending;
    const NChatReq body{.channel = next->ch, .text = next->text, .replyTo = next->replyTo, .lid = next->lid};
    // Works with a copy, as the message may be gone by then. An answer to a request that was given
    // up still counts if it says yes, for the message has arrived; a late refusal is ignored,
    // since a newer request is under way.
    Net::Post<NChatRes>("/api/chat", body, [sent = *next, number = ++request](auto reply) {
        const bool late = number != request;
        if (!late) busy = false;
        if (!late || reply->ok) Answered(sent, *reply);
    });
}

// Gives messages that failed for a passing reason three new tries. Those refused for another
// reason stay failed until the player acts.
void OnReconnect() {
    bool revived = false;
    for (auto& m : Outbox().items) {
        if (m.state != OutMsg::Failed || !m.later) continue;
        m.tries = 0;
        m.state = OutMsg::Waiting;
        m.nextAt = 0;
        revived = true;
    }
    if (revived) {
        SaveOut();
        OutChanged(win.channel);
    }
    if (IsOpen()) Net::LoadChat(win.channel);
}

// It shows at once, on its way.
static void Say(const std::string& text, int64_t replyTo) {
    if (win.channel == "global") Ideas::Mark("chat");
    Queue(win.channel, text, replyTo);
    OutRedraw();
    ScrollEnd();
}

void Send() {
    if (!win.input) return;
    const std::string text = Strings::Trim(win.input->GetText());
    if (text.empty()) return;
    win.sentAt = Clock::Real();
    if (win.editingId > 0) return SaveEdit(text);
    // Read before CancelReply, which ends the reply.
    const int64_t replyTo = win.replyId;
    if (replyTo > 0) CancelReply();
    // Without a player nothing is queued, and the text stays in the field because it is cleared
    // only below.
    if (!OwnId()) return Tell(Net::NoLink, true);
    win.input->SetText("");
    Say(text, replyTo);
}

// Sends a given text without touching the field, the draft or a reply that was begun.
void SendRaw(const std::string& text) { OwnId() ? Say(text, 0) : Tell(Net::NoLink, true); }

}  // namespace TgChat
