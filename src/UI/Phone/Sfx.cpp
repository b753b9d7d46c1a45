/*
 * Synthesises its clips at run time and plays them through one shared audio source. Init has to
 * come first: it adds the source to the host and fills the clips, and until then Play stays silent
 * because both are null. The named functions go through Play, where the sound setting is checked.
 */
#include "UI/Phone/Sfx.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Engine/Device.h"
#include "Game/Model.h"

namespace {

constexpr int Rate = 44100;
constexpr float TwoPi = 2 * std::numbers::pi_v<float>;

Engine::Ref<Engine::AudioSource> player;
Engine::ClipPtr click, cash, notify, win, error;

float Chord(const std::vector<float>& notes, float t, float decay) {
    float sum = 0;
    // The sum is not divided by the number of notes, so several notes can peak above the amplitude
    // Tone multiplies by.
    for (float note : notes) sum += std::exp(-decay * t) * std::sin(TwoPi * note * t);
    return sum;
}

// The sine runs on through the change of note; only its loudness starts anew, with a short attack.
float Sequence(const std::vector<float>& notes, float t, float seconds, float decay) {
    float length = seconds / static_cast<float>(notes.size());
    // Four notes in 0.6 s last 0.15 s each, so t = 0.32 gives index 2 and own = 0.02. The min
    // catches rounding at the very end; an empty list would make size() - 1 wrap around.
    size_t index = std::min(notes.size() - 1, static_cast<size_t>(t / length));
    float own = t - static_cast<float>(index) * length;
    return std::sin(TwoPi * notes[index] * t) * std::exp(-decay * own) * Engine::Clamp01(own * 400);
}

}  // namespace

namespace Sfx {

void Init(Engine::ObjectArg host) {
    player = host->Add<Engine::AudioSource>();
    click = Tone("click", {1800}, 0.025f, 0.25f, 60, false);
    cash = Tone("cash", {1318, 1975}, 0.22f, 0.35f, 9, true);
    notify = Tone("notify", {880, 1320}, 0.28f, 0.3f, 7, true);
    win = Tone("win", {523, 659, 784, 1046}, 0.6f, 0.35f, 4, true);
    error = Tone("err", {220, 180}, 0.25f, 0.35f, 8, true);
}

// Without a loaded game there is no setting to ask, so sound counts as on.
bool On() { return !Game::S || Game::S->sound; }

void Click() { Play(click, 0.5f); }
void Cash() { Play(cash, 0.7f); }
void Notify() { Play(notify, 0.6f); }
void Win() {
    Play(win, 0.8f);
    if (Game::S && Game::S->vibration) Engine::Device::Vibrate();
}
void Error() { Play(error, 0.6f); }

void Play(const Engine::ClipPtr& clip, float volume) {
    if (player && clip && On()) player->PlayOnce(clip, volume);
}

Engine::ClipPtr Tone(const std::string& name, const std::vector<float>& notes, float seconds, float amplitude,
                     float decay, bool sequence) {
    std::vector<float> samples(static_cast<size_t>(seconds * Rate));
    for (size_t i = 0; i < samples.size(); ++i) {
        float t = static_cast<float>(i) / Rate;
        samples[i] = amplitude * (sequence ? Sequence(notes, t, seconds, decay) : Chord(notes, t, decay));
    }
    return Engine::AudioClip::Create(name, std::move(samples), Rate);
}

}  // namespace Sfx
