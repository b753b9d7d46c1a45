// VoiceHost: the object behind VoiceAudio.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "Engine/Audio.h"
#include "UI/Voice/LiveVoice.h"
#include "UI/Voice/Rings.h"

class VoiceHost : public Engine::Component {
  public:
    static Engine::Ref<VoiceHost> I;

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

    Engine::Ref<Engine::AudioSource> player;  // of voice messages
    std::unique_ptr<Rings> rings;
    float duck = 1;
    bool busy = false;
    bool troubleTold = false;  // in this call

    struct Recording {
        bool wanted = false, runs = false;  // it begins when the microphone hears
        float since = 0;
        std::vector<float> samples;
        std::function<void()> started, full;
    } recording;
    void BeginRecording();

    float Level() const { return live_.Level(); }

  private:
    void KeepMicrophone();
    void TellTrouble(const char* trouble);
    void ReadMicrophone();
    void Record(const std::vector<float>& heard);
    void KeepVoices();
    void KeepQuietBesideVoices();

    Engine::Ref<Engine::AudioSource> voices_;  // of the others
    LiveVoice live_{Send};
    std::vector<float> heard_;
    float retryAt_ = 0;    // the microphone
    float openUntil_ = 0;  // it stays so for a while after the last word
    static void Send(std::string_view packet);
};
