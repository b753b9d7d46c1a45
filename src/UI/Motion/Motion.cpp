/*
 * Small effects that change the scale, colour, position or fill of their own object. Those with an
 * end, such as Appear, CountUp and Flash, count their own time and rest when it is full. Most of
 * the endless ones take their state from the clock, so that a skipped frame costs them nothing.
 * SmoothFill stands apart: it follows a target which others set directly, and guesses where that
 * target is going.
 */
#include "UI/Motion/Motion.h"

#include <cmath>

#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Game/Fmt.h"
#include "UI/Motion/Ease.h"
#include "UI/U.h"

using namespace Engine;

bool Pace::Due() {
    waited_ += Clock::Delta();
    // At 60 frames a second two frames make 0.0333, so every second frame is due.
    if (waited_ < 0.033f) return false;
    waited_ = 0;
    return true;
}

// Appear

void Appear::OnCreate() {
    object().GetOrAdd<Group>();
    Show(0, fromScale);
}

void Appear::Show(float alpha, float scale) {
    if (auto group = object().Get<Group>()) group->SetAlpha(alpha);
    object().rect.SetScale(scale);
}

void Appear::OnUpdate() {
    t_ += Clock::Delta();
    // Until the delay has passed p stays 0, which keeps the object invisible but in its place.
    float p = Clamp01((t_ - delay) / duration), k = Ease::OutCubic(p);
    Show(k, fromScale + (1 - fromScale) * k);
    if (p >= 1) Remove();
}

// Switched off half way, the object is left fully visible and at full size.
void Appear::OnDisable() { Show(1, 1); }

// CountUp

void CountUp::OnCreate() { format = Fmt::Rub; }

void CountUp::Show() {
    if (auto text = object().Get<Text>()) text->SetText(format(static_cast<int64_t>(std::nearbyint(now_))));
}

void CountUp::Set(int64_t value, bool instant) {
    auto target = static_cast<double>(value);
    // The first value is shown at once, as there is nothing to roll from. Later a new target
    // starts from the number now on show, even in the middle of a roll, and the same target does
    // not start the roll again.
    if (instant || !started_) {
        started_ = true;
        t_ = 1;
        now_ = from_ = to_ = target;
        Show();
    } else if (std::abs(target - to_) >= 0.5) {
        from_ = now_;
        to_ = target;
        t_ = 0;
    }
}

void CountUp::StartFrom(int64_t from, int64_t to) {
    Set(from, true);
    to_ = static_cast<double>(to);
    t_ = 0;
}

void CountUp::OnUpdate() {
    if (t_ >= 1) return;
    t_ = std::min(1.0f, t_ + Clock::Delta() / dur);
    // Fast at first, then slow: at half the time 97% of the way is done. The last step takes to_
    // itself, so that no rounding is left in the final number.
    now_ = t_ < 1 ? from_ + (to_ - from_) * (1 - std::pow(1 - static_cast<double>(t_), 5)) : to_;
    Show();
}

// SmoothFill

// Guesses from the last changes of the target how fast it moves and how often it is set.
void SmoothFill::Watch(double now) {
    if (target != seen_) {
        auto gap = static_cast<float>(now - seenAt_);
        float rate = 0;
        // Only small steps at a believable pace teach the rate; a jump of a quarter or more, or
        // the first target seen, sets it to 0. A step from 0.20 to 0.25 after 0.5 s moves the
        // interval from 0.25 to 0.375 and gives a rate of 0.1 a second.
        if (seen_ >= 0 && std::abs(target - seen_) < 0.25f && gap > 0.04f && gap < 3) {
            interval_ += (gap - interval_) / 2;
            float latest = (target - seen_) / gap;
            rate = rate_ == 0 ? latest : rate_ + (latest - rate_) / 2;
        }
        seenAt_ = now;
        rate_ = rate;
        seen_ = target;
    }
    // Three intervals without a change mean that the target has come to rest.
    if (now - seenAt_ > 3 * interval_) rate_ = 0;
}

void SmoothFill::OnUpdate() {
    double now = Clock::Now();
    Watch(now);
    // The run ahead ends after 1.2 intervals: with a rate of 0.1 and an interval of 0.375 the fill
    // goes at most 0.045 past the target.
    float ahead = std::min(static_cast<float>(now - seenAt_), 1.2f * interval_);
    float goal = Clamp01(target + rate_ * ahead);
    // The exponent makes the glide equally fast at any frame rate; at 9 a second and 60 frames it
    // covers about 14% of the rest in a frame.
    value += (goal - value) * Clamp01(1 - std::exp(-Clock::Delta() * (rate_ == 0 ? 9.0f : 18.0f)));
    if (std::abs(value - goal) < 0.0005f) value = goal;
    if (std::abs(value - shown_) >= 0.0004f) Show();
}

