// Empty bodies for parts that are being written. Whoever writes the real one deletes the one here.
#include "Engine/Audio.h"

namespace Engine {

struct AudioClip::Impl {};
AudioClip::~AudioClip() = default;
// No clip ever comes from here or from Open, so callers run their path for a missing clip; Open
// leaves the error text untouched.
ClipPtr AudioClip::Create(std::string, std::vector<float>, int) { return nullptr; }
ClipPtr AudioClip::Open(const std::string&, std::string*) { return nullptr; }
double AudioClip::Length() const { return 0; }

void AudioSource::Play() {}
void AudioSource::Pause() {}
void AudioSource::Resume() {}
void AudioSource::Stop() {}
bool AudioSource::Playing() const { return false; }
double AudioSource::Position() const { return 0; }
void AudioSource::SetPosition(double) {}
// Volume and pitch are still stored, unlike the position, which is dropped and reads back as 0.
void AudioSource::SetVolume(float volume) { volume_ = volume; }
void AudioSource::SetPitch(float pitch) { pitch_ = pitch; }
void AudioSource::PlayOnce(ClipPtr, float) {}
void AudioSource::SetCallback(Callback) {}
void AudioSource::OnDisable() {}
void AudioSource::OnDestroy() {}

int Audio::OutputRate() { return 48000; }
Event<> Audio::configurationChanged;
// Answers by reference, so the empty list is static and outlives the call.
const std::vector<Audio::Played>& Audio::History() {
    static const std::vector<Played> none;
    return none;
}
bool Microphone::Available() { return false; }
// The answer comes before Ask returns, on the caller's own thread.
void Microphone::Ask(std::function<void(Permission)> answer) { answer(Permission::DeniedForGood); }
bool Speech::Available() { return false; }
bool StreamPlayer::Available() { return false; }

}  // namespace Engine
