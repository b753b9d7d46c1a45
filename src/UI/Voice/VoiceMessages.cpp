// Voice messages: recording one, and hearing one.
#include <algorithm>

#include "Core/Voice/VoiceCodec.h"
#include "Core/Voice/VoiceDsp.h"
#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Object.h"
#include "Engine/Task.h"
#include "Engine/Worker.h"
#include "Net/Voice/VoiceNet.h"
#include "UI/Phone.h"
#include "UI/Voice/CallUi.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Voice/Mic.h"
#include "UI/Voice/VoiceAudio.h"
#include "UI/Voice/VoiceHost.h"

using namespace Engine;

namespace VoiceAudio {
namespace {

// A tenth of a second, as 12000 samples are half of one.
constexpr size_t LastTap = 2400;    // samples: the tap that ends a recording is heard in it
constexpr size_t Shortest = 12000;  // half a second
constexpr size_t Longest = size_t{60} * VoiceCodec::Rate;

// Id of the message that is loading or sounding, 0 for none. It is set before the samples arrive,
// so the load's callback can tell whether they are still wanted.
int64_t playing = 0;

void Tell(const std::string& text) {
    if (Phone::I) Phone::I->Toast(text, true);
}

// Runs on a worker, so it touches nothing but its argument and its result. Encoding fills the
// levels and must come before the wave is made of them; the length is that of the mastered
// samples.
Recorded Process(const Samples& samples) {
    const auto clear = VoiceDsp::Master(samples);
    std::vector<float> levels;
    Recorded result;
    result.data = VoiceCodec::EncodeMessage(clear, &levels);
    result.wave = VoiceCodec::Wave(levels);
    result.seconds = static_cast<double>(clear.size()) / VoiceCodec::Rate;
    return result;
}

}  // namespace

// Recording ------------------------------------------------------------------------------------------------

bool Recording() { return VoiceHost::I && VoiceHost::I->recording.runs; }
double RecSeconds() {
    return Recording() ? static_cast<double>(Clock::Real() - VoiceHost::I->recording.since) : 0;
}

void StartRecording(std::function<void()> started, std::function<void()> full) {
    Ensure();
    Mic::WithPermission([=] {
        if (CallUi::Live() || GroupCallUi::Live()) return Tell("Во время звонка голосовые не записываются");
        StopPlayback();
        auto& recording = VoiceHost::I->recording;
        // Without this a second start would wipe the samples of a recording under way.
        if (recording.runs) return;
        // Replaces the whole struct: old samples and `since` go, and `runs` stays false until the
        // microphone hears.
        recording = {.wanted = true, .started = started, .full = full};
    });
}

std::optional<Samples> StopRecording(bool keep) {
    if (!VoiceHost::I) return {};
    auto& recording = VoiceHost::I->recording;
    recording.wanted = false;  // it may not have begun yet
    // Tests and clears in one step. A recording that was wanted but never ran ends here, without a
    // message.
    if (!std::exchange(recording.runs, false)) return {};
    auto samples = std::exchange(recording.samples, {});
    if (!keep) return {};
    Mic::Read(samples);
    // The inner min keeps the unsigned subtraction from wrapping: 1000 samples give 0. Of 14000
    // the tap leaves 11600, less than Shortest, so a recording needs 14400 to count.
    samples.resize(std::min(samples.size() - std::min(samples.size(), LastTap), Longest));
    if (samples.size() >= Shortest) return samples;
    Tell("Слишком короткое голосовое");
    return {};
}

void Prepare(Samples samples, std::function<void(const Recorded&)> done) {
    Ensure();
    auto job = Worker::Start([samples = std::move(samples)] { return Process(samples); });
    VoiceHost::I->object().Run([=]() -> Task {
        co_await Until(job);
        Recorded result;
        const bool made = Log::Guard("[Voice] recording", [&] { result = job.Take(); });
        made ? done(result) : Tell("Не удалось обработать запись");
    });
}

// Hearing --------------------------------------------------------------------------------------------------

void Play(int64_t id, std::function<void()> failed) {
    Ensure();
    // Asked before StopPlayback, which zeroes `playing`. The same id again thus only stops the
    // message; while it still loads it does not count as playing and is loaded anew.
    const bool stops = IsPlaying(id);
    StopPlayback();
    if (stops) return;
    playing = id;
    VoiceNet::Load(id, [=](VoiceNet::Samples samples) {
        if (playing != id || !VoiceHost::I) return;  // the player has moved on
        if (!samples || samples->empty()) {
            playing = 0;
            return failed();
        }
        auto& player = VoiceHost::I->player;
        player->clip = AudioClip::Create("vm" + std::to_string(id), *samples, VoiceCodec::Rate);
        player->SetVolume(1);
        player->Play();
    });
}

void StopPlayback() {
    playing = 0;
    if (!VoiceHost::I) return;
    VoiceHost::I->player->Stop();
    VoiceHost::I->player->clip = nullptr;
}

bool IsPlaying(int64_t id) { return VoiceHost::I && id == playing && VoiceHost::I->player->Playing(); }

// While a message loads, the clip is null, as StopPlayback cleared it, and the id is given. After
// the end the clip remains though the player is silent, which gives 0 even while `playing` keeps
// the id.
int64_t PlayingId() {
    const bool ended = VoiceHost::I && VoiceHost::I->player->clip && !VoiceHost::I->player->Playing();
    return ended ? 0 : playing;
}

float PlayProgress() {
    if (!VoiceHost::I || !VoiceHost::I->player->Playing()) return 0;
    auto& player = *VoiceHost::I->player;
    constexpr double shortest = 0.01;
    return static_cast<float>(player.Position() / std::max(shortest, player.clip->Length()));
}

}  // namespace VoiceAudio
