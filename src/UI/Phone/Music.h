// Music behind screens. Each component fades its own player in and out and gives way to voices. They live on
// the screen they belong to; PhoneMusic lives on the phone.
#pragma once
#include <optional>

#include "Core/AppId.h"
#include "Engine/Audio.h"
#include "Engine/Worker.h"
#include "UI/U.h"

class FadingMusic : public Engine::Component {
  public:
    void OnCreate() override;

    bool Audible() const { return volume_ > 0.01f; }

  protected:
    void Open(std::string track);  // aside, for it takes longer than a frame; until then all is silent
    void FadeTo(float target, float perSecond);
    bool OthersPlay()
        const;  // the radio, the player's own tracks, a film: a track of an app gives way to all
    Ref<Engine::AudioSource> source_;
    float volume_ = 0;

  private:
    std::optional<Engine::Job<Engine::ClipPtr>> opening_;
    bool paused_ = false;
};

// The track behind an app. It fades as soon as the player looks elsewhere, or hears something else. There he may
// switch it off, or in the settings.
struct AppMusic {
    AppId app;
    const char *track, *setting;
    float rise, fall;  // of the volume in a second
    float (*loud)();   // how loud it shall be now; asked only while the app is open

    bool Enabled() const;
    void SetEnabled(bool enabled) const;
    void Install();  // other music heeds it
    void Ensure();   // it begins to listen for the app; its player lives on the phone
    bool Playing() const { return player && player->Audible(); }
    Ref<FadingMusic> player;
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
