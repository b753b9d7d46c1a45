// SoundSystem: SDL's part for sound devices, there as long as one of these lives. Engine-internal.
// SDL counts who needs it, but two threads must not ask at once.
#pragma once

namespace Engine {

class SoundSystem {
  public:
    SoundSystem();
    ~SoundSystem();
    SoundSystem(const SoundSystem&) = delete;
    explicit operator bool() const { return there_; }

    static void Allow(bool devices);  // without: as on a machine that has none

  private:
    bool there_ = false;
};

}  // namespace Engine
