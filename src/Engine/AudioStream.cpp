/*
 * Plays sound from an address. Each Open starts a detached thread that decodes the stream into a
 * queue and hands a voice to the mixer once the queue is full or the stream has ended. Component
 * and thread share one feed: closing raises its flag and stops the voice at once, while the thread
 * sees the flag later and keeps the feed alive until then.
 */
#include "Engine/AudioStream.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

#include "Engine/AudioReaders.h"
#include "Engine/Log.h"

namespace Engine {
namespace {

// The program ends only when no thread reads any more: they hear of it within a moment.
class Reading {
  public:
    static Reading& The() {
        static Reading all;
        return all;
    }
    void Start(std::function<void()> read) {
        {
            std::lock_guard guard(lock_);
            // Counted before the thread exists, so the destructor cannot overlook one that has not
            // run yet.
            count_++;
        }
        std::thread([this, read = std::move(read)] {
            Log::Guard("[AudioStream]", read);
            std::lock_guard guard(lock_);
            count_--;
            // Told under the lock, so the destructor cannot go on and destroy the condition during
            // this call.
            ended_.notify_all();
        }).detach();
    }
    ~Reading() {
        std::unique_lock guard(lock_);
        ended_.wait_for(guard, std::chrono::seconds(3), [this] { return count_ == 0; });
    }

  private:
    std::mutex lock_;
    std::condition_variable ended_;
    int count_ = 0;
};

}  // namespace

struct AudioStream::Feed {
    std::atomic<State> state = State::Opening;
    std::shared_ptr<std::atomic<bool>> over = std::make_shared<std::atomic<bool>>(false);
    std::shared_ptr<SourceLevels> levels = std::make_shared<SourceLevels>();
    std::mutex lock;  // of the voice
    std::shared_ptr<Voice> voice;

    void Read(const std::string& url) {
        std::string why;
        auto media = Media::OpenStream(url, over, &why);
        if (!media || media->Rate() <= 0) {
            if (!*over) Log::Warning("radio: " + why);
            state = State::Failed;
            return;
        }
        auto queue = std::make_shared<FrameQueue>(media->Rate(), 0, 0);
        Media::Piece piece;
        for (size_t used = 0; !*over;) {
            const size_t part = std::min(queue->Room(), piece.sound.size() - used);
            queue->Push(piece.sound.data() + used, part);
            used += part;
            // A rest that does not fit means the ring is full, so the voice begins with one second
            // in hand.
            if (used < piece.sound.size()) {
                Begin(queue);  // enough is there
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                continue;
            }
            used = 0;
            if (!media->Next(piece)) break;
        }
        // A stream too short to fill the ring gets its voice only here. If one plays already, this
        // does nothing.
        Begin(queue);
        queue->End();
        if (!*over) state = State::Ended;
    }
    void Begin(const std::shared_ptr<FrameQueue>& queue) {
        std::lock_guard guard(lock);
        // End raises the flag before it takes this lock. So either the flag is seen here, or End
        // finds the voice and stops it.
        if (voice || *over) return;
        voice = std::make_shared<Voice>(ReadQueue(queue), levels, 1.0f, true);
        Mixer::The().Add(voice);
        state = State::Playing;
    }
    void End() {
        *over = true;
        std::lock_guard guard(lock);
        if (voice) voice->Stop();
    }
};

void AudioStream::Open(const std::string& url) {
    Close();
    feed_ = std::make_shared<Feed>();
    feed_->levels->volume = volume_;
    Reading::The().Start([feed = feed_, url] { feed->Read(url); });
}

void AudioStream::Close() {
    if (auto feed = std::exchange(feed_, nullptr)) feed->End();
}

AudioStream::State AudioStream::Now() const { return feed_ ? feed_->state.load() : State::Closed; }

void AudioStream::SetVolume(float volume) {
    volume_ = volume;
    if (feed_) feed_->levels->volume = volume;
}

}  // namespace Engine
