// What becomes of a picture before it is sent: turned upright, small enough, a JPEG.
#include <algorithm>
#include <cmath>

#include "Core/CameraPhoto.h"
#include "UI/Chat/ChatPhotos.h"

using namespace Engine;

namespace ChatPhotos {
namespace {

constexpr size_t Smallest = 16;  // bytes

// Halved as long as that leaves enough: one large step would skip pixels.
Pixels Shrink(Pixels pixels, int side) {
    const float k =
        std::min(1.0f, static_cast<float>(side) / static_cast<float>(std::max(pixels.width, pixels.height)));
    auto scaled = [k](int length) {
        return std::max(1, static_cast<int>(std::nearbyint(k * static_cast<float>(length))));
    };
    const int w = scaled(pixels.width), h = scaled(pixels.height);
    while (pixels.width / 2 >= w && pixels.height / 2 >= h)
        pixels = Pictures::Scale(pixels, pixels.width / 2, pixels.height / 2);
    return pixels.width == w && pixels.height == h ? pixels : Pictures::Scale(pixels, w, h);
}

}  // namespace

std::optional<Prepared> Prepare(const std::string& bytes) {
    constexpr struct {
        int side, quality;
    } tries[] = {{NMsg::LongestSide, 70}, {864, 55}, {691, 45}};
    if (bytes.size() < Smallest) return {};
    auto decoded = Pictures::DecodeReduced(bytes, tries[0].side);
    if (!decoded || decoded->Empty()) return {};
    Pictures::LayOn(*decoded, 255);
    const int32_t orientation = Art::ExifOrientation(bytes);
    for (auto& attempt : tries) {
        const Pixels pixels = Art::Upright(Shrink(*decoded, attempt.side), orientation);
        auto jpg = Pictures::EncodeJpeg(pixels, attempt.quality);
        if (!jpg.empty() && jpg.size() <= NMsg::LargestPhoto)
            return Prepared{std::move(jpg), pixels.width, pixels.height};
    }
    return {};
}

}  // namespace ChatPhotos
