/*
 * Moves a fixed set of streaks sideways over the area, some to the left and some to the right. The
 * streaks are made in the first frame in which the area has a size, because their places are drawn
 * from it. After that OnUpdate shifts them by the frame time and hands a streak that has wholly
 * left the area back to PlaceTrail, which lets it in again from the side it came from.
 */
#include "UI/Motion/LightTrails.h"

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "UI/U.h"

using namespace Engine;

static constexpr Color Palette[] = {
    {0.55f, 0.9f, 1, 0.16f}, {1, 1, 1, 0.1f}, {1, 0.35f, 0.3f, 0.12f}, {1, 0.75f, 0.4f, 0.1f}};
static constexpr float Beyond = 20;  // how far outside the area trails come and go

void LightTrails::OnStart() {
    U::Isolate(object());
    U::NoLayout(object());
}

void LightTrails::AddTrails() {
    auto& random = Random::Shared();
    for (int i = 0; i < 14; i++) {
        Color c = Palette[i % 4];
        bool leftwards = i % 3 == 2;
        Trail trail{.speed = random.Range(60.0f, 160.0f) * (leftwards ? -1.0f : 1.0f),
                    .length = random.Range(120.0f, 320.0f)};
        auto streak = U::Sprite(object(), Art::HGradient(c.WithAlpha(0), c), {}, "Trail", false);
        trail.object = &streak->object();
        Rect& rect = trail.object->rect;
        rect.SetAnchors({0, 0.5f}, {0, 0.5f});
        rect.SetPivot({1, 0.5f});
        rect.SetSizeDelta({trail.length, i % 4 == 0 ? 2 : 1.2f});
        // Mirrored about its pivot, the bright end, so that the tail lies to the right of x.
        if (leftwards) rect.SetScale({-1, 1});
        PlaceTrail(trail, true);
        trails_.push_back(trail);
    }
}

void LightTrails::PlaceTrail(Trail& trail, bool anywhere) const {
    auto& random = Random::Shared();
    float w = object().rect.Width(), h = object().rect.Height();
    trail.y = random.Range(-0.45f, 0.45f) * h;
    trail.x = anywhere ? random.Range(0.0f, 1.0f) * w : trail.speed > 0 ? -Beyond : w + Beyond;
}

void LightTrails::OnUpdate() {
    float w = object().rect.Width();
    if (w <= 0 || object().rect.Height() <= 0) return;  // not laid out yet
    if (trails_.empty()) AddTrails();
    for (auto& trail : trails_) {
        trail.x += Clock::Delta() * trail.speed;
        // The tail decides, not the bright end: a streak 200 long going right in an area 400 wide
        // comes back once x passes 620.
        bool gone = trail.speed > 0 ? trail.x - trail.length > w + Beyond : trail.x + trail.length < -Beyond;
        if (gone) PlaceTrail(trail, false);
        trail.object->rect.SetPosition({trail.x, trail.y});
    }
}
