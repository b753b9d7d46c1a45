#include "Engine/Drawing/TextureStore.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "Engine/Drawing/Gpu.h"

namespace Engine::Textures {
namespace {

constexpr int LargestShared = 256;              // pixels a side
constexpr uint32_t AnisotropySetting = 0x84FE;  // of a common extension
constexpr int Margin = 1;                       // repeats the edge, so that neighbours never shine through
constexpr float Step = 1.1892071f;              // four steps halve a side

// Colours multiplied by alpha: transparent neighbours then add nothing to a soft edge.
std::vector<uint8_t> Multiplied(const Pixels& pixels) {
    std::vector<uint8_t> result = pixels.rgba;
    for (size_t i = 0; i < result.size(); i += 4) {
        const int a = result[i + 3];
        if (a == 255) continue;
        for (size_t c = i; c < i + 3; c++) result[c] = static_cast<uint8_t>((result[c] * a + 127) / 255);
    }
    return result;
}

// --- Smaller copies ---

// How much each old pixel adds to each new one along a side: a smooth bump, as wide as the new pixel.
struct Weights {
    int first = 0;
    std::vector<float> shares;
};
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
        for (float& share : w.shares) share /= sum;
    }
    return all;
}

// Pixels multiplied by alpha, made smaller first across, then down.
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

std::vector<uint8_t> WithMargin(const std::vector<uint8_t>& rgba, int width, int height) {
    std::vector<uint8_t> wide;
    wide.reserve(size_t(width + 2 * Margin) * size_t(height + 2 * Margin) * 4);
    for (int y = -Margin; y < height + Margin; y++)
        for (int x = -Margin; x < width + Margin; x++) {
            const int fromX = std::clamp(x, 0, width - 1), fromY = std::clamp(y, 0, height - 1);
            const uint8_t* p = &rgba[(size_t(fromY) * size_t(width) + size_t(fromX)) * 4];
            wide.insert(wide.end(), p, p + 4);
        }
    return wide;
}

void WriteCopy(const Texture& texture, const TextureStore& store, const TextureStore::Copy& copy) {
    auto rgba = Multiplied(store.pixels);
    if (copy.step > 0) rgba = Shrink(rgba, texture.Width(), texture.Height(), copy.width, copy.height);
    Atlas::Write(copy.place.page, copy.place.x, copy.place.y, copy.place.width, copy.place.height,
                 WithMargin(rgba, copy.width, copy.height));
}

const TextureStore::Copy* CopyFor(Texture& texture, TextureStore& store, int step) {
    for (const TextureStore::Copy& copy : store.copies)
        if (copy.step == step) return &copy;
    const float k = std::pow(Step, -float(step));
    const auto side = [&](int old) { return std::max(1, int(std::ceil(float(old) * k - 0.01f))); };
    TextureStore::Copy copy{step, side(texture.Width()), side(texture.Height()), {}};
    auto place = Atlas::Reserve(copy.width + 2 * Margin, copy.height + 2 * Margin);
    if (!place) return nullptr;
    copy.place = *place;
    store.copies.push_back(copy);
    WriteCopy(texture, store, copy);
    return &store.copies.back();
}

// --- What a picture is like ---

