// Audio: clips of sound, sources that play them, and one output that mixes them all.
//
//     auto source = object->Add<AudioSource>();
//     source->PlayOnce(click, 0.5f);                  // one-shots overlap
//     source->clip = song; source->loop = true; source->Play();
//
// Without a sound device a silent output keeps the same pace. The sound's time is always real time.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Component.h"
#include "Engine/Event.h"

namespace Engine {

class SoundReader;

class AudioClip {
  public:
    static std::shared_ptr<AudioClip> Create(std::string name, std::vector<float> samples,
                                             int rate);  // one channel
    // Ogg, MP3 or WAV, decoded while playing. Opening takes a moment: it may be done on a worker.
    static std::shared_ptr<AudioClip> Open(const std::string& file, std::string* error = nullptr);
    const std::string& Name() const { return name_; }
    double Length() const { return length_; }  // seconds

  private:
    friend class AudioSource;
    AudioClip() = default;
    std::unique_ptr<SoundReader> Read(double start, bool loop) const;
    std::string name_, file_;
    std::shared_ptr<const std::vector<float>> samples_;  // or the file
    int rate_ = 0;
    double length_ = 0;
};
using ClipPtr = std::shared_ptr<AudioClip>;

class AudioSource : public Component {
  public:
    ClipPtr clip;  // both as they stand at Play
    bool loop = false;

    void Play();
    void Pause();
    void Resume();
    void Stop();              // back to the beginning, one-shots included
    bool Playing() const;     // false when paused and after the clip's end
    double Position() const;  // seconds; 0 after the clip's end
    void SetPosition(double seconds);
    void SetVolume(float volume);  // may change every frame without clicks
    void SetPitch(float pitch);
    void PlayOnce(ClipPtr once, float volume = 1);

    // Called on the audio thread again and again while the source plays: add to the samples.
    // It allocates nothing and takes no lock that is held for long.
    using Callback = std::function<void(float* interleaved, int frames, int channels)>;
    void SetCallback(Callback callback);

    void OnDisable() override;
    void OnDestroy() override;

  private:
    void Begin(double seconds, bool paused);
    void Cut();
    float volume_ = 1, pitch_ = 1;
    double start_ = 0;  // where Play begins
    std::shared_ptr<struct SourceLevels> levels_;
    std::shared_ptr<class Voice> voice_;
    std::vector<std::shared_ptr<class Voice>> once_;
    std::shared_ptr<const Callback> callback_;
};

namespace Audio {
int OutputRate();
extern Event<> configurationChanged;
struct Played {
    std::string clip;
    float volume;
    double time;
};
const std::vector<Played>& History();  // the last sounds started, for tests

void Start(bool device);  // for App: opens the output in the background; without a device it is silent
void Stop();
}  // namespace Audio

}  // namespace Engine
