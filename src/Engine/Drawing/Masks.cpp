/*
 * Draws the shapes of masks into two one-channel textures, shared out by even and odd depth, so
 * that neighbouring depths never lie in the same one. `Arrange` must run first: it gives each
 * shape a cell, stores the shift from the screen to that cell and enlarges the textures if needed.
 * `Draw` then renders the cells, or does nothing when all that they depend on equals `drawn`.
 */
#include <GLES3/gl3.h>

#include <algorithm>

#include "Engine/Drawing/Draw.h"

namespace Engine::Masks {
namespace {

struct Picture {
    uint32_t texture = 0, framebuffer = 0;
    int width = 0, height = 0;
};
Picture pictures[2];
std::vector<float> drawn;  // everything that the present pictures depend on

void Grow(Picture& picture, int width, int height) {
    // A height of 0 means that the layer has no shapes; its texture may then not exist at all.
    if (height == 0 || (width <= picture.width && height <= picture.height)) return;
    // The new texture starts without content, so forgetting the state forces the next Draw to
    // render both layers again.
    drawn.clear();
    picture.width = std::max(width, picture.width);
    // Rounded up to 256 rows, so 300 become 512 and a little growth needs no new texture. Neither
    // side ever shrinks.
    picture.height = std::max((height + 255) / 256 * 256, picture.height);
    // Storage made by glTexStorage2D cannot be resized, so the texture is replaced; the
    // framebuffer stays and gets the new one attached.
    if (picture.texture) glDeleteTextures(1, &picture.texture);
    glGenTextures(1, &picture.texture);
    glBindTexture(GL_TEXTURE_2D, picture.texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, picture.width, picture.height);
    for (auto setting : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, setting, GL_NEAREST);
    if (!picture.framebuffer) glGenFramebuffers(1, &picture.framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, picture.framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.texture, 0);
}

std::vector<float> StateOf(const std::vector<MaskShape*>& shapes) {
    std::vector<float> state;
    for (const MaskShape* shape : shapes) {
        const Item& item = shape->canvas->masks[shape->number].item;
        const Affine p = shape->canvas->spaces[item.space].place * item.place;
        const Box& b = shape->bounds;
        // The serial number as two parts that a float holds exactly.
        state.insert(state.end(),
                     {float(item.serial >> 16), float(item.serial & 0xFFFF), p.xx, p.xy, p.yx, p.yy, p.x, p.y,
                      b.x, b.y, b.w, b.h, shape->shiftX, shape->shiftY, float(shape->depth)});
    }
    return state;
}

void DrawOne(const MaskShape& shape, BatchDrawer& drawer) {
    const Picture& picture = pictures[shape.depth % 2];
    const Box& b = shape.bounds;
    // The target's corner is the shift negated. A shape at x = 300 whose cell starts at 40 has a
    // shift of -260, so screen pixel 300 lands at 300 - 260 = 40.
    drawer.Begin(
        {picture.framebuffer, {float(picture.width), float(picture.height)}, {-shape.shiftX, -shape.shiftY}});
    // Holds for the clear below as well, which would otherwise wipe the neighbouring cells.
    glScissor(int(b.x + shape.shiftX), int(b.y + shape.shiftY), int(b.w), int(b.h));
    glClear(GL_COLOR_BUFFER_BIT);
    CanvasStore& canvas = *shape.canvas;
    // The list has one more entry than there are masks, so `number + 1` is valid for the last one
    // too.
    for (uint32_t i = canvas.batchOfMask[shape.number]; i < canvas.batchOfMask[shape.number + 1]; i++) {
        const Range& range = canvas.ranges[canvas.batches[i].firstRange];
        drawer.Draw(canvas, canvas.batches[i],
                    {range.firstIndex, range.indices, Gpu::AlphaOnly | Gpu::Clipped});
    }
}

}  // namespace

// In rows, the highest first.
void Arrange(std::vector<MaskShape*>& shapes, Vec2 screen) {
    // With the highest first, the first shape of a row decides the row's height, and little is
    // wasted under the others. Being stable, the sort gives the same cells for the same input,
    // which Draw's comparison relies on.
    std::stable_sort(shapes.begin(), shapes.end(),
                     [](const MaskShape* a, const MaskShape* b) { return a->bounds.h > b->bounds.h; });
    const int width = int(screen.x);
    for (int layer : {0, 1}) {
        int x = 0, y = 0, rowHeight = 0;
        for (MaskShape* shape : shapes) {
            if (shape->depth % 2 != layer) continue;
            const int w = int(shape->bounds.w), h = int(shape->bounds.h);
            // At a width of 800, a shape of 200 that would start at 700 opens a new row.
            if (x + w > width) x = 0, y += rowHeight, rowHeight = 0;
            shape->shiftX = float(x) - shape->bounds.x;
            shape->shiftY = float(y) - shape->bounds.y;
            x += w;
            rowHeight = std::max(rowHeight, h);
        }
        Grow(pictures[layer], width, y + rowHeight);
    }
    // Lower depths are drawn before the deeper ones.
    std::stable_sort(shapes.begin(), shapes.end(),
                     [](const MaskShape* a, const MaskShape* b) { return a->depth < b->depth; });
}

void Draw(const std::vector<MaskShape*>& shapes, BatchDrawer& drawer) {
    auto state = StateOf(shapes);
    if (state == drawn) return;
    drawn = std::move(state);
    glClearColor(0, 0, 0, 0);
    glEnable(GL_SCISSOR_TEST);
    for (const MaskShape* shape : shapes) DrawOne(*shape, drawer);
    glDisable(GL_SCISSOR_TEST);
}

// Ask again after each Arrange, as growing replaces the texture.
uint32_t TextureOf(int layer) { return pictures[layer].texture; }

}  // namespace Engine::Masks
