// SoundSystem: SDL's part for sound devices, there as long as one of these lives. Engine-internal.
// SDL counts who needs it, but two threads must not ask at once.
#pragma once
#include <functional>

namespace Engine {

class SoundSystem {
  public:
    SoundSystem();
    ~SoundSystem();
    SoundSystem(const SoundSystem&) = delete;
    explicit operator bool() const { return there_; }

    static void Allow(bool devices);  // without: as on a machine that has none

    // Waits until a thread that uses it is over. False: the system's sound hangs, and the thread with it. What
    // that uses is then left to it until the program ends.
    static bool Ended(const std::function<bool()>& over);

  private:
    bool there_ = false;
};

}  // namespace Engine
