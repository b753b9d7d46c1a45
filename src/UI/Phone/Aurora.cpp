/*
 * Paints a drifting backdrop of soft coloured glows. Create puts it behind its siblings, Build
 * makes the layers once, from the ground up to the grain, and OnUpdate then places and tints blobs
 * and sheen from clock, seed, speed and size. No motion is added up between frames, so a slow
 * frame cannot make it drift.
 */
#include "UI/Phone/Aurora.h"

#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"

using namespace Engine;

namespace {

// Fine noise against the stripes that wide soft gradients show on a screen.
SpritePtr Grain() {
    return Art::Cached("aurora_grain", [] {
        constexpr int Size = 128;
        Pixels pixels{Size, Size, {}};
        Random random(7);
        for (int i = 0; i < Size * Size; ++i) {
            auto v = static_cast<uint8_t>(random.Sample() * 255);
            pixels.rgba.insert(pixels.rgba.end(), {v, v, v, 13});
        }
        return Sprite::Create(Texture::Create(std::move(pixels), {.repeat = true}));
    });
}

Ref<Image> Light(ObjectArg parent, std::string_view name) {
    auto light = U::Sprite(parent, Art::Glow(), Clear, name, false);
    U::Place(light, 0.5f, 0.5f, 0, 0, 100, 100);
    return light;
}

}  // namespace

Ref<Aurora> Aurora::Create(ObjectArg parent, float speed, const std::vector<std::string_view>& palette) {
    auto place = U::Stretch(U::New("Aurora", parent));
    place->MoveToFirst();
    // The blobs reach up to 1.3 times the longer side; the clip keeps them within the backdrop.
    place->Add<RectClip>();
    U::NoLayout(place);
    U::Isolate(place);
    auto aurora = place->Add<Aurora>();
    aurora->speed_ = speed;
    aurora->Build(palette);
    aurora->OnUpdate();
    return aurora;
}

// The palette needs at least two colours: the last is taken off for the ground, and front() here
// and the remainders in OnUpdate need a light left over. Five colours give four lights and five
// blobs, so the fifth blob starts at the first light again.
void Aurora::Build(const std::vector<std::string_view>& palette) {
    seed_ = Random::Shared().Range(0.0f, 1.0f) * 100;
    for (auto color : palette) lights_.push_back(U::Hex(color));
    Color ground = Lerp(lights_.back(), Black, 0.35f);
    lights_.pop_back();
    U::Stretch(
        U::Sprite(this, Art::Gradient(Lerp(ground, lights_.front(), 0.15f), ground), {}, "Base", false));
    for (size_t i = 0; i < std::max<size_t>(4, palette.size()); ++i)
        blobs_.push_back(Light(this, "Blob" + std::to_string(i)));
    sheen_ = Light(this, "Sheen");
    sheen_->object().rect.SetRotation(28);
    auto grain = U::Sprite(this, Grain(), {}, "Grain", false);
    grain->SetMode(Image::Mode::Tiled);
    U::Stretch(grain);
}

void Aurora::OnUpdate() {
    auto size = object().rect.Size();
    if (blobs_.empty() || size.x <= 1) return;
    float longest = std::max(size.x, size.y);
    auto now = static_cast<float>(Clock::Now());
    float e = 0.22f * speed_ * now + seed_;

    for (size_t i = 0; i < blobs_.size(); ++i) {
        auto b = static_cast<float>(i);
        float d = 1.7f * b, side = longest * (1.05f + 0.25f * std::sin(0.9f * e + d));
        auto& place = blobs_[i]->object().rect;
        place.SetPosition({0.42f * size.x * std::sin(d + e * (0.7f + 0.13f * b)),
                           0.42f * size.y * std::cos(1.3f * d + e * (0.55f + 0.11f * b))});
        place.SetSizeDelta({side, 0.85f * side});
        auto color = Lerp(lights_[i % lights_.size()], lights_[(i + 1) % lights_.size()],
                          (std::sin(0.6f * e + d) + 1) / 2);
        blobs_[i]->SetColor(color.WithAlpha(0.55f));
    }

    // c runs from 0 to 1 in 7 / speed_ seconds, 14 at speed 0.5, and carries the sheen from one
    // width left of the centre to one width right. Its alpha is zero at both ends, which hides the
    // jump back.
    float way = seed_ + now * speed_ / 7, c = way - std::floor(way);
    sheen_->object().rect.SetSizeDelta({0.3f * longest, 2.2f * longest});
    sheen_->object().rect.SetPosition({2 * size.x * c - size.x, 0});
    sheen_->SetColor(U::A(White, 0.13f * std::sin(std::numbers::pi_v<float> * c)));
}
