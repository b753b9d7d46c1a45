#include "UI/FirstRun/StudioIntro.h"

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Task.h"

using namespace Engine;

namespace {

constexpr double NoTapBefore = 0.6;
constexpr double StartsWithin = 3, Longest = 12;
constexpr float FadeTime = 0.35f;

bool playing = false;

}  // namespace

bool StudioIntro::Playing() { return playing; }

void StudioIntro::Show() {
    if (playing) return;
    auto film = Resources::VideoPath("VendaroBrand/lv_intro");
    if (!film.empty()) Object::Create("StudioIntro")->Add<StudioIntro>()->Run(film);
}

void StudioIntro::Run(const std::string& film) {
    playing = true;
    started_ = Clock::Now();
    object().Add<Canvas>()->MakeRoot(32000, {430, 932});
    cg_ = object().Add<Group>();

    Ref<StudioIntro> self = this;
    auto black = U::Img(object(), Black, 0, "Black");
    U::Stretch(black);
    black->SetTouchable(true);
    black->object().Add<Button>()->onClick = [self] {
        if (Clock::Now() - self->started_ > NoTapBefore) self->Finish();
    };
    auto screen = U::Stretch(U::New("Video", object()))->Add<TextureImage>();
    screen->SetColor(Clear);

    vp_ = object().Add<VideoPlayer>();
    vp_->onEnd = [self] { self->Finish(); };
    vp_->onError = [self](const std::string& message) {
        Log::Warning("intro: " + message);
        self->Finish();
    };
    vp_->onPrepared = [vp = vp_, screen] {
        auto picture = vp->Picture();
        screen->SetTexture(picture);
        screen->SetColor(White);
        screen->object().Add<AspectFitter>()->SetAspect(static_cast<float>(picture->Width()) /
                                                        static_cast<float>(std::max(picture->Height(), 1)));
        vp->Play();
    };
    vp_->Prepare(film);
    object().Run([this] { return Guard(); });
}

Task StudioIntro::Guard() {
    co_await Seconds(StartsWithin);
    if (!vp_->Playing()) Finish();
    co_await Seconds(Longest - StartsWithin);
    Finish();
}

void StudioIntro::Finish() {
    if (!std::exchange(done_, true)) object().Run([this] { return FadeOut(); });
}

Task StudioIntro::FadeOut() {
    for (float t = 0; t < FadeTime; co_await NextFrame()) {
        t += Clock::Delta();
        cg_->SetAlpha(1 - t / FadeTime);
        vp_->SetVolume(1 - t / FadeTime);
    }
    object().Destroy();
}

void StudioIntro::OnDestroy() { playing = false; }
