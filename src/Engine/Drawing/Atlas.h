// Atlas: pages that many small pictures share, so that they can be drawn in one call. Engine-internal.
//
// Places are given out without a graphics card; what is written waits for the next Upload.
#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "Engine/Ahead.h"

namespace Engine::Atlas {

constexpr int PageSize = 2048;
constexpr int MostPages = 6;

struct Place {
    int page = -1, x = 0, y = 0, width = 0, height = 0;
};

// None when so many pages are full. Pictures leave the last ones to the letters.
std::optional<Place> Reserve(int width, int height, int pages = MostPages - 2);
void Release(const Place& place);
// RGBA with the colours already multiplied by alpha, row 0 at the bottom.
void Write(int page, int x, int y, int width, int height, std::vector<uint8_t> rgba);
void Write(const Place& place, Ahead<std::vector<uint8_t>> rgba);  // still being made

// A white texel of every page, so that plain colours need no call of their own.
constexpr float WhiteAt = 2.0f / PageSize;

void Upload();                 // with a graphics card
uint32_t TextureOf(int page);  // its number there

}  // namespace Engine::Atlas
