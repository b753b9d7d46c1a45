// AudioReaders: where voices get their sound from. Engine-internal.
#pragma once
#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Mixer.h"

namespace Engine {

// One channel of samples in memory.
class SampleReader : public SoundReader {
  public:
    SampleReader(std::shared_ptr<const std::vector<float>> samples, int rate, double start, bool loop);
    size_t Read(StereoFrame* to, size_t count) override;
    double Position() const override { return static_cast<double>(at_) / rate_; }
    int Rate() const override { return rate_; }

  private:
    const std::shared_ptr<const std::vector<float>> samples_;
    const int rate_;
    const bool loop_;
    size_t at_ = 0;
};

// A queue of frames between two threads: one fills it, the other empties it.
class FrameQueue : public SoundReader {
  public:
    FrameQueue(int rate, double start, double length);  // length 0: the position runs on

    // The filling thread's side
    size_t Room() const;
    void Push(const StereoFrame* frames, size_t count);  // at most Room()
    void End() { ended_ = true; }

    // The emptying thread's side. While it waits for more it gives silence, and the position stands still.
    size_t Read(StereoFrame* to, size_t count) override;
    double Position() const override;
    int Rate() const override { return rate_; }

  private:
    const int rate_;
    const double start_, length_;
    const size_t size_;
    const std::unique_ptr<StereoFrame[]> ring_;
    std::atomic<size_t> pushed_ = 0, read_ = 0;  // in all
    std::atomic<bool> ended_ = false;
};

// What a voice holds of a queue that somebody else fills.
std::unique_ptr<SoundReader> ReadQueue(std::shared_ptr<FrameQueue> queue);

// A file, decoded on a thread of its own a moment before it is heard.
std::unique_ptr<SoundReader> ReadSoundFile(const std::string& file, int rate, double length, double start,
                                           bool loop);

}  // namespace Engine
