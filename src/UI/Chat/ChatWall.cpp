/*
 * Paints the backdrop of a chat and the tails of its bubbles in code, without image files. Create
 * lays a plain colour, a gradient, a glow and a repeating pattern of icons into the parent, from
 * back to front. The pattern is painted once into a shared texture, and Tiles keeps its icons at
 * one size by showing more or less of it as the area changes. Tail hands out one of two sprites
 * that are likewise made at the first call and kept.
 */
#include "UI/Chat/ChatWall.h"

#include <algorithm>
#include <array>

#include "Core/Art.h"
#include "Core/Painter.h"
#include "Engine/Random.h"
#include "Game/Records.h"

using namespace Engine;

namespace ChatWall {
namespace {

constexpr float TileSize = 300;  // on the screen, whatever the window's size

// Small icons strewn over a square that fits to itself on all sides.
Pixels PaintPattern() {
    using enum Ic;
    // 20 icons for 25 cells: the index wraps, so the last row begins with the car again.
    constexpr std::array icons{Car,  Key,  Wrench, Cash,  Star,    Heart, Gauge, Plate,  Fire,  Trophy,
                               Gift, Bolt, Pin,    Phone, Comment, Route, Timer, Shield, Truck, Tag};
    constexpr int side = 360, cells = 5;
    // A cell is 72 wide and an icon strays by at most 14.4 either way from its middle.
    constexpr float cell = float(side) / cells, stray = 0.4f * cell;
    Painter p(side, side);
    Random random(7);  // the same on every phone
    auto chance = [&] { return static_cast<float>(random.Sample()); };
    for (int row = 0; row < cells; row++)
        for (int column = 0; column < cells; column++) {
            // For a size of 32 the centre stays between 18 and 342, so no icon crosses the edge
            // and is cut where two tiles meet. The draws of size, x and y follow a fixed order;
            // changing it changes the whole pattern.
            const float size = 26 + 12 * chance(), low = size / 2 + 2, high = side - low;
            // Every other row moves by a quarter of a cell, which breaks up the columns.
            const float shift = row % 2 ? 18.0f : 0.0f;
            const float x = cell * (float(column) + 0.5f) + (chance() - 0.5f) * stray + shift;
            const float y = cell * (float(row) + 0.5f) + (chance() - 0.5f) * stray;
            Icons::Draw(p, icons[static_cast<size_t>(cells * row + column) % icons.size()],
                        std::clamp(x, low, high) - size / 2, std::clamp(y, low, high) - size / 2, size / 96,
                        U::A(White, 0.07f), 6.5f);
        }
    return p.ToPixels();
}

TexturePtr Pattern() {
    // The size must equal `side` in PaintPattern.
    static const TexturePtr pattern =
        Texture::Create(360, 360, PaintPattern, Texture::Options{.mipmaps = true, .repeat = true});
    return pattern;
}

class Tiles : public Component {
  public:
    void OnStart() override { OnResize(); }
    void OnResize() override {
        const Vec2 size = object().rect.Size();
        // The window is counted in tiles: an area of 390 x 840 shows 1.3 x 2.8 of them. Values
        // above 1 rely on the texture's repeat option.
        object().Get<TextureImage>()->SetWindow({0, 0, size.x / TileSize, size.y / TileSize});
    }
};

// What a circle leaves of a square's corner
SpritePtr PaintTail(bool own) {
    constexpr float side = 40;
    Painter p(40, 40);
    p.FillAll(
        [=](float x, float y) {
            // The left tail is the right one mirrored.
            if (!own) x = side - x;
            const float box = std::max({x - side, -x, y - side, -y});
            // A signed distance, negative inside: within the square and outside the circle of
            // radius 40 around (40, 40). The point (5, 5) gives max(-5, -9.5) = -5 and is filled;
            // (30, 30) gives 25.9 and stays empty.
            return std::max(box, side - std::hypot(x - side, y - side));
        },
        White);
    return p.ToSprite();
}

}  // namespace

void Create(ObjectArg parent, Color base) {
    auto wall = U::Img(parent, base, 0, "Wall");
    U::Stretch(wall);
    wall->SetTouchable(true);  // nothing beneath the chat is touched
    U::Stretch(U::Sprite(parent, Art::Gradient(U::Hex("#16222F"), U::Hex("#0E1621")), {}, "WallGrad", false));
    auto glow = U::Sprite(parent, Art::Glow(), U::A(U::Hex("#2AABEE"), 0.06f), "Glow1");
    U::Place(glow, 0, 1, -120, 80, 620, 620);
    auto pattern = U::Stretch(U::New("Pattern", parent));
    pattern->Add<TextureImage>()->SetTexture(Pattern());
    // Tiles looks for the TextureImage on its own object, so that one must be there first.
    pattern->Add<Tiles>();
}

SpritePtr Tail(bool own) {
    static const SpritePtr right = PaintTail(true), left = PaintTail(false);
    return own ? right : left;
}

}  // namespace ChatWall
