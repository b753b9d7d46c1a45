/*
 * Draws a crowd of drifting flakes as one mesh. OnUpdate fades the whole show in or out as falls()
 * answers, moves the flakes and marks the mesh; Fill then turns them into quads, adding the sway
 * and glimmer, which are not stored. The flakes are made once from look, when the area first has a
 * size, and a flake that leaves is placed anew instead of being replaced.
 */
#include "UI/Motion/Snow.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Object.h"
#include "Engine/Random.h"
#include "UI/U.h"

using namespace Engine;

namespace {

float Any(Snow::Span span) { return Random::Shared().Range(span.from, span.to); }
float At(Snow::Span span, float share) { return Lerp(span.from, span.to, share); }

}  // namespace

void Snow::OnCreate() {
    U::Isolate(object());
    U::NoLayout(object());
}

void Snow::Place(Flake& flake, bool anywhere) const {
    const Vec2 half = object().rect.Size() * 0.5f;
    flake.x = look.across * Any({-half.x, half.x});
    // Falling flakes come in above the upper edge, rising ones below the lower.
    flake.y = anywhere ? Any({-half.y, half.y}) : (half.y + look.beyond) * (look.rises ? -1 : 1);
    flake.sway = Any(look.sway);
    flake.swing = Any(look.swing);
    flake.phase = Any({0, 6.28f});
}

float Snow::Glow(float y) const {
    const float height = object().rect.Height();
    // Half a sine over the height: 0 at both edges and 1 in the middle.
    return look.rises ? std::sin(3.1416f * Clamp01(y / height + 0.5f)) : 1;
}

void Snow::Begin() {
    for (int i = 0; i < look.flakes; ++i) {
        // One share for all three spans ties them together: 0.5 gives size 3.75, opacity 0.135 and
        // speed 18 with the usual look.
        const float share = Any({0, 1});
        Flake flake{At(look.size, share), At(look.alpha, share), At(look.speed, share)};
        Place(flake, true);
        flakes_.push_back(flake);
    }
}

void Snow::OnUpdate() {
    const float wanted = falls() ? 1 : 0, step = 2 * Clock::Delta();
    // The fade takes half a second each way.
    const float before = std::exchange(
        shown_, wanted > shown_ ? std::min(wanted, shown_ + step) : std::max(wanted, shown_ - step));
    // The frame in which shown_ reaches 0 still goes on to the end, to draw the flakes once with
    // no opacity; the pace must not hold that frame back either.
    if (before <= 0 && shown_ <= 0) return;
    if (shown_ > 0 && !pace_.Due()) return;
    if (object().rect.Height() <= 0) return;  // not laid out yet
    if (flakes_.empty()) Begin();
    constexpr double longest = 0.1;  // after a pause they go on where they were
    // Measured from the last move, not the last frame, because the pace leaves frames out.
    const auto passed =
        static_cast<float>(std::min(longest, Clock::Now() - std::exchange(last_, Clock::Now())));
    for (auto& flake : flakes_) {
        flake.y += passed * (look.rises ? flake.speed : -flake.speed);
        // A negative beyond lets flakes start inside the area, but they still have to reach its
        // edge before they go.
        if ((look.rises ? -flake.y : flake.y) < -object().rect.Height() / 2 - std::max(0.0f, look.beyond))
            Place(flake, false);
    }
    MarkMesh();
}

void Snow::Fill(VertexList& list) {
    const Vec2 middle = object().rect.Local().Center();
    const auto now = static_cast<float>(Clock::Now());
    for (auto& flake : flakes_) {
        const float x = flake.x + flake.sway * std::sin(flake.swing * now + flake.phase);
        // With a glimmer of 0.2 the light swings between 0.6 and 1.
        const float shine = 1 - look.glimmer + look.glimmer * std::sin(look.pulse * now + flake.phase);
        const Color color = (&flake - flakes_.data()) % 3 == 0 ? look.seldom : look.often;
        list.AddQuad(
            {middle.x + x - flake.size / 2, middle.y + flake.y - flake.size / 2, flake.size, flake.size},
            color.WithAlpha(flake.alpha * shine * shown_ * Glow(flake.y)));
    }
}

SpritePtr Snow::Picture() const { return look.soft ? Art::Glow() : Art::Circle(); }
TexturePtr Snow::GetTexture() const { return Picture()->texture; }

Box Snow::TextureBox() const {
    const auto sprite = Picture();
    const auto w = static_cast<float>(sprite->texture->Width()),
               h = static_cast<float>(sprite->texture->Height());
    // The sprite's box in pixels becomes shares of its texture, from 0 to 1.
    return {sprite->box.x / w, sprite->box.y / h, sprite->box.w / w, sprite->box.h / h};
}
