/*
 * Runs all voice work once a frame: calls and network first, then the microphone, then what is
 * heard. Samples from Mic go either into a recording or through LiveVoice to VoiceNet. The
 * functions of VoiceAudio below are the way in for the screens; those that need the host create it
 * by Ensure, while the others answer with a neutral value when there is none.
 */
#include "UI/Voice/VoiceHost.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Object.h"
#include "Net/Link/Net.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Voice/CallUi.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Voice/Mic.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

Ref<VoiceHost> VoiceHost::I;

namespace {

constexpr float RetryAfter = 5, StaysOpen = 8;  // seconds
constexpr float LongestRecording = 60;

bool InCall() { return CallUi::Live() || GroupCallUi::Live(); }
bool InCell() { return VoiceAudio::JailMic && VoiceNet::JailOn(); }
// Decides whether the microphone should run; IsHeard decides whether its sound may go out. Opening
// it thus does not by itself let others hear the player.
bool MayTalk() { return VoiceNet::Up() && (CallUi::Talking() || GroupCallUi::Talking() || InCell()); }
bool IsHeard() { return CallUi::MicOpen() || GroupCallUi::MicOpen() || InCell(); }

// A call between two goes before a group's when both want a tone.
RingTone WantedTone() {
    const auto tone = CallUi::Tone();
    return tone == RingTone::None ? GroupCallUi::Tone() : tone;
}

}  // namespace

void VoiceHost::Send(std::string_view packet) { VoiceNet::SendPacket(packet); }

void VoiceHost::OnCreate() {
    I = this;
    voices_ = object().Add<AudioSource>();
    voices_->loop = true;
    voices_->SetCallback([](float* interleaved, int frames, int channels) {
        VoiceNet::Voices().Mix(interleaved, frames, channels, Audio::OutputRate());
    });
    player = object().Add<AudioSource>();
    rings = std::make_unique<Rings>(object().Add<AudioSource>());
}

void VoiceHost::OnDestroy() {
    Mic::Stop();
    VoiceNet::End();
}

// The order matters: the ticks settle the state of the calls, JailMic is dropped before it can
// hold the microphone open, and the microphone is seen to before it is read.
void VoiceHost::OnUpdate() {
    CallUi::Tick(Clock::Delta());
    GroupCallUi::Tick(Clock::Delta());
    VoiceNet::Tick(Clock::Delta(), InCall());
    if (!VoiceNet::WantJail()) VoiceAudio::JailMic = false;
    KeepMicrophone();
    ReadMicrophone();
    KeepVoices();
    KeepQuietBesideVoices();
}

// Opens or closes the microphone as needed. Starting takes time, so a wanted recording stays
// wanted over several frames and begins once Mic is Ready.
void VoiceHost::KeepMicrophone() {
    const float now = Clock::Real();
    // It stays open 8 seconds after the last need while the net is up, so a short break does not
    // close and reopen it.
    if (MayTalk()) openUntil_ = now + StaysOpen;
    const bool wanted =
        recording.wanted || recording.runs || MayTalk() || (VoiceNet::Up() && now < openUntil_);
    if (!wanted) return Mic::Stop();
    // Stop clears the trouble so that a later Start can try again, after 5 seconds or at once for
    // a new recording.
    if (auto trouble = Mic::Trouble()) {
        TellTrouble(trouble);
        Mic::Stop();
        VoiceAudio::JailMic = false;
        retryAt_ = now + RetryAfter;
    }
    if (!Mic::On() && (now >= retryAt_ || recording.wanted)) Mic::Start();
    if (recording.wanted && Mic::Ready()) BeginRecording();
}

// Who has no microphone can still listen: he hears of it once in a call.
void VoiceHost::TellTrouble(const char* trouble) {
    // The exchange stands first so that it always runs and the wish to record ends here. Who asked
    // by a button is told each time; otherwise troubleTold allows one message per call.
    const bool asked = std::exchange(recording.wanted, false) || VoiceAudio::JailMic;
    if ((asked || !std::exchange(troubleTold, true)) && Phone::I) Phone::I->Toast(trouble, true);
}

