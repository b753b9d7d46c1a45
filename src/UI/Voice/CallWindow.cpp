/*
 * Shows a live call as a card over the phone or as a pill on the status bar, and watches over it
 * frame by frame. What the call is stays with the derived class; this code asks it through Live(),
 * Ringing(), Status() and the like. Begin() opens the window, Rebuild() throws away what is shown
 * and builds what now fits, and Finish() and Fail() both close through Close(). A derived class
 * has to be Live() before it calls Begin(), and no longer so after its Ended(). The CallRules at
 * the end are shared by both kinds of call, so that one cannot ring into the other.
 */
#include "UI/Voice/CallWindow.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Player/Life.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/ListenSoon.h"
#include "UI/Kit/Ticker.h"
#include "UI/Kit/VGradient.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Voice/CallUi.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace {

constexpr float PatienceWithLink = 25;  // seconds
constexpr float Noticed = 0.5f;         // until one has seen that a call has come or gone

// A sine from -1 to 1 is brought to 0 to 1: at -1 the pill has its plain green, at 1 the darker
// one, at 0 the middle of both.
Color Pulse(float wave) {  // of the pill while somebody speaks
    return Lerp(CallWindow::Green, U::Hex("#1FA347"), 0.5f + 0.5f * wave);
}

void Wiggle(ObjectRef icon) {
    icon->Add<Ticker>()->Set(0.03f, [icon] {
        // Of each 1.4 seconds the icon swings for the first 0.5 and then rests upright. It turns
        // up to 9 degrees either way, and 18 radians a second give about one and a half swings per
        // burst.
        constexpr float period = 1.4f, moves = 0.5f;
        const float t = Clock::Real();
        icon->rect.SetRotation(std::fmod(t, period) < moves ? 9 * std::sin(18 * t) : 0);
    });
}

}  // namespace

// What goes on ---------------------------------------------------------------------------------------------

void CallWindow::Begin() {
    muted_ = minimized_ = false;
    fadeIn_ = true;
    lostFor_ = 0;
    VoiceAudio::StopRecording(false);
    VoiceAudio::StopPlayback();
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();  // it would lie over the card
    // Draws nothing unless Live(), hence the state must be set before Begin() is called.
    Rebuild();
}

void CallWindow::Tick(float dt) {
    if (!Live()) return;
    // Being jailed goes through HangUp(), so the server and the other side learn of it. The next
    // line closes the window here without a post.
    if (Game::S && Game::Jailed()) return HangUp();
    if (Net::Banned || Net::Moved) return Finish("Звонок завершён", true);
    // Counts seconds without a break: a single frame with the link up sets it back to 0, so two
    // gaps of 20 seconds do not add up to a lost call.
    lostFor_ = Net::Ready() ? 0 : lostFor_ + dt;
    if (lostFor_ > PatienceWithLink) return Fail("Связь прервалась", true);
    askIn_ -= dt;
    // askIn_ starts at 0, so the first frame of the first call asks at once. Resync() has to bear
    // being called before an id is known.
    if (askIn_ <= 0) {
        askIn_ = look_.askEvery;
        Resync();
    }
    TickMore();
    // Live() is asked again because TickMore() may just have ended the call.
    if (Live() && !card_ && !pill_) Rebuild();  // the layer was cleared
    ShowTexts();
    YieldPill();
}

// It lies on the status bar, and makes room for banners as that does.
void CallWindow::YieldPill() {
    if (!pill_) return;
    // Where the bar has faded out entirely, the pill must also let touches through, or it would
    // catch them unseen.
    const float alpha = Phone::I->status->GetOrAdd<Group>()->Alpha();
    auto group = pill_->GetOrAdd<Group>();
    group->SetAlpha(alpha);
    group->SetBlocksTouches(alpha > 0);
}

// Which texts exist depends on whether the card or the pill is up, so each is tested by itself.
void CallWindow::ShowTexts() {
    if (status_) status_->SetText(Status());
    if (hint_) hint_->SetText(Hint());
    if (pillText_) pillText_->SetText(PillText());
}

void CallWindow::Close(bool beep) {
    // Comes first, so that Live() is already false while the window is taken down.
    Ended();
    if (card_) ListenSoon(Phone::I->screen, Noticed);  // the finger that was to decline is on its way down
    if (card_) card_->Destroy();
    if (pill_) pill_->Destroy();
    VoiceNet::Voices().Clear();
    if (beep) VoiceAudio::HangupBeep();
}

void CallWindow::Finish(const std::string& text, bool beep) {
    // Makes a second ending harmless. If the player hangs up and the server's "end" arrives later,
    // there is no second beep or message.
    if (!Live()) return;
    Close(beep);
    CallRules::Tell(text);
}

void CallWindow::Fail(const std::string& why, bool beep) {
    if (!Live()) return;
    Close(beep);
    CallRules::Tell(why, true);
}

