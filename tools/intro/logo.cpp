/*
 * Paints a square emblem from the line drawing of CarFront, pixel by pixel. The background and two
 * soft blobs come first, then the glowing outline, then the lamps over it, and the rim and the box
 * mask last. Distances are measured in the car's units and scaled to the emblem's pixels.
 */
#include <cmath>

#include "Core/Painter.h"
#include "film.h"

namespace Film {
namespace {

constexpr int Size = 512;
constexpr float Middle = Size / 2.0f, Scale = 0.68f;

// Lines that shine into the air around them.
void Shine(Painter& p, const std::vector<Line>& lines, float radius, Engine::Color core, Engine::Color air) {
    for (int32_t i = 0; i < Size * Size; i++) {
        // The 36 puts the car's origin near row 220 instead of 256.
        const float x = float(i % Size) + 0.5f - Middle, y = float(i / Size) + 0.5f - Middle + 36;
        // Without the floor of -0.5 the glow's weight would grow past 1 inside thick lines; with
        // it, it stays below 0.9.
        const float away = std::max(Scale * Distance(lines, {x / Scale, y / Scale}) - radius, -0.5f);
        p.Blend(i, air, 0.55f * std::exp(-away / 7) + 0.3f * std::exp(-away / 30));
        p.Blend(i, core, Engine::Clamp01(0.5f - away));
    }
}

}  // namespace

Engine::Pixels PaintLogo() {
    auto hex = Painter::Hex;
    Painter p(Size, Size);
    p.BoxGrad(Middle, Middle, Middle, Middle, 0, hex("#7A2E14"), hex("#0B0809"));
    p.SoftBlob(Middle, Middle + 10, 290, hex("#FF7A2E"));
    p.SoftBlob(Middle, Middle + 10, 170, hex("#FFC27A"));
    const CarFront car;
    Shine(p, car.outline, 4, hex("#FFE3C4"), hex("#FF8A3D"));
    Shine(p, car.lamps, 7, Engine::White, hex("#CFE2FF"));
    p.BoxOutline(Middle, Middle, Middle - 3, Middle - 3, 115, 5, Engine::White.WithAlpha(0.16f));
    p.KeepBox(Middle, Middle, Middle - 1, Middle - 1, 116);
    return p.ToPixels();
}

}  // namespace Film
