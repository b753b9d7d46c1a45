/*
 * Animates adverts: a glow whose opacity swings and now and then drops for a moment, and a nudge
 * that moves a thing sideways from its place of rest. Random phases keep several of them from
 * moving in step.
 */
#include "UI/Chat/NeonGlow.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "UI/U.h"

using namespace Engine;

void NeonBreath::OnCreate() {
    if (auto graphic = object().Get<Graphic>()) alpha_ = graphic->GetColor().a;
    phase_ = Game::R.Range(0.0f, 6.0f);
    nextFlicker_ = Clock::Now() + Game::R.Range(3.0f, 9.0f);
}

void NeonBreath::OnUpdate() {
    constexpr float step = 0.066f;
    waited_ += Clock::Delta();
    auto graphic = object().Get<Graphic>();
    // Time goes on adding up while the graphic is culled, so it changes at once when it is seen
    // again.
    if (waited_ < step || !graphic || graphic->Culled()) return;
    waited_ = 0;
    const double now = Clock::Now();
    if (now >= nextFlicker_) {
        flickerUntil_ = now + 0.1;
        nextFlicker_ = now + Game::R.Range(4.0f, 11.0f);
    }
    // Swings between 0.5 and 1 of the first opacity; a flicker holds it at 0.5 for a tenth of a
    // second.
    const float breath = 0.75f + 0.25f * static_cast<float>(std::sin(2.4 * now + phase_));
    graphic->SetColor(graphic->GetColor().WithAlpha(alpha_ * (now < flickerUntil_ ? 0.5f : breath)));
}

void NeonNudge::OnStart() {
    rest_ = object().rect.Position();
    phase_ = Game::R.Range(0.0f, 6.0f);
    U::Isolate(object());
}

void NeonNudge::OnUpdate() {
    if (!pace_.Due()) return;
    const auto push = static_cast<float>(std::sin(3.4 * Clock::Now() + phase_));
    object().rect.SetPosition(rest_ + Vec2{4 * std::max(0.0f, push), 0});
}
