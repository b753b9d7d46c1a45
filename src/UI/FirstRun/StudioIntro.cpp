/*
 * Plays one film over the whole screen and then fades it away. Show creates the object, Run builds
 * the layers and prepares the video, and the film starts only from onPrepared. A tap, the film's
 * end, an error and the time limits of Guard all lead to Finish, which starts FadeOut; that
 * destroys the object, and OnDestroy resets the two flags.
 */
#include "UI/FirstRun/StudioIntro.h"

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Task.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

constexpr double NoTapBefore = 0.6;
constexpr double StartsWithin = 3, Longest = 12;
constexpr float FadeTime = 0.35f;

bool playing = false, covering = false;

// Black all around the film, without a spot that is covered twice: so film and ground fade as one.
void Surround(ObjectArg film) {
    constexpr float far = 4000;
    auto bar = [=](Vec2 from, Vec2 to, Vec2 lower, Vec2 upper) {
        auto black = U::Img(film, Black, 0, "Bar");
        black->object().rect.SetAnchors(from, to);
        black->object().rect.SetOffsets(lower, upper);
    };
    // The left and right bars take the corners too; the lower and upper ones are only as wide as
    // the film, so no corner is covered twice.
    bar({0, 0}, {0, 1}, {-far, -far}, {0, far});
    bar({1, 0}, {1, 1}, {0, -far}, {far, far});
    bar({0, 0}, {1, 0}, {0, -far}, {0, 0});
    bar({0, 1}, {1, 1}, {0, 0}, {0, far});
}

}  // namespace

bool StudioIntro::Playing() { return playing; }
bool StudioIntro::Covers() { return covering; }

void StudioIntro::Show() {
    if (playing) return;
    auto film = Resources::VideoPath("VendaroBrand/lv_intro");
    if (!film.empty()) Object::Create("StudioIntro")->Add<StudioIntro>()->Run(film);
}

void StudioIntro::Run(const std::string& film) {
    playing = covering = true;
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
    // Transparent until there is a picture, so the black ground shows meanwhile.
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
        Surround(screen);
        vp->Play();
    };
    volume_ = Sfx::On() ? 1 : 0;
    vp_->SetVolume(volume_);
    vp_->Prepare(film);
    object().Run([this] { return Guard(); });
}

// Gives up after 3 seconds if nothing plays, and after 9 more, 12 in all, in any case.
Task StudioIntro::Guard() {
    co_await Seconds(StartsWithin);
    if (!vp_->Playing()) Finish();
    co_await Seconds(Longest - StartsWithin);
    Finish();
}

void StudioIntro::Finish() {
    // The exchange lets only the first call through, so a tap during the fade doesn't start a
    // second one.
    if (std::exchange(covering, false)) object().Run([this] { return FadeOut(); });
}

Task StudioIntro::FadeOut() {
    // With the bars in place the ground must go: two black layers at half alpha would still hide
    // 75%. Without a film there are no bars, and the ground itself fades.
    if (object().FindDeep("Bar")) object().Find("Black")->Get<Image>()->SetColor(Clear);
    for (float t = 0; t < FadeTime; co_await NextFrame()) {
        t += Clock::Delta();
        cg_->SetAlpha(1 - t / FadeTime);
        vp_->SetVolume(volume_ * (1 - t / FadeTime));
    }
    object().Destroy();
}

void StudioIntro::OnDestroy() { playing = covering = false; }
