/*
 * Paints a screen's ground in layers, from back to front: gradient, two glows, pattern and shade.
 * Back fixes that order and Draw picks the pattern; the pattern functions build on small helpers
 * that draw single lines. Whatever is hung straight on the given parent is taken out of its
 * layout, so these can be added to an object that arranges its children.
 */
#include "UI/LuxBack.h"

#include "UI/Motion.h"

using namespace Engine;

namespace Lux {
namespace {

ObjectRef Layer(ObjectArg p, std::string_view name) {
    auto layer = U::Stretch(U::New(name, p));
    // One exemption here covers all the lines inside, as the parent's layout sees just this layer.
    U::NoLayout(layer);
    return layer;
}

void Across(ObjectArg p, std::string_view name, float y, Color c) {
    U::TopStrip(U::Img(p, c, 0, name), y, 1);
}

void Upright(ObjectArg p, std::string_view name, float x, float w, Color c) {
    auto line = U::Img(p, c, 0, name);
    auto& rect = line->object().rect;
    rect.SetAnchors({0, 0}, {0, 1});
    rect.SetPivot({0, 0.5f});
    // Both anchors lie on the left edge, so x is the line's left side and w its width, while the
    // height follows the parent.
    rect.SetOffsets({x, 0}, {x + w, 0});
}

void Light(ObjectArg bg, std::string_view name, Color c, Vec2 anchor, Vec2 at, Vec2 size, float speed,
           float amount) {
    auto glow = U::Sprite(bg, Art::Glow(), c, name, false);
    U::Place(glow, anchor.x, anchor.y, at.x, at.y, size.x, size.y);
    U::NoLayout(glow);
    auto breath = glow->object().Add<Pulse>();
    breath->speed = speed;
    breath->amount = amount;
}

void Cover(ObjectArg bg, SpritePtr sprite, MaybeColor tint, std::string_view name) {
    auto cover = U::Sprite(bg, std::move(sprite), tint, name, false);
    U::Stretch(cover);
    U::NoLayout(cover);
}

void Diagonal(ObjectArg bg, Color c) {
    auto field = U::Place(U::New("Diag", bg), 0.5f, 0.5f, 0, 0, 1400, 1400);
    U::NoLayout(field);
    // Ribs draws upright lines only; the slant comes from turning the field that holds them.
    field->rect.SetRotation(32);
    Ribs(field, 26, c);
}

void Draw(ObjectArg bg, Pattern pattern, Color c) {
    // Without a default the compiler can warn when a new pattern has no case.
    switch (pattern) {
        case Pattern::Grid:
            return Grid(bg, 40, c);
        case Pattern::Lines:
            return Lines(bg, 3, c);
        case Pattern::Ribs:
            return Ribs(bg, 9, c);
        case Pattern::Guilloche:
            return Cover(bg, Art::Guilloche(3), c, "Guilloche");
        case Pattern::Checker:
            return Checker(bg, -4, 40, 12, c);
        case Pattern::Diagonal:
            return Diagonal(bg, c);
        case Pattern::None:
            return;
    }
}

}  // namespace

void Back(ObjectArg bg, std::string_view top, std::string_view bottom, Color glow, Color glow2,
          Pattern pattern, Color patternColor) {
    Cover(bg, Art::Gradient(U::Hex(top), U::Hex(bottom)), {}, "Back");
    Light(bg, "Glow", glow, {0.5f, 1}, {60, -40}, {760, 560}, 0.22f, 0.08f);
    Light(bg, "Glow2", glow2, {0, 0.2f}, {40, 0}, {620, 520}, 0.16f, 0.1f);
    Draw(bg, pattern, patternColor);
    // Comes last so that it also darkens the glows and the pattern, hardly at the top and strongly
    // at the bottom.
    Cover(bg, Art::Gradient(Black.WithAlpha(0.05f), Black.WithAlpha(0.72f)), {}, "Vignette");
}

void Grid(ObjectArg p, float step, Color c) {
    auto grid = Layer(p, "Grid");
    // Starts at 1 to keep the edge free. The 39 lines each way reach 39 steps, which is 1560 for a
    // step of 40.
    for (int k = 1; k < 40; ++k) {
        Upright(grid, "V", static_cast<float>(k) * step, 1, c);
        Across(grid, "H", static_cast<float>(k) * step, c);
    }
}

void Lines(ObjectArg p, float step, Color c) {
    auto lines = Layer(p, "Lines");
    // The 89 lines cover a fixed stretch from the top, whatever the parent's height: 267 for a
    // step of 3.
    for (int k = 1; k < 90; ++k) Across(lines, "L", static_cast<float>(k) * step, c);
}

void Ribs(ObjectArg p, float step, Color c) {
    auto ribs = Layer(p, "Ribs");
    // Starts at 0, so the first rib lies on the left edge and is a thick one. With a step of 9 the
    // last begins at 423.
    for (int i = 0; i < 48; ++i) Upright(ribs, "Rib", static_cast<float>(i) * step, i % 2 ? 1 : 2, c);
}

void Checker(ObjectArg p, float y, int count, float cell, Color c) {
    // Kept as a fraction so that an odd count loses no square in the width below.
    const float half = static_cast<float>(count) / 2;
    auto strip = U::Place(U::New("Checker", p), 0.5f, 1, 0, y, 2 * half * cell, 2 * cell);
    U::NoLayout(strip);
    for (int i = 0; i < count; ++i) {
        // Counts from the nearer end. Of 40 squares the outermost has 0, the sixth 5 / 20 * 2.2 =
        // 0.55, and from the eleventh on the clamp holds full strength until the other end.
        const float fade = Clamp01(static_cast<float>(std::min(i, count - 1 - i)) / half * 2.2f);
        auto square = U::Img(strip, c.WithAlpha(c.a * fade), 0, "Sq");
        // Odd squares hang one cell lower, which makes the two rows.
        U::Place(square, 0, 1, static_cast<float>(i) * cell, i % 2 ? -cell : 0, cell, cell);
    }
}

}  // namespace Lux
