// Rings: the tones of calls, played by one source.
#pragma once
#include "Engine/Audio.h"

enum class RingTone { None, Incoming, Outgoing };

class Rings {
  public:
    explicit Rings(Engine::Ref<Engine::AudioSource> source);
    void Play(RingTone tone);  // every frame
    void HangUp();             // beeps to their end, unless something rings

  private:
    Engine::Ref<Engine::AudioSource> source_;
    Engine::ClipPtr in_, out_, hang_;
};
