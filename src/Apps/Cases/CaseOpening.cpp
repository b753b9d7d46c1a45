/*
 * Runs the show of opening a case as a chain of states: Intro, Burst, Spin, Reveal, or Failed if
 * no result comes. Show creates the single instance, Result brings the answer and plans the reel,
 * and OnUpdate runs the step of the current state in each frame. Intro is the only state that
 * waits for the answer; the others follow the clock. Close fades the show out and then frees the
 * place for another.
 */
#include "Apps/Cases/CaseOpening.h"

#include <cmath>

#include "Apps/Cases/CaseSfx.h"
#include "Apps/Cases/CasesApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Time/GameClock.h"
#include "Net/Sync/Inbox.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Shows/CaseArt.h"
#include "UI/Shows/Celebration.h"
#include "UI/Shows/FireworksFx.h"

using namespace Engine;

namespace {

// A skip jumps to just before the end rather than onto it, so the reel can still be seen coming to
// rest.
constexpr float SpinDur = 6.6f, SkippedTo = SpinDur - 0.3f;
constexpr float LeastIntro = 1.35f, Patience = 18;  // seconds
constexpr double Hush = 0.5;                        // in each frame anew: nothing breaks into the reel
constexpr Color Blue{0.45f, 0.7f, 1, 1};

Ref<CaseOpening> inst;

float Any(float from, float to) { return Random::Shared().Range(from, to); }
bool Chance(float perSecond, float dt) { return Any(0, 1) < perSecond * dt; }

}  // namespace

Ref<CaseOpening> CaseOpening::Current() { return inst; }
// True from the start until a failure, even after the result is shown; OnUpdate adds the check for
// that.
bool CaseOpening::KeepsSecret() { return inst && inst->state_ != Failed; }

Ref<CaseOpening> CaseOpening::Show(std::vector<NCaseItem> items) {
    // While a show exists, that one is returned and the new items are dropped.
    if (inst || !Phone::I) return inst;
    inst = Open<CaseOpening>("CaseOpening", Black);
    if (inst) inst->Init(std::move(items));
    return inst;
}

void CaseOpening::Go(St state) {
    state_ = state;
    // The steps measure their times from the entry into their state, so state changes have to go
    // through here.
    since_ = 0;
}

void CaseOpening::Play(const ClipPtr& clip, float volume) {
    if (Sfx::On()) sound_->PlayOnce(clip, volume);
}

Color CaseOpening::Tint() const { return CaseArt::TierColor(tier_); }

void CaseOpening::Result(int32_t model, int32_t tier, int64_t value, int32_t left) {
    if (closing_) return;
    model_ = model;
    tier_ = std::clamp(tier, 0, LootCase::Mythic);
    value_ = value;
    left_ = left;
    answered_ = true;
    // Planned last, since the reel needs the model and the clamped tier set above. From here on
    // Tremble may leave the intro.
    reel_.Plan(items_, model_, tier_);
}

// The car may have come though the answer did not, and its note was a quiet one.
std::string CaseOpening::CarMeanwhile() const {
    // Only notes from the start of this show onwards count, or a car from an earlier case would be
    // reported as this one.
    for (auto& note : Game::S->notes)
        if (note->title == NetGame::CaseCarTitle && note->time >= began_)
            return "Машина уже в гараже: " + note->text;
    return "";
}

// The answer may still come after the show has given up waiting: then only the text is another.
void CaseOpening::Fail(const std::string& why) {
    if (closing_) return;
    const auto car = CarMeanwhile();
    // A car already received outweighs any reason for failure and turns the text green. Without a
    // reason a general sentence is used.
    status_->SetText(Strings::Literal(!car.empty() ? car : why.empty() ? "Не получилось открыть кейс" : why));
    status_->SetColor(U::Hex(car.empty() ? "#FCA5A5" : "#86EFAC"));
    if (std::exchange(failed_, true)) return;
    Go(Failed);
    BuildFailure();
    Sfx::Error();
}

void CaseOpening::Close(Action after) {
    // Later calls return at once, so the fade does not run twice and their after is not called.
    if (std::exchange(closing_, true)) return;
    Phone::I->Tween(
        0.25f,
        [fade = fade_](float t) {
            if (fade) fade->SetAlpha(1 - t);
        },
        [show = Ref<CaseOpening>(this), after] {
            if (show) show->object().Destroy();
            inst = nullptr;
            if (after) after();
        });
}

void CaseOpening::Tap() {
    if (state_ == Failed) Close();
    // Only noted here and acted on in Turn. Taps in the intro, the burst and the reveal do
    // nothing.
    if (state_ == Spin) skip_ = true;
}

