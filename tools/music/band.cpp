/*
 * Builds a stereo loop by adding notes and drums into two buffers as long as the loop: near_ holds
 * the direct sound, far_ the share meant for the hall. Play() and Together() turn text into calls
 * of Note(), and these and the drums all go through Add(), which wraps positions round the end.
 * Finish() sends far_ through the hall, mixes it into near_ and evens out the loudness, so it
 * comes once, after everything has been added.
 */
#include "band.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Notes.h"
#include "Engine/Strings.h"
#include "Engine/Types.h"

using Engine::Clamp01;

namespace {

constexpr float Step = 1.0f / SoundRate;

float Sine(float phase) { return std::sin(2 * std::numbers::pi_v<float> * phase); }

// A sawtooth whose edge is rounded over two samples, so that high notes do not whistle.
float Saw(float phase, float step) {
    // Needs a phase from 0 up to 1. Just before the jump edge nears 1, and just after it is -1, so
    // both sides meet at 0 instead of leaping from 1 to -1.
    float edge = 0;
    if (phase < step) {
        const float x = phase / step;
        edge = x + x - x * x - 1;
    } else if (phase > 1 - step) {
        const float x = (phase - 1) / step;
        edge = x * x + x + x + 1;
    }
    return 2 * phase - 1 - edge;
}

// Lets pass what is lower than a frequency.
struct LowPass {
    float low = 0, band = 0;
    float Next(float sound, float hz) {
        // The limit keeps f below 0.89; this kind of filter runs away when f grows too large.
        const float f = 2 * std::sin(std::numbers::pi_v<float> * std::min(hz, 7000.0f) * Step);
        low += f * band;
        band += f * (sound - low - 1.2f * band);
        return low;
    }
};

// What was heard comes back from several walls, each time a little duller.
class Hall {
  public:
    // The shift makes the rings of one side longer, so left and right echo differently. 2399
    // samples are about 50 ms.
    explicit Hall(size_t shift) {
        for (size_t length : {2399, 2903, 3407, 4001, 4703}) walls_.push_back({Sound(length + shift)});
    }
    // Returns the echo alone, without the sound itself. A place is read before it is overwritten,
    // so the delay is the whole length of the ring.
    float Next(float sound) {
        float wet = 0;
        for (auto& wall : walls_) {
            float& place = wall.line[wall.at];
            wet += place;
            wall.dull += (place - wall.dull) * 0.45f;
            // The factor must stay below 1, or the echo would never die away.
            place = sound + 0.8f * wall.dull;
            wall.at = (wall.at + 1) % wall.line.size();
        }
        return 0.2f * wet;
    }

  private:
    struct Wall {
        Sound line;
        size_t at = 0;
        float dull = 0;
    };
    std::vector<Wall> walls_;
};

}  // namespace

Band::Band(double beatsPerMinute, int beats)
    : beat_(60 / beatsPerMinute), near_(static_cast<size_t>(beats * beat_ * SoundRate)), far_(near_.size()) {}

void Band::Add(double seconds, size_t sample, Stereo sound, float hall) {
    // In a loop of 2 s, a sound begun at 1.75 s has its sample 24000 at (84000 + 24000) % 96000 =
    // 12000, a quarter second into the loop. Seconds must not be negative, and the loop must not
    // be empty.
    const size_t at = (static_cast<size_t>(seconds * SoundRate) + sample) % near_.size();
    near_[at].left += sound.left;
    near_[at].right += sound.right;
    far_[at].left += sound.left * hall;
    far_[at].right += sound.right * hall;
}

double Band::Play(const Voice& voice, double beat, std::string_view notes) {
    for (auto& word : Engine::Strings::Split(notes, " ")) {
        const auto parts = Engine::Strings::Split(word, ":");
        const double beats = parts.size() > 1 ? Engine::Strings::ToDouble(parts[1]).value() : 1;
        // A rest makes no sound but still moves the beat on.
        if (parts[0] != "-") Note(voice, beat, beats, Notes::Hz(parts[0]));
        beat += beats;
    }
    return beat;
}

void Band::Together(const Voice& voice, double beat, double beats, std::string_view notes) {
    // Lengths are not split off here: every note takes `beats`.
    for (auto& note : Engine::Strings::Split(notes, " ")) Note(voice, beat, beats, Notes::Hz(note));
}

