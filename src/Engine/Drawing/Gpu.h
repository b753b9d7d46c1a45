// Gpu: the few programs that draw everything, and what the graphics card can do. Engine-internal.
#pragma once
#include <cstddef>
#include <cstdint>
#include <vector>

#include "Engine/Types.h"

namespace Engine::Gpu {

bool Start();  // with the first picture; false when nothing can be drawn here
bool Ready();
bool HasAnisotropy();

// What a vertex is on the card. Its Space says where on the screen its own coordinates lie.
struct Vertex {
    float x, y, u, v;
    uint8_t color[4];
    uint16_t space;
    uint16_t cover = Full;  // less at the outer rim of a soft edge
    static constexpr uint16_t Full = 0xFFFF;
};

// One place of drawing: everything that can change without building geometry again. Laid out for the card.
struct Space {
    float xx, yx, xy, yy;  // unit vectors in pixels
    float x, y, alpha, spare;
    float left, bottom, right, top;      // the clip in pixels
    float maskX, maskY, masked, spare2;  // from a pixel of the screen to that of the mask's picture
};
constexpr int SpacesAtOnce = 256;
void SendSpaces(const std::vector<Space>& spaces);
void UseSpaces(size_t first);  // the next SpacesAtOnce

enum Feature : uint32_t {
    Textured = 1,    // else plain colour
    Clipped = 2,     // looks at the clip of the space
    Masked = 4,      // multiplies by the mask's picture
    Biased = 8,      // with mipmaps that are chosen sharper
    AlphaOnly = 16,  // draws a mask's picture: the texture's alpha counts, the colour does not
    Features = 32,
};
// Pixel (0, 0) of the target is `corner` of the screen.
void UseProgram(uint32_t features, Vec2 targetSize, Vec2 corner, float bias = 0);

// Any other program, by its two sources; 0 when this card cannot run it.
uint32_t BuildProgram(const char* vertexSource, const char* fragmentSource, uint32_t features = 0);

void BindTexture(uint32_t texture);  // for Textured
void BindMask(uint32_t texture);     // for Masked
void SetVertexLayout();              // of the bound vertex buffer

}  // namespace Engine::Gpu