void CallWindow::Mute() {
    // The flag changes before both calls, since ShowMute() paints from it and MuteChanged() lets a
    // derived class redraw what depends on it.
    muted_ = !muted_;
    ShowMute();
    MuteChanged();
}

void CallWindow::ShowMute() {
    // The pill and the ringing card have no microphone button. The flag lasts all the same, and
    // MicButton() paints it onto the next card.
    if (!micDisc_) return;
    micDisc_->SetColor(muted_ ? White : Glass);
    micIcon_->SetSprite(Icons::Get(muted_ ? Ic::MicOff : Ic::Mic));
    micIcon_->SetColor(muted_ ? Black : White);
    micLabel_->SetText(muted_ ? "Микрофон выкл." : "Микрофон");
}

void CallWindow::Minimize(bool on) {
    minimized_ = on;
    // Coming back from the pill the card fades in; a rebuild for any other reason must not
    // flicker.
    fadeIn_ = !on;
    Rebuild();
}

double CallWindow::Passed() const { return static_cast<double>(NetUi::Now()) - since_; }

std::string CallWindow::Hint() const {
    return Ringing() ? "Звонок идёт внутри игры — номер телефона никто не видит"
                     : "Можно свернуть и играть дальше — разговор продолжится";
}

// What is seen ---------------------------------------------------------------------------------------------

void CallWindow::Rebuild() {
    // Both are removed, whichever is up, so card and pill are never shown together. This also runs
    // before the check below, so nothing is left behind if there is no phone or no call.
    if (card_) card_->Destroy();
    if (pill_) pill_->Destroy();
    if (!Phone::I || !Live()) return;
    // A ringing call shows its card even when minimized_ is set; the wish takes effect at the
    // first rebuild after the answer.
    minimized_ && !Ringing() ? BuildPill() : BuildCard();
    ShowTexts();
}

// Counts downwards from the lower edge of the status bar, while positions are measured upwards
// from the top. With a bar of 50, Top(110) is -160.
float CallWindow::Top(float y) const { return -(Phone::I->StatusH + y); }

void CallWindow::Line(ObjectArg card, const std::string& text, int size, Color color, U::Wt weight, float y,
                      float height) {
    auto line = Ellipsis::Line(card, Strings::Literal(text), size, color, weight, Align::MiddleCenter);
    // A name of size 28 may shrink to 12; a line smaller than 12 keeps its size, because the lower
    // limit must not exceed the upper.
    line->SetBestFit(std::min(12, size), size);  // a long name shrinks first
    U::Place(line, 0.5f, 1, 0, Top(y), LineWidth, height);
}

void CallWindow::StatusLine(ObjectArg card, int size, float alpha, float y) {
    status_ = U::TxtW(card, "", size, U::A(White, alpha), Align::MiddleCenter, U::Wt::Regular);
    U::Place(status_, 0.5f, 1, 0, Top(y), LineWidth, 24);
}

void CallWindow::BuildCard() {
    card_ = U::Stretch(U::New("Call", Phone::I->TopLayer()));
    auto ground = U::Img(card_, White, 0, "Bg");
    U::Stretch(ground);
    // The ground takes the touches, so that they do not reach the phone under the card.
    ground->SetTouchable(true);
    VGradient::On(ground, look_.top, look_.bottom);
    if (Ringing()) {
        BackKey::On(card_);  // it wants an answer
    } else {
        auto shrink = [this] { Minimize(true); };
        BackKey::On(card_, shrink);
        auto disc = U::Img(card_, Glass, 20, "Min");
        U::Place(disc, 0, 1, 16, Top(10), 40, 40);
        U::Stretch(U::Sprite(disc, Icons::Get(Ic::ChevronD), White), 10, 10, 10, 10);
        U::Clickable(disc, shrink);
    }
    Line(card_, look_.header, 13, U::A(White, look_.headerAlpha), U::Wt::Medium, 30, 20);
    Build(card_);
    hint_ = U::TxtW(card_, "", 12, U::A(White, 0.45f), Align::MiddleCenter, U::Wt::Regular, "Hint");
    U::Place(hint_, 0.5f, 0, 0, Phone::I->BottomSafe + 12, 400, 20);
    hint_->SetWrap(false);
    hint_->SetBestFit(8, 12);  // it may name somebody
    if (Ringing()) {           // its buttons lie where the player may be typing, with two thumbs
        card_->GetOrAdd<Group>()->SetInteractive(false);
        ListenSoon(card_, Noticed);
    }
    // exchange() uses the wish up: one fade after Begin() or after the pill, and later rebuilds
    // appear at full strength.
    if (!std::exchange(fadeIn_, false)) return;
    auto group = card_->GetOrAdd<Group>();
    Phone::I->Tween(0.2f, [group](float t) {
        // The card may be rebuilt or closed within these 0.2 seconds, so the group is tested at
        // each step.
        if (group) group->SetAlpha(t);
    });
}

