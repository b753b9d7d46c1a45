/*
 * Draws pictures as quads: whole, cut into nine, tiled, or filled in part from the left or around
 * a ring. Fill takes the object's box, fits it to the sprite's proportions if asked, and hands it
 * to the helper for the mode. The helpers write uv from 0 to 1 of the sprite, and TextureBox
 * places that range within the texture. Setters mark the mesh on a real change, and the layout
 * only where the requested size can change.
 */
#include "Engine/Image.h"

#include <cmath>
#include <utility>

#include "Engine/Drawing/TextureStore.h"
#include "Engine/Object.h"

namespace Engine {
namespace {

Vec2 SizeInUnits(const Sprite& sprite) {
    // At 100 pixels per unit a pixel is one unit of layout; at 50, a sprite of 64 pixels is 128
    // units wide.
    float k = 100 / sprite.pixelsPerUnit;
    return {sprite.box.w * k, sprite.box.h * k};
}

Box FitInside(Box room, Vec2 size) {
    if (size.x <= 0 || size.y <= 0) return room;
    // The smaller ratio wins, so both sides fit: a 50 × 50 picture in a room of 200 × 100 gets k =
    // 2 and lies centred, 50 units in from the left. An empty size has been sent back above, as it
    // would divide by zero.
    float k = std::min(room.w / size.x, room.h / size.y);
    Vec2 fitted = size * k;
    return {room.x + (room.w - fitted.x) / 2, room.y + (room.h - fitted.y) / 2, fitted.x, fitted.y};
}

// Where the cuts of a sliced side lie, on the screen and in the picture (0..1).
struct Cuts {
    float place[4], uv[4];
};
Cuts CutSide(float start, float length, float low, float high, float pixels, float unitsPerPixel) {
    float a = low * unitsPerPixel, b = high * unitsPerPixel;
    // Borders of 20 and 40 on a length of 30 shrink by half to 10 and 20, which leaves no middle.
    // Only the places shrink; the cuts in the picture stay.
    if (a + b > length) {  // corners that do not fit shrink together
        float k = length / (a + b);
        a *= k, b *= k;
    }
    return {{start, start + a, start + length - b, start + length}, {0, low / pixels, 1 - high / pixels, 1}};
}

// A lattice of 16 vertices and 9 quads: effects colour and bend the vertices.
void AddSliced(VertexList& list, Box box, Color color, const Sprite& sprite, float multiplier) {
    // A larger multiplier makes the corners smaller: 2 halves them. The lower bound prevents a
    // division by zero.
    float unitsPerPixel = 100 / sprite.pixelsPerUnit / std::max(multiplier, 0.001f);
    const Edges& border = sprite.border;
    Cuts x = CutSide(box.x, box.w, border.left, border.right, sprite.box.w, unitsPerPixel);
    Cuts y = CutSide(box.y, box.h, border.bottom, border.top, sprite.box.h, unitsPerPixel);
    Color8 c = ToColor8(color);
    auto first = static_cast<uint32_t>(list.vertices.size());
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 4; column++)
            list.Add({{x.place[column], y.place[row]}, {x.uv[column], y.uv[row]}, c});
    for (uint32_t row = 0; row < 3; row++)
        for (uint32_t column = 0; column < 3; column++) {
            // Pieces without area are left out, but their vertices stay, so the index sum below
            // holds for every lattice.
            if (x.place[column] == x.place[column + 1] || y.place[row] == y.place[row + 1]) continue;
            uint32_t i = first + row * 4 + column;
            // i + 4 is the vertex above i, and i + 5 the one to the right of that.
            list.AddTriangle(i, i + 4, i + 5);
            list.AddTriangle(i + 5, i + 1, i);
        }
}

// Whole tiles from the lower left, the last ones cut.
void AddTiled(VertexList& list, Box box, Color color, const Sprite& sprite, float multiplier) {
    constexpr float mostTiles = 16000;
    Vec2 tile = SizeInUnits(sprite) * (1 / std::max(multiplier, 0.001f));
    // Too many tiles draw nothing at all: a box of 1000 × 1000 with tiles of 5 × 5 would need
    // 40000. The comparison is negated so that NaN is turned away as well.
    if (tile.x <= 0 || tile.y <= 0 || !(box.w / tile.x * (box.h / tile.y) < mostTiles)) return;
    for (float y = 0; y < box.h; y += tile.y)
        for (float x = 0; x < box.w; x += tile.x) {
            // In a box 25 wide, tiles of 10 come out as 10, 10 and 5, the last with uv up to 0.5
            // so that it is cut and not squeezed.
            float w = std::min(tile.x, box.w - x), h = std::min(tile.y, box.h - y);
            list.AddQuad({box.x + x, box.y + y, w, h}, color, {0, 0, w / tile.x, h / tile.y});
        }
}

// A fan around the middle, from the top clockwise, with a vertex at every corner of the box that it passes. Its
// end fades out over a pixel.
void AddRing(VertexList& list, Box box, Color color, float amount, float pixel) {
    if (amount <= 0) return;
    auto add = [&](Vec2 uv) {
        return list.Add({{box.x + box.w * uv.x, box.y + box.h * uv.y}, uv, ToColor8(color)});
    };
    // The edge of the unit square at a part of the full turn.
    auto edge = [](float part) {
        float angle = part * 2 * 3.14159265f;
        float x = std::sin(angle), y = std::cos(angle);
        // Stretches the direction until it meets the square: a part of 0.125 is 45 degrees and
        // lands on the corner (1, 1). Sine for x and cosine for y start the turn at the top and
        // run it clockwise.
        float k = 0.5f / std::max(std::abs(x), std::abs(y));
        return Vec2{0.5f + x * k, 0.5f + y * k};
    };
    constexpr float corners[] = {0.125f, 0.375f, 0.625f, 0.875f};
    uint32_t middle = add({0.5f, 0.5f}), last = add({0.5f, 1});
    auto reach = [&](Vec2 uv) {
        uint32_t next = add(uv);
        list.AddTriangle(middle, last, next);
        last = next;
    };
    // An amount of 0.5 passes the corners at 0.125 and 0.375, then ends at the middle of the
    // bottom side.
    for (float corner : corners)
        if (corner < amount) reach(edge(corner));
    reach(edge(std::min(amount, 1.0f)));
    if (amount >= 1) return;
    // A pixel's length as a part of the full turn, on a circle as wide as the longer side. Only
    // this extra vertex becomes transparent, so the fade lies beyond the amount. A full ring has
    // returned before, as it has no end.
    reach(edge(amount + pixel / (3.14159265f * std::max(box.w, box.h))));
    list.vertices[last].color.a = 0;
}

}  // namespace

