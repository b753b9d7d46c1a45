/*
 * Plays a spin whose outcome is already fixed as an animation over the phone. Play opens the
 * stage, and Begin picks the angle where the needle stops and builds the objects, hidden or off to
 * the side. From then on OnUpdate adds up the time and places everything by it: Enter brings the
 * parts in, Turn moves the needle, Verdict runs once at the stop, and Win or Lose with the result
 * panel follow. Closing fades the stage out, lifts the hold on the phone and refreshes the page
 * beneath.
 */
#include "Apps/Divazida/WheelShow.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Net/Trade/Wheel.h"
#include "UI/Lux.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Aurora.h"
#include "UI/Phone/Sfx.h"
#include "UI/Reveal/BoxReveal.h"
#include "UI/Stage/Stage.h"

using namespace Engine;
using namespace WheelView;

namespace {

// `Beside` is how far each card rests from the middle. The slides in Enter must end there, as 420
// - 320 = 100 does, or the cards jump when Win or Lose takes over.
constexpr float WheelSize = 270, CardW = 182, CardH = 220, CardY = -112, Beside = 100;
constexpr float Pi = std::numbers::pi_v<float>;

// Where the needle stops, in degrees from the top: inside the sector for a win, outside for a loss, and often
// just past its end.
float LandingOf(const Game::SpinEnd& end) {
    // A chance of 0.25 gives a sector of 90 degrees and leaves 270. It has to be the same chance
    // that the wheel is drawn with, or the needle contradicts the picture.
    const float sector = Clamp01(end.chance) * 360, rest = 360 - sector;
    auto draw = [] { return static_cast<float>(Game::R.Sample()); };
    // Keeps 6% of the sector free at both ends, so a win doesn't stop on the edge: between 5.4 and
    // 84.6 degrees for a sector of 90.
    if (end.won) return sector * (0.06f + 0.88f * draw());
    // The near miss, 3 to 9 degrees past the end. Half of the rest is the limit, so a small losing
    // part isn't overshot into the sector again: at a chance of 0.99 it is 3.6 degrees wide and
    // the needle stops 1.8 in.
    if (draw() < 0.35f) return sector + std::min(rest / 2, 3 + 6 * draw());
    // Other losses keep 5% away from both edges: with a sector of 90, from 103.5 to 346.5 degrees.
    return sector + rest * (0.05f + 0.9f * draw());
}

// The timeline: each movement runs from a moment on for a while. All is drawn anew from the time that has
// passed, so a slow frame skips nothing.
class Show : public Stage {
  public:
    void Begin(const Game::SpinEnd& end, const Side& stake, const Side& prize);
    void OnUpdate() override;
    // Does nothing until the result panel has faded in, 7.1 seconds after the start, so an early
    // press can't skip the outcome.
    void OnBack() override {
        if (time_ > ResultAt + 0.4f) End();
    }
    bool Turning() const { return time_ < NeedleFrom + NeedleFor; }

  private:
    // The needle runs from 0.95 to 6.15 seconds and the result appears from 6.7. The later moments
    // derive from the earlier ones, so a change of `NeedleFor` moves them along.
    static constexpr float NeedleFrom = 0.95f, NeedleFor = 5.2f, VerdictAt = NeedleFrom + NeedleFor,
                           ResultAt = VerdictAt + 0.55f;

    // From 0 to 1 between two moments
    float At(float from, float length) const { return Clamp01((time_ - from) / length); }
    static void Put(const ObjectRef& what, float x, float y, float tilt = 0, float scale = 1,
                    float alpha = 1);
    void Build(const Side& stake, const Side& prize);
    void Result();
    void Enter();
    void Turn();
    void Verdict();
    void Win();
    void Lose();
    void End();

