#include "Engine/Mixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/AudioReaders.h"

namespace Engine {
namespace {

constexpr size_t Block = 128;   // output frames computed in one go
constexpr double Fastest = 16;  // frames of a sound that pass in one frame of output
constexpr float Quiet = 1e-4f;  // nobody hears less

// The next loudness on the way to the wanted one, over some hundredths of a second: jumps would click.
float Approach(float gain, float target) {
    const float way = target - gain;
    return std::abs(way) < 0.004f ? target : gain + 0.3f * way;
}

// The curve through b and c that leaves them in the direction of their neighbours.
float Curve(float a, float b, float c, float d, float t) {
    const float slope = 0.5f * (c - a), bend = a - 2.5f * b + 2 * c - 0.5f * d,
                rest = 1.5f * (b - c) + 0.5f * (d - a);
    return ((rest * t + bend) * t + slope) * t + b;
}

}  // namespace

Voice::Voice(std::unique_ptr<SoundReader> reader, std::shared_ptr<const SourceLevels> levels, float share,
             bool fadeIn)
    : reader_(std::move(reader)),
      levels_(std::move(levels)),
      share_(share),
      gain_(fadeIn ? 0 : levels_->volume * share) {
    if (reader_) position_ = reader_->Position();
}

// Reads the sound at its own speed and bends it to the output's.
void Voice::Resample(StereoFrame* out, size_t frames) {
    const double wanted = static_cast<double>(reader_->Rate()) / SoundRate * levels_->pitch;
    const double step = std::clamp(wanted, 0.0, Fastest);
    std::array<StereoFrame, static_cast<size_t>(Block * Fastest) + 8> in;
    std::copy(around_.begin(), around_.end(), in.begin());
    const auto passed = static_cast<size_t>(phase_ + step * static_cast<double>(frames));
    const size_t got = ended_ ? 0 : reader_->Read(in.data() + 4, passed);
    for (size_t i = 4 + got; i < 4 + passed; i++)  // a sound cut off at its end would click
        in[i] = {0.99f * in[i - 1].left, 0.99f * in[i - 1].right};
    for (size_t i = 0; i < frames; i++) {
        const double at = phase_ + step * static_cast<double>(i);
        const auto whole = static_cast<size_t>(at);
        const auto t = static_cast<float>(at - static_cast<double>(whole));
        const StereoFrame* f = &in[whole];
        out[i].left = Curve(f[0].left, f[1].left, f[2].left, f[3].left, t);
        out[i].right = Curve(f[0].right, f[1].right, f[2].right, f[3].right, t);
    }
    std::copy_n(in.begin() + passed, 4, around_.begin());
    phase_ += step * static_cast<double>(frames) - static_cast<double>(passed);
    ended_ = ended_ || got < passed;
}

void Voice::Render(StereoFrame* out, size_t frames) {
    if (done_) return;
    const bool silent = paused_ || stopping_;
    const float target = Approach(gain_, silent ? 0 : levels_->volume * share_);
    if (silent && gain_ == 0) {
        if (stopping_) done_ = true;
        return;
    }
    std::array<StereoFrame, Block> own{};
    if (reader_) {
        if (!std::exchange(begun_, true))
            reader_->Read(around_.data() + 1, 3);  // the present moment is the second
        Resample(own.data(), frames);
        position_ = reader_->Position();
    }
    if (auto callback = callback_.load()) (*callback)(&own[0].left, static_cast<int>(frames), 2);
    const float turn = (target - gain_) / static_cast<float>(frames);
    for (size_t i = 0; i < frames; i++) {
        const float gain = gain_ + turn * static_cast<float>(i + 1);
        out[i].left += own[i].left * gain;
        out[i].right += own[i].right * gain;
    }
    gain_ = target;
    const auto& last = around_.back();
    if (ended_ && std::max(std::abs(last.left), std::abs(last.right)) < Quiet) done_ = true;
}

Mixer& Mixer::The() {
    static Mixer& mixer = *new Mixer;  // for good: an output that hangs may wake while the program ends
    return mixer;
}

void Mixer::Add(std::shared_ptr<Voice> voice) {
    std::lock_guard guard(lock_);
    Tidy();
    if (voices_.size() >= Most) {
        auto first = std::ranges::find(voices_, true, &Voice::MayGiveWay);
        if (first == voices_.end()) first = voices_.begin();
        (*first)->GiveWay();
        kept_.push_back({begun_, std::move(*first)});
        voices_.erase(first);
    }
    voices_.push_back(std::move(voice));
}

void Mixer::Keep(std::shared_ptr<void> thing) {
    std::lock_guard guard(lock_);
    Tidy();
    kept_.push_back({begun_, std::move(thing)});
}

void Mixer::CopyTo(std::shared_ptr<FrameQueue> queue) {
    std::lock_guard guard(lock_);
    Tidy();
    if (copy_) kept_.push_back({begun_, std::move(copy_)});
    copy_ = std::move(queue);
}

// Under the lock, never on the audio thread: frees what has ended.
void Mixer::Tidy() {
    for (auto& voice : voices_)
        if (voice->Done()) kept_.push_back({begun_, std::move(voice)});
    std::erase(voices_, nullptr);
    const uint64_t finished = finished_;
    std::erase_if(kept_, [&](const Kept& k) { return k.until <= finished; });
}

void Mixer::Mix(StereoFrame* out, size_t frames) {
    std::array<Voice*, Most> playing;
    size_t count = 0;
    uint64_t number;
    FrameQueue* copy;
    {
        std::lock_guard guard(lock_);
        number = ++begun_;
        for (auto& voice : voices_) playing[count++] = voice.get();
        copy = copy_.get();
    }
    std::fill_n(out, frames, StereoFrame{});
    for (size_t at = 0; at < frames; at += Block) {
        const size_t part = std::min(Block, frames - at);
        for (size_t i = 0; i < count; i++) playing[i]->Render(out + at, part);
        Limit(out + at, part);
    }
    if (copy) copy->Push(out, std::min(frames, copy->Room()));
    finished_ = number;
}

// Many sounds at once may exceed what a loudspeaker can do: the whole is turned down, not cut off. It comes
// back so slowly that even deep notes keep their shape.
void Mixer::Limit(StereoFrame* out, size_t frames) {
    constexpr float most = 0.95f, back = 1 + 2.0f / SoundRate;
    for (size_t i = 0; i < frames; i++) {
        const float peak = std::max(std::abs(out[i].left), std::abs(out[i].right));
        limit_ = std::min(limit_ * back, 1.0f);
        if (peak * limit_ > most) limit_ = most / peak;
        out[i].left *= limit_;
        out[i].right *= limit_;
    }
}

}  // namespace Engine
