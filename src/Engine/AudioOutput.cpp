// The output of all sound: SDL's device, or silence that keeps the same pace. A thread opens the device, so
// that a slow sound server delays nothing, and looks after it.
#include <SDL.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <thread>

#include "Engine/Log.h"
#include "Engine/Mixer.h"
#include "Engine/OutputRecorder.h"
#include "Engine/SoundSystem.h"
#include "Engine/Worker.h"

namespace Engine::Audio {
namespace {

constexpr int BufferFrames = 1024;  // 21 ms

class Output {
  public:
    explicit Output(bool device)
        : thread_([this, device] {
              Run(device);
              over_ = true;
          }) {}
    ~Output() {
        End();
        thread_.join();
    }
    void End() {  // returns at once
        std::lock_guard guard(lock_);
        ending_ = true;
        wake_.notify_all();
    }
    bool Over() const { return over_; }

  private:
    using Time = std::chrono::steady_clock;

    void Run(bool device) {
        if (!device) return void(PlaySilently(Time::time_point::max()));
        constexpr std::chrono::seconds pause{5};  // then somebody may have plugged one in
        for (bool first = true;; first = false) {
            if (const SoundSystem sound; sound) PlayOnDevices(!first);
            if (Wait(Time::now())) return;
            if (first) Log::Warning("[Audio] no sound device: playing silently");
            if (PlaySilently(Time::now() + pause)) return;
        }
    }

    // Until the program ends or no device is left. When one is unplugged, the next takes over.
    void PlayOnDevices(bool changed) {
        for (bool ending = false; !ending; changed = true) {
            const SDL_AudioDeviceID device = OpenDevice();
            if (!device) return;
            if (changed) Worker::Post([] { configurationChanged(); });
            while (!ending && SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_PLAYING)
                ending = Wait(Time::now() + std::chrono::seconds(1));
            SDL_CloseAudioDevice(device);
        }
    }

    static SDL_AudioDeviceID OpenDevice() {
        SDL_AudioSpec want{};
        want.freq = SoundRate;
        want.format = AUDIO_F32SYS;
        want.channels = 2;
        want.samples = BufferFrames;
        want.callback = [](void*, Uint8* bytes, int size) {
            Mixer::The().Mix(reinterpret_cast<StereoFrame*>(bytes),
                             static_cast<size_t>(size) / sizeof(StereoFrame));
        };
        const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &want, nullptr, 0);
        SDL_PauseAudioDevice(device, 0);
        return device;
    }

    // True when the program ends before that moment.
    bool PlaySilently(Time::time_point end) {
        std::vector<StereoFrame> nobodyHears(BufferFrames);
        const auto pace = std::chrono::nanoseconds(int64_t{1000000000} * BufferFrames / SoundRate);
        for (auto next = Time::now() + pace; next < end; next += pace) {
            if (Wait(next)) return true;
            if (Time::now() - next > std::chrono::seconds(1)) next = Time::now();  // the machine slept
            Mixer::The().Mix(nobodyHears.data(), nobodyHears.size());
        }
        return false;
    }

    // True when the program ends.
    bool Wait(Time::time_point until) {
        std::unique_lock lock(lock_);
        return wake_.wait_until(lock, until, [this] { return ending_; });
    }

    std::mutex lock_;
    std::condition_variable wake_;
    bool ending_ = false;
    std::atomic<bool> over_ = false;
    std::thread thread_;  // last: it uses all the others
};

std::unique_ptr<Output>& TheOutput() {
    static std::unique_ptr<Output> output;
    return output;
}

}  // namespace

void Start(bool device) {
    Stop();
    SoundSystem::Allow(device);
    TheOutput() = std::make_unique<Output>(device);
}
void Stop() {
    if (auto output = std::move(TheOutput())) {
        output->End();
        if (!SoundSystem::Ended([&] { return output->Over(); })) output.release();
    }
    OutputRecorder::Stop();
}

}  // namespace Engine::Audio