    Game::SpinEnd end_;
    // `closing_` is the moment when closing began, negative until then. `total_` is the needle's
    // whole way in degrees.
    float time_ = 0, closing_ = -1, total_ = 0;
    // The last 15-degree step that the needle has passed, for the clicks.
    int32_t tick_ = 0;
    // Each turns true once and guards something that must not repeat every frame: the verdict and
    // the confetti.
    bool judged_ = false, celebrated_ = false;
    ObjectRef stage_, wheel_, pointer_, hub_, hubText_, stake_, prize_, arrow_, rays_, result_, stamp_;
    Ref<Image> sector_, veil_, flash_;
    ObjectRef mark_;
};

// Empty until a show has been opened, so it is tested before use.
Ref<Show> show;

// Sets the whole pose: an omitted tilt, scale or alpha goes back to 0, 1 and 1 instead of keeping
// its last value. Alpha has an effect only on objects with a Group.
void Show::Put(const ObjectRef& what, float x, float y, float tilt, float scale, float alpha) {
    if (!what) return;
    what->rect.SetPosition({x, y});
    what->rect.SetRotation(tilt);
    what->rect.SetScale(scale);
    if (auto group = what->Get<Group>()) group->SetAlpha(alpha);
}

// Each strip runs through the centre and shows on both sides, so ten of them, 18 degrees apart,
// fill the circle with twenty rays. The inner object does the spinning because Put resets the
// rotation of the outer one.
ObjectRef Rays(ObjectArg stage, Color color) {
    auto rays = U::Place(U::New("Rays", stage), 0.5f, 0.5f, 0, CardY, 10, 10);
    rays->Add<Group>()->SetAlpha(0);
    auto turning = U::Place(U::New("Turning", rays), 0.5f, 0.5f, 0, 0, 10, 10);
    for (int i = 0; i < 10; i++) {
        auto ray = U::Sprite(turning, Art::Glow(), Lerp(color, White, 0.35f).WithAlpha(0.28f), "Ray", false);
        U::Place(ray, 0.5f, 0.5f, 0, 0, 40, 640);
        ray->object().rect.SetRotation(18.0f * static_cast<float>(i));
    }
    turning->Add<Spin>()->speed = 14;
    return rays;
}

void Show::Build(const Side& stake, const Side& prize) {
    Aurora::Create(&object(), 0.9f, {"#6D28D9", "#2EE59D", "#1D4ED8", "#DB2777", "#05040F"});
    U::Stretch(U::Sprite(&object(), Art::Gradient(Black.WithAlpha(0.25f), Black.WithAlpha(0.75f)), {}, "Dim",
                         false));
    // All positions below are for a stage of 430 by 932; OnUpdate scales it down to the room there
    // is.
    stage_ = U::Place(U::New("Stage", &object()), 0.5f, 0.5f, 0, 0, 430, 932);
    auto text = [this](std::string_view what, int size, float alpha, float y, U::Wt weight) {
        U::Place(U::TxtW(stage_, what, size, White.WithAlpha(alpha), Align::MiddleCenter, weight), 0.5f, 0.5f,
                 0, y, 400, 22);
    };
    text("DIVAZIDA", 14, 0.55f, 380, U::Wt::Bold);
    text(stake.value + "  →  " + prize.value, 15, 0.85f, 354, U::Wt::SemiBold);

    const auto wheel = MakeWheel(stage_, WheelSize, end_.chance);
    wheel_ = U::Place(wheel.root, 0.5f, 0.5f, 0, 175, WheelSize, WheelSize);
    // Put needs this Group to fade the wheel in.
    wheel_->Add<Group>();
    pointer_ = wheel.pointer;
    sector_ = wheel.sector;
    hub_ = wheel.hub;
    // An object of its own, so that Turn can pulse the text and Verdict can replace it with the
    // mark.
    hubText_ = U::Stretch(U::New("HubText", hub_));
    HubChance(hubText_, end_.chance, 40);

    rays_ = Rays(stage_, prize.accent);
    // At 420 from the middle, the inner edge of a card is at 329, beyond the stage's half width of
    // 215, so both cards slide in from outside.
    stake_ = U::Place(SideCard(stage_, stake, CardW, CardH), 0.5f, 0.5f, -420, CardY, CardW, CardH);
    prize_ = U::Place(SideCard(stage_, prize, CardW, CardH), 0.5f, 0.5f, 420, CardY, CardW, CardH);
    arrow_ = U::Place(ArrowBadge(stage_, 40), 0.5f, 0.5f, 0, CardY, 40, 40);
    arrow_->rect.SetScale(0.0f);
    Result();
}

// Built in advance with alpha 0; OnUpdate reveals it from `ResultAt` on. The colours and words
// depend on `end_`, which Begin must have set.
void Show::Result() {
    const Color color = end_.won ? Green : Red;
    result_ = U::Place(U::New("Result", stage_), 0.5f, 0.5f, 0, -330, 400, 150);
    result_->Add<Group>()->SetAlpha(0);
    auto line = [this](const std::string& what, int size, Color ink, float y, U::Wt weight) {
        auto text = U::TxtW(result_, what, size, ink, Align::MiddleCenter, weight);
        // A long prize name shrinks down to size 12 on its single line instead of wrapping into
        // the line below.
        text->SetBestFit(12, size);
        text->SetWrap(false);
        U::Place(text, 0.5f, 1, 0, -y, 380, static_cast<float>(size) * 1.3f);
    };
    line(end_.won ? "АПГРЕЙД!" : "НЕ ПОВЕЗЛО", 32, color, 0, U::Wt::Bold);
    line(Strings::Literal(end_.prize), 19, White, 40, U::Wt::SemiBold);
    line(end_.verdict, 13, White.WithAlpha(0.6f), 68, U::Wt::Medium);
    auto done = U::Img(result_, end_.won ? Green : White.WithAlpha(0.14f), 17, "Done");
    U::Place(done, 0.5f, 0, 0, 0, 360, 54);
    U::Stretch(U::TxtW(done, end_.won ? "Забрать" : "Закрыть", 17, end_.won ? Ink : White,
                       Align::MiddleCenter, U::Wt::Bold));
    // Goes through OnBack, so the button exists from the start but obeys the same delay as the
    // back gesture.
    U::Clickable(done, [self = Ref<Show>(this)] {
        if (self) self->OnBack();
    });
}

// `end_` comes first because Build reads the chance and the outcome from it. Six full turns
// precede the landing: for 45 degrees the needle travels 2205. The Group must exist before the
// first OnUpdate, which uses it unchecked.
void Show::Begin(const Game::SpinEnd& end, const Side& stake, const Side& prize) {
    end_ = end;
    total_ = LandingOf(end) + 6 * 360;
    object().Add<Group>()->SetAlpha(0);
    Build(stake, prize);
    // Puts everything into its pose for time 0 before the first frame.
    Enter();
}

void Show::Enter() {
    const float grown = At(0.05f, 0.55f), left = At(0.18f, 0.6f), right = At(0.3f, 0.6f);
    Put(wheel_, 0, 175, 0, 0.6f + 0.4f * Ease::OutBack(grown, 1.4f), std::min(1.0f, 2 * grown));
    Put(stake_, -420 + 320 * Ease::OutBack(left, 1.1f), CardY, -10 + 10 * Ease::OutCubic(left), 1,
        std::min(1.0f, 2.5f * left));
    Put(prize_, 420 - 320 * Ease::OutBack(right, 1.1f), CardY, 10 - 10 * Ease::OutCubic(right), 1,
        std::min(1.0f, 2.5f * right));
    // The easing may leave the range from 0 to 1, and a negative scale would mirror the arrow.
    arrow_->rect.SetScale(std::max(0.0f, Ease::OutBack(At(0.62f, 0.35f), 2)));
}

void Show::Turn() {
    const float t = At(NeedleFrom, NeedleFor), travelled = total_ * Ease::OutQuint(t);
    // Negative, because the needle turns clockwise, as the sector is measured.
    pointer_->rect.SetRotation(-travelled);
    // One click per 15 degrees, but at most one per frame while the needle is fast. The last 7% of
    // the time are silent.
    const auto tick = static_cast<int32_t>(travelled / 15);
    if (tick != std::exchange(tick_, tick) && t < 0.93f) Sfx::Click();
    hubText_->rect.SetScale(1 + 0.04f * t * std::sin(40 * t));
    // The tremble fades with 1 - t, so the arrow is straight when the needle stops.
    arrow_->rect.SetRotation((1 - t) * 6 * std::sin(30 * t));
}

// Once, when the needle stops: what the following movements need
void Show::Verdict() {
    const Color color = end_.won ? Green : Red;
    hubText_->SetActive(false);
    auto disc = U::Img(hub_, color, 0.2f * WheelSize, "Mark");
    mark_ = U::Place(disc, 0.5f, 0.5f, 0, 0, 0.4f * WheelSize, 0.4f * WheelSize);
    U::Place(U::Sprite(mark_, Icons::Get(end_.won ? Ic::Check : Ic::Cross), end_.won ? Ink : White), 0.5f,
             0.5f, 0, 0, 0.2f * WheelSize, 0.2f * WheelSize);
    flash_ = U::Sprite(wheel_, Art::Glow(), color.WithAlpha(0), "Flash", false);
    U::Place(flash_, 0.5f, 0.5f, 0, 0, 1.9f * WheelSize, 1.9f * WheelSize);
    end_.won ? Sfx::Win() : Sfx::Error();
    // Veil and stamp exist after a loss only, and Lose is what uses them.
    if (end_.won) return;
    veil_ = U::Img(stake_, Red.WithAlpha(0), 20, "Veil");
    U::Stretch(veil_);
    auto stamp = U::Img(stake_, Red.WithAlpha(0.92f), 8, "Stamp");
    stamp_ = U::Place(stamp, 0.5f, 0.5f, 0, 18, 150, 40);
    stamp_->Add<Group>()->SetAlpha(0);
    U::Stretch(U::TxtW(stamp_, "СГОРЕЛО", 20, White, Align::MiddleCenter, U::Wt::Bold));
}

// The stake flies in an arc from -100 to 100, onto the prize, shrinking to 0.35 and fading. From
// 0.3 seconds on the prize moves to the middle and grows to 1.16, with the rays following it.
void Show::Win() {
    const float e = Ease::InOut(At(VerdictAt, 0.45f)), come = At(VerdictAt + 0.3f, 0.7f);
    Put(stake_, -Beside + 200 * e, CardY + 30 * std::sin(Pi * e), 0, 1 - 0.65f * e, 1 - e);
    const float o = Ease::OutBack(come, 1.3f), x = Beside - Beside * o, y = CardY + 6 * o;
    Put(prize_, x, y, 0, 1 + 0.16f * o);
    Put(rays_, x, y, 0, 1, std::min(1.0f, 1.6f * come));
    // Half a sine wave: the sector turns greenish and is back to its own colours after 0.6
    // seconds.
    sector_->SetColor(Lerp(White, Green, std::min(1.0f, 0.6f * std::sin(Pi * At(VerdictAt, 0.6f)))));
    if (come >= 1 && !std::exchange(celebrated_, true)) BoxReveal::Confetti(&object(), 120);
}

// The prize shakes for 0.45 seconds, then drops and fades. The shaking has died down to 0 when the
// fall begins at 0, so there is no jump between them.
void Show::Lose() {
    sector_->SetColor(Lerp(White, Red.WithAlpha(0.55f), At(VerdictAt, 0.5f)));
    const float shake = At(VerdictAt, 0.45f), fall = At(VerdictAt + 0.45f, 0.6f), q = fall * fall;
    Put(prize_, Beside + (shake < 1 ? (1 - shake) * 12 * std::sin(48 * shake) : 30 * q), CardY - 220 * q,
        -18 * q, 1, 1 - fall);
    const float lands = At(VerdictAt + 0.35f, 0.35f);
    // The stamp comes down from 1.9 times its size to 1, while the veil reddens the card with it.
    Put(stamp_, 0, 18, -14, 1.9f - 0.9f * Ease::OutCubic(lands), lands);
    veil_->SetColor(Red.WithAlpha(0.32f * lands));
    Put(stake_, -Beside + Beside * Ease::OutCubic(At(VerdictAt + 0.7f, 0.5f)), CardY);
}

void Show::End() {
    // Further presses during the fade must not start it again.
    if (closing_ < 0) closing_ = time_;
}

void Show::OnUpdate() {
    time_ += static_cast<float>(Clock::Delta());
    const auto room = object().rect.Size();
    // Only shrinks: a room 800 high gives 0.89, a larger one stays at 1.
    stage_->rect.SetScale(std::min({1.0f, room.y / 900, room.x / 430}));
    const float gone = closing_ < 0 ? 0 : At(closing_, 0.25f);
    object().Get<Group>()->SetAlpha(std::min(At(0, 0.3f), 1 - gone));
    if (gone >= 1) {
        Close();
        // The hold is lifted before the refresh, so that the page can show the state after the
        // spin.
        Phone::HoldUntil = 0;
        return Phone::I->RefreshNow();
    }
    if (time_ < VerdictAt) {
        if (time_ < NeedleFrom + 0.1f) Enter();
        if (time_ >= NeedleFrom) Turn();
        return;
    }
    if (!std::exchange(judged_, true)) {
        // The previous frame may have ended short of the stop. This one puts the needle exactly on
        // `total_` before the verdict appears.
        Turn();
        Verdict();
    }
    const float flash = std::sin(Pi * At(VerdictAt, 0.9f));
    flash_->SetColor((end_.won ? Green : Red).WithAlpha(0.85f * flash));
    wheel_->rect.SetScale(1 + 0.05f * flash);
    mark_->rect.SetScale(std::max(0.0f, Ease::OutBack(At(VerdictAt, 0.4f), 2.2f)));
    arrow_->rect.SetScale(1 - At(VerdictAt, 0.25f));
    end_.won ? Win() : Lose();
    const float shown = At(ResultAt, 0.4f);
    Put(result_, 0, -330 - 24 * (1 - Ease::OutCubic(shown)), 0, 1, shown);
}

}  // namespace

// With another app open there is no show; the outcome is passed to TellEnd instead.
void WheelShow::Play(const Game::SpinEnd& end, const Side& stake, const Side& prize) {
    // The answer may have taken a minute, and the player does something else by now.
    if (Phone::CurrentApp() != AppId::Divazida) return NetGame::TellEnd(end);
    show = Stage::Open<Show>("DivazidaShow", {0.02f, 0.02f, 0.06f, 0.94f});
    if (show) show->Begin(end, stake, prize);
}

bool WheelShow::Spinning() { return show && show->Turning(); }
