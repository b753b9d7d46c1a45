// Recording a voice message: a bar over the composer tells how long it is and how loud the player.
#include <array>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Http.h"
#include "Game/Fmt.h"
#include "UI/Chat/Attachments.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Voice/CallUi.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace TgChat {
namespace {

// ShowBar fills one of these and hands a copy to the bar's ticker, so the history lives in the
// ticker's lambda and not in any window state.
struct Meter {
    ObjectRef bar;
    Ref<Engine::Text> timer;
    Ref<Image> dot;
    std::array<ObjectRef, 14> levels;  // the newest at the end
    std::array<float, 14> history{};

    void Show() {
        // The bar removes itself on its next tick, so code that stops a recording needn't know
        // that there is a bar.
        if (!VoiceAudio::Recording()) return bar->Destroy();  // whatever has ended it
        constexpr double soonOver = 50;
        const double seconds = VoiceAudio::RecSeconds();
        timer->SetText(Fmt::Timer(seconds));
        timer->SetColor(seconds > soonOver ? U::Hex("#FF8A80") : TgChat::Text);
        dot->SetColor({1, 0.27f, 0.23f, 0.35f + 0.65f * std::abs(std::sin(4 * Clock::Real()))});
        // The oldest level moves to the back and is overwritten there. At a tick of 0.05 s the 14
        // bars cover the last 0.7 s.
        std::ranges::rotate(history, history.begin() + 1);
        history.back() = VoiceAudio::MicLevel();
        // Silence still leaves a stub of 4; a level of 0.5 gives 16, a level of 1 gives 28.
        for (size_t i = 0; i < levels.size(); i++) levels[i]->rect.SetHeight(4 + 24 * history[i]);
    }
};

void ShowBar() {
    if (!win.composer) return;
    auto bar = U::Img(win.composer, Bar, 0, "Rec");
    U::TopStrip(bar, 0, 58, 0, 58);
    bar->SetTouchable(true);

    Meter meter;
    meter.bar = &bar->object();
    meter.dot = U::Img(bar, U::Hex("#FF453A"), 6, "Dot");
    U::Place(meter.dot, 0, 0.5f, 18, 0, 12, 12);
    meter.timer = U::TxtW(bar, "0:00", 16, TgChat::Text, Align::MiddleLeft, U::Wt::Medium);
    U::Place(meter.timer, 0, 0.5f, 38, 0, 60, 24);
    for (size_t i = 0; i < meter.levels.size(); i++)
        meter.levels[i] = U::Place(U::Img(bar, U::A(Blue, 0.8f), 1.3f, "L"), 0, 0.5f,
                                   96 + 5 * static_cast<float>(i), 0, 3, 4);
    auto most = U::TxtW(bar, "до 1 мин", 11, Sub, Align::MiddleLeft, U::Wt::Regular);
    U::Place(most, 0, 0.5f, 172, 0, 70, 18);
    auto cancel = U::TxtW(bar, "Отмена", 16, Blue, Align::MiddleRight, U::Wt::Medium);
    U::Place(cancel, 1, 0.5f, -10, 0, 90, 36);
    U::Clickable(cancel, [bar = meter.bar] {
        VoiceAudio::StopRecording(false);
        bar->Destroy();
        Sfx::Click();
    });
    // The lambda must be mutable, since Show shifts the history inside the captured copy.
    meter.bar->Add<Ticker>()->Set(0.05f, [meter]() mutable { meter.Show(); });
}

void Post(const std::string& channel, int64_t replyTo, const VoiceAudio::Recorded& recorded) {
    SendBytes({.channel = channel,
               .path = "/api/chat/voice?channel=" + Http::Escape(channel) +
                       "&reply=" + std::to_string(replyTo) + "&wave=" + recorded.wave,
               .bytes = recorded.data,
               .name = "Голосовое сообщение",
               .refused = "Голосовое не отправлено"});
}

}  // namespace

bool VoiceRuns() { return VoiceAudio::Recording(); }

void StartVoice() {
    if (CallUi::Live() || GroupCallUi::Live())
        return Phone::I->Toast("Во время звонка голосовые не записываются", true);
    // The root is taken when the recording is asked for. If that window has gone by the time it
    // starts, the recording is dropped, even if another chat is open by then.
    auto started = [root = win.root] { root ? ShowBar() : void(VoiceAudio::StopRecording(false)); };
    // Sends to the chat that is open at that moment; with none open the recording is dropped.
    auto full = [] { IsOpen() ? SendVoice() : void(VoiceAudio::StopRecording(false)); };
    VoiceAudio::StartRecording(started, full);
}

// Ends the recording and sends it in two steps: Prepare turns the samples into bytes and a wave,
// then Post uploads them. Without samples it stops early and leaves the chosen reply in place.
void SendVoice() {
    win.sentAt = Clock::Real();
    auto samples = VoiceAudio::StopRecording(true);
    if (!samples) return;  // the player knows why
    // Read before CancelReply, which ends the reply; the post needs the id afterwards.
    const int64_t replyTo = win.replyId;
    if (replyTo > 0) CancelReply();
    Phone::I->Toast("Отправляем голосовое…");
    // Channel and reply are captured by value, so the message goes to the chat it was recorded in,
    // even if win belongs to another one when the result comes.
    VoiceAudio::Prepare(std::move(*samples),
                        [=, channel = win.channel](auto& recorded) { Post(channel, replyTo, recorded); });
}

}  // namespace TgChat