void SmoothFill::StartFrom(float start) {
    value = start;
    Show();
}

void SmoothFill::Show() {
    shown_ = value;
    auto image = radial ? object().Get<Image>() : nullptr;
    if (image) return image->SetAmount(value);
    Rect& rect = object().rect;
    Vec2 lower = rect.OffsetMin();
    // The bar's right end is an anchor, a share of the parent's width, so it stays right when the
    // parent is resized.
    rect.SetAnchors(rect.AnchorMin(), {std::max(value, 0.0001f), 1});
    rect.SetOffsets(lower, {0, 0});
}

// Pulse

void Pulse::OnCreate() {
    if (auto graphic = object().Get<Graphic>()) alpha_ = graphic->GetColor().a;
}

void Pulse::OnStart() { U::Isolate(object()); }

void Pulse::OnUpdate() {
    if (!pace_.Due()) return;
    auto graphic = object().Get<Graphic>();
    if (!graphic || graphic->Culled()) return;
    // One breath takes 2 / speed seconds, about 0.9 at 2.2; at its widest the graphic keeps 40% of
    // its opacity.
    auto wave = static_cast<float>((std::sin(Clock::Now() * speed * M_PI) + 1) / 2);
    object().rect.SetScale(1 + wave * amount);
    graphic->SetColor(graphic->GetColor().WithAlpha(alpha_ * (1 - 0.6f * wave)));
}

// Shimmer and Holo

void Shimmer::OnStart() { U::Isolate(object()); }

void Shimmer::OnUpdate() {
    auto image = object().Get<TextureImage>();
    if (!image || image->Culled()) return;
    Box window = image->Window();
    window.x = static_cast<float>(std::fmod(-Clock::Now() * speed, 1));
    image->SetWindow(window);
}

void Holo::OnStart() { U::Isolate(object()); }

void Holo::OnUpdate() {
    auto image = object().Get<TextureImage>();
    if (!image || image->Culled()) return;
    Box window = image->Window();
    window.x = static_cast<float>(std::fmod(Clock::Now() * 0.18, 1));
    window.w = 0.6f;
    image->SetWindow(window);
    float wave = 0.75f + 0.25f * static_cast<float>(std::sin(1.7 * Clock::Now()));
    image->SetColor(image->GetColor().WithAlpha(alpha * wave));
}

// Spin

// It turns by the clock, so that a page which is built anew does not turn it back.
void Spin::OnStart() {
    U::Isolate(object());
    object().rect.SetRotation(static_cast<float>(std::fmod(speed * Clock::Now(), 360)));
}

void Spin::OnUpdate() {
    object().rect.SetRotation(std::fmod(object().rect.Rotation() + speed * Clock::Delta(), 360.0f));
}

// Float

void Float::OnStart() {
    rest_ = object().rect.Position();
    // Nearly a full turn of the sine, so that neighbours do not bob together.
    phase_ = Random::Shared().Range(0.0f, 1.0f) * 6;
    U::Isolate(object());
}

void Float::OnUpdate() {
    auto wave = static_cast<float>(std::sin(Clock::Now() * speed + phase_));
    object().rect.SetPosition(rest_ + Vec2{0, amp * wave});
}

// Flash

void Flash::OnCreate() {
    if (auto graphic = object().Get<Graphic>()) rest_ = graphic->GetColor();
}

void Flash::Go(Color color) {
    auto graphic = object().Get<Graphic>();
    if (!graphic) return;
    // Fired again during a flash, it keeps the old resting colour, since the present one is a
    // mixture.
    if (t_ >= 1) rest_ = graphic->GetColor();  // it may have changed since
    flash_ = color;
    t_ = 0;
    object().rect.SetScale(1.08f);
}

void Flash::OnUpdate() {
    auto graphic = t_ < 1 ? object().Get<Graphic>() : nullptr;
    if (!graphic) return;
    t_ = std::min(1.0f, t_ + Clock::Delta() / 0.6f);
    float k = Clamp01(Ease::OutCubic(t_));
    graphic->SetColor(Lerp(flash_, rest_, k));
    object().rect.SetScale(1.08f - 0.08f * k);
}
