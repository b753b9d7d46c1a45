// What becomes of a picture before it is sent: turned upright, small enough, a JPEG.
#include <algorithm>
#include <cmath>

#include "UI/Chat/ChatPhotos.h"

using namespace Engine;

namespace ChatPhotos {
namespace {

constexpr size_t Smallest = 16;  // bytes

// Numbers in a file, each checked to lie inside
struct Bytes {
    const std::string& all;
    bool little = false;
    uint32_t Read(size_t at, size_t count) const {
        if (at > all.size() || count > all.size() - at) throw std::out_of_range("it ends before");
        uint32_t number = 0;
        for (size_t i = 0; i < count; i++)
            number = number << 8 | static_cast<uint8_t>(all[little ? at + count - 1 - i : at + i]);
        return number;
    }
};

int32_t ReadOrientation(const std::string& bytes, size_t tiff) {
    constexpr uint32_t orientation = 0x0112, most = 64, length = 12;
    const Bytes data{bytes, bytes.at(tiff) == 'I'};
    const size_t list = tiff + data.Read(tiff + 4, 4);
    for (uint32_t i = 0; i < std::min(most, data.Read(list, 2)); i++) {
        const size_t entry = list + 2 + size_t{length} * i;
        if (entry + length > bytes.size()) return 1;
        if (data.Read(entry, 2) != orientation) continue;
        const auto value = static_cast<int32_t>(data.Read(entry + 8, 2));
        return value >= 1 && value <= 8 ? value : 1;
    }
    return 1;
}

// A JPEG is a row of segments; one of them may hold what the camera noted.
int32_t FindOrientation(const std::string& bytes) {
    constexpr uint32_t image = 0xDA, end = 0xD9, notes = 0xE1;
    const Bytes data{bytes};
    for (size_t at = 2; at + 4 < bytes.size();) {
        const uint32_t mark = data.Read(at + 1, 1), length = data.Read(at + 2, 2);
        if (data.Read(at, 1) != 0xFF || mark == image || mark == end) return 1;
        if (mark == notes && length >= 17 && bytes.compare(at + 4, 4, "Exif") == 0)
            return ReadOrientation(bytes, at + 10);
        at += 2 + length;
    }
    return 1;
}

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

// A JPEG knows no glass: what lies under it would show.
void LayOnWhite(Pixels& pixels) {
    for (size_t i = 0; i + 3 < pixels.rgba.size(); i += 4) {
        const int alpha = pixels.rgba[i + 3];
        if (alpha == 255) continue;
        for (size_t k = i; k < i + 3; k++)
            pixels.rgba[k] = static_cast<uint8_t>((pixels.rgba[k] * alpha + 255 * (255 - alpha)) / 255);
        pixels.rgba[i + 3] = 255;
    }
}

Pixels Turn(const Pixels& from, int32_t orientation) {
    if (orientation != 3 && orientation != 6 && orientation != 8) return from;
    const int w = from.width, h = from.height;
    const bool over = orientation == 3;
    Pixels to{over ? w : h, over ? h : w, std::vector<uint8_t>(from.rgba.size())};
    for (int y = 0; y < h; y++)
        for (int x = 0; x < w; x++) {
            const int column = over ? w - 1 - x : orientation == 6 ? y : h - 1 - y;
            const int row = over ? h - 1 - y : orientation == 6 ? w - 1 - x : x;
            std::copy_n(&from.rgba[static_cast<size_t>(y * w + x) * 4], 4,
                        &to.rgba[static_cast<size_t>(row * to.width + column) * 4]);
        }
    return to;
}

}  // namespace

int32_t ExifOrientation(const std::string& bytes) {
    if (bytes.size() < 7 || !bytes.starts_with("\xFF\xD8")) return 1;
    try {
        return FindOrientation(bytes);
    } catch (const std::out_of_range&) {
        return 1;
    }
}

std::optional<Prepared> Prepare(const std::string& bytes) {
    constexpr struct { int side, quality; } tries[] = {{NMsg::LongestSide, 70}, {864, 55}, {691, 45}};
    if (bytes.size() < Smallest) return {};
    auto decoded = Pictures::DecodeReduced(bytes, tries[0].side);
    if (!decoded || decoded->Empty()) return {};
    LayOnWhite(*decoded);
    const int32_t orientation = ExifOrientation(bytes);
    for (auto& attempt : tries) {
        const Pixels pixels = Turn(Shrink(*decoded, attempt.side), orientation);
        auto jpg = Pictures::EncodeJpeg(pixels, attempt.quality);
        if (!jpg.empty() && jpg.size() <= NMsg::LargestPhoto)
            return Prepared{std::move(jpg), pixels.width, pixels.height};
    }
    return {};
}

}  // namespace ChatPhotos
