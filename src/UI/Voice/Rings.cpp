/*
 * Computes three clips once, sample by sample from small formulas, and plays them through a single
 * source. Play is called again and again with the wanted tone and acts only on a change; HangUp
 * cuts in with a clip that plays once. Since they share the source, a new tone replaces the old
 * one.
 */
#include "UI/Voice/Rings.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

constexpr int Rate = 22050;
constexpr double Pi = 3.14159265358979323846;
constexpr double LineTone = 425;  // Hz

// The clip lasts samples / Rate seconds; sound gets the time from its start.
ClipPtr Make(const char* name, size_t samples, double (*sound)(double seconds)) {
    std::vector<float> all(samples);
    for (size_t i = 0; i < samples; i++) all[i] = static_cast<float>(sound(static_cast<double>(i) / Rate));
    return AudioClip::Create(name, std::move(all), Rate);
}

double Bell(double t) {
    struct Note {
        double start, tone;
    };
    constexpr Note notes[] = {{0, 784}, {0.18, 1046}, {0.5, 784}, {0.68, 1046}};
    constexpr double length = 0.32;
    double sum = 0;
    // Notes overlap and are summed: at 0.2 s the first is 0.2 s old and fading, while the second
    // has just begun. The factor 300 * u raises each from zero within about 3 ms, against a click.
    for (auto [start, tone] : notes) {
        const double u = t - start;
        if (u < 0 || u > length) continue;
        sum += std::exp(-7 * u) * (std::sin(2 * Pi * tone * u) + 0.3 * std::sin(4 * Pi * tone * u)) *
               std::min(1.0, 300 * u);
    }
    return 0.5 * sum;
}

// A tone of that length that neither begins nor ends with a click
double Beep(double t, double at, double length) {
    if (at >= length) return 0;
    return std::sin(2 * Pi * LineTone * t) * std::min(1.0, 200 * at) * std::min(1.0, 200 * (length - at));
}

double Ringback(double t) { return 0.25 * Beep(t, t, 1); }
// fmod starts a beep every 0.36 s: 0.2 s of tone, then 0.16 s of pause.
double HungUp(double t) { return 0.4 * Beep(t, std::fmod(t, 0.36), 0.2); }

}  // namespace

Rings::Rings(Ref<AudioSource> source)
    : source_(source),
      in_(Make("ring_in", 3 * Rate, Bell)),
      out_(Make("ring_out", 4 * Rate, Ringback)),
      hang_(Make("hang", 24255, HungUp)) {}

void Rings::Play(RingTone tone) {
    const auto clip = tone == RingTone::Incoming ? in_ : tone == RingTone::Outgoing ? out_ : nullptr;
    if (!clip) {
        // The hang-up beeps are spared, or the next frame's None would cut them off.
        if (source_->Playing() && source_->clip != hang_) source_->Stop();
        return;
    }
    // Without this the loop would start anew in each frame.
    if (source_->clip == clip && source_->Playing()) return;
    source_->clip = clip;
    source_->loop = true;
    source_->SetVolume(tone == RingTone::Incoming ? 0.6f : 0.35f);
    source_->Play();
}

void Rings::HangUp() {
    source_->Stop();
    source_->clip = hang_;
    source_->loop = false;
    source_->SetVolume(0.4f);
    source_->Play();
}
