/*
 * Cleans and evens out speech, either a whole recording at once or a live microphone frame by
 * frame. Master removes the rumble, finds a threshold between noise and speech, and uses it to
 * lower pauses, even out the level and set the final loudness; then it limits the peaks. Loud only
 * raises a received message, and Live does similar work sample by sample without looking ahead.
 * Nearly all of it rests on followers, values that move towards a target at a speed set by Coef.
 */
#include "Core/Voice/VoiceDsp.h"

#include <algorithm>
#include <cmath>
#include <deque>

namespace VoiceDsp {
namespace {

constexpr size_t Block = 240;  // 10 ms
constexpr float Ceiling = 0.93f, SpeechLevel = 0.14f;

// The nearer the coefficient is to 1, the slower the value moves.
void Follow(float& value, float target, float coefficient) {
    value = coefficient * value + (1 - coefficient) * target;
}

// How loud it has been lately
struct Envelope {
    Envelope(double attack, double release) : up(Coef(attack)), down(Coef(release)) {}
    // Rises with the attack and falls with the release, so short dips within a word hardly lower
    // it.
    float Next(float sample) {
        const float x = std::abs(sample);
        Follow(value, x, x > value ? up : down);
        return value;
    }
    const float up, down;
    float value = 0;
};

// The divisor is separate from the count, so that a block cut short can be measured as if silence
// filled it up.
float Rms(const float* from, size_t count, size_t divisor) {
    double sum = 0;
    for (size_t i = 0; i < count; i++) sum += double{from[i]} * double{from[i]};
    return static_cast<float>(std::sqrt(sum / static_cast<double>(divisor)));
}

// Gives at least one level, even for less than a block, but needs at least one sample; Master
// returns early on an empty recording.
std::vector<float> BlockLevels(const std::vector<float>& x) {  // a short tail is not measured
    std::vector<float> levels(std::max<size_t>(1, x.size() / Block));
    for (size_t j = 0; j < levels.size(); j++)
        levels[j] = Rms(&x[j * Block], std::min(Block, x.size() - j * Block), Block);
    return levels;
}

std::vector<float> HighPass(std::vector<float> x) {
    const float a = Coef(1.8724111);  // near 85 Hz
    // Each pass lets a constant offset die away; the second makes the cut below the limit steeper.
    for (int section = 0; section < 2; section++) {
        float before = 0, out = 0;
        for (float& sample : x) {
            out = a * (out + sample - before);
            before = sample;
            sample = out;
        }
    }
    return x;
}

// What is louder is speech.
float GateThreshold(std::vector<float> levels) {
    // Sorts its own copy, as Master still needs the levels in the order of time for MakeUp.
    std::ranges::sort(levels);
    const auto at = [&](double share) {
        return levels[static_cast<size_t>(static_cast<double>(levels.size()) * share)];
    };
    const float noise = std::max(0.0003f, at(0.12));
    // Lies between 2.5 and 8 times the noise. With noise 0.001 and loud blocks of 0.1, a quarter
    // of the loud is 0.025, which is held to 0.008.
    return std::max(2.5f * noise, std::min(0.25f * std::max(at(0.85), 2 * noise), 8 * noise));
}

void Gate(std::vector<float>& x, float threshold) {
    Envelope envelope(2, 60);
    const float up = Coef(2), down = Coef(140);
    float gain = 1;
    for (float& sample : x) {
        const float share = envelope.Next(sample) / threshold;
        // Below the threshold the gain falls with the square: at half of it 0.25, and from about a
        // third down it stays at 0.1, so pauses are lowered but not cut out.
        const float wanted = share >= 1 ? 1 : std::max(0.1f, share * share);
        Follow(gain, wanted, wanted > gain ? up : down);
        sample *= gain;
    }
}

// Follows the speaker who comes nearer or turns away.
void LevelSlowly(std::vector<float>& x, float threshold) {
    Envelope envelope(5, 60);
    const float up = Coef(120), down = Coef(700), turn = Coef(250);
    float speech = 3 * threshold, gain = 1;
    for (float& sample : x) {
        const float loud = envelope.Next(sample);
        // Learns only from what is above the threshold; otherwise a pause would pass for a quiet
        // speaker and its noise would be raised.
        if (loud > threshold) Follow(speech, loud, loud > speech ? up : down);
        Follow(gain, std::clamp(0.09f / std::max(0.0001f, speech), 0.25f, 16.0f), turn);
        sample *= gain;
    }
}

// A level of 0.4 is 8 times the start of 0.05; the factor 8 to the power of -2/3 is 0.25, which
// leaves 0.1, only twice the start.
void Compress(std::vector<float>& x) {  // three to one
    constexpr float from = 0.05f;
    Envelope envelope(6, 150);
    for (float& sample : x)
        if (const float loud = envelope.Next(sample); loud > from) sample *= std::pow(loud / from, -2.0f / 3);
}

// The levels from before the gate choose the blocks, since the threshold was made on their scale.
// Both lists match block for block because no step changes the length. If no block counts as
// speech, 0.05 is assumed and the gain is 2.8.
void MakeUp(std::vector<float>& x, const std::vector<float>& before, float threshold) {
    const auto now = BlockLevels(x);
    double sum = 0;
    int blocks = 0;
    for (size_t j = 0; j < now.size(); j++) {
        if (before[j] < threshold) continue;
        sum += double{now[j]} * double{now[j]};
        blocks++;
    }
    const float speech = blocks ? static_cast<float>(std::sqrt(sum / blocks)) : 0.05f;
    const float gain = std::clamp(SpeechLevel / std::max(0.0001f, speech), 0.5f, 30.0f);
    for (float& sample : x) sample *= gain;
}

void FadeEnds(std::vector<float>& x) {
    // At most half of the samples, so that the two fades never overlap.
    const size_t length = std::min<size_t>(x.size() / 2, 288);  // 12 ms
    for (size_t j = 0; j < length; j++) {
        const float share = static_cast<float>(j) / static_cast<float>(length);
        x[j] *= share;
        x[x.size() - 1 - j] *= share;
    }
}

}  // namespace

// The 24 is the number of samples in a millisecond. After the given time a follower's distance to
// a steady target has shrunk to about 37 percent.
float Coef(double milliseconds) { return static_cast<float>(std::exp(-1 / (milliseconds * 24))); }

// The order matters: the threshold is measured after the high-pass and before the gate. Limit
// follows MakeUp, which can raise peaks up to 30 times, and the fades after it only lower samples.
std::vector<float> Master(const std::vector<float>& recording) {
    if (recording.empty()) return {};
    auto x = HighPass(recording);
    const auto levels = BlockLevels(x);
    const float threshold = GateThreshold(levels);
    Gate(x, threshold);
    LevelSlowly(x, threshold);
    Compress(x);
    MakeUp(x, levels, threshold);
    Limit(x, Ceiling);
    FadeEnds(x);
    return x;
}

void Limit(std::vector<float>& x, float ceiling) {
    constexpr size_t ahead = 96;  // 4 ms
    auto needed = [&](size_t i) { return std::abs(x[i]) > ceiling ? ceiling / std::abs(x[i]) : 1.0f; };
    // The least gain that a sample and those soon after it need: the queue holds where it can be, in rising
    // order.
    std::vector<float> least(x.size());
    std::deque<std::pair<size_t, float>> queue;
    // Runs backwards, so the samples after i are already in the queue. An earlier entry with an
    // equal or greater gain can no longer be the least and is dropped; the front leaves once it is
    // more than 96 samples ahead.
    for (size_t i = x.size(); i-- > 0;) {
        const float gain = needed(i);
        while (!queue.empty() && queue.back().second >= gain) queue.pop_back();
        queue.emplace_back(i, gain);
        while (queue.front().first > i + ahead) queue.pop_front();
        least[i] = queue.front().second;
    }
    const float back = Coef(80);
    float gain = 1;
    for (size_t i = 0; i < x.size(); i++) {
        // Falls at once and recovers slowly. For a peak of 1.86 and a ceiling of 0.93 the gain is
        // at most 0.5 from 96 samples before the peak.
        if (least[i] < gain)
            gain = least[i];
        else
            Follow(gain, least[i], back);
        // The gain never exceeds what the sample needs, so the clamp only catches rounding.
        x[i] = std::clamp(gain * x[i], -ceiling, ceiling);
    }
}

void Loud(std::vector<float>& x) {
    std::vector<float> levels;
    for (size_t at = 0; at < x.size(); at += Block) {
        const size_t length = std::min(Block, x.size() - at);
        levels.push_back(Rms(&x[at], length, length));
    }
    if (levels.empty()) return;
    const float peak = *std::ranges::max_element(levels);
    double sum = 0;
    int blocks = 0;
    for (float level : levels) {
        // Blocks of up to a quarter of the loudest count as pauses and would make the speech seem
        // quieter than it is.
        if (level <= 0.25f * peak) continue;
        sum += double{level} * double{level};
        blocks++;
    }
    const float speech = blocks ? static_cast<float>(std::sqrt(sum / blocks)) : 0.1f;
    const float gain = std::clamp(SpeechLevel / std::max(0.0001f, speech), 1.0f, 8.0f);
    // A gain this close to 1 is not worth it: the message stays untouched and is not limited
    // either.
    if (gain < 1.05f) return;
    for (float& sample : x) sample *= gain;
    Limit(x, Ceiling);
}

// Two and a half times the learned noise floor, so 0.005 at the start, and never below 0.003.
float Live::Threshold() const { return std::max(0.003f, 2.5f * floor_); }

// All followers go on from frame to frame, so one object must get the frames of one microphone in
// order. Each sample is high-passed, measured, raised and bent in place.
void Live::Process(float* frame, int count, float target) {
    double sum = 0;
    for (int i = 0; i < count; i++) {
        float y = a_ * (y1_ + frame[i] - x1_);
        x1_ = frame[i];
        y1_ = y;
        const float x = std::abs(y);
        Follow(env_, x, x > env_ ? eA_ : eR_);
        // The floor sinks within a fraction of a second but takes many seconds to rise, so speech
        // hardly lifts it while a quiet pause soon corrects it.
        Follow(floor_, env_, env_ < floor_ ? fDown_ : fUp_);
        if (env_ > Threshold()) {
            // For a target of 0.14 and an envelope of 0.02 this is 0.14 / 0.028 = 5. In pauses the
            // gain keeps its last value.
            const float wanted = std::clamp(target / std::max(0.0001f, 1.4f * env_), 0.6f, 12.0f);
            Follow(gain_, wanted, wanted >= gain_ ? gUp_ : gDown_);
        }
        y *= gain_;
        constexpr float soft = 0.7f;  // above it the sample bends
        if (const float over = std::abs(y) - soft; over > 0)
            y = std::copysign(soft + over / (3.3f * over + 1), y);
        frame[i] = y;
        sum += double{y} * double{y};
    }
    Level = static_cast<float>(std::sqrt(sum / std::max(1, count)));
    Speech = env_ > Threshold();
}

}  // namespace VoiceDsp
