/*
 * Keeps the drawing as a pixel buffer of fixed size and uploads it to the texture after each
 * change. Pointer positions are turned into buffer pixels, and round stamps are laid along the way
 * from the last one. Encode reads the buffer and not the texture. OnCreate has to run before Clear
 * or any stroke, because it makes both.
 */
#include "UI/Kit/SignaturePad.h"

#include <cmath>

#include "Engine/Crypto.h"
#include "Engine/Input.h"
#include "Engine/Object.h"

using namespace Engine;

static constexpr float Brush = 4.2f;       // radius
static constexpr float StampEvery = 1.5f;  // pixels along a stroke

void SignaturePad::OnCreate() {
    pixels_ = {W, H, std::vector<uint8_t>(size_t{W} * H * 4)};
    texture_ = Texture::Create(pixels_, {.keepPixels = true});
    Clear();
    object().GetOrAdd<TextureImage>()->SetTexture(texture_);
}

void SignaturePad::Clear() {
    // Every fourth byte is alpha. The clear pixels are white too, so that a stamp has to write
    // nothing but alpha.
    for (size_t i = 0; i < pixels_.rgba.size(); i++) pixels_.rgba[i] = i % 4 == 3 ? 0 : 255;
    texture_->Update(pixels_);
    length_ = 0;
    if (OnChanged) OnChanged();
}

// Strokes

Vec2 SignaturePad::PointOf(const PointerEvent& event) const {
    Box box = object().rect.Local();
    // The rectangle may have any size: its middle lands on pixel 300, 130.
    Vec2 local = object().rect.FromScreen(event.position);
    return {(local.x - box.x) / box.w * W, (local.y - box.y) / box.h * H};
}

void SignaturePad::OnPointerDown(PointerEvent& event) {
    down_ = true;
    last_ = PointOf(event);
    Stamp(last_);
    texture_->Update(pixels_);
}

void SignaturePad::OnPointerUp(PointerEvent&) { down_ = false; }

void SignaturePad::OnDrag(PointerEvent& event) {
    if (!down_) return;
    Vec2 to = PointOf(event), way = to - last_;
    float distance = std::hypot(way.x, way.y);
    // A way of 10 pixels gets 6 stamps. They count from 1, since the point at last_ is already
    // stamped.
    int stamps = std::max(1, static_cast<int>(distance / StampEvery));
    for (int i = 1; i <= stamps; i++)
        Stamp(last_ + way * (static_cast<float>(i) / static_cast<float>(stamps)));
    last_ = to;
    length_ += distance;
    texture_->Update(pixels_);
    if (OnChanged) OnChanged();
}

// A round dot with soft edges. Ink is only ever added.
void SignaturePad::Stamp(Vec2 c) {
    // Both ends are cut to the buffer; for a point far outside the range is empty and nothing is
    // written.
    auto from = [](float v) { return std::max(0, static_cast<int>(v - Brush - 1)); };
    auto to = [](float v, int size) { return std::min(size - 1, static_cast<int>(v + Brush + 1)); };
    for (int y = from(c.y); y <= to(c.y, H); y++)
        for (int x = from(c.x); x <= to(c.x, W); x++) {
            float dx = static_cast<float>(x) + 0.5f - c.x, dy = static_cast<float>(y) + 0.5f - c.y;
            // Full up to 3.7 pixels from the centre, then fading to nothing at 4.7. Taking the
            // larger alpha below keeps overlapping stamps from hardening that edge.
            float cover = std::min(Brush - std::hypot(dx, dy) + 0.5f, 1.0f);
            if (cover <= 0) continue;
            uint8_t& alpha = pixels_.rgba[static_cast<size_t>(y * W + x) * 4 + 3];
            alpha = std::max(alpha, static_cast<uint8_t>(cover * 255));
        }
}

// As text

std::string SignaturePad::Encode() const { return Crypto::Base64(Pictures::EncodePng(pixels_)); }

TexturePtr SignaturePad::Decode(std::string_view b64) {
    auto coded = Crypto::FromBase64(b64);
    auto pixels = coded ? Pictures::Decode(*coded) : std::nullopt;
    return pixels ? Texture::Create(std::move(*pixels)) : nullptr;
}
