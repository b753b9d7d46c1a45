/*
 * Gives mono samples from one source at a time: the machine's microphone, or a sound file that
 * Speak has put in its place. Open picks the source, Take appends to the caller's buffer what has
 * come since the last call, and Close only asks the source to end. Closed sources wait in a list
 * until their work is over, because destroying one earlier would block the caller. No lock guards
 * this shared state, so the functions belong on one thread; only Device has a thread of its own,
 * and locks what it shares.
 */
#include "Engine/Microphone.h"

#include <SDL.h>
#include <pulse/pulseaudio.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Media.h"
#include "Engine/SoundSystem.h"

namespace Engine::Microphone {
namespace {

constexpr int KeptSeconds = 2;

// Now, Rate and Take must return quickly, whatever the source is doing. After End, the owner waits
// for Over before destroying it; the defaults suit a source with nothing to wind down.
class Source {
  public:
    virtual ~Source() = default;
    virtual State Now() const = 0;
    virtual int Rate() const = 0;
    virtual void Take(std::vector<float>& to) = 0;
    virtual void End() {}  // returns at once
    virtual bool Over() const { return true; }
};

// Where no microphone is plugged in, PulseAudio and PipeWire give us what the loudspeaker plays instead: the others would
// hear themselves, and all else that is played here. SDL doesn't tell, so we ask them.
class SoundServer {
  public:
    SoundServer() = default;
    ~SoundServer() {
        pa_context_disconnect(server_);
        pa_context_unref(server_);
        pa_mainloop_free(loop_);
    }
    SoundServer(const SoundServer&) = delete;

    // Connects at the first call and keeps the connection for later ones. It blocks until the
    // server answers, so it is called on the device's thread.
    bool HearsItself() {
        if (pa_context_get_state(server_) == PA_CONTEXT_UNCONNECTED)
            pa_context_connect(server_, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
        while (PA_CONTEXT_IS_GOOD(pa_context_get_state(server_)) && !Ready()) Wait();
        if (!Ready()) return false;  // the machine has none
        bool itself = false;
        auto answer = pa_context_get_server_info(server_, Compare, &itself);
        while (pa_operation_get_state(answer) == PA_OPERATION_RUNNING) Wait();
        pa_operation_unref(answer);
        return itself;
    }

  private:
    bool Ready() const { return pa_context_get_state(server_) == PA_CONTEXT_READY; }
    void Wait() { pa_mainloop_iterate(loop_, true, nullptr); }
    static void Compare(pa_context*, const pa_server_info* now, void* itself) {
        if (now && now->default_sink_name && now->default_source_name)
            *static_cast<bool*>(itself) =
                now->default_sink_name + std::string(".monitor") == now->default_source_name;
    }

    // Declared before the context, which is built from this loop's interface.
    pa_mainloop* const loop_ = pa_mainloop_new();
    pa_context* const server_ = pa_context_new(pa_mainloop_get_api(loop_), nullptr);
};

// The machine's own, which may take long to open and to close: a thread does both.
class Device : public Source {
  public:
    explicit Device(int wantedRate) : rate_(wantedRate), thread_([this] { Run(); }) {}
    ~Device() override {
        End();
        thread_.join();
    }
    State Now() const override { return state_; }
    int Rate() const override { return rate_; }
    void Take(std::vector<float>& to) override {
        std::lock_guard guard(lock_);
        to.insert(to.end(), heard_.begin(), heard_.end());
        heard_.clear();
    }
    void End() override {
        // A flag set while the device is still opening is not lost: EndsSoon looks at it before it
        // waits.
        std::lock_guard guard(lock_);
        ended_ = true;
        wake_.notify_all();
    }
    bool Over() const override { return over_; }

  private:
    void Run() {
        SoundServer server;
        // The SoundSystem lives to the end of the whole if chain, so it outlasts the opened
        // device.
        if (const SoundSystem sound; !sound || SDL_GetNumAudioDevices(1) == 0 || server.HearsItself())
            state_ = State::Missing;
        else if (const auto device = OpenDevice(); !device)
            state_ = State::Busy;
        else
            Listen(device, server);
        // Comes last: whoever sees this may destroy us, and the join then hardly waits.
        over_ = true;
    }

    SDL_AudioDeviceID OpenDevice() {
        constexpr int bufferFrames = 512;  // 11 ms
        SDL_AudioSpec want{}, got{};
        want.freq = rate_;
        want.format = AUDIO_F32SYS;
        want.channels = 1;
        want.samples = bufferFrames;
        want.userdata = this;
        want.callback = [](void* self, Uint8* bytes, int size) {
            static_cast<Device*>(self)->Hear(reinterpret_cast<const float*>(bytes),
                                             static_cast<size_t>(size) / sizeof(float));
        };
        const auto device = SDL_OpenAudioDevice(nullptr, 1, &want, &got, SDL_AUDIO_ALLOW_FREQUENCY_CHANGE);
        // The machine may insist on another rate. It is stored before the device starts, so Hear
        // measures its limit by the real one. SDL converts the format and the channels itself.
        if (device) rate_ = got.freq;
        return device;
    }

