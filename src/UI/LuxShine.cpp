/*
 * Sends a slanted band of light across its object by the clock. OnStart builds the band from two
 * mirrored gradients, and OnUpdate places it from the time alone.
 */
#include "UI/LuxShine.h"

#include <cmath>

#include "Engine/Clock.h"
#include "UI/U.h"

using namespace Engine;

static constexpr float Beyond = 220;  // how far outside the area the band starts and ends

void LuxShine::OnStart() {
    U::Isolate(object());
    U::NoLayout(object());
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
    if (part < 0) part += 1;
    // The first 40% of a period is the crossing; the clamp then holds the band outside.
    float x = (object().rect.Width() + 2 * Beyond) * Clamp01(part / 0.4f) - Beyond;
    // While it rests there the position is left alone, so nothing needs redrawing.
    if (x == x_) return;
    x_ = x;
    band_->rect.SetPosition({x, 0});
}
