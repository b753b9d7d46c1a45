/*
 * Finds in a JPEG's bytes how the camera was held, and turns pixels to match. ExifOrientation
 * walks the segments up to the Exif block and lets Tiff search its first directory; an entry that
 * is absent or cut short gives 1. Upright takes that number, turns for 3, 6 and 8, and returns the
 * pixels unchanged for others.
 */
#include "Core/CameraPhoto.h"

#include <algorithm>
#include <optional>

using Engine::Pixels;

namespace {

// Numbers of the TIFF part of a JPEG, in its own byte order; none outside the file.
struct Tiff {
    std::string_view bytes;
    bool littleEndian = bytes.starts_with('I');

    std::optional<uint32_t> Read(uint64_t at, uint64_t size) const {
        if (at + size > bytes.size()) return std::nullopt;
        uint32_t number = 0;
        for (uint64_t i = 0; i < size; i++) {
            auto byte = uint8_t(bytes[at + (littleEndian ? size - 1 - i : i)]);
            number = number << 8 | byte;
        }
        return number;
    }

    int32_t Orientation() const {
        constexpr uint32_t tag = 0x0112;
        // Without an offset the directory lies far outside the file, so count becomes 0 and the
        // loop is skipped.
        uint64_t directory = Read(4, 4).value_or(UINT32_MAX);
        uint32_t count = Read(directory, 2).value_or(0);
        for (uint64_t entry = directory + 2; count > 0; count--, entry += 12) {
            auto found = Read(entry, 2), value = Read(entry + 8, 2);
            if (!found || !value) break;
            if (found == tag) return int32_t(*value);
        }
        return 1;
    }
};

}  // namespace

int32_t Art::ExifOrientation(std::string_view jpeg) {
    if (jpeg.size() < 7 || !jpeg.starts_with("\xFF\xD8")) return 1;
    auto byte = [&](size_t at) { return size_t(uint8_t(jpeg[at])); };
    // A segment's length counts its own two bytes but not the marker's two, hence the 2 in the
    // step.
    for (size_t at = 2; at + 4 < jpeg.size() && byte(at) == 0xFF;
         at += 2 + byte(at + 2) * 256 + byte(at + 3)) {
        size_t marker = byte(at + 1);
        constexpr size_t app1 = 0xE1, startOfScan = 0xDA;
        // Ten bytes precede the TIFF part: marker 2, length 2, and Exif with its two zeros 6.
        if (marker == app1 && jpeg.substr(at + 4).starts_with("Exif") && at + 10 < jpeg.size())
            return Tiff{jpeg.substr(at + 10)}.Orientation();
        if (marker == startOfScan) break;
    }
    return 1;
}

Pixels Art::Upright(Pixels from, int32_t orient) {
    if (orient != 3 && orient != 6 && orient != 8) return from;
    bool lying = orient != 3;
    int w = from.width, h = from.height;
    Pixels to{lying ? h : w, lying ? w : h, std::vector<uint8_t>(from.rgba.size())};
    for (int y = 0; y < h; y++)
        for (int x = 0; x < w; x++) {
            // For 6, the first pixel of a row of 4 goes to column y, row 3, and the last to row 0.
            int column = orient == 3 ? w - 1 - x : orient == 6 ? y : h - 1 - y;
            int row = orient == 3 ? h - 1 - y : orient == 6 ? w - 1 - x : x;
            std::copy_n(&from.rgba[size_t(x + y * w) * 4], 4, &to.rgba[size_t(column + row * to.width) * 4]);
        }
    return to;
}
