/*
 * Moves and fades the skin's decorations by the clock. The components prepare their object in
 * OnStart, and OnUpdate works out position, size or alpha from the current time instead of adding
 * up steps, so a late frame causes no drift. LuxShineHost has no update: it makes a clipped child
 * and leaves the work to a LuxShine there.
 */
#include "UI/Lux/LuxEffects.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "UI/U.h"

using namespace Engine;

static float Wave(double angle) { return static_cast<float>(std::sin(angle)); }

// LuxShine

static constexpr float Beyond = 220;  // how far outside the area the band starts and ends

void LuxShine::OnStart() {
    U::Isolate(object());
    U::NoLayout(object());
    // The tint's own colour at zero alpha, so the band fades out without shifting in hue.
    Color none = tint.WithAlpha(0);
    auto band = U::Sprite(object(), Art::HGradient(none, tint), {}, "Band", false);
    band_ = U::Place(band, 0, 0.5f, -Beyond, 0, 70, 900);
    band_->rect.SetPivot({0.5f, 0.5f});
    band_->rect.SetRotation(-24);
    auto second = U::Sprite(band, Art::HGradient(tint, none), {}, "Band2", false);
    second->object().rect.SetAnchors({1, 0}, {1, 1});
    second->object().rect.SetPivot({0, 0.5f});
    second->object().rect.SetOffsets({0, 0}, {70, 0});
    x_ = -Beyond;
}

void LuxShine::OnUpdate() {
    if (!band_) return;
    auto part = static_cast<float>(std::fmod(Clock::Now() - delay, period) / period);
    // Before the delay has passed fmod gives a negative rest: one second early with a period of
    // 4.5 is -0.22, which becomes 0.78, a moment of rest.
    if (part < 0) part += 1;
    // The crossing takes the first 40% of a period, then the clamp holds the band past the far
    // side. Over a width of 300 it runs from -220 to 520.
    float x = (object().rect.Width() + 2 * Beyond) * Clamp01(part / 0.4f) - Beyond;
    if (x == x_) return;
    x_ = x;
    band_->rect.SetPosition({x, 0});
}

void LuxShineHost::OnStart() {
    object().GetOrAdd<RectClip>();
    auto shine = U::Stretch(U::New("Shine", object()), 4, 4, 4, 4)->Add<LuxShine>();
    shine->delay = delay;
    shine->period = period;
}

// LuxBreath and LuxPulse

void LuxBreath::OnStart() { U::Isolate(object()); }

void LuxBreath::OnUpdate() {
    if (pace_.Due()) object().rect.SetScale(1 + amount * Wave(Clock::Now() * speed));
}

void LuxPulse::OnStart() {
    // A random start within nearly a full turn keeps several pulses from beating together.
    phase_ = Random::Shared().Range(0.0f, 1.0f) * 6;
    U::Isolate(object());
}

void LuxPulse::OnUpdate() {
    if (pace_.Due()) object().rect.SetScale(1 + amount * std::max(0.0f, Wave(2.6 * Clock::Now() + phase_)));
}

// An object switched off in mid-swell would otherwise keep its enlarged size.
void LuxPulse::OnDisable() { object().rect.SetScale(1); }

// LuxBlink and LuxSiren

void LuxBlink::OnStart() {
    if (auto graphic = object().Get<Graphic>()) alpha_ = graphic->GetColor().a;
    U::Isolate(object());
}

void LuxBlink::OnUpdate() {
    auto graphic = object().Get<Graphic>();
    if (!graphic) return;
    float part = 0.35f + 0.65f * std::abs(Wave(2.2 * Clock::Now()));
    // Scales the alpha found at the start, not the current one, which would shrink further with
    // every frame.
    graphic->SetColor(graphic->GetColor().WithAlpha(alpha_ * part));
}

void LuxSiren::OnStart() {
    U::Isolate(red);
    U::Isolate(blue);
}

void LuxSiren::OnUpdate() {
    auto shine = [this](Ref<Graphic> light, double phase) {
        if (!light) return;
        float glow = std::max(0.0f, Wave(Clock::Now() * speed + phase));
        light->SetColor(light->GetColor().WithAlpha(glow * glow * max));
    };
    shine(red, 0);
    // Half a turn later, so one sine is below zero and cut off while the other is above.
    shine(blue, M_PI);
}
