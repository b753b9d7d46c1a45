#include <cmath>
#include <numbers>

#include "Engine/Random.h"
#include "film.h"

namespace Film {
namespace {

constexpr float TwoPi = 2 * std::numbers::pi_v<float>;

float Sine(float phase) { return std::sin(TwoPi * phase); }

// Two relays click, one for each flash of the lamps.
float Relay(float t, float at, float noise) {
    const float since = t - at;
    return since < 0 ? 0 : 0.3f * std::exp(-since * 260) * (noise + Sine(2900 * since));
}

// Something heavy turns over and comes nearer.
struct Motor {
    float phase = 0;
    float Next(float t) {
        const float near = Ramp(t, 0.35f, Peak), gone = 1 - Ramp(t, Peak, Peak + 0.35f);
        phase += (41 + 55 * near * near) / SoundRate;
        float sum = 0;
        for (int n = 1; n <= 14; n++) sum += Sine(phase * float(n)) / (float(n) * (2 - near));
        return 0.2f * near * gone * sum * (0.85f + 0.15f * Sine(phase / 2));
    }
};

// Wind: noise through a filter that opens until the lights are at their brightest.
struct Wind {
    float low = 0, band = 0;
    float Next(float t, float noise) {
        const float open = Ramp(t, 0.7f, Peak), gone = 1 - Ramp(t, Peak, Peak + 0.6f);
        const float f = 2 * std::sin(std::numbers::pi_v<float> * (180 + 3200 * open * open) / SoundRate);
        low += f * band;
        band += f * (noise - low - 0.5f * band);
        return 0.16f * open * gone * band;
    }
};

// The name stands: a wide chord of bells over a deep drum.
float Chord(float t, float side) {
    const float since = t - Peak;
    if (since < 0) return 0;
    constexpr float notes[] = {73.42f, 146.83f, 220, 293.66f, 369.99f, 440, 587.33f, 880};
    float sum = 0;
    for (size_t i = 0; i < std::size(notes); i++) {
        const float n = float(i), begin = since - 0.035f * n;
        if (begin < 0) continue;
        const float detune = 1 + 0.0014f * side * (i % 2 ? 1.0f : -1.0f);
        sum += std::exp(-begin * (1.1f + 0.25f * n)) * Engine::Clamp01(begin * 300) *
               Sine(notes[i] * detune * begin) / (1 + 0.1f * n);
    }
    const float drum = std::exp(-since * 7) * Sine(52 * since + 1.2f * (1 - std::exp(-since * 30)));
    return 0.13f * sum + 0.4f * drum * Engine::Clamp01(since * 500);
}

// A hall: what was heard comes back from several walls.
class Hall {
  public:
    explicit Hall(int shift) {
        for (int length : {1557, 1933, 2411, 2887})
            walls_.push_back({std::vector<float>(size_t(length + shift)), 0});
    }
    float Next(float dry) {
        float wet = 0;
        for (auto& [line, at] : walls_) {
            const float back = line[at];
            line[at] = dry + 0.76f * back;
            at = (at + 1) % line.size();
            wet += back;
        }
        return dry + 0.09f * wet;
    }

  private:
    struct Wall {
        std::vector<float> line;
        size_t at;
    };
    std::vector<Wall> walls_;
};

}  // namespace

std::vector<float> PlaySound() {
    Engine::Random random(3);
    Motor motor;
    Wind wind[2];
    Hall hall[2] = {Hall(0), Hall(37)};
    std::vector<float> sound;
    for (int i = 0; i < int(Seconds * SoundRate); i++) {
        const float t = float(i) / SoundRate, near = motor.Next(t);
        for (int side = 0; side < 2; side++) {
            const float noise = random.Range(-1.0f, 1.0f);
            const float clicks = Relay(t, FirstFlash, noise) + Relay(t, LampsOn, noise);
            const float all =
                clicks +  // so short that the walls would throw them back one by one
                hall[side].Next(near + wind[side].Next(t, noise) + Chord(t, side ? 1.0f : -1.0f));
            sound.push_back(0.65f * std::tanh(all) * (1 - Ramp(t, Seconds - 0.25f, Seconds)));
        }
    }
    return sound;
}

}  // namespace Film
