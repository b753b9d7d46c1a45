// TextureStore: where a texture's pixels lie for the graphics card. Engine-internal.
//
// Small clamped pictures share the pages of the Atlas. Those with mipmaps keep their smaller copies beside
// them there, and the one that fits the size on the screen is chosen when the geometry is put together.
#pragma once
#include "Engine/Drawing/Atlas.h"
#include "Engine/Texture.h"

namespace Engine {

struct TextureStore {
    Pixels pixels;  // waiting for their upload, or kept
    bool waiting = true;
    uint32_t id = 0;     // the graphics card's number, for a texture of its own
    Atlas::Place place;  // in the atlas, once it is shown; page -1 = not there

    // What the pixels are like, looked at in Cells × Cells parts. A part is clear, or white without any
    // transparency, only when its neighbourhood of one pixel is so too.
    static constexpr int Cells = 32;
    uint32_t clear[Cells] = {}, white[Cells] = {};  // a bit for each part
    bool opaque = false;                            // everywhere
    bool looked = false;
    int age = 0;  // grows with every new picture
};

struct TextureAccess {
    static TextureStore& Store(Texture& texture) { return *texture.store_; }
};

namespace Textures {

bool Prepare(Texture& texture);  // gives it its place in the atlas; true when it is there
Box BoxInAtlas(const Texture& texture, const Atlas::Place& place, int level);  // 0..1 of the page
int Levels(const Texture& texture);
void Bind(Texture& texture);  // one of its own; uploads what waits

enum class Look { Mixed, Clear, White };
Look LookOf(Texture& texture, Box uv);  // of a part, 0..1 of the texture

}  // namespace Textures
}  // namespace Engine