void Band::Note(const Voice& voice, double beat, double beats, double hz) {
    const double start = beat * beat_;
    const auto length = static_cast<float>(beats * beat_);
    // The release comes on top of the note's length, so the note sounds into the next one.
    const auto count = static_cast<size_t>((length + voice.release) * SoundRate);
    for (int player = 0; player < voice.players; player++) {
        // Spreads the players evenly from -1 to 1: three stand at -1, 0 and 1. The outer ones are
        // 0.35% flat or sharp.
        const float side = voice.players > 1 ? 2.0f * float(player) / float(voice.players - 1) - 1 : 0;
        const float step = float(hz) * (1 + 0.0035f * side) * Step;
        // Drawn even for a single player, who then starts at 0; skipping the draw would change all
        // later random sounds.
        float phase = random_.Range(0.0f, 1.0f);
        if (voice.players == 1) phase = 0;
        LowPass filter;
        for (size_t i = 0; i < count; i++) {
            const float t = float(i) * Step;
            phase += step;
            // Saw() needs the phase below 1. The bell's 5 * phase is not disturbed, because 5 is a
            // whole number.
            phase -= std::floor(phase);
            float sound =
                voice.filter > 0
                    ? filter.Next(Saw(phase, step), voice.filter * (1 + voice.opening * std::exp(-6 * t)))
                    : Sine(phase + voice.bell * std::exp(-3 * t) * Sine(5 * phase));
            // Dividing by the root keeps a group about as loud as one player, as their phases are
            // random. The attack must be above 0, since t starts there. The release factor is 1
            // until the note's length is over, then falls to 0.
            sound *= voice.loud / std::sqrt(float(voice.players)) * Clamp01(t / voice.attack) *
                     Clamp01((length + voice.release - t) / voice.release) * std::exp(-voice.fade * t);
            Add(start, i, {sound * (1 - 0.6f * side), sound * (1 + 0.6f * side)}, voice.hall);
        }
    }
}

// Drums

void Band::Kick(double beat, float loud) {
    for (size_t i = 0; i < SoundRate / 2; i++) {
        const float t = float(i) * Step;
        // The exponent inside the sine bends the pitch: it starts near 48 + 2.2 * 28 = 110 Hz and
        // sinks to 48.
        const float sound = 0.5f * loud * std::exp(-11 * t) * Sine(48 * t + 2.2f * (1 - std::exp(-28 * t)));
        Add(beat * beat_, i, {sound, sound}, 0.03f);
    }
}

void Band::Snare(double beat, float loud) {
    // A fresh filter for each stroke, so nothing carries over from the last.
    LowPass dull;
    for (size_t i = 0; i < SoundRate / 4; i++) {
        const float t = float(i) * Step, noise = dull.Next(random_.Range(-1.0f, 1.0f), 5200);
        const float sound =
            loud * (0.16f * std::exp(-17 * t) * noise + 0.12f * std::exp(-26 * t) * Sine(185 * t));
        Add(beat * beat_, i, {sound, sound}, 0.45f);
    }
}

void Band::Hat(double beat, float loud) {
    float before = 0;
    for (size_t i = 0; i < SoundRate / 16; i++) {
        const float t = float(i) * Step, noise = random_.Range(-1.0f, 1.0f);
        // The difference between neighbouring samples takes away the low part of the noise and
        // leaves the hiss.
        const float sound = 0.06f * loud * std::exp(-75 * t) * (noise - before);
        before = noise;
        Add(beat * beat_, i, {0.8f * sound, 1.1f * sound}, 0.1f);
    }
}

Sound Band::Finish(float loud) {
    Hall left(0), right(53);
    // The first pass only fills the walls and its result is dropped; the second then starts with
    // the echo of the loop's end.
    for (auto& sound : far_)
        left.Next(sound.left), right.Next(sound.right);  // the end rings into the beginning
    // Not 0, so that a silent loop does not divide by zero.
    float peak = 1e-6f;
    for (size_t i = 0; i < near_.size(); i++) {
        near_[i].left += left.Next(far_[i].left);
        near_[i].right += right.Next(far_[i].right);
        peak = std::max({peak, std::abs(near_[i].left), std::abs(near_[i].right)});
    }
    Sound all;
    all.reserve(near_.size() * 2);
    for (auto& sound : near_)
        for (float side : {sound.left, sound.right}) all.push_back(loud * std::tanh(1.4f * side / peak));
    return all;
}