// Marks the parts of the picture that are clear or white, and asks whether it is opaque everywhere.
void LookAt(const Texture& texture, TextureStore& store) {
    if (store.looked || store.pixels.Empty()) return;
    store.looked = true;
    const int width = texture.Width(), height = texture.Height();
    const uint8_t* rgba = store.pixels.rgba.data();
    store.opaque = true;
    for (int cy = 0; cy < TextureStore::Cells; cy++) {
        uint32_t clear = 0, white = 0;
        int y0 = std::max(0, cy * height / TextureStore::Cells - 1);
        int y1 = std::min(height, (cy + 1) * height / TextureStore::Cells + 2);
        for (int cx = 0; cx < TextureStore::Cells; cx++) {
            int x0 = std::max(0, cx * width / TextureStore::Cells - 1);
            int x1 = std::min(width, (cx + 1) * width / TextureStore::Cells + 2);
            uint8_t most = 0, least = 255, leastColor = 255;
            for (int y = y0; y < y1; y++) {
                const uint8_t* p = rgba + (size_t(y) * size_t(width) + size_t(x0)) * 4;
                for (int x = x0; x < x1; x++, p += 4) {
                    most = std::max(most, p[3]);
                    least = std::min(least, p[3]);
                    leastColor = std::min({leastColor, p[0], p[1], p[2]});
                }
            }
            if (most == 0) clear |= 1u << cx;
            if (least == 255 && leastColor == 255) white |= 1u << cx;
            if (least < 255) store.opaque = false;
        }
        store.clear[cy] = clear;
        store.white[cy] = white;
    }
}

}  // namespace

InAtlas Find(Texture& texture, float pixelsToOne) {
    TextureStore& store = TextureAccess::Store(texture);
    const Texture::Options& options = texture.Settings();
    const int longer = std::max(texture.Width(), texture.Height());
    if (options.repeat || options.point || store.id || longer > LargestShared || longer < 1) return {};
    const int step = pixelsToOne > 1 ? int(std::log(pixelsToOne) / std::log(Step) + 0.05f) : 0;
    const TextureStore::Copy* copy = CopyFor(texture, store, step);
    if (!copy) return {};
    constexpr float k = 1.0f / Atlas::PageSize;
    const Atlas::Place& place = copy->place;
    return {place.page,
            {float(place.x + Margin) * k, float(place.y + Margin) * k, float(copy->width) * k,
             float(copy->height) * k}};
}

void CopyAnew(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    for (const TextureStore::Copy& copy : store.copies) WriteCopy(texture, store, copy);
}

bool IsOpaque(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    LookAt(texture, store);
    return store.opaque;
}

void Bind(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    const Texture::Options& options = texture.Settings();
    if (!store.id) {
        glGenTextures(1, &store.id);
        glBindTexture(GL_TEXTURE_2D, store.id);
        int levels = options.mipmaps ? 1 + int(std::log2(std::max(texture.Width(), texture.Height()))) : 1;
        glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, texture.Width(), texture.Height());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, options.point ? GL_NEAREST : GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR
                        : options.point ? GL_NEAREST
                                        : GL_LINEAR);
        for (auto setting : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, setting, options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
        if (options.mipmaps && Gpu::HasAnisotropy()) glTexParameterf(GL_TEXTURE_2D, AnisotropySetting, 2);
    }
    glBindTexture(GL_TEXTURE_2D, store.id);
    if (!store.waiting) return;
    LookAt(texture, store);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, texture.Width(), texture.Height(), GL_RGBA, GL_UNSIGNED_BYTE,
                    Multiplied(store.pixels).data());
    if (options.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    store.waiting = false;
    if (!options.keepPixels) store.pixels = {};
}

Look LookOf(Texture& texture, Box uv) {
    TextureStore& store = TextureAccess::Store(texture);
    LookAt(texture, store);
    auto cell = [](float at) {
        return std::clamp(int(at * TextureStore::Cells), 0, TextureStore::Cells - 1);
    };
    int x0 = cell(uv.x), x1 = cell(uv.Right()), y0 = cell(uv.y), y1 = cell(uv.Top());
    if (x0 > x1) std::swap(x0, x1);
    if (y0 > y1) std::swap(y0, y1);
    uint32_t wanted = (x1 - x0 == 31 ? ~0u : ((1u << (x1 - x0 + 1)) - 1) << x0);
    bool clear = true, white = true;
    for (int y = y0; y <= y1; y++) {
        clear = clear && (store.clear[y] & wanted) == wanted;
        white = white && (store.white[y] & wanted) == wanted;
    }
    return clear ? Look::Clear : white ? Look::White : Look::Mixed;
}

}  // namespace Engine::Textures
