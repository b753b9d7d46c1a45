/*
 * Records what the mixer plays into a 16-bit WAV file. Start makes the one Recording, which hands
 * the mixer a queue and drains it every 50 ms on its own thread. The head goes out first with
 * length 0, and again with the true length when Stop destroys the recording; until then the file
 * claims to hold no sound.
 */
#include "Engine/OutputRecorder.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <fstream>
#include <memory>
#include <thread>

#include "Engine/AudioReaders.h"

namespace Engine::OutputRecorder {
namespace {

constexpr int Channels = 2, Bytes = 2;  // of a sample

template <class Number>
void Put(std::ostream& out, Number number) {  // lowest byte first
    for (size_t i = 0; i < sizeof number; i++) out.put(static_cast<char>(number >> (8 * i)));
}

// Its size is the same at each call, so the second one covers the first exactly and leaves the
// samples alone. The 36 counts what follows the RIFF length field before the samples: 4 + 24 + 8
// bytes.
void PutHead(std::ostream& out, uint32_t length) {
    constexpr uint32_t headLength = 36, formatLength = 16;
    constexpr uint16_t plain = 1;
    out << "RIFF";
    Put(out, headLength + length);
    out << "WAVEfmt ";
    Put(out, formatLength);
    Put(out, plain);
    Put(out, uint16_t{Channels});
    Put(out, uint32_t{SoundRate});
    Put(out, uint32_t{SoundRate * Channels * Bytes});
    Put(out, uint16_t{Channels * Bytes});
    Put(out, uint16_t{Bytes * 8});
    out << "data";
    Put(out, length);
}

// The audio thread fills the queue; a thread of its own empties it into the file.
class Recording {
  public:
    explicit Recording(const std::string& name) : file_(name, std::ios::binary) {
        PutHead(file_, 0);
        Mixer::The().CopyTo(queue_);
        thread_ = std::thread([this] { Run(); });
    }
    ~Recording() {
        Mixer::The().CopyTo(nullptr);
        ended_ = true;
        // Only after the join may this thread touch file_ and length_, which Run has been changing
        // without a lock.
        thread_.join();
        file_.seekp(0);
        PutHead(file_, length_);
    }
    bool Works() const { return file_.good(); }

  private:
    void Run() {
        constexpr std::chrono::milliseconds pause{50};
        while (!ended_) {
            std::this_thread::sleep_for(pause);
            Write();
        }
        // Picks up the frames that came in after the last round of the loop.
        Write();
    }

    void Write() {
        for (size_t ready; (ready = SoundRate - queue_->Room()) > 0;) {
            std::vector<StereoFrame> frames(ready);
            queue_->Read(frames.data(), ready);
            // Clamped first, so that loud sums don't wrap around: 1.5 becomes 32767, 0.5 becomes
            // 16384, and -1 becomes -32767, stored as 0x8001.
            for (auto& frame : frames)
                for (float sample : {frame.left, frame.right})
                    Put(file_, static_cast<uint16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)));
            length_ += static_cast<uint32_t>(ready * Channels * Bytes);
        }
    }

    std::ofstream file_;
    const std::shared_ptr<FrameQueue> queue_ = std::make_shared<FrameQueue>(SoundRate, 0, 0);
    std::atomic<bool> ended_ = false;
    uint32_t length_ = 0;
    std::thread thread_;
};

std::unique_ptr<Recording> recording;

}  // namespace

bool Start(const std::string& file) {
    // The old recording must end before the new one exists: its destructor takes the mixer's queue
    // away, which would otherwise be the new one's.
    Stop();
    recording = std::make_unique<Recording>(file);
    if (!recording->Works()) Stop();
    return recording != nullptr;
}

void Stop() { recording = nullptr; }

}  // namespace Engine::OutputRecorder
