// Shrink: a picture made smaller, as sharp as its new pixels allow. Engine-internal.
#pragma once
#include <cstdint>
#include <vector>

namespace Engine {

// RGBA with the colours multiplied by alpha.
std::vector<uint8_t> Shrink(const std::vector<uint8_t>& rgba, int width, int height, int newWidth,
                            int newHeight);

// To half the size; quick. An odd last row or column is left out, a single one stays.
std::vector<uint8_t> Halve(const std::vector<uint8_t>& rgba, int width, int height);

}  // namespace Engine
