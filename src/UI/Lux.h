// Lux: the metal skin. Rims that look like polished metal around dark faces, from a preset of six colours.
#pragma once
#include <array>
#include <functional>
#include <string>
#include <vector>

#include "Core/Painter.h"
#include "UI/U.h"

class Ui;

struct LuxMetal {
    std::array<Color, 4> stops;  // lo, mid, hi, top: the metal from its lower to its upper edge
    Color lo, mid, hi, top;
    Color inTop;  // of dark inner faces
    Color ink;    // text on solid metal
    static constexpr std::array<float, 4> At{0, 0.42f, 0.84f, 1};

    LuxMetal(std::string_view lo, std::string_view mid, std::string_view hi, std::string_view top,
             std::string_view inTop, std::string_view ink);
    static const LuxMetal Gold, Platinum, Chrome, Copper, Crimson, Gunmetal, Acid, Sapphire, Taxi, Champagne,
        Emerald, Teal, Amethyst, Ember;
};

namespace Lux {

Ref<Engine::Image> Grad(ObjectArg p, Color top, Color bottom, float radius, std::string_view name);
Ref<Engine::Image> Metal(ObjectArg p, const LuxMetal& m, float radius, std::string_view name = "Metal",
                         bool horizontal = false);
Ref<Engine::Image> Hairline(ObjectArg p, const LuxMetal& m, float radius, float inset, float alpha);
Ref<Engine::Image> Emblem(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim = 1,
                          MaybeColor iconColor = {});
Ref<Engine::Image> EmblemLE(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim = 1,
                            MaybeColor iconColor = {});
void Abs(ObjectArg rt, float ax0, float ay0, float ax1, float ay1, float l, float b, float r, float t);
inline void NoLayout(ObjectArg c) { U::NoLayout(c); }
std::string Track(std::string_view s);  // spaced capitals
void SegmentsAnim(Ui& ui, const std::vector<std::string>& items, int selected, const LuxMetal& m,
                  std::function<void(int)> onPick, float h = 40);

}  // namespace Lux