// --- Image ---

void Image::SetSprite(SpritePtr sprite) {
    if (sprite == sprite_) return;
    // RequestSize reads sprite_, so the old sizes must be taken before the exchange. Sprites of
    // equal size then swap without a new layout.
    SizeRequest before[] = {RequestSize(0), RequestSize(1)};
    sprite_ = std::move(sprite);
    MarkMesh();
    if (RequestSize(0).preferred != before[0].preferred || RequestSize(1).preferred != before[1].preferred)
        object().MarkLayout();
}

void Image::SetMode(Mode mode) {
    if (mode == mode_) return;
    mode_ = mode;
    MarkMesh();
    // Without a sprite the requested size is 0 in every mode, so the layout can't change.
    if (sprite_) object().MarkLayout();
}

void Image::SetMultiplier(float multiplier) {
    if (multiplier == multiplier_) return;
    multiplier_ = multiplier;
    MarkMesh();
}

void Image::SetKeepAspect(bool keep) {
    if (keep == keepAspect_) return;
    keepAspect_ = keep;
    MarkMesh();
}

void Image::SetAmount(float amount) {
    // Clamped before the comparison, so that 1.2 on a full image counts as no change.
    amount = Clamp01(amount);
    if (amount == amount_) return;
    amount_ = amount;
    MarkMesh();
}

void Image::Fill(VertexList& list) {
    Box box = object().rect.Local();
    // A sprite that is no longer alive draws nothing, whereas no sprite at all gives a box in
    // plain colour.
    if (sprite_ && !sprite_->Alive()) return;
    if (sprite_ && keepAspect_ && mode_ != Mode::Sliced && mode_ != Mode::Tiled)
        box = FitInside(box, SizeInUnits(*sprite_));
    if (box.w <= 0 || box.h <= 0) return;
    switch (mode_) {
        case Mode::Simple:
            return list.AddQuad(box, color_);
        case Mode::Sliced:
            if (!sprite_ || sprite_->border == Edges{}) return list.AddQuad(box, color_);
            return AddSliced(list, box, color_, *sprite_, multiplier_);
        case Mode::Tiled:
            if (!sprite_) return list.AddQuad(box, color_);
            return AddTiled(list, box, color_, *sprite_, multiplier_);
        case Mode::FilledLeft:
            if (amount_ > 0) list.AddQuad({box.x, box.y, box.w * amount_, box.h}, color_, {0, 0, amount_, 1});
            return;
        case Mode::FilledRing:
            // One screen pixel in units, by the scale of the last fill.
            return AddRing(list, box, color_, amount_, 1 / pixelsPerUnit_);
    }
}

TexturePtr Image::GetTexture() const { return sprite_ ? sprite_->texture : nullptr; }

Box Image::TextureBox() const {
    if (!sprite_ || !sprite_->texture) return {0, 0, 1, 1};
    float w = float(sprite_->texture->Width()), h = float(sprite_->texture->Height());
    return {sprite_->box.x / w, sprite_->box.y / h, sprite_->box.w / w, sprite_->box.h / h};
}

SizeRequest Image::RequestSize(int axis) {
    SizeRequest request{.min = 0, .preferred = 0};
    if (!sprite_) return request;
    const Edges& border = sprite_->border;
    float k = 100 / sprite_->pixelsPerUnit;
    // Sliced and tiled images can take any size, so they ask only for their borders: 10 + 10
    // pixels at 50 pixels per unit make 40 units. The multiplier plays no part here.
    if (mode_ == Mode::Sliced || mode_ == Mode::Tiled)
        request.preferred = (axis == 0 ? border.left + border.right : border.top + border.bottom) * k;
    else
        request.preferred = (axis == 0 ? sprite_->box.w : sprite_->box.h) * k;
    return request;
}

// --- TextureImage ---

void TextureImage::SetTexture(TexturePtr texture) {
    if (texture == texture_) return;
    texture_ = std::move(texture);
    if (texture_ && texture_->Alive()) Textures::WillBeShown(*texture_);
    MarkMesh();
}

void TextureImage::SetWindow(Box window) {
    if (window == window_) return;
    window_ = window;
    MarkMesh();
}

void TextureImage::Fill(VertexList& list) {
    Box box = object().rect.Local();
    // The window serves as the uv of the quad, so changing it needs a new fill but no layout.
    if (box.w > 0 && box.h > 0) list.AddQuad(box, color_, window_);
}

TexturePtr TextureImage::GetTexture() const { return texture_; }

}  // namespace Engine
