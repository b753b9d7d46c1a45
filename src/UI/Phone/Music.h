// Music behind screens. Each component fades its own player in and out and gives way to voices. They live on
// the screen they belong to; PhoneMusic lives on the phone.
#pragma once
#include "Engine/Audio.h"
#include "Engine/Worker.h"
#include "UI/U.h"

class FadingMusic : public Engine::Component {
  public:
    void OnCreate() override;

  protected:
    void FadeTo(float target, float perSecond);
    void Load(const std::string& track);  // on a worker; until it is there nothing plays
    bool Audible() const { return volume_ > 0.01f; }
    bool OthersPlay()
        const;  // the radio, the player's own tracks, a film: a track of an app gives way to all
    Ref<Engine::AudioSource> source_;
    float volume_ = 0;

  private:
    Engine::Job<Engine::ClipPtr> loading_;
    bool paused_ = false;
};

// The tune of the cell. The player may switch it off there.
class JailMusic : public FadingMusic {
  public:
    static bool Enabled();
    static void SetEnabled(bool enabled);
    void OnStart() override;
    void OnUpdate() override;

  private:
    static Engine::ClipPtr Clip();  // none while it is still being played in
};

class BanMusic : public FadingMusic {
  public:
    static bool Playing();
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;
};

// The general background track; silent as soon as anything else plays.
class PhoneMusic : public FadingMusic {
  public:
    void OnStart() override;
    void OnUpdate() override;

  private:
    bool inJail_ = false;
    double lookAt_ = 0;
};