void VoiceHost::ReadMicrophone() {
    if (!Mic::Ready()) {
        // The meter falls to 0 and the unfinished frame is dropped, lest old sound be joined to
        // new after a pause.
        live_.SetLevel(0);
        return live_.Forget();
    }
    heard_.clear();
    Mic::Read(heard_);
    // A recording takes the samples for itself: meanwhile nothing goes to the others.
    if (recording.runs) return Record(heard_);
    live_.Hear(heard_, {IsHeard() && VoiceNet::Up(), CallUi::Talking(), VoiceNet::Voices().OutLevel()});
}

void VoiceHost::BeginRecording() {
    heard_.clear();
    Mic::Read(heard_);  // what was said before does not belong to it
    recording.wanted = false;
    recording.runs = true;
    recording.since = Clock::Real();
    recording.samples.clear();
    Device::Vibrate();
    if (auto started = recording.started) started();
}

// Collects the samples and moves the meter. It does not end the recording: from a minute on,
// `full` is called with each batch until somebody stops it.
void VoiceHost::Record(const std::vector<float>& heard) {
    recording.samples.insert(recording.samples.end(), heard.begin(), heard.end());
    double sum = 0;
    for (float sample : heard) sum += double{sample} * double{sample};
    if (!heard.empty()) {
        // The inner root gives the RMS, the outer lifts quiet voices: 0.04 becomes 0.2, and the
        // goal is 2.2 * 0.2 = 0.44. The level goes 40% of the way there at a time.
        const auto loud = static_cast<float>(std::sqrt(std::sqrt(sum / static_cast<double>(heard.size()))));
        live_.SetLevel(live_.Level() + 0.4f * (std::min(1.0f, 2.2f * loud) - live_.Level()));
    }
    if (auto full = recording.full; full && VoiceAudio::RecSeconds() >= LongestRecording) full();
}

void VoiceHost::KeepVoices() {
    // Voices still sounding are played out even when the connection is already down.
    const bool needed = VoiceNet::Up() || VoiceNet::Voices().AnySpeaking();
    if (needed && !voices_->Playing()) voices_->Play();
    if (!needed && voices_->Playing()) voices_->Stop();
}

void VoiceHost::KeepQuietBesideVoices() {
    const bool voice = InCall() || recording.runs || player->Playing() || VoiceNet::Voices().AnySpeaking();
    constexpr float beside = 0.15f, perSecond = 2;
    const float step = perSecond * Clock::Delta();
    // Fades rather than jumps: from 1 to 0.15 at 2 per second takes about 0.43 s.
    duck += std::clamp((voice ? beside : 1) - duck, -step, step);
    const auto tone = WantedTone();
    // A ring alone makes busy true but does not lower the music through duck.
    busy = voice || tone != RingTone::None;
    rings->Play(tone);
}

// What others ask for --------------------------------------------------------------------------------------

namespace VoiceAudio {

void Install() {
    PhoneHooks::CallRunning = InCall;
    PhoneHooks::CallCovers = [] { return CallUi::Covers() || GroupCallUi::Covers(); };
    PhoneHooks::MusicDuck = MusicDuck;
    CallUi::Install();
    GroupCallUi::Install();
    for (auto* gone : {&Net::PlayerLeft, &Net::Begun})
        gone->Add([] {  // it was for him, and of him, and for a chat on that server
            StopPlayback();
            StopRecording(false);
        });
}

void Ensure() {
    // OnCreate sets I, and the callers below use it right after this line.
    if (!VoiceHost::I) Object::Create("VendaroVoice")->Add<VoiceHost>();
}

float MicLevel() { return VoiceHost::I ? VoiceHost::I->Level() : 0; }
float MusicDuck() { return VoiceHost::I ? VoiceHost::I->duck : 1; }
bool Busy() { return VoiceHost::I && VoiceHost::I->busy; }

void HangupBeep() {
    Ensure();
    VoiceHost::I->rings->HangUp();
}

void NewTalk() {
    Ensure();
    VoiceHost::I->troubleTold = false;
    // Sound left over from the last talk must not be heard in the new one.
    VoiceNet::Voices().Clear();
}

}  // namespace VoiceAudio
