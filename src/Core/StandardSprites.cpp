// The white panels, rings, glows and status glyphs of Art, and its gradients.
#include "Core/Art.h"

using Engine::Clamp01;
using Engine::Color;
using Engine::Edges;
using Engine::Lerp;
using Engine::SpritePtr;
using Engine::White;

namespace {

// On a picture 132 wide this leaves 132 - 2 * 65 = 2 pixels between the left and the right edge,
// and as many between top and bottom.
constexpr Edges Rounded{65, 65, 65, 65};

// The shape function gives 0 for every pixel, so the form comes from the ink's alpha alone. It
// falls from the box outwards and reaches 0 at 56 pixels, where 96 + 40 + 56 = 192 is the rim of
// the picture. Halfway, at 28, it is 0.5 cubed, or 0.125.
void PaintShadow(Painter& p, Color c) {
    auto ink = [c](float x, float y) {
        float a = Clamp01(1 - Painter::SdBox(x, y, 96, 96, 40, 40, 30) / 56);
        return c.WithAlpha(a * a * a);
    };
    p.Fill([](float, float) { return 0.0f; }, ink, 0, 0, 192, 192);
}

// With a radius of 0 the distance is that from the centre: 32 pixels out the alpha is 0.5 squared,
// or 0.25, and at the rim it is 0.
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
        // The centre rises with the half height, so all bars stand on y = 3. The tallest ends at
        // 25 + 22 = 47, just inside the 48 rows.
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

struct Standard {
    std::string_view key;
    int32_t w, h;
    // A plain function pointer: the lambdas in the table convert to it because they capture
    // nothing.
    void (*paint)(Painter& p);
    Edges border;
};

// The methods of Art below spell these keys again, and Sprite dereferences what StandardPicture
// finds, so both spellings must agree.
constexpr Standard Standards[] = {
    {"rr", 132, 132, [](Painter& p) { p.Box(66, 66, 66, 66, Art::RoundPx, White); }, Rounded},
    {"rb", 132, 132, [](Painter& p) { p.BoxOutline(66, 66, 64.5f, 64.5f, 62.5f, 3.2f, White); }, Rounded},
    {"circle", 256, 256, [](Painter& p) { p.Circle(128, 128, 127, White); }, {}},
    {"circleb", 256, 256, [](Painter& p) { p.Ring(128, 128, 124, 5, White); }, {}},
    {"ringT", 256, 256, [](Painter& p) { p.Ring(128, 128, 112, 26, White); }, {}},
    {"shadow", 192, 192, [](Painter& p) { PaintShadow(p, Engine::Black); }, {95, 95, 95, 95}},
    {"halo", 192, 192, [](Painter& p) { PaintShadow(p, White); }, {95, 95, 95, 95}},
    {"glow", 128, 128, PaintGlow, {}},
    {"signal", 72, 48, PaintSignal, {}},
    {"wifi", 68, 50, PaintWifi, {}},
    {"battery", 100, 48, PaintBattery, {}},
    {"batfill", 64, 32, [](Painter& p) { p.Box(32, 16, 31, 15, 6, White); }, {8, 8, 8, 8}},
    {"star", 64, 64, [](Painter& p) { p.Poly(Painter::StarPoints(32, 31, 30, 13), White, 2); }, {}},
};

// The first colour lies on top, on the left or towards the upper right.
struct TwoColours {
    std::string_view prefix;
    int32_t w, h;
    void (*paint)(Painter& p, Color a, Color b);
    Edges border;
};

void PaintRows(Painter& p, Color top, Color bottom) {
    // The divisor 4 is the width that the table gives this picture: i / 4 is the row, from 0 at
    // the bottom to 127 at the top.
    for (size_t i = 0; i < p.Px.size(); i++) p.Px[i] = Lerp(bottom, top, float(i / 4) / 127);
}
void PaintColumns(Painter& p, Color left, Color right) {
    // Here 128 is the width, and i % 128 the column.
    for (size_t i = 0; i < p.Px.size(); i++) p.Px[i] = Lerp(left, right, float(i % 128) / 127);
}
void PaintPanel(Painter& p, Color a, Color b) { p.BoxGrad(66, 66, 66, 66, Art::RoundPx, a, b); }
void PaintDisc(Painter& p, Color a, Color b) {
    p.Fill([](float x, float y) { return Painter::SdCircle(x, y, 128, 128, 127); },
           [=](float x, float y) { return Lerp(b, a, (0.4f * x + 0.6f * y) / 256); }, 0, 0, 256, 256);
}

constexpr TwoColours Gradients[] = {
    {"g", 4, 128, PaintRows, {}},
    {"hg", 128, 4, PaintColumns, {}},
    {"rg", 132, 132, PaintPanel, Rounded},
    {"cg", 256, 256, PaintDisc, {}},
};

// The key is both the name in the cache and the recipe: StandardPicture reads the colours of a
// gradient back out of it.
SpritePtr Sprite(const std::string& key) {
    return Art::Cached(key, [&] { return Art::StandardPicture(key)->ToSprite(); });
}

// Each colour code has to be eight characters long, since StandardPicture splits the key by
// position.
SpritePtr Sprite(const char* prefix, Color a, Color b) {
    return Sprite(prefix + Art::ColorCode(a) + Art::ColorCode(b));
}

}  // namespace

