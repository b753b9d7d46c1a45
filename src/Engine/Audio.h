// Audio: clips of sound, sources that play them, and one output that mixes them all.
//
//     auto source = object->Add<AudioSource>();
//     source->PlayOnce(click, 0.5f);                  // one-shots overlap
//     source->clip = song; source->loop = true; source->Play();
//
// Without a sound device a silent output keeps the same pace.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Component.h"
#include "Engine/Event.h"

namespace Engine {

class AudioClip {
  public:
    static std::shared_ptr<AudioClip> Create(std::string name, std::vector<float> samples, int rate);  // one channel
    static std::shared_ptr<AudioClip> Open(const std::string& file, std::string* error = nullptr);     // decoded while playing
    ~AudioClip();
    const std::string& Name() const { return name_; }
    double Length() const;  // seconds

  private:
    friend class Mixer;
    AudioClip() = default;
    std::string name_;
    struct Impl;
    std::shared_ptr<Impl> impl_;
};
using ClipPtr = std::shared_ptr<AudioClip>;

class AudioSource : public Component {
  public:
    ClipPtr clip;
    bool loop = false;

    void Play();
    void Pause();
    void Resume();
    void Stop();  // back to the beginning
    bool Playing() const;
    double Position() const;
    void SetPosition(double seconds);
    void SetVolume(float volume);  // may change every frame without clicks
    float Volume() const { return volume_; }
    void SetPitch(float pitch);
    float Pitch() const { return pitch_; }
    void PlayOnce(ClipPtr once, float volume = 1);

    // Called on the audio thread for each buffer of a playing, looping source: add to the samples.
    // It allocates nothing and takes no lock that is held for long.
    using Callback = std::function<void(float* interleaved, int frames, int channels)>;
    void SetCallback(Callback callback);

    void OnDisable() override;
    void OnDestroy() override;

  private:
    friend class Mixer;
    float volume_ = 1, pitch_ = 1;
    std::shared_ptr<void> voice_;
};

namespace Audio {
int OutputRate();
extern Event<> configurationChanged;
struct Played {
    std::string clip;
    float volume;
    double time;
};
const std::vector<Played>& History();  // the last sounds started, for scripts and tests
}  // namespace Audio

// Not available on any machine yet; they say so instead of pretending.
namespace Microphone {
enum class Permission { Granted, Denied, DeniedForGood };
bool Available();
void Ask(std::function<void(Permission)> answer);
}  // namespace Microphone
namespace Speech { bool Available(); }
namespace StreamPlayer { bool Available(); }

}  // namespace Engine
