/*
 * Makes textures from pixels that are at hand, painted or decoded, and sprites that show a part of
 * them. A texture knows its size from the start, even while its pixels are still to come. Destroy
 * and the destructor both end in GiveBack, which drops the store; Update relies on alive_ to know
 * that the store is there.
 */
#include "Engine/Texture.h"

#include <GLES3/gl3.h>

#include <utility>

#include "Engine/Drawing/Gpu.h"
#include "Engine/Drawing/TextureStore.h"
#include "Engine/Log.h"
#include "Engine/Renderer.h"

namespace Engine {

// --- Texture ---

std::shared_ptr<Texture> Texture::Create(Pixels pixels, Options options) {
    std::shared_ptr<Texture> texture(new Texture);
    texture->width_ = pixels.width;
    texture->height_ = pixels.height;
    texture->options_ = options;
    texture->store_ = std::make_unique<TextureStore>();
    texture->store_->pixels = Ahead<Pixels>::Of(std::move(pixels));
    return texture;
}

std::shared_ptr<Texture> Texture::Create(int width, int height, std::function<Pixels()> paint,
                                         Options options) {
    // A negative side would turn into a huge number in the size_t product below.
    width = std::max(width, 0), height = std::max(height, 0);
    auto texture = Create({width, height, {}}, options);
    // The task holds the size and the painter by value and no pointer to the texture.
    Textures::PaintAhead(*texture, [width, height, paint = std::move(paint)] {
        Pixels pixels;
        Log::Guard("painting a picture", [&] { pixels = paint(); });
        if (pixels.width == width && pixels.height == height) return pixels;
        // Zeroed, thus transparent, pixels of the promised size: 2 × 3 takes 24 bytes. A failed
        // decoding, which gives 0 × 0, ends here too.
        return Pixels{width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    });
    return texture;
}

std::shared_ptr<Texture> Texture::Decode(std::string coded, Options options) {
    if (!Pictures::LooksWhole(coded)) return nullptr;
    // Read before the next line moves the string away.
    auto size = Pictures::SizeOf(coded);
    // std::function copies what it holds; through the shared pointer the copies use one string.
    auto read = [coded = std::make_shared<const std::string>(std::move(coded))] {
        return Pictures::Decode(*coded).value_or(Pixels{});
    };
    return Create(size->width, size->height, read, options);
}

Texture::~Texture() { GiveBack(); }

void Texture::Update(Pixels pixels) {
    if (!alive_ || pixels.width != width_ || pixels.height != height_) return;
    store_->pixels = Ahead<Pixels>::Of(std::move(pixels));
    store_->waiting = true;
    store_->parcel = {};
    store_->room = {};
    store_->looked = false;
    store_->age++;
    Textures::CopyAnew(*this);
    Renderer::Changed(*this);
}

Pixels Texture::Read() const { return options_.keepPixels && store_ ? store_->pixels.Get() : Pixels{}; }

void Texture::Destroy() {
    if (!alive_) return;
    alive_ = false;
    GiveBack();
    Renderer::Changed(*this);
}

void Texture::GiveBack() {
    if (!store_) return;
    for (const TextureStore::Copy& copy : store_->copies) Atlas::Release(copy.place);
    // An id of 0 means that there is no texture object to delete.
    if (store_->id && Gpu::Ready()) glDeleteTextures(1, &store_->id);
    store_.reset();
}

// --- Sprite ---

std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture, Edges border) {
    if (!texture) return nullptr;
    // Measured before the pointer is moved on.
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

}  // namespace Engine
