// Houses, maps and the ways between them.
#include "Core/AppIcons/Designs.h"

// A house with a door, two windows and a chimney.
void AppIcons::RealEstate(Painter& p, Color) {
    Color blue = H("#1F7BFF");
    p.Poly({{38, 98}, {96, 150}, {154, 98}}, White, 6);
    p.Box(96, 70, 44, 34, 6, White);
    p.Box(96, 58, 12, 22, 3, blue);
    p.Box(72, 82, 8, 8, 2, blue);
    p.Box(120, 82, 8, 8, 2, blue);
    p.Box(132, 128, 7, 16, 2, White);
}

// A tower beside a house.
void AppIcons::Estate(Painter& p, Color) {
    Color window{0.42f, 0.25f, 0.02f, 0.85f};
    p.Ellipse(96, 34, 50, 7, Black.WithAlpha(0.22f));
    p.Box(74, 96, 24, 58, 4, White);
    for (float y : {134.0f, 114.0f, 94.0f, 74.0f, 54.0f})
        for (float x : {64.0f, 84.0f}) p.Box(x, y, 5, 6, 1.5f, window);
    p.Box(128, 70, 30, 32, 3, White.WithAlpha(0.92f));
    p.Poly({{94, 100}, {128, 124}, {162, 100}}, White, 2);
    p.Box(128, 56, 12, 18, 2, window);
}

// A route from a start ring to a pin.
void AppIcons::Logistic(Painter& p, Color) {
    Color blue = H("#2B2F9E");
    p.PolyLine({{54, 58}, {80, 84}, {110, 78}, {132, 112}}, 9, White.WithAlpha(0.85f));
    p.Circle(54, 58, 14, White);
    p.Circle(54, 58, 6, blue);
    p.Circle(136, 128, 22, White);
    p.Poly({{118, 120}, {136, 92}, {154, 120}}, White, 2);
    p.Circle(136, 128, 9, blue);
}

// Streets and a pin.
void AppIcons::Maps(Painter& p, Color) {
    Color red = H("#FF3B1F");
    p.Box(56, 140, 34, 28, 10, H("#C9E7B6"));
    p.Line(0, 92, 192, 120, 12, White);
    p.Line(70, 0, 116, 192, 12, White);
    p.Line(0, 40, 192, 56, 8, H("#FFE7A3"));
    p.Circle(112, 112, 32, red);
    p.Poly({{88, 96}, {112, 50}, {136, 96}}, red, 2);
    p.Circle(112, 112, 12, White);
}
