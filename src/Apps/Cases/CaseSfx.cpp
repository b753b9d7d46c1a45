/*
 * Computes each sound as a row of samples from a formula over time in seconds. A Make function
 * describes the wave and Samples evaluates it step by step; the three RenderedSound objects tie
 * each recipe to a name and a rate, and the CaseSfx functions hand out their clips.
 */
#include "Apps/Cases/CaseSfx.h"

#include <cmath>
#include <numbers>

#include "Engine/Random.h"
#include "UI/Shows/RenderedSound.h"

using namespace Engine;

namespace {

constexpr float Tau = 2 * std::numbers::pi_v<float>;
constexpr int Rate = 22050, TickRate = 44100;

// Noise without its highest part; the smaller the share, the duller.
class DullNoise {
  public:
    // A fixed seed gives the same noise at every run.
    explicit DullNoise(int32_t seed) : chance_(seed) {}
    float Next(float share) {
        const float noise = 2 * static_cast<float>(chance_.Sample()) - 1;
        // Moves the last value towards the new noise by `share`: 1 would pass the noise unchanged,
        // 0.03 keeps 97% of what was there. Each value builds on the one before, so the calls must
        // follow the order of time.
        return low_ += share * (noise - low_);
    }

  private:
    Random chance_;
    float low_ = 0;
};

template <class Wave>
std::vector<float> Samples(size_t count, int rate, Wave wave) {
    // `wave` is one object for the whole loop, which lets a mutable lambda carry its noise from
    // sample to sample.
    std::vector<float> samples(count);
    for (size_t i = 0; i < count; i++) samples[i] = wave(static_cast<float>(i) / static_cast<float>(rate));
    return samples;
}

std::vector<float> MakeTick() {
    // 1764 samples at 44100 a second are 0.04 s; by then the tone has decayed to about 0.6%.
    return Samples(1764, TickRate, [](float t) {
        return 0.8f * std::exp(-130 * t) *
               (0.6f * std::sin(Tau * 2600 * t) + 0.25f * std::sin(Tau * 5200 * t));
    });
}

// A swell of noise that gets brighter.
std::vector<float> MakeWhoosh() {
    // 19845 / 22050 = 0.9 s, the same 0.9 that scales `part`. The half sine starts and ends in
    // silence, so there is no click.
    return Samples(19'845, Rate, [noise = DullNoise(11)](float t) mutable {
        const float part = t / 0.9f;
        return 0.9f * std::sin(Tau / 2 * part) * noise.Next(0.03f + 0.25f * part);
    });
}

// A thump that falls, a crack, and two bright notes that ring on.
std::vector<float> MakeBoom() {
    return Samples(24'255, Rate, [noise = DullNoise(7)](float t) mutable {
        // The pitch is the slope of t * (90 - 50t), that is 90 - 100t: 90 Hz at the start, 40 Hz
        // after half a second.
        return 0.85f * (0.9f * std::exp(-6 * t) * std::sin(Tau * t * (90 - 50 * t)) +
                        0.6f * std::exp(-8 * t) * noise.Next(0.3f) +
                        0.18f * std::exp(-4 * t) * std::sin(Tau * 1760 * t) +
                        0.12f * std::exp(-5 * t) * std::sin(Tau * 2637 * t));
    });
}

// The rate here must be the one used in the Make function, or pitch and length change.
RenderedSound tick("case_tick", TickRate, MakeTick), whoosh("case_whoosh", Rate, MakeWhoosh),
    boom("case_boom", Rate, MakeBoom);

}  // namespace

namespace CaseSfx {

const ClipPtr& Tick() { return tick.Clip(); }
const ClipPtr& Whoosh() { return whoosh.Clip(); }
const ClipPtr& Boom() { return boom.Clip(); }
void Prepare() {
    tick.Prepare();
    whoosh.Prepare();
    boom.Prepare();
}

}  // namespace CaseSfx
