// Mixer: adds up everything that sounds. Engine-internal.
//
// The audio thread calls Mix for each buffer; other threads start voices and turn their knobs. Mix allocates
// and frees nothing: it takes one short lock to see which voices there are, and whatever ends is freed by the
// others later.
#pragma once
#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "Engine/Audio.h"
#include "Engine/Media.h"

namespace Engine {

constexpr int SoundRate = 48000;

class FrameQueue;

// Where a voice gets its sound from, at the sound's own rate.
class SoundReader {
  public:
    virtual ~SoundReader() = default;
    virtual size_t Read(StereoFrame* to, size_t count) = 0;  // fewer only when the sound has ended
    virtual double Position() const = 0;                     // seconds, of the next frame
    virtual int Rate() const = 0;
};

// The knobs of one source, shared by all its voices.
struct SourceLevels {
    std::atomic<float> volume = 1, pitch = 1;
};

class Voice {
  public:
    using Callback = AudioSource::Callback;

    Voice(std::unique_ptr<SoundReader> reader, std::shared_ptr<const SourceLevels> levels, float share,
          bool fadeIn);

    // Other threads
    void SetPaused(bool paused) { paused_ = paused; }
    bool Paused() const { return paused_; }
    void Stop() { stopping_ = true; }  // fades out in a moment
    void GiveWay() { done_ = true; }   // at once, to others
    bool Done() const { return done_; }
    bool MayGiveWay() const {
        return !callback_;
    }  // what somebody makes while it plays would never come again
    double Position() const { return position_; }
    const Callback* SetCallback(const Callback* callback) { return callback_.exchange(callback); }

    // Audio thread: adds its sound to the buffer.
    void Render(StereoFrame* out, size_t frames);

  private:
    void Resample(StereoFrame* out, size_t frames);

    const std::unique_ptr<SoundReader> reader_;
    const std::shared_ptr<const SourceLevels> levels_;
    const float share_;  // of the source's volume
    std::atomic<bool> paused_ = false, stopping_ = false, done_ = false;
    std::atomic<double> position_ = 0;
    std::atomic<const Callback*> callback_ = nullptr;

    // The audio thread's own
    float gain_;
    double phase_ = 0;                     // between the second and the third of:
    std::array<StereoFrame, 4> around_{};  // the frames around the present moment
    bool begun_ = false, ended_ = false;
};

class Mixer {
  public:
    static Mixer& The();

    void Add(std::shared_ptr<Voice> voice);
    void Keep(std::shared_ptr<void> thing);  // until no running Mix can still use it
    void Mix(StereoFrame* out, size_t frames);

    // What is heard goes there too, until another is given, or none.
    void CopyTo(std::shared_ptr<FrameQueue> queue);

    static constexpr size_t Most = 128;  // voices at once; then the oldest ones give way

  private:
    void Tidy();
    void Limit(StereoFrame* out, size_t frames);

    std::mutex lock_;
    std::vector<std::shared_ptr<Voice>> voices_;
    std::shared_ptr<FrameQueue> copy_;
    struct Kept {
        uint64_t until;  // the buffer that must be finished
        std::shared_ptr<void> thing;
    };
    std::vector<Kept> kept_;
    uint64_t begun_ = 0;  // buffers
    std::atomic<uint64_t> finished_ = 0;
    float limit_ = 1;
};

}  // namespace Engine
