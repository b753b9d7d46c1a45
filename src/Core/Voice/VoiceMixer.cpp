/*
 * Keeps a ring of waiting samples for each speaker and blends them into the output. Push fills a
 * ring; Mix reads the rings through Stream::Next, which changes its speed with the amount that
 * waits. Both take lock_, as do the questions about who speaks. The loudness of the sum goes
 * through atomics and needs no lock.
 */
#include "Core/Voice/VoiceMixer.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "Core/Voice/VoiceCodec.h"

namespace {

constexpr size_t Prime = 2400, Target = 2400;     // 100 ms
constexpr size_t MaxLag = 12000, CatchUp = 3600;  // more than half a second behind: 150 ms are kept
constexpr int64_t ForgetAfter = 5000, SpeaksFor = 350, LoudFor = 250;  // ms
constexpr float Volume = 1.7f;

int64_t Milliseconds() {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

}  // namespace

VoiceMixer::VoiceMixer(Clock clock) : clock_(clock ? std::move(clock) : Milliseconds) {}

void VoiceMixer::Stream::Skip(size_t samples) {
    r = (r + samples) % Ring;
    count -= samples;
}

float VoiceMixer::Stream::Next(double step) {
    constexpr size_t needed = 2;
    // The curve below reads two samples past r, so three must wait. Once fewer do, the stream
    // stays silent until Push has gathered Prime samples again.
    if (count <= needed) primed = false;
    if (!primed) return 0;
    const double late = (static_cast<double>(count) - Target) / Target;
    const float x0 = buf[(r + Ring - 1) % Ring], x1 = buf[r], x2 = buf[(r + 1) % Ring],
                x3 = buf[(r + 2) % Ring];
    const auto t = static_cast<float>(frac);
    // A cubic through four neighbours: t = 0 gives x1, and t near 1 approaches x2, so there is no
    // jump when r moves on.
    const float value = 0.5f * (2 * x1 + (x2 - x0) * t + (2 * x0 - 5 * x1 + 4 * x2 - x3) * t * t +
                                (x3 + 3 * x1 - x0 - 3 * x2) * t * t * t);
    // With 4800 waiting, late is 1 and reading runs at 1.04; with 1200 it is -0.5 and gives 0.98.
    for (frac += step * std::clamp(1 + 0.04 * late, 0.97, 1.04); frac >= 1; frac -= 1) Skip(1);
    return value;
}

// Memory is taken and given back here, never on the audio thread.
void VoiceMixer::Push(int64_t speaker, const float* samples, int count) {
    if (count <= 0) return;
    const int64_t now = clock_();
    std::vector<std::unique_ptr<Stream>> gone;  // freed when the lock is open again
    std::lock_guard guard(lock_);
    for (auto it = streams_.begin(); it != streams_.end();) {
        const bool old = now - it->second->at > ForgetAfter;
        if (old) gone.push_back(std::move(it->second));
        it = old ? streams_.erase(it) : std::next(it);
    }
    auto& place = streams_[speaker];
    if (!place) place = std::make_unique<Stream>();
    auto& stream = *place;
    if (stream.count > MaxLag) stream.Skip(stream.count - CatchUp);
    stream.level = 0;
    for (int i = 0; i < count; i++) {
        // At most 12000 wait before this loop, so up to 20768 new samples fit before unread ones
        // would be overwritten.
        stream.buf[(stream.r + stream.count++) % Ring] = samples[i];
        stream.level = std::max(stream.level, std::abs(samples[i]));
    }
    stream.at = now;
    stream.primed = stream.primed || stream.count >= Prime;
}

void VoiceMixer::Mix(float* interleaved, int frames, int channels, int rate) {
    const int64_t now = clock_();
    float peak = 0;
    {
        std::lock_guard guard(lock_);
        if (!streams_.empty()) {
            const double step = static_cast<double>(VoiceCodec::Rate) / rate;
            for (int i = 0; i < frames; i++) {
                float sum = 0;
                for (auto& [speaker, stream] : streams_)
                    if (now - stream->at <= ForgetAfter) sum += stream->Next(step);
                sum *= Volume;
                // Bends loud sums instead of cutting them: 1 becomes 1.7, then 1.7 / 1.51 = 1.13,
                // and no sum gets past 3.34.
                sum /= 1 + 0.3f * std::abs(sum);
                peak = std::max(peak, std::abs(sum));
                for (int c = 0; c < channels; c++) interleaved[i * channels + c] += sum;
            }
        }
    }
    constexpr float quiet = 0.01f;
    // The last loud level stands for 250 ms, so that short gaps between words don't drop it to
    // zero.
    if (peak > quiet) {
        outLevel_ = peak;
        outAt_ = now;
    } else if (now - outAt_ > LoudFor) {
        outLevel_ = 0;
    }
}

bool VoiceMixer::Heard(const Stream& stream) const {
    constexpr float quiet = 0.02f;
    return clock_() - stream.at < SpeaksFor && stream.level > quiet;
}

bool VoiceMixer::Speaking(int64_t player) const {
    std::lock_guard guard(lock_);
    auto found = streams_.find(player);
    return found != streams_.end() && Heard(*found->second);
}

bool VoiceMixer::AnySpeaking() const {
    std::lock_guard guard(lock_);
    return std::ranges::any_of(streams_, [this](auto& entry) { return Heard(*entry.second); });
}

float VoiceMixer::OutLevel() const { return outLevel_; }

void VoiceMixer::Clear() {
    // Declared before the guard, so it is destroyed after it: the rings are freed with the lock
    // open.
    std::map<int64_t, std::unique_ptr<Stream>> gone;
    std::lock_guard guard(lock_);
    gone.swap(streams_);
    cleared_++;
}