void CaseOpening::OnBack() {
    if (result_) return Close();
    Tap();
}

void CaseOpening::OnUpdate() {
    HoldPageBelow();
    // The quiet is renewed frame by frame until the result is fully visible. As each renewal lasts
    // only half a second, it runs out by itself if the show vanishes.
    if (KeepsSecret() && !(resultFade_ && resultFade_->Alpha() >= 1))
        PhoneHooks::QuietUntil = Clock::Now() + Hush;
    // A long frame counts as 0.05 seconds at most, so a stutter stretches the show instead of
    // skipping part of it. The wait for the server is measured in the same time.
    const float dt = std::min(Clock::Delta(), 0.05f);
    time_ += dt;
    since_ += dt;
    if (!closing_) fade_->SetAlpha(Clamp01(time_ / 0.3f));
    rays_->rect.SetRotation((state_ == Reveal ? -16 : -7) * time_);
    glowA_->object().rect.SetScale(1 + 0.05f * std::sin(1.7f * time_));
    if (reel_.Planned()) reel_.Prepare(1);
    switch (state_) {
        case Intro:
            Tremble(dt);
            break;
        case Burst:
            Explode();
            break;
        case Spin:
            Turn();
            break;
        case Reveal:
            Rejoice(dt);
            break;
        case Failed:
            break;
    }
    // The picture's own alpha is the remaining strength. At 1.7 a second a flash of 0.9 is gone
    // after about 0.53 seconds.
    if (const float left = flash_->GetColor().a; left > 0)
        Flash(flashTint_, std::max(0.0f, left - 1.7f * dt));
}

// White at its brightest; as it fades it takes its own colour, for white over the dark would turn grey.
void CaseOpening::Flash(Color tint, float strength) {
    flashTint_ = tint;
    flash_->SetColor(Lerp(tint, White, strength).WithAlpha(strength));
}

// The case pops in and trembles, harder and harder once the result is known.
void CaseOpening::Tremble(float dt) {
    // After 0.8 seconds grown is 0.5, which gives a force of 0.5 with the answer and 0.275 without
    // it.
    const float grown = Clamp01(since_ / 1.6f), force = grown * (answered_ ? 1 : 0.55f);
    case_->rect.SetPosition({force * 4 * std::sin(47 * time_),
                             60 + 6 * std::sin(2.2f * time_) + force * 2 * std::sin(61 * time_)});
    case_->rect.SetRotation(force * 3.5f * std::sin(39 * time_));
    case_->rect.SetScale(0.9f + 0.1f * Ease::OutBack(Clamp01(2 * since_), 1.4f) +
                         0.03f * force * std::sin(13 * time_));
    glowA_->SetColor({0.2f, 0.45f, 1, 0.42f + 0.3f * grown});
    if (Chance(12 * grown, dt)) bits_->Spark({Any(-120, 120), 60 + Any(-40, 40)}, {0.55f, 0.75f, 1, 1}, 260);
    // Even an instant answer waits for the least intro, so the case has time to appear.
    if (answered_ && since_ > LeastIntro) {
        Go(Burst);
        Flash(Blue, 0.9f);
        bits_->Sparks(80, {0, 60}, Blue, 720, White, 3);
        Play(CaseSfx::Boom(), 0.75f);
    } else if (!answered_ && since_ > Patience) {
        Fail("Нет ответа от сервера. Если кейс открылся — машина придёт во «Входящие»");
    }
}

void CaseOpening::Explode() {
    const float gone = Clamp01(since_ / 0.4f);
    case_->rect.SetRotation(0);
    case_->rect.SetScale(1 + 0.55f * Ease::OutCubic(gone));
    picture_->SetColor(picture_->GetColor().WithAlpha(1 - gone));
    status_->SetColor(White.WithAlpha(0.85f * (1 - gone)));
    // The two fades overlap: the case is gone at 0.4 seconds, while the reel comes in from 0.28 to
    // 0.58. The spin begins once the reel is fully visible.
    if (since_ > 0.28f) reel_.SetAlpha(Clamp01((since_ - 0.28f) / 0.3f));
    if (since_ <= 0.58f) return;
    case_->SetActive(false);
    hint_->SetText("Нажмите, чтобы пропустить");
    Go(Spin);
}

