// The bang of a bursting rocket, and applause.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Engine/Random.h"
#include "UI/Shows/Celebration.h"
#include "UI/Shows/RenderedSound.h"

using namespace Engine;

namespace Celebration {
namespace {

constexpr int Rate = 22050;
constexpr float Tau = 2 * std::numbers::pi_v<float>;

// Adds a burst of noise that fades by 1/e within `fade` samples.
template <class Noise>
void Crack(std::vector<float>& sound, float second, int length, float fade, float loudness, Noise noise) {
    const auto start = static_cast<size_t>(second * Rate);
    // Adds to what is already there, so bursts may overlap, and stops at the end of the sound.
    // With a fade of 18, sample 18 has 37% of the first one's loudness.
    for (size_t i = 0; i < static_cast<size_t>(length) && start + i < sound.size(); i++)
        sound[start + i] += std::exp(-static_cast<float>(i) / fade) * loudness * noise();
}

// A thump that falls from 70 Hz, with a tail of noise, and the crackle of what burns out.
std::vector<float> RenderBang() {
    // A fixed seed gives the same sound each time. The draws share one sequence, so one call of r
    // more or less changes what follows it.
    Random chance(5);
    const auto r = [&] { return static_cast<float>(chance.Sample()); };
    // 1.4 seconds at this rate.
    std::vector<float> sound(30'870);
    float low = 0;
    for (size_t i = 0; i < sound.size(); i++) {
        const float t = static_cast<float>(i) / Rate;
        // Moves a quarter of the way towards each new random value, which dulls the noise into a
        // rumble.
        low += ((2 * r() - 1) - low) * 0.25f;
        // The pitch is the derivative of t * (70 - 30 * t), that is 70 - 60 * t: 70 Hz at the
        // start and 40 Hz after half a second, when the thump has faded to about 3%.
        sound[i] =
            0.9f * std::exp(-7 * t) * std::sin(Tau * t * (70 - 30 * t)) + 0.8f * std::exp(-9 * t) * low;
    }
    for (int i = 0; i < 120; i++) {
        // Between 0.25 and 1.3 s, so that a crackle of 90 samples, about 4 ms, ends within the
        // sound.
        const float second = 0.25f + 1.05f * r();
        const float loudness = std::exp(-1.6f * second) * (0.15f + 0.35f * r());
        Crack(sound, second, 90, 18, loudness, [&] { return 2 * r() - 1; });
    }
    return sound;
}

// Many hands: a quick swell, a long fade.
std::vector<float> RenderApplause() {
    constexpr float seconds = 4.2f;
    Random chance(9);
    const auto r = [&] { return static_cast<float>(chance.Sample()); };
    std::vector<float> sound(92'609);
    for (int i = 0; i < 900; i++) {
        const float second = 4.1f * r();
        // Thins the claps out at both ends: one at 0.07 s is kept with a chance of 0.2, one at 3.5
        // s with 0.5.
        if (r() > Clamp01(second / 0.35f) * Clamp01((seconds - second) / 1.4f)) continue;
        const float loudness = 0.08f + 0.12f * r(), smoothing = 0.35f + 0.4f * r();
        float low = 0;
        Crack(sound, second, 260, 45, loudness, [&] {
            const float x = 2 * r() - 1;
            low += (x - low) * smoothing;
            // Takes away part of the smoothed noise, which leaves the clap sharper; `smoothing`
            // differs from clap to clap, so they don't sound alike.
            return x - 0.6f * low;
        });
    }
    // Not zero, so that silence wouldn't lead to a division by zero below.
    float loudest = 0.001f;
    for (const float sample : sound) loudest = std::max(loudest, std::abs(sample));
    // Brings the loudest sample to 0.7, however many claps happen to coincide.
    for (float& sample : sound) sample *= 0.7f / loudest;
    return sound;
}

RenderedSound bang("bang", Rate, RenderBang), applause("applause", Rate, RenderApplause);

}  // namespace

const ClipPtr& Bang() { return bang.Clip(); }
const ClipPtr& Applause() { return applause.Clip(); }

// Install hangs this on LoggedIn, so it may run more than once.
void PrepareSounds() {
    bang.Prepare();
    applause.Prepare();
}

}  // namespace Celebration
