/*
 * Turns samples in memory or a sound file into the stereo frames that voices pull. Samples in
 * memory are copied straight out by whoever reads. A file goes through a ring of one second: a
 * single feeder thread decodes ahead into it, and the voice's reader takes frames out without a
 * lock. Both sides share the queue, and the feeder drops a file once it holds the last reference
 * to its queue.
 */
#include "Engine/AudioReaders.h"

#include <algorithm>
#include <cmath>
#include <condition_variable>
#include <thread>

#include "Engine/Log.h"

namespace Engine {

SampleReader::SampleReader(std::shared_ptr<const std::vector<float>> samples, int rate, double start,
                           bool loop)
    : samples_(std::move(samples)), rate_(rate), loop_(loop) {
    // A negative start counts as 0 and one past the end stops at the end. At rate 44100 a start of
    // 0.5 gives index 22050.
    at_ = std::min(samples_->size(), static_cast<size_t>(std::max(start, 0.0) * rate));
}

size_t SampleReader::Read(StereoFrame* to, size_t count) {
    const auto& all = *samples_;
    size_t done = 0;
    while (done < count) {
        // Wraps only when more frames are wanted. An empty clip must leave here even when it
        // loops, or the outer loop would never finish.
        if (at_ >= all.size()) {
            if (!loop_ || all.empty()) break;
            at_ = 0;
        }
        const size_t part = std::min(count - done, all.size() - at_);
        for (size_t i = 0; i < part; i++) to[done + i] = {all[at_ + i], all[at_ + i]};
        done += part;
        at_ += part;
    }
    return done;
}

FrameQueue::FrameQueue(int rate, double start, double length)
    : rate_(rate),
      start_(start),
      length_(length),
      size_(static_cast<size_t>(rate)),  // one second
      ring_(std::make_unique_for_overwrite<StereoFrame[]>(size_)) {}

// Both counters only grow, so their difference is what still waits. With size 48000, 50000 pushed
// and 10000 read, there is room for 8000.
size_t FrameQueue::Room() const { return size_ - (pushed_ - read_); }

void FrameQueue::Push(const StereoFrame* frames, size_t count) {
    // The copy may run over the end of the ring: with size 48000 and 47000 pushed, 3000 frames
    // split into 1000 at the end and 2000 at the beginning.
    const size_t from = pushed_ % size_, first = std::min(count, size_ - from);
    std::copy_n(frames, first, ring_.get() + from);
    std::copy_n(frames + first, count - first, ring_.get());
    // Raised only after the copy, because the other thread reads frames up to this count.
    pushed_ += count;
}

size_t FrameQueue::Read(StereoFrame* to, size_t count) {
    const bool last = ended_;  // asked first: what was pushed before the end is there
    const size_t ready = std::min(count, pushed_ - read_);
    const size_t from = read_ % size_, first = std::min(ready, size_ - from);
    std::copy_n(ring_.get() + from, first, to);
    std::copy_n(ring_.get(), ready - first, to + first);
    read_ += ready;
    // After the end the true count goes back, which falls short once the ring is empty. Before it,
    // a gap is padded with silence and reported as full, so that a late feeder is not taken for
    // the end.
    if (last) return ready;
    std::fill(to + ready, to + count, StereoFrame{});
    return count;
}

double FrameQueue::Position() const {
    const double at = start_ + static_cast<double>(read_) / rate_;
    // A looping file of 10 seconds that began at 8 and has given 5 stands at 3.
    return length_ > 0 ? std::fmod(at, length_) : at;
}

namespace {

class QueueReader : public SoundReader {
  public:
    explicit QueueReader(std::shared_ptr<FrameQueue> queue) : queue_(std::move(queue)) {}
    size_t Read(StereoFrame* to, size_t count) override { return queue_->Read(to, count); }
    double Position() const override { return queue_->Position(); }
    int Rate() const override { return queue_->Rate(); }

  private:
    const std::shared_ptr<FrameQueue> queue_;
};

// The filling side of a playing file.
struct Feed {
    std::shared_ptr<FrameQueue> queue;
    std::string file;
    double start;
    bool loop;
    std::unique_ptr<Media> media;
    Media::Piece piece;
    size_t used = 0;  // of the piece

    void Open() {
        media = Media::Open(file, false, nullptr);
        if (media && start > 0) media->Seek(start);
    }

    // False when there is nothing more to do.
    bool Fill() {
        if (!media) Open();
        while (media) {
            // The piece is empty at first, so the first round pushes nothing and goes on to fetch
            // one. What does not fit stays in the piece, and the next Fill goes on from there.
            const size_t part = std::min(queue->Room(), piece.sound.size() - used);
            queue->Push(piece.sound.data() + used, part);
            used += part;
            if (used < piece.sound.size()) return true;  // full for now
            used = 0;
            if (media->Next(piece)) continue;
            if (!loop) break;
            media->Seek(0);
            // If nothing comes even from the beginning, the loop gives up instead of seeking
            // forever.
            if (!media->Next(piece)) break;
        }
        // Also reached when the file did not open, so that the voice ends instead of waiting in
        // silence.
        queue->End();
        return false;
    }
};

// One thread feeds all files that play.
class Feeder {
  public:
    ~Feeder() {
        {
            std::lock_guard guard(lock_);
            ending_ = true;
        }
        wake_.notify_all();
        if (thread_.joinable()) thread_.join();
    }
    void Add(Feed feed) {
        std::lock_guard guard(lock_);
        added_.push_back(std::move(feed));
        // The thread starts with the first file, under the lock, so that two callers cannot both
        // start it.
        if (!thread_.joinable()) thread_ = std::thread([this] { Run(); });
        wake_.notify_all();
    }

  private:
    void Run() {
        std::vector<Feed> feeds;
        std::unique_lock lock(lock_);
        while (!ending_) {
            std::move(added_.begin(), added_.end(), std::back_inserter(feeds));
            added_.clear();
            // Files are opened and decoded without the lock, so Add never waits for a decoder.
            lock.unlock();
            std::erase_if(feeds, [](Feed& feed) {
                bool more = false;
                // A count of one means that only this feed still holds the queue: the reader is
                // gone and decoding on would be wasted.
                if (feed.queue.use_count() > 1) Log::Guard("sound file", [&] { more = feed.Fill(); });
                return !more;
            });
            lock.lock();
            const auto news = [this] { return ending_ || !added_.empty(); };
            if (feeds.empty())
                wake_.wait(lock, news);
            else
                wake_.wait_for(lock, std::chrono::milliseconds(100), news);
        }
    }

    std::mutex lock_;
    std::condition_variable wake_;
    std::vector<Feed> added_;
    bool ending_ = false;
    std::thread thread_;
};

}  // namespace

std::unique_ptr<SoundReader> ReadQueue(std::shared_ptr<FrameQueue> queue) {
    return std::make_unique<QueueReader>(std::move(queue));
}

std::unique_ptr<SoundReader> ReadSoundFile(const std::string& file, int rate, double length, double start,
                                           bool loop) {
    static Feeder feeder;
    // Length 0 lets the position run on; only a looping file wraps it.
    auto queue = std::make_shared<FrameQueue>(rate, start, loop ? length : 0);
    feeder.Add({queue, file, start, loop, nullptr, {}, 0});
    return ReadQueue(std::move(queue));
}

}  // namespace Engine
