/*
 * Fades looping tracks in and out behind the phone's screens and settles which of them may be
 * heard. Each player tells FadeTo, frame by frame, how loud it would like to be; FadeTo takes over
 * a clip once its worker has finished, moves the volume and starts or pauses the source. Who gives
 * way is settled through PhoneHooks::OtherMusic, a list of questions that installed app tracks
 * join, and through banPlays, which holds back the phone's own track.
 */
#include "UI/Phone/Music.h"

#include <algorithm>
#include <optional>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Resources.h"
#include "Engine/Worker.h"
#include "Game/Model.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/JailTune.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

static constexpr float Silence = 0.001f;

void FadingMusic::OnCreate() {
    source_ = object().Add<AudioSource>();
    source_->loop = true;
    source_->SetVolume(0);
}

void FadingMusic::Open(std::string track) {
    opening_ = Worker::Start([track = std::move(track)] { return Resources::Sound(track); });
}

void FadingMusic::FadeTo(float target, float perSecond) {
    // The exchange empties opening_, so a finished job is taken just once. JailMusic never calls
    // Open and sets the clip itself.
    if (opening_ && opening_->Done()) source_->clip = std::exchange(opening_, {})->Take();
    if (!source_->clip) return;
    float step = perSecond * Clock::Delta();
    // The clamp stops exactly at the target: at 0.5 a second and a frame of 0.02 s the step is
    // 0.01, yet from 0.795 to 0.8 the volume moves only 0.005.
    volume_ += std::clamp(target - volume_, -step, step);
    source_->SetVolume(volume_);
    if (volume_ > Silence && !source_->Playing()) {
        if (std::exchange(paused_, false))
            source_->Resume();
        else
            source_->Play();
    } else if (volume_ <= Silence && source_->Playing()) {
        source_->Pause();
        // Makes the next start a Resume instead of a Play.
        paused_ = true;
    }
}

// Its own sound is among those that are asked.
bool FadingMusic::OthersPlay() const {
    // An audible track that is installed finds its own yes in the list, so it takes a second one
    // to silence it; a silent track yields to the first.
    return std::ranges::count_if(PhoneHooks::OtherMusic, [](auto& plays) { return plays(); }) >
           (Audible() ? 1 : 0);
}

// Behind an app

namespace {

class AppPlayer : public FadingMusic {
  public:
    const AppMusic* music = nullptr;

    void OnUpdate() override {
        const bool here = Phone::CurrentApp() == music->app && music->Enabled() && Sfx::On() && !OthersPlay();
        const float target = here ? music->loud() * PhoneHooks::MusicDuck() : 0;
        // Loading waits until the track is first wanted, and opened_ keeps it from being loaded
        // again at the next visit.
        if (target > 0 && !std::exchange(opened_, true)) Open(music->track);
        FadeTo(target, target > volume_ ? music->rise : music->fall);
    }

  private:
    bool opened_ = false;
};

}  // namespace

bool AppMusic::Enabled() const { return Prefs::Number(setting, 1) == 1; }
void AppMusic::SetEnabled(bool enabled) const {
    Prefs::Set(setting, enabled ? 1 : 0);
    Prefs::SaveSoon();
}

void AppMusic::Install() {
    // The entry holds a bare pointer, so this object must stay where it is while the list is in
    // use. Install once: a second entry would make the track hear itself as another and give way.
    PhoneHooks::OtherMusic.push_back([this] { return Playing(); });
}
void AppMusic::Ensure() {
    if (player) return;
    auto added = Phone::I->object().Add<AppPlayer>();
    added->music = this;
    player = added;
}

// Jail

bool JailMusic::Enabled() { return Prefs::Number("jail_music", 1) == 1; }
void JailMusic::SetEnabled(bool enabled) {
    Prefs::Set("jail_music", enabled ? 1 : 0);
    Prefs::SaveSoon();
}

// Played in once for the whole run, beside the game.
ClipPtr JailMusic::Clip() {
    static std::optional<Job<std::vector<float>>> job;
    static ClipPtr clip;
    if (clip) return clip;
    if (!job) job = Worker::Start([] { return JailTune::Render(JailTune::Rate); });
    if (!job->Done()) return nullptr;
    std::vector<float> samples(JailTune::Rate);  // a second of silence, should it have failed
    // If Take throws, samples keeps its second of silence, which then becomes the clip for the
    // rest of the run.
    Log::Guard("[JailMusic]", [&] { samples = job->Take(); });
    return clip = AudioClip::Create("jail_music", std::move(samples), JailTune::Rate);
}

// The player cannot reach his own music in custody.
void JailMusic::OnStart() {
    Clip();
    if (PhoneHooks::PauseOwnMusic) PhoneHooks::PauseOwnMusic();
}

void JailMusic::OnUpdate() {
    source_->clip = Clip();
    if (source_->clip) FadeTo(Enabled() && Sfx::On() ? PhoneHooks::MusicDuck() * 0.55f : 0, 0.6f);
}

// Ban

namespace {
bool banPlays = false;
}

bool BanMusic::Playing() { return banPlays; }

void BanMusic::OnStart() {
    Open("VendaroAudio/ban_music");
    if (PhoneHooks::PauseOwnMusic) PhoneHooks::PauseOwnMusic();
}

void BanMusic::OnUpdate() {
    const bool on = Sfx::On();
    // It leaves faster than it comes: up to 0.8 takes 1.6 s, back to 0 about 0.53 s.
    FadeTo(on ? PhoneHooks::MusicDuck() * 0.8f : 0, on ? 0.5f : 1.5f);
    banPlays = volume_ > 0.01f;
}

// The flag outlives the component; left set, it would keep PhoneMusic silent for good.
void BanMusic::OnDestroy() { banPlays = false; }

// The phone's own track

void PhoneMusic::OnStart() { Open("VendaroAudio/phone_drive"); }

void PhoneMusic::OnUpdate() {
    if (!Game::S) return;
    // The search for a jail screen runs about once a second instead of every frame, so this track
    // may react up to a second late.
    if (Clock::Now() >= lookAt_) {
        lookAt_ = Clock::Now() + 1;
        inJail_ = JailMusic::Enabled() && App::FindAnywhere<JailMusic>();
    }
    bool on = Game::S->music && Sfx::On() && !inJail_ && !banPlays &&
              std::ranges::none_of(PhoneHooks::OtherMusic, [](auto& plays) { return plays(); });
    FadeTo(on ? PhoneHooks::MusicDuck() * Clamp01(Game::S->musicVol) : 0, 0.5f);
}
