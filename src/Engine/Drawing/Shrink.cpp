/*
 * Makes RGBA pictures smaller in two ways. Shrink goes to a given size in two passes, across into
 * floats and then down into bytes, with the weights worked out once for each new column and row.
 * Halve averages blocks of two by two in whole numbers. Both treat alpha just like a colour.
 */
#include "Engine/Drawing/Shrink.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numbers>

namespace Engine {
namespace {

// How much each old pixel adds to each new one along a side: a smooth bump, as wide as the new pixel.
struct Weights {
    int first = 0;
    std::vector<float> shares;
};
// A new pixel takes in old ones up to one ratio away from its middle. From 4 to 2 the ratio is 2:
// pixel 0 has its middle at 1 and looks at old pixels 0 to 3, of which the last, 1.5 pixels beyond
// that middle's neighbour at 1.5 or 2.5 away in all, gets 0.
std::vector<Weights> WeightsFor(int old, int now) {
    const float ratio = float(old) / float(now);
    std::vector<Weights> all(static_cast<size_t>(now));
    for (int i = 0; i < now; i++) {
        const float center = (float(i) + 0.5f) * ratio;
        Weights& w = all[size_t(i)];
        w.first = std::max(0, int(center - ratio));
        float sum = 0;
        for (int k = w.first; k < std::min(old, int(center + ratio) + 1); k++) {
            const float x = std::abs(float(k) + 0.5f - center) / ratio * std::numbers::pi_v<float>;
            const float share = x >= std::numbers::pi_v<float> ? 0
                                : x < 0.01f                    ? 1
                                            : std::sin(x) / x * (0.54f + 0.46f * std::cos(x));
            w.shares.push_back(share);
            sum += share;
        }
        // Near the sides part of the bump is cut off. Shares that add up to 1 keep the edges from
        // turning darker.
        for (float& share : w.shares) share /= sum;
    }
    return all;
}

}  // namespace

// First across, then down.
std::vector<uint8_t> Shrink(const std::vector<uint8_t>& rgba, int width, int height, int newWidth,
                            int newHeight) {
    const auto columns = WeightsFor(width, newWidth), rows = WeightsFor(height, newHeight);
    std::vector<float> narrow(size_t(newWidth) * size_t(height) * 4);
    float* out = narrow.data();
    for (int y = 0; y < height; y++)
        for (const Weights& w : columns) {
            const uint8_t* in = &rgba[(size_t(y) * size_t(width) + size_t(w.first)) * 4];
            for (float share : w.shares)
                for (int c = 0; c < 4; c++) out[c] += share * float(*in++);
            out += 4;
        }
    std::vector<uint8_t> result(size_t(newWidth) * size_t(newHeight) * 4);
    std::vector<float> row(size_t(newWidth) * 4);
    for (int y = 0; y < newHeight; y++) {
        // The half makes the cast round to nearest. No share is negative and they add up to 1, so
        // the sum stays below 256 without a clamp.
        std::fill(row.begin(), row.end(), 0.5f);
        const Weights& w = rows[size_t(y)];
        for (size_t k = 0; k < w.shares.size(); k++) {
            const float* in = &narrow[(size_t(w.first) + k) * row.size()];
            for (size_t i = 0; i < row.size(); i++) row[i] += w.shares[k] * in[i];
        }
        for (size_t i = 0; i < row.size(); i++) result[size_t(y) * row.size() + i] = uint8_t(row[i]);
    }
    return result;
}

std::vector<uint8_t> Halve(const std::vector<uint8_t>& rgba, int width, int height) {
    const size_t newWidth = size_t(std::max(1, width / 2)), newHeight = size_t(std::max(1, height / 2));
    // A side of 1 has no neighbour: a step of 0 reads the same pixel twice instead of running past
    // the end.
    const size_t right = width > 1 ? 4 : 0, up = height > 1 ? size_t(width) * 4 : 0;
    std::vector<uint8_t> result(newWidth * newHeight * 4);
    uint8_t* out = result.data();
    for (size_t y = 0; y < newHeight; y++) {
        const uint8_t* in = &rgba[y * 2 * up];
        for (size_t x = 0; x < newWidth; x++, in += 2 * right, out += 4)
            for (size_t c = 0; c < 4; c++)
                out[c] = uint8_t((in[c] + in[c + right] + in[c + up] + in[c + right + up] + 2) / 4);
    }
    return result;
}

}  // namespace Engine
