#include "Engine/Texture.h"

#include <GLES3/gl3.h>

#include <cmath>
#include <cstring>
#include <utility>

#include "Engine/Drawing/Gpu.h"
#include "Engine/Drawing/TextureStore.h"
#include "Engine/Renderer.h"

namespace Engine {

// --- Texture ---

std::shared_ptr<Texture> Texture::Create(Pixels pixels, Options options) {
    std::shared_ptr<Texture> texture(new Texture);
    texture->width_ = pixels.width;
    texture->height_ = pixels.height;
    texture->options_ = options;
    texture->store_ = std::make_unique<TextureStore>();
    texture->store_->pixels = std::move(pixels);
    return texture;
}

Texture::~Texture() { GiveBack(); }

void Texture::Update(Pixels pixels) {
    if (!alive_ || pixels.width != width_ || pixels.height != height_) return;
    store_->pixels = std::move(pixels);
    store_->waiting = true;
    store_->looked = false;
    store_->age++;
    if (store_->place.page >= 0) Textures::Prepare(*this);
    Renderer::Changed(*this);
}

Pixels Texture::Read() const { return options_.keepPixels && store_ ? store_->pixels : Pixels{}; }

void Texture::Destroy() {
    if (!alive_) return;
    alive_ = false;
    GiveBack();
    Renderer::Changed(*this);
}

void Texture::GiveBack() {
    if (!store_) return;
    Atlas::Release(store_->place);
    if (store_->id && Gpu::Ready()) glDeleteTextures(1, &store_->id);
    store_.reset();
}

// --- Sprite ---

std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture, Edges border) {
    if (!texture) return nullptr;
    Box whole{0, 0, float(texture->Width()), float(texture->Height())};
    return Create(std::move(texture), whole, border);
}

std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture, Box box, Edges border) {
    if (!texture) return nullptr;
    auto sprite = std::make_shared<Sprite>();
    sprite->texture = std::move(texture);
    sprite->box = box;
    sprite->border = border;
    return sprite;
}

// --- For the graphics card ---

namespace Textures {
namespace {

constexpr int LargestShared = 256;              // pixels a side
constexpr uint32_t anisotropySetting = 0x84FE;  // of a common extension
constexpr int Margin = 1;                       // repeats the edge, so that neighbours never shine through

// Colours multiplied by alpha: transparent neighbours then add nothing to a soft edge.
std::vector<uint8_t> Multiplied(const Pixels& pixels) {
    std::vector<uint8_t> result = pixels.rgba;
    for (size_t i = 0; i < result.size(); i += 4) {
        int a = result[i + 3];
        if (a == 255) continue;
        for (size_t c = i; c < i + 3; c++) result[c] = static_cast<uint8_t>((result[c] * a + 127) / 255);
    }
    return result;
}

int HalfOf(int size) { return std::max(1, (size + 1) / 2); }

// The picture itself on the left, its smaller copies above each other on the right.
struct LevelPlace {
    int x = Margin, y = Margin, width, height;
};
LevelPlace PlaceOfLevel(const Texture& texture, int level) {
    LevelPlace place{.width = texture.Width(), .height = texture.Height()};
    for (int i = 0; i < level; i++) {
        if (i == 0)
            place.x += place.width + 2 * Margin;
        else
            place.y += place.height + 2 * Margin;
        place.width = HalfOf(place.width);
        place.height = HalfOf(place.height);
    }
    return place;
}

Pixels WithMargin(const Pixels& pixels) {
    Pixels result{pixels.width + 2 * Margin, pixels.height + 2 * Margin, {}};
    result.rgba.resize(size_t(result.width) * size_t(result.height) * 4);
    for (int y = 0; y < result.height; y++)
        for (int x = 0; x < result.width; x++) {
            int fromX = std::clamp(x - Margin, 0, pixels.width - 1);
            int fromY = std::clamp(y - Margin, 0, pixels.height - 1);
            std::memcpy(&result.rgba[(size_t(y) * size_t(result.width) + size_t(x)) * 4],
                        &pixels.rgba[(size_t(fromY) * size_t(pixels.width) + size_t(fromX)) * 4], 4);
        }
    return result;
}

void WriteToAtlas(const Texture& texture, const TextureStore& store) {
    Pixels level = store.pixels;
    for (int i = 0; i < Levels(texture); i++) {
        if (i > 0) level = Pictures::Scale(level, HalfOf(level.width), HalfOf(level.height));
        Pixels wide = WithMargin(level);
        LevelPlace place = PlaceOfLevel(texture, i);
        Atlas::Write(store.place.page, store.place.x + place.x - Margin, store.place.y + place.y - Margin,
                     wide.width, wide.height, Multiplied(wide));
    }
}

void Uploaded(const Texture& texture, TextureStore& store) {
    store.waiting = false;
    if (!texture.Settings().keepPixels) store.pixels = {};
}

// Marks the parts of the picture that are clear or white, and asks whether it is opaque everywhere.
void LookAt(const Texture& texture, TextureStore& store) {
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

int Levels(const Texture& texture) {
    if (!texture.Settings().mipmaps) return 1;
    int levels = 1;
    for (int side = std::min(texture.Width(), texture.Height()); side > 16 && levels < 5; side /= 2) levels++;
    return levels;
}

bool Prepare(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    if (!store.looked && !store.pixels.Empty()) LookAt(texture, store);
    const Texture::Options& options = texture.Settings();
    if (options.repeat || options.point || store.id) return false;
    if (std::max(texture.Width(), texture.Height()) > LargestShared || texture.Width() < 1) return false;
    if (store.place.page < 0) {
        int width = texture.Width() + 2 * Margin, height = texture.Height() + 2 * Margin;
        if (Levels(texture) > 1) {
            width += HalfOf(texture.Width()) + 2 * Margin;
            LevelPlace last = PlaceOfLevel(texture, Levels(texture) - 1);
            height = std::max(height, last.y + last.height + Margin);
        }
        auto place = Atlas::Reserve(width, height);
        if (!place) return false;
        store.place = *place;
    }
    if (store.waiting) {
        WriteToAtlas(texture, store);
        Uploaded(texture, store);
    }
    return true;
}

Box BoxInAtlas(const Texture& texture, const Atlas::Place& place, int level) {
    constexpr float k = 1.0f / Atlas::PageSize;
    LevelPlace inside = PlaceOfLevel(texture, level);
    return {float(place.x + inside.x) * k, float(place.y + inside.y) * k, float(inside.width) * k,
            float(inside.height) * k};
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
        if (options.mipmaps && Gpu::HasAnisotropy()) glTexParameterf(GL_TEXTURE_2D, anisotropySetting, 2);
    }
    glBindTexture(GL_TEXTURE_2D, store.id);
    if (!store.waiting) return;
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, texture.Width(), texture.Height(), GL_RGBA, GL_UNSIGNED_BYTE,
                    Multiplied(store.pixels).data());
    if (options.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    Uploaded(texture, store);
}

Look LookOf(Texture& texture, Box uv) {
    const TextureStore& store = TextureAccess::Store(texture);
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

}  // namespace Textures
}  // namespace Engine