SpritePtr Art::RoundRect() { return Sprite("rr"); }
SpritePtr Art::RoundBorder() { return Sprite("rb"); }
SpritePtr Art::Circle() { return Sprite("circle"); }
SpritePtr Art::CircleBorder() { return Sprite("circleb"); }
SpritePtr Art::RingThick() { return Sprite("ringT"); }
SpritePtr Art::Shadow() { return Sprite("shadow"); }
SpritePtr Art::Halo() { return Sprite("halo"); }
SpritePtr Art::Glow() { return Sprite("glow"); }
SpritePtr Art::Signal() { return Sprite("signal"); }
SpritePtr Art::Wifi() { return Sprite("wifi"); }
SpritePtr Art::Battery() { return Sprite("battery"); }
SpritePtr Art::BatteryFill() { return Sprite("batfill"); }
SpritePtr Art::Star() { return Sprite("star"); }

SpritePtr Art::Gradient(Color top, Color bottom) { return Sprite("g", top, bottom); }
SpritePtr Art::HGradient(Color left, Color right) { return Sprite("hg", left, right); }
SpritePtr Art::RoundGradient(Color a, Color b) { return Sprite("rg", a, b); }
SpritePtr Art::CircleGradient(Color a, Color b) { return Sprite("cg", a, b); }

std::vector<std::string> Art::StandardKeys() {
    std::vector<std::string> keys;
    for (const Standard& s : Standards) keys.emplace_back(s.key);
    for (const TwoColours& g : Gradients)
        keys.push_back(std::string(g.prefix) + "0A84FFFF5E5CE680");  // a sample
    return keys;
}

// For "hg0A84FFFF5E5CE680" no fixed key matches and "g" does not begin it; "hg" does, and 2 + 16
// is its length, so the colours are 0A84FFFF and 5E5CE680.
std::optional<Painting> Art::StandardPicture(std::string_view key) {
    for (const Standard& s : Standards)
        if (s.key == key) return Painting{s.w, s.h, s.paint, s.border};
    for (const TwoColours& g : Gradients) {
        if (key.size() != g.prefix.size() + 16 || !key.starts_with(g.prefix)) continue;
        Color a = H(key.substr(g.prefix.size(), 8)), b = H(key.substr(g.prefix.size() + 8));
        // Prefixless values are captured by copy, because the painting is used after this call has
        // ended.
        return Painting{g.w, g.h, [paint = g.paint, a, b](Painter& p) { paint(p, a, b); }, g.border};
    }
    return std::nullopt;
}
