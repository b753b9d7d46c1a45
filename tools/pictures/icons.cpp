// App icons that are finer than those the game paints itself.
#include "Core/AppIcons/Designs.h"
#include "pictures.h"

using namespace AppIcons;

namespace {

// One index walks both pictures, so the layer needs the width and height of p. Each pixel's own
// alpha is its weight.
void Over(Painter& p, const Painter& layer) {
    for (size_t i = 0; i < p.Px.size(); i++) p.Blend(int32_t(i), layer.Px[i], layer.Px[i].a);
}

// An open-ended wrench: what is cut out of it shows the background.
void PaintWrench(Painter& p, Color) {
    auto wrench = [](Color c, float shift) {
        // The cuts need a layer of their own: made straight in p, they would go through the
        // background as well. They come after the line and the circle, which they are to take a
        // piece from.
        Painter layer(192, 192);
        layer.Line(54 + shift, 54 - shift, 116 + shift, 116 - shift, 24, c);
        layer.Circle(126 + shift, 126 - shift, 33, c);
        layer.CutPoly({{129 + shift, 111 - shift},
                       {111 + shift, 129 - shift},
                       {155 + shift, 173 - shift},
                       {173 + shift, 155 - shift}},
                      3);
        layer.CutCircle(54 + shift, 54 - shift, 6);
        return layer;
    };
    // The shadow is the same shape, 3 pixels to the right and down. It goes first, so that the
    // white wrench covers most of it.
    Over(p, wrench(Black.WithAlpha(0.2f), 3));
    Over(p, wrench(White, 0));
}

void PaintGold(Painter& p, float x, float y, float w, float h, float round) {
    p.BoxGrad(x, y, w, h, round, H("#FFE9A8"), H("#C58A1E"));
}

// A treasure chest with light under its lid.
void PaintChest(Painter& p, Color) {
    p.SoftBlob(96, 104, 88, H("#7FB2FF", 0.45f));
    for (int i = 0; i < 7; i++) {
        // The rays run from 36 to 144 degrees; the fourth, at 36 + 54 = 90, stands upright, so the
        // fan is even on both sides.
        float angle = 36 + 18 * float(i);
        Art::Wedge(p, 96, 104, 20, 110, angle - 3.5f, angle + 3.5f, H("#FFE9A8", 0.09f));
    }
    p.Ellipse(96, 40, 62, 8, Black.WithAlpha(0.4f));
    p.PolyGrad({{48, 116}, {144, 116}, {138, 140}, {126, 148}, {66, 148}, {54, 140}}, H("#8FB6FF"),
               H("#2F5BD6"), 5);
    for (float x : {60.0f, 132.0f}) PaintGold(p, x, 131, 5, 21, 2);
    p.SoftBlob(96, 108, 40, H("#FFF1C8", 0.45f));
    p.Box(96, 107, 50, 4, 2, H("#FFF6D6"));
    // The front reaches from 43 up to 105 and the lid starts at 116. The glow is painted before
    // the front, so it shines out of the gap.
    p.BoxGrad(96, 74, 56, 31, 7, H("#4A78EE"), H("#182A7C"));
    p.Box(96, 103, 55, 1.2f, 1, White.WithAlpha(0.5f));
    for (float x : {60.0f, 132.0f}) PaintGold(p, x, 74, 5, 31, 2);
    PaintGold(p, 96, 47, 56, 4, 2);
    p.Box(96, 88, 15, 17, 5, Black.WithAlpha(0.3f));
    PaintGold(p, 96, 90, 14, 16, 5);
    p.Poly(Painter::StarPoints(96, 90, 9, 4), H("#7A4A06"), 0.5f);
    Art::Sparkle(p, 156, 150, 10, H("#FFF1B8"));
    Art::Sparkle(p, 36, 142, 7, H("#FFF1B8"));
}

Painter Framed(std::string_view top, std::string_view bottom, Design* picture) {
    Painter p(192, 192);
    PaintFramed(p, H(top), H(bottom), true, picture, White);
    return p;
}

}  // namespace

Painter PaintServiceIcon() { return Framed("#FF5A4E", "#B3140C", PaintWrench); }
Painter PaintCasesIcon() { return Framed("#1E4FD8", "#050A1C", PaintChest); }