    void Listen(SDL_AudioDeviceID device, SoundServer& server) {
        state_ = State::Open;
        SDL_PauseAudioDevice(device, 0);
        while (!EndsSoon())
            if (SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED ||
                server.HearsItself()) {  // it was unplugged
                state_ = State::Missing;
                break;
            }
        // SDL lets a running callback finish first; no Hear comes after this.
        SDL_CloseAudioDevice(device);
    }

    bool EndsSoon() {
        std::unique_lock lock(lock_);
        // Sleeps up to a second between two looks at the device, but End wakes it at once.
        return wake_.wait_for(lock, std::chrono::seconds(1), [this] { return ended_; });
    }

    void Hear(const float* samples, size_t count) {
        std::lock_guard guard(lock_);
        heard_.insert(heard_.end(), samples, samples + count);
        const auto most = static_cast<size_t>(KeptSeconds * rate_);
        // Drops the oldest samples if nobody takes them. At 48000 Hz the limit is 96000: with
        // 95900 kept and 512 new ones, the first 412 go.
        if (heard_.size() > most) heard_.erase(heard_.begin(), heard_.end() - static_cast<ptrdiff_t>(most));
    }

    std::atomic<int> rate_;
    std::atomic<State> state_ = State::Opening;
    std::atomic<bool> over_ = false;
    std::mutex lock_;
    std::condition_variable wake_;
    std::vector<float> heard_;
    bool ended_ = false;
    std::thread thread_;  // last: it uses all the others
};

struct Sound {
    std::vector<float> samples;
    int rate = 0;
};

// Speaks as time passes: the game's, and where that is slower than the world's, the world's.
class Recorded : public Source {
  public:
    explicit Recorded(std::shared_ptr<const Sound> sound) : sound_(std::move(sound)) {}
    State Now() const override { return State::Open; }
    int Rate() const override { return sound_->rate; }
    void Take(std::vector<float>& to) override {
        const std::chrono::duration<double> real = std::chrono::steady_clock::now() - begunReally_;
        const double passed = std::max(Clock::Now() - begun_, real.count());
        const auto due = static_cast<size_t>(passed * sound_->rate);
        const auto most = static_cast<size_t>(KeptSeconds * sound_->rate);
        // Skips what a slow caller has missed beyond the limit. At a rate of 1000, a first call
        // after 5 seconds has 5000 due and begins at 3000. The sound repeats without end; Read
        // never gives an empty one, which the remainder relies on.
        for (at_ = std::max(at_, due > most ? due - most : 0); at_ < due; at_++)
            to.push_back(sound_->samples[at_ % sound_->samples.size()]);
    }

  private:
    const std::shared_ptr<const Sound> sound_;
    const double begun_ = Clock::Now();
    const std::chrono::steady_clock::time_point begunReally_ = std::chrono::steady_clock::now();
    size_t at_ = 0;
};

std::shared_ptr<const Sound> file;  // in the machine's place
std::unique_ptr<Source> source;
std::vector<std::unique_ptr<Source>> ending;

std::shared_ptr<const Sound> Read(const std::string& name) {
    auto media = Media::Open(name, false, nullptr);
    if (!media) return nullptr;
    auto sound = std::make_shared<Sound>();
    sound->rate = media->Rate();
    for (Media::Piece piece; media->Next(piece);)
        for (auto& frame : piece.sound) sound->samples.push_back((frame.left + frame.right) / 2);
    // Null stands for a file that can't be opened as well as for one without sound.
    return sound->samples.empty() ? nullptr : sound;
}

}  // namespace

void Ask(std::function<void(Permission)> answer) { answer(Permission::Granted); }

State Now() { return source ? source->Now() : State::Closed; }
int Rate() { return source ? source->Rate() : 0; }

void Open(int wantedRate) {
    Close();
    if (file)
        source = std::make_unique<Recorded>(file);
    else
        source = std::make_unique<Device>(wantedRate);
}

void Close() {
    // Sources closed earlier are destroyed here, once their threads are done.
    std::erase_if(ending, [](auto& old) { return old->Over(); });
    if (!source) return;
    source->End();
    ending.push_back(std::move(source));
}

void Take(std::vector<float>& to) {
    if (source) source->Take(to);
}

bool Speak(const std::string& name) {
    auto sound = name.empty() ? nullptr : Read(name);
    // A file that can't be read leaves the earlier choice and the open source as they were. An
    // empty name goes back to the machine's microphone.
    if (!sound && !name.empty()) return false;
    file = std::move(sound);
    // Restarts at once with the new choice, asking for the rate the old source had.
    if (source) Open(source->Rate());
    return true;
}

void Finish() {
    Close();
    for (auto& old : ending)
        if (!SoundSystem::Ended([&] { return old->Over(); })) old.release();
    ending.clear();
}

}  // namespace Engine::Microphone
