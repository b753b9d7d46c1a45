// VoiceMixer: the voices of the others, on their way from the network to the loudspeaker. What arrives in
// fits and starts waits here for a tenth of a second, and is then read a little faster or slower, so that it
// neither runs dry nor falls behind.
//
// Push, Cleared and Now are for the network's thread, Mix for the audio thread, all else for the main thread.
#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

class VoiceMixer {
  public:
    using Clock = std::function<int64_t()>;  // milliseconds
    explicit VoiceMixer(Clock clock = {});

    void Push(int64_t speaker, const float* samples, int count);
    void Mix(float* interleaved, int frames, int channels, int rate);  // adds to what is there

    bool Speaking(int64_t player) const;  // he is heard now
    bool AnySpeaking() const;
    float OutLevel() const;                       // how loud the others are
    void Clear();                                 // a call begins or has ended
    int32_t Cleared() const { return cleared_; }  // how often
    int64_t Now() const { return clock_(); }

  private:
    struct Stream {
        std::vector<float> buf = std::vector<float>(Ring);
        size_t r = 0, count = 0;  // the first sample that waits, and how many do
        double frac = 0;          // between it and the next one
        bool primed = false;      // enough waits: it is heard
        int64_t at = 0;           // of the last push
        float level = 0;          // its loudest sample

        void Skip(size_t samples);
        float Next(double step);  // one sample of output
    };
    bool Heard(const Stream& stream) const;

    static constexpr size_t Ring = 32768;

    const Clock clock_;
    mutable std::mutex lock_;
    std::map<int64_t, std::unique_ptr<Stream>> streams_;
    std::atomic<int32_t> cleared_ = 0;
    std::atomic<float> outLevel_ = 0;
    std::atomic<int64_t> outAt_ = 0;
};
