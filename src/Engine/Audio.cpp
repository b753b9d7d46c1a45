/*
 * Turns clips into voices for the mixer. A clip holds either samples in memory or the path of a
 * file, and Read makes a new reader for each playback. A source has one main voice, replaced by
 * Begin, and a list of one-shot voices that run beside it. Volume and pitch reach the main voice
 * through levels_, which it shares with the source.
 */
#include "Engine/Audio.h"

#include <algorithm>

#include "Engine/AudioReaders.h"
#include "Engine/Clock.h"
#include "Engine/Mixer.h"

namespace Engine {
namespace {

std::vector<Audio::Played> history;

void Remember(const std::string& clip, float volume) {
    constexpr size_t most = 500;
    // At 500 the older 250 go at once, so the rest moves down only once in 250 plays.
    if (history.size() == most) history.erase(history.begin(), history.begin() + most / 2);
    history.push_back({clip, volume, Clock::Now()});
}

}  // namespace

ClipPtr AudioClip::Create(std::string name, std::vector<float> samples, int rate) {
    ClipPtr clip(new AudioClip);
    clip->name_ = std::move(name);
    // Also keeps the division below from zero.
    clip->rate_ = std::max(rate, 1);
    clip->length_ = static_cast<double>(samples.size()) / clip->rate_;
    clip->samples_ = std::make_shared<const std::vector<float>>(std::move(samples));
    return clip;
}

ClipPtr AudioClip::Open(const std::string& file, std::string* error) {
    auto media = Media::Open(file, false, error);
    Media::Piece first;
    if (!media || !media->Next(first))
        return nullptr;  // half a file may say how long it is, and hold no sound
    ClipPtr clip(new AudioClip);
    // "a/b.c.ogg" becomes "b.c". Without a slash, npos + 1 is 0 and nothing is cut from the front.
    clip->name_ = file.substr(file.rfind('/') + 1);
    clip->name_ = clip->name_.substr(0, clip->name_.rfind('.'));
    clip->file_ = file;
    clip->rate_ = media->Rate();
    clip->length_ = media->Length();
    return clip;
}

std::unique_ptr<SoundReader> AudioClip::Read(double start, bool loop) const {
    if (samples_) return std::make_unique<SampleReader>(samples_, rate_, start, loop);
    return ReadSoundFile(file_, rate_, length_, start, loop);
}

// Starts the clip at a moment; what the source played before fades away.
void AudioSource::Begin(double seconds, bool paused) {
    Cut();
    if (!levels_) levels_ = std::make_shared<SourceLevels>();
    levels_->volume = volume_;
    levels_->pitch = pitch_;
    std::unique_ptr<SoundReader> reader;
    if (clip) reader = clip->Read(seconds, loop);
    voice_ = std::make_shared<Voice>(std::move(reader), levels_, 1.0f, paused || seconds > 0);
    voice_->SetPaused(paused);
    // Set before Add, so the mixer never meets the voice without its callback.
    voice_->SetCallback(callback_.get());
    Mixer::The().Add(voice_);
}

void AudioSource::Cut() {
    if (!voice_) return;
    // The voice was given a bare pointer, so it lets go of the callback first; the mixer then gets
    // a share in its ownership.
    voice_->SetCallback(nullptr);
    if (callback_) Mixer::The().Keep(std::const_pointer_cast<Callback>(callback_));
    voice_->Stop();
    voice_ = nullptr;
}

void AudioSource::Play() {
    if (!clip && !callback_) return;
    Remember(clip ? clip->Name() : "", volume_);
    Begin(start_, false);
    // A position set while nothing played counts for one Play only.
    start_ = 0;
}

void AudioSource::Pause() {
    if (voice_) voice_->SetPaused(true);
}
void AudioSource::Resume() {
    if (voice_) voice_->SetPaused(false);
}

void AudioSource::Stop() {
    Cut();
    start_ = 0;
    for (auto& voice : once_) voice->Stop();
    once_.clear();
}

bool AudioSource::Playing() const { return voice_ && !voice_->Done() && !voice_->Paused(); }

double AudioSource::Position() const {
    if (!voice_) return start_;
    return voice_->Done() ? 0 : voice_->Position();
}

// 12 in a clip of 10 seconds becomes 10, and without a clip it is 0. A voice under way is replaced
// by a new one, paused if the old one was.
void AudioSource::SetPosition(double seconds) {
    seconds = std::clamp(seconds, 0.0, clip ? clip->Length() : 0.0);
    if (voice_ && !voice_->Done())
        Begin(seconds, voice_->Paused());
    else
        start_ = seconds;
}

void AudioSource::SetVolume(float volume) {
    volume_ = Clamp01(volume);
    if (levels_) levels_->volume = volume_;
}

void AudioSource::SetPitch(float pitch) {
    pitch_ = pitch;
    if (levels_) levels_->pitch = pitch_;
}

void AudioSource::PlayOnce(ClipPtr once, float volume) {
    if (!once) return;
    // Noted before the limit is checked, so the history also has sounds that were dropped.
    Remember(once->Name(), volume * volume_);
    auto levels = std::make_shared<SourceLevels>();  // its own: later ones may sound at another pitch
    levels->volume = volume_;
    levels->pitch = pitch_;
    // Finished voices leave first, so that they don't count towards the limit.
    std::erase_if(once_, [](auto& voice) { return voice->Done(); });
    constexpr size_t most = 32;  // nobody hears one more, and the mixer keeps room for the music
    if (once_.size() >= most) return;
    once_.push_back(std::make_shared<Voice>(once->Read(0, false), levels, Clamp01(volume), false));
    Mixer::The().Add(once_.back());
}

// The voice gets the new pointer before the old callback goes to the mixer. An empty function
// takes the callback away.
void AudioSource::SetCallback(Callback callback) {
    auto old = std::move(callback_);
    callback_ = callback ? std::make_shared<const Callback>(std::move(callback)) : nullptr;
    if (voice_) voice_->SetCallback(callback_.get());
    if (old) Mixer::The().Keep(std::const_pointer_cast<Callback>(old));
}

void AudioSource::OnDisable() { Stop(); }
void AudioSource::OnDestroy() { Stop(); }

int Audio::OutputRate() { return SoundRate; }
Event<> Audio::configurationChanged;
const std::vector<Audio::Played>& Audio::History() { return history; }

}  // namespace Engine
