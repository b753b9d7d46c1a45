// CaseArt: the pieces that every page about loot cases is made of: the case itself, a car's picture, a panel
// with a glow, and light that crosses it.
#pragma once
#include "Game/Cases/LootCase.h"
#include "UI/U.h"

namespace CaseArt {

Color TierColor(int32_t tier);

// The case, centred in its parent and so many units wide; its height follows.
constexpr float Aspect = 2.02f;
Ref<Engine::Image> CaseImage(ObjectArg parent, float w, std::string_view name = "Case");
// The model's picture, cut to w × h. None of these takes touches.
ObjectRef CarPic(ObjectArg parent, int32_t model, float w, float h, std::string_view name = "Pic");

// Panels cut their content to their shape. `h`: what they ask of a layout; 0 = the caller places them.
ObjectRef Rounded(ObjectArg parent, std::string_view name, Color top, Color bottom, float radius,
                  float h = 0);
ObjectRef Panel(ObjectArg parent, std::string_view name, Color color, float radius, float h, float border);
// A soft light, placed as U::Place does it
ObjectRef Glow(ObjectArg parent, Color color, float ax, float ay, Vec2 place, Vec2 size);
ObjectRef Span(ObjectArg rt, float left, float right, float y,
               float h);  // across the parent, from its middle

// A bar of light that crosses its parent again and again: from `from` to `to` in `takes` seconds.
struct Sweep {
    float width, height, alpha, tilt;
    float every, takes, from, to;
    float delay = 0;
};
void Shine(ObjectArg parent, const Sweep& sweep);

}  // namespace CaseArt
