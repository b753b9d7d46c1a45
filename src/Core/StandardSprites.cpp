// The white panels, rings, glows and status glyphs of Art, and its gradients.
#include <array>

#include "Core/Art.h"

using Engine::Clamp01;
using Engine::Color;
using Engine::Edges;
using Engine::Lerp;
using Engine::SpritePtr;
using Engine::White;

namespace {

constexpr Edges RoundedBorder{65, 65, 65, 65};

void PaintShadow(Painter& p) {
    auto ink = [](float x, float y) {
        float a = Clamp01(1 - Painter::SdBox(x, y, 96, 96, 40, 40, 30) / 56);
        return Color{0, 0, 0, a * a * a};
    };
    p.Fill([](float, float) { return 0.0f; }, ink, 0, 0, 192, 192);
}

void PaintGlow(Painter& p) {
    auto ink = [](float x, float y) {
        float a = Clamp01(1 - Painter::SdCircle(x, y, 64, 64, 0) / 64);
        return White.WithAlpha(a * a);
    };
    p.Fill([](float, float) { return 0.0f; }, ink, 0, 0, 128, 128);
}

void PaintSignal(Painter& p) {
    float x = 8;
    for (float half : {7.0f, 12.0f, 17.0f, 22.0f}) {
        p.Box(x, half + 3, 6, half, 2.5f, White);
        x += 18;
    }
}

void PaintWifi(Painter& p) {
    p.Arc(34, 6, 40, 7, 45, 135, White);
    p.Arc(34, 6, 25, 7, 45, 135, White);
    p.Circle(34, 9, 6.5f, White);
}

void PaintBattery(Painter& p) {
    p.BoxOutline(45, 24, 39, 19, 10, 3.6f, White.WithAlpha(0.5f));
    p.Box(94, 24, 3.5f, 8, 3, White.WithAlpha(0.5f));
}

}  // namespace

SpritePtr Art::RoundRect() {
    return Painted(
        "rr", 132, 132, [](Painter& p) { p.Box(66, 66, 66, 66, RoundPx, White); }, RoundedBorder);
}
SpritePtr Art::RoundBorder() {
    return Painted(
        "rb", 132, 132, [](Painter& p) { p.BoxOutline(66, 66, 64.5f, 64.5f, 62.5f, 3.2f, White); },
        RoundedBorder);
}
SpritePtr Art::Circle() {
    return Painted("circle", 256, 256, [](Painter& p) { p.Circle(128, 128, 127, White); });
}
SpritePtr Art::CircleBorder() {
    return Painted("circleb", 256, 256, [](Painter& p) { p.Ring(128, 128, 124, 5, White); });
}
SpritePtr Art::RingThick() {
    return Painted("ringT", 256, 256, [](Painter& p) { p.Ring(128, 128, 112, 26, White); });
}
SpritePtr Art::Shadow() { return Painted("shadow", 192, 192, PaintShadow, {95, 95, 95, 95}); }
SpritePtr Art::Glow() { return Painted("glow", 128, 128, PaintGlow); }
SpritePtr Art::Signal() { return Painted("signal", 72, 48, PaintSignal); }
SpritePtr Art::Wifi() { return Painted("wifi", 68, 50, PaintWifi); }
SpritePtr Art::Battery() { return Painted("battery", 100, 48, PaintBattery); }
SpritePtr Art::BatteryFill() {
    return Painted("batfill", 64, 32, [](Painter& p) { p.Box(32, 16, 31, 15, 6, White); }, {8, 8, 8, 8});
}
SpritePtr Art::Star() {
    return Painted("star", 64, 64, [](Painter& p) { p.Poly(Painter::StarPoints(32, 31, 30, 13), White, 2); });
}

SpritePtr Art::Gradient(Color top, Color bottom) {
    return Painted("g" + ColorCode(top) + ColorCode(bottom), 4, 128, [=](Painter& p) {
        for (size_t i = 0; i < p.Px.size(); i++) p.Px[i] = Lerp(bottom, top, float(i / 4) / 127);
    });
}
SpritePtr Art::HGradient(Color left, Color right) {
    return Painted("hg" + ColorCode(left) + ColorCode(right), 128, 4, [=](Painter& p) {
        for (size_t i = 0; i < p.Px.size(); i++) p.Px[i] = Lerp(left, right, float(i % 128) / 127);
    });
}
SpritePtr Art::RoundGradient(Color a, Color b) {
    return Painted(
        "rg" + ColorCode(a) + ColorCode(b), 132, 132,
        [=](Painter& p) { p.BoxGrad(66, 66, 66, 66, RoundPx, a, b); }, RoundedBorder);
}
SpritePtr Art::CircleGradient(Color a, Color b) {
    return Painted("cg" + ColorCode(a) + ColorCode(b), 256, 256, [=](Painter& p) {
        p.Fill([](float x, float y) { return Painter::SdCircle(x, y, 128, 128, 127); },
               [=](float x, float y) { return Lerp(b, a, (0.4f * x + 0.6f * y) / 256); }, 0, 0, 256, 256);
    });
}