void CallWindow::BuildPill() {
    auto pill = U::Img(Phone::I->TopLayer(), Green, 16, "CallPill");
    pill_ = U::Place(pill, 0, 1, 24, 40 - Phone::I->StatusH, look_.pillWidth, 32);
    U::Clickable(pill, [this] { Minimize(false); });
    U::Place(U::Sprite(pill, Icons::Get(look_.pillIcon), White), 0, 0.5f, 10, 0, 16, 16);
    pillText_ = U::TxtW(pill, "", look_.pillText, White, Align::MiddleLeft, U::Wt::SemiBold);
    // The text begins at 31, past the icon that ends at 26, and is 34 narrower than the pill. In a
    // pill of 96 it is 62 wide and ends at 93, with 3 to spare.
    U::Place(pillText_, 0, 0.5f, 31, 0, look_.pillWidth - 34, 26);
    pill_->Add<Ticker>()->Set(
        0.05f, [this, pill] { pill->SetColor(OthersSpeak() ? Pulse(std::sin(10 * Clock::Real())) : Green); });
}

ObjectRef CallWindow::Face(ObjectArg card) {
    auto holder = U::Place(U::New("Ava", card), 0.5f, 1, 0, Top(110), 132, 132);
    std::array<Ref<Image>, 2> rings;
    for (auto& ring : rings) {
        ring = U::Img(holder, Clear, 103, "Ring");
        U::Place(ring, 0.5f, 0.5f, 0, 0, 136, 136);
    }
    holder->Add<Ticker>()->Set(0.03f, [this, rings] {
        const float strength = RingStrength();
        for (size_t i = 0; i < rings.size(); i++) {
            float whole;
            // The fraction runs from 0 to 1 in about 1.4 seconds, with the second ring half a
            // round behind. Halfway a ring measures 136 + 35 = 171 and has half the strength, 0.14
            // of 0.28; at 206 it is gone and starts again.
            const float way = std::modf(0.7f * Clock::Real() + 0.5f * static_cast<float>(i), &whole);
            const float size = 136 + 70 * way;
            rings[i]->object().rect.SetSizeDelta({size, size});
            rings[i]->SetColor(U::A(Green, (1 - way) * strength));
        }
    });
    return U::Stretch(U::New("Face", holder));
}

// The names "Ic" and "L" given to the icon and the label are looked up by MicButton() and
// AnswerButtons(), so they must change together.
Ref<Image> CallWindow::RoundButton(ObjectArg card, float x, float size, Color color, Ic icon,
                                   const std::string& label, Action action) {
    auto disc = U::Img(card, color, size / 2, "Btn");
    U::Place(disc, 0.5f, 0, x, Phone::I->BottomSafe + 70, size, size);
    // In proportion to the disc: one of 76 leaves about 20.5 on each side and 35 for the icon.
    const float inset = 0.27f * size;
    U::Stretch(U::Sprite(disc, Icons::Get(icon), White, "Ic"), inset, inset, inset, inset);
    auto text =
        U::TxtW(disc, label, look_.buttonText, U::A(White, 0.8f), Align::MiddleCenter, U::Wt::Medium, "L");
    U::Place(text, 0.5f, 0, 0, -26, look_.buttonTextWidth, 18);
    text->SetTouchable(true);  // a thumb may land on it
    U::Clickable(disc, std::move(action));
    return disc;
}

void CallWindow::MicButton(ObjectArg card, float x, float size) {
    // The label is left empty because ShowMute() fills it, and with it a new card takes over the
    // mute state of the one before.
    micDisc_ = RoundButton(card, x, size, Glass, Ic::Mic, "", [this] { Mute(); });
    micIcon_ = micDisc_->object().Find("Ic")->Get<Image>();
    micLabel_ = micDisc_->object().Find("L")->Get<Text>();
    ShowMute();
}

void CallWindow::AnswerButtons(ObjectArg card, const std::string& yes, Action accept, Action decline) {
    RoundButton(card, -90, 72, Red, Ic::Hangup, "Отклонить", std::move(decline));
    Wiggle(RoundButton(card, 90, 72, Green, Ic::Handset, yes, std::move(accept))->object().Find("Ic"));
}

// Both kinds -----------------------------------------------------------------------------------------------

namespace CallRules {

// Gives one reason at a time: being offline comes before being jailed.
std::string Refusal() {
    if (auto offline = Net::NeedOnline(); !offline.empty()) return offline;
    return Game::Jailed() ? "В СИЗО телефон изъят" : "";
}

// An empty text says nothing, which Finish("", false) relies on to close a call without a word.
void Tell(const std::string& text, bool error) {
    if (Phone::I && !text.empty()) Phone::I->Toast(Strings::Literal(text), error);
}

// Asks both kinds of call, so a ring of either kind is declined while the other is live.
bool CanRing() {
    return !CallUi::Live() && !GroupCallUi::Live() && Game::S && Game::S->registered && !Game::Jailed();
}

}  // namespace CallRules
