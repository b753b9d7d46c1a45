/*
 * Plays a film with a decoding thread on one side and OnUpdate on the other. Prepare starts the
 * thread, which opens the file, reports its state and then keeps a short queue of pictures and one
 * of sound filled. OnUpdate waits for that state, then moves each picture that is due into a
 * single texture. One lock guards what both sides change, and `changed` wakes whichever waits. An
 * ended Impl stays ended: another film needs a new one from Prepare.
 */
#include "Engine/VideoPlayer.h"

#include <condition_variable>
#include <deque>
#include <thread>

#include "Engine/AudioReaders.h"
#include "Engine/Clock.h"
#include "Engine/Log.h"

namespace Engine {

// A thread decodes ahead; the main thread takes each picture when its time has come.
struct VideoPlayer::Impl {
    enum class State { Opening, Ready, Failed };
    struct Shot {
        double time = 0;
        Pixels picture;
    };

    // Shared with the decoding thread, under the lock
    std::mutex lock;
    std::condition_variable changed;
    State state = State::Opening;
    std::string error;
    int width = 0, height = 0;
    std::deque<Shot> shots;
    // drained: the decoder has nothing more to add. over: the main thread wants it to stop; only
    // End sets it, so the main thread may read it without the lock.
    bool drained = false, over = false;
    std::shared_ptr<FrameQueue> sound;  // none for a silent film

    // The main thread's own
    std::thread decoder;
    std::shared_ptr<Voice> voice;
    std::shared_ptr<SourceLevels> levels = std::make_shared<SourceLevels>();
    TexturePtr picture;
    bool prepared = false, playing = false;
    double begin = 0, last = 0;  // when the first picture was shown; time of the latest one
    int shown = -1;

    ~Impl() { End(); }

    // May run more than once, as the destructor calls it again after a Stop.
    void End() {
        {
            std::lock_guard guard(lock);
            over = true;
        }
        changed.notify_all();
        // Joined without the lock: the decoder needs it to see `over`, and both would wait for
        // ever.
        if (decoder.joinable()) decoder.join();
        if (voice) voice->Stop();
        voice = nullptr;
        playing = false;
    }

    void Decode(const std::string& file) {
        std::string why;
        auto media = Media::Open(file, true, &why);
        constexpr int largest = 4096;
        if (media && (media->Width() > largest || media->Height() > largest))
            media = nullptr, why = "too large";
        // Taken only now, so that opening a slow file does not hold up the main thread.
        std::unique_lock guard(lock);
        state = media ? State::Ready : State::Failed;
        error = why;
        if (media) width = media->Width(), height = media->Height();
        if (media && media->Rate()) sound = std::make_shared<FrameQueue>(media->Rate(), 0, 0);
        changed.notify_all();
        if (media) DecodePieces(*media, guard);
    }

    void DecodePieces(Media& media, std::unique_lock<std::mutex>& guard) {
        constexpr size_t ahead = 8;
        std::vector<StereoFrame> waiting;  // sound that does not fit into the queue yet
        while (!over && !(drained && waiting.empty())) {
            if (sound) {
                // With 5000 frames waiting and room for 2000, 2000 go in and 3000 stay for the
                // next round.
                const size_t part = std::min(sound->Room(), waiting.size());
                sound->Push(waiting.data(), part);
                waiting.erase(waiting.begin(), waiting.begin() + static_cast<ptrdiff_t>(part));
            }
            if (drained || shots.size() >= ahead) {
                // The time limit matters: nothing here signals that the sound queue has room
                // again, so the loop has to look for itself.
                changed.wait_for(guard, std::chrono::milliseconds(50));
                continue;
            }
            // Decoding runs unlocked, so that Show can take pictures meanwhile.
            guard.unlock();
            Media::Piece piece;
            const bool more = media.Next(piece);
            guard.lock();
            waiting.insert(waiting.end(), piece.sound.begin(), piece.sound.end());
            if (!piece.picture.Empty()) shots.push_back({piece.time, std::move(piece.picture)});
            // Set under the same lock as the last picture is added, so Show cannot take the film
            // for finished too early.
            drained = !more;
            changed.notify_all();
        }
        if (sound) sound->End();
    }

    // In stepped time the decoder gets the time it needs.
    template <class Condition>
    void Await(std::unique_lock<std::mutex>& guard, Condition condition) {
        // In real time this returns at once, whether or not the condition holds; callers check for
        // themselves.
        if (Clock::Stepped()) changed.wait_for(guard, std::chrono::seconds(5), condition);
    }