void CaseOpening::Turn() {
    // The maximum only ever moves time forward, so a tap in the last moments does not throw the
    // reel back, and repeating this in later frames changes nothing.
    if (skip_) since_ = std::max(since_, SkippedTo);
    const float part = Clamp01(since_ / SpinDur);
    const int32_t card = reel_.Roll(part);
    // One tick for a change of card, even if several passed within a frame. The pitch sinks from
    // 1.32 to 0.92 as the reel slows.
    if (std::exchange(ticked_, card) != card) {
        sound_->SetPitch(0.92f + 0.4f * (1 - part));
        Play(CaseSfx::Tick(), 0.34f);
    }
    reel_.Shiver(1 - part, time_);
    if (part < 1) return;
    // The same source plays the sounds that follow, so the lowered pitch must not stay on it.
    sound_->SetPitch(1);
    Go(Reveal);
    BeginReveal();
}

void CaseOpening::BeginReveal() {
    const Color color = Tint();
    hint_->SetText("");
    reel_.Prepare(INT32_MAX);
    reel_.Reveal();
    Flash(color, tier_ >= LootCase::Legendary ? 0.8f : 0.5f);
    glowA_->SetColor(color.WithAlpha(0.55f));
    glowB_->SetColor(Lerp(color, White, 0.4f).WithAlpha(0.3f));
    for (auto& ray : rays_->Children()) ray->Get<Image>()->SetColor(color.WithAlpha(0.075f));
    // Grows with the tier: tier 0 throws 46 sparks at 420, tier 3 throws 124 at 870.
    bits_->Sparks(46 + 26 * tier_, reel_.Winner(), color, static_cast<float>(420 + 150 * tier_), White, 4);
    if (tier_ >= 2) paper_->Confetti(36 + 22 * tier_, color);
    if (tier_ >= LootCase::Legendary) Celebrate(color);
    Sfx::Win();
    // The inbox and the cases are asked for once the winner is on view.
    NetGame::PollInbox();
    CasesApp::Load();
}

void CaseOpening::Celebrate(Color color) {
    const bool mythic = tier_ == LootCase::Mythic;
    FireworksFx::Over(object(), "Salute")
        ->Show(Random::Shared().Range(1, 99'999), mythic ? 18 : 10, mythic ? 7 : 4.5f);
    Play(Celebration::Bang(), 0.8f);
    shake_ = 0.7f;
    punch_->SetText(mythic ? "МИФИЧЕСКАЯ!" : "ЛЕГЕНДАРНАЯ!");
    VGradient::On(punch_, Lerp(color, White, 0.6f), color);
    punch_->object().Add<Shadow>()->Set(Black.WithAlpha(0.8f), {0, -4});
    // The order matters: each call puts its object on top, so paper covers the words and sparks
    // cover both.
    punch_->object().MoveToLast();
    paper_->object().MoveToLast();
    bits_->object().MoveToLast();
}

void CaseOpening::Shake(float dt) {
    shake_ -= dt;
    // The swing shrinks from just under 10 to nothing in 0.7 seconds. In the last frame shake_
    // falls to zero or below, and the maximum then puts the stage exactly back in the middle.
    const float most = 14 * std::max(0.0f, shake_);
    stage_->rect.SetPosition({Any(-most, most), Any(-most, most)});
}

void CaseOpening::Shout() {
    // After a tenth of a second the word shrinks from 2.3 to its normal size within 0.4 seconds,
    // then pulses gently. It is fully opaque halfway through.
    const float come = Clamp01((since_ - 0.1f) / 0.4f);
    punch_->object().rect.SetScale(come < 1 ? 2.3f - 1.3f * Ease::OutCubic(come)
                                            : 1 + 0.03f * std::sin(3 * time_));
    punch_->SetColor(White.WithAlpha(Clamp01(2 * come)));
}

void CaseOpening::Rejoice(float dt) {
    if (shake_ > 0) Shake(dt);
    if (tier_ >= LootCase::Legendary) Shout();
    if (tier_ >= 2 && Chance(5, dt))
        bits_->Spark({Any(-size_.x / 2, size_.x / 2), Any(-200, 300)}, Tint(), 120);
    // The result comes in between 1 and 1.45 seconds; at 1.225 it is half there.
    const float come = Clamp01((since_ - 1) / 0.45f);
    if (come < 1 || !resultFade_) reel_.Beat(time_, since_);
    if (since_ <= 1) return;
    // Built in the first frame that needs it. BuildResult must leave both result_ and resultFade_
    // set, as the lines below use them unchecked.
    if (!result_) BuildResult();
    // Full alpha ends this work and is also the sign for OnUpdate to stop renewing the quiet.
    if (resultFade_->Alpha() >= 1) return;
    resultFade_->SetAlpha(come);
    reel_.GiveWay(come);
    result_->rect.SetScale(0.6f + 0.4f * Ease::OutBack(come, 1.4f));
}
