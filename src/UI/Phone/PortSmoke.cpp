/*
 * Paints one smoke texture from layered noise and lets two tinted images of it drift at different
 * speeds and scales. Paint sums five octaves into an opacity for each pixel, Smoke keeps the
 * resulting texture for all users, and OnUpdate only shifts the windows through which the two
 * images look at it.
 */
#include "UI/Phone/PortSmoke.h"

#include <array>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Random.h"

using namespace Engine;

namespace {

constexpr int Size = 256;

// Eases a fraction so that its slope is 0 at both ends, which hides the grid lines of the noise:
// 0.25 becomes 0.15625, while 0, 0.5 and 1 stay.
float Smooth(float f) { return f * f * (3 - 2 * f); }

// Value noise on a grid that wraps around, so that the texture tiles without a seam.
class Octave {
  public:
    Octave(int cells, Random& random) : cells_(cells), values_(static_cast<size_t>(cells * cells)) {
        for (auto& value : values_) value = static_cast<float>(random.Sample());
    }
    float At(int column, int row) const {
        // Pixel to grid: with 4 cells, column 96 gives 4 * 96 / 256 = 1.5, halfway between the
        // values 1 and 2.
        float x = static_cast<float>(cells_ * column) / Size, y = static_cast<float>(cells_ * row) / Size;
        int cx = static_cast<int>(x), cy = static_cast<int>(y);
        float fx = Smooth(x - static_cast<float>(cx)), fy = Smooth(y - static_cast<float>(cy));
        return std::lerp(std::lerp(Value(cx, cy), Value(cx + 1, cy), fx),
                         std::lerp(Value(cx, cy + 1), Value(cx + 1, cy + 1), fx), fy);
    }

  private:
    // The remainder does the wrapping: with 4 cells, the neighbour right of cell 3 is cell 0.
    float Value(int x, int y) const { return values_[static_cast<size_t>(y % cells_ * cells_ + x % cells_)]; }
    int cells_;
    std::vector<float> values_;
};

Pixels Paint() {
    // A fixed seed paints the same smoke in every run; the octaves draw from it in turn, so their
    // order matters too.
    Random random(7);
    std::vector<Octave> octaves;
    for (int cells : {4, 8, 16, 32, 64}) octaves.emplace_back(cells, random);
    Pixels pixels{Size, Size, {}};
    for (int row = 0; row < Size; ++row) {
        for (int column = 0; column < Size; ++column) {
            float sum = 0, weights = 0, weight = 0.55f;
            for (auto& octave : octaves) {
                sum += weight * octave.At(column, row);
                weights += weight;
                weight /= 2;
            }
            // Noise up to 0.42 stays clear and from about 0.84 on it is opaque. In between, 0.62
            // gives 0.48, smoothed to about 0.47, an alpha of 119.
            float density = Smooth(Clamp01((sum / weights - 0.42f) * 2.4f));
            pixels.rgba.insert(pixels.rgba.end(), {255, 255, 255, static_cast<uint8_t>(255 * density)});
        }
    }
    return pixels;
}

TexturePtr Smoke() {
    static const TexturePtr texture = Texture::Create(Size, Size, Paint, {.repeat = true});
    return texture;
}

}  // namespace

Ref<PortSmoke> PortSmoke::Create(ObjectArg parent, float strength, float speed) {
    auto place = U::Stretch(U::New("Smoke", parent));
    U::NoLayout(place);
    auto smoke = place->Add<PortSmoke>();
    smoke->speed_ = speed;
    auto layer = [&](Color color) {
        auto image = U::Stretch(U::New("L", place))->Add<TextureImage>();
        image->SetTexture(Smoke());
        image->SetColor(color);
        return image;
    };
    smoke->near_ = layer({0.78f, 0.80f, 0.84f, 0.16f * strength});
    smoke->far_ = layer({0.62f, 0.64f, 0.70f, 0.12f * strength});
    return smoke;
}

void PortSmoke::OnUpdate() {
    t_ += Clock::Delta() * speed_;
    // The windows wander beyond the texture's edge, so they rely on its repeat setting.
    near_->SetWindow({0.006f * t_, -0.018f * t_, 1.1f, 1.6f});
    far_->SetWindow({0.37f - 0.004f * t_, 0.21f - 0.011f * t_, 0.8f, 1.2f});
}