    State Prepared() {
        std::unique_lock guard(lock);
        Await(guard, [this] { return state != State::Opening; });
        return state;
    }

    // Shows the picture of this moment; late ones are dropped. False after the end.
    bool Show() {
        std::unique_lock guard(lock);
        Shot shot;
        while (true) {
            Await(guard, [this] { return drained || !shots.empty(); });
            // The first picture is due at once, since begin is not set yet. Later, 0.10 s into the
            // film, pictures of 0.04 and 0.08 are taken and 0.12 waits; only 0.08 reaches the
            // texture, yet shown grows by two.
            if (shots.empty() || (shown >= 0 && shots.front().time > Clock::Now() - begin)) break;
            shot = std::move(shots.front());
            shots.pop_front();
            changed.notify_all();
            if (shown++ < 0) Begin(shot.time);
        }
        // When nothing was due, shot is still 0 × 0 and the texture keeps its picture.
        if (shot.picture.width == width && shot.picture.height == height) {
            last = shot.time;
            picture->Update(std::move(shot.picture));
        }
        constexpr double lastPictureStays = 1 / 30.0;
        return !drained || !shots.empty() || Clock::Now() - begin < last + lastPictureStays;
    }

    // Time and sound run from the first picture on.
    void Begin(double time) {
        // Makes Now() - begin the film's own time: a first picture of 0.5 shown at 20 gives 19.5.
        // Runs with the lock held, so it must not take it.
        begin = Clock::Now() - time;
        if (!sound) return;
        voice = std::make_shared<Voice>(ReadQueue(sound), levels, 1.0f, false);
        Mixer::The().Add(voice);
    }

    // Something unforeseen on the decoding thread: a film that had begun ends here.
    void Fail() {
        std::lock_guard guard(lock);
        // While opening this leads to onError; later, the queued pictures are still shown and
        // onEnd follows.
        if (state == State::Opening) state = State::Failed;
        drained = true;
        changed.notify_all();
    }
};

namespace {
template <class Function, class... Arguments>
void Tell(Function listener, const Arguments&... arguments) {  // a copy: the listener may replace itself
    if (listener) listener(arguments...);
}
}  // namespace

void VideoPlayer::Prepare(const std::string& file) {
    const float volume = impl_ ? impl_->levels->volume.load() : 1;
    impl_ = std::make_shared<Impl>();
    impl_->levels->volume = volume;
    // A bare pointer, because a shared one would let the thread keep alive the very Impl whose
    // destructor joins it.
    impl_->decoder = std::thread([impl = impl_.get(), file] {  // joined before impl goes
        if (!Log::Guard("video", [&] { impl->Decode(file); })) impl->Fail();
    });
}

void VideoPlayer::Play() {
    if (!impl_ || !impl_->prepared || impl_->over) return;
    impl_->playing = true;
}

void VideoPlayer::Stop() {
    if (impl_) impl_->End();
}

bool VideoPlayer::Playing() const { return impl_ && impl_->playing; }
int VideoPlayer::ShownFrame() const { return impl_ ? impl_->shown : -1; }
TexturePtr VideoPlayer::Picture() const { return impl_ ? impl_->picture : nullptr; }

void VideoPlayer::SetVolume(float volume) {
    // Without a film this Impl only keeps the volume, which Prepare carries over to the next.
    if (!impl_) impl_ = std::make_shared<Impl>();
    impl_->levels->volume = Clamp01(volume);
}

void VideoPlayer::OnUpdate() {
    const auto impl = impl_;  // a listener may prepare another film
    if (!impl || impl->over) return;
    if (!impl->prepared) {
        const auto state = impl->Prepared();
        if (state == Impl::State::Opening) return;
        // Set before the listener is told, so that it can call Play straight away.
        impl->prepared = true;
        if (state == Impl::State::Failed) {
            // Ended before telling, so that the next update returns early and the error is told
            // once.
            impl->End();
            return Tell(onError, impl->error);
        }
        // Read without the lock: the decoder sets the size before it leaves Opening and not again.
        const auto size = static_cast<size_t>(impl->width) * static_cast<size_t>(impl->height) * 4;
        impl->picture = Texture::Create({impl->width, impl->height, std::vector<uint8_t>(size)});
        Tell(onPrepared);
    }
    // Also returns when the onPrepared listener has stopped this film or prepared another, as this
    // one is then not playing.
    if (!impl->playing || impl->Show()) return;
    impl->End();
    Tell(onEnd);
}

void VideoPlayer::OnDestroy() { Stop(); }

}  // namespace Engine
