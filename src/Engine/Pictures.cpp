// Coded pictures (JPEG, PNG) and scaling. Everything here is free of shared state and runs on any thread.
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "Engine/Texture.h"

// After the headers that it expects.
#include <jerror.h>
#include <jpeglib.h>

namespace Engine::Pictures {
namespace {

constexpr int LargestSide = 4096;
constexpr int64_t MostPixels = 40'000'000;
constexpr int MostPasses = 64;  // of a progressive JPEG; usual ones have ten
// Bytes that a progressive JPEG may take until its last pass. The largest photos, of 200 megapixels, take 1.2 GB.
constexpr long MostKept = 1'500'000'000;

bool IsPng(std::string_view coded) { return coded.starts_with("\x89PNG\r\n\x1a\n"); }
bool IsJpeg(std::string_view coded) { return coded.starts_with("\xff\xd8\xff"); }
const uint8_t* Bytes(std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); }
size_t RowBytes(const Pixels& p) { return size_t(p.width) * 4; }

// The JPEG library reports errors by a jump. The functions below it therefore hold nothing that needs a
// destructor while the library runs.
struct JpegErrors {
    jpeg_error_mgr manager;  // first: the library knows only this part
    jpeg_progress_mgr progress{};
    std::jmp_buf escape;
    bool cutShort = false;

    void Watch(jpeg_common_struct& codec) {
        codec.err = jpeg_std_error(&manager);
        codec.client_data = this;
        manager.error_exit = [](j_common_ptr c) { std::longjmp(Of(c).escape, 1); };
        manager.emit_message = [](j_common_ptr c, int) {
            if (c->err->msg_code == JWRN_JPEG_EOF) Of(c).cutShort = true;
        };
        manager.output_message = [](j_common_ptr) {};
    }
    // A small file can ask for thousands of passes over a large picture.
    void LimitPasses(jpeg_decompress_struct& codec) {
        codec.progress = &progress;
        progress.progress_monitor = [](j_common_ptr c) {
            if (reinterpret_cast<j_decompress_ptr>(c)->input_scan_number > MostPasses)
                std::longjmp(Of(c).escape, 1);
        };
    }
    static JpegErrors& Of(j_common_ptr c) { return *static_cast<JpegErrors*>(c->client_data); }
};

std::optional<Size> JpegSize(std::string_view coded) {
    jpeg_decompress_struct codec{};
    JpegErrors errors;
    errors.Watch(reinterpret_cast<jpeg_common_struct&>(codec));
    if (setjmp(errors.escape)) {
        jpeg_destroy_decompress(&codec);
        return {};
    }
    jpeg_create_decompress(&codec);
    jpeg_mem_src(&codec, Bytes(coded), coded.size());
    jpeg_read_header(&codec, TRUE);
    Size size{int(codec.image_width), int(codec.image_height)};
    jpeg_destroy_decompress(&codec);
    return size;
}

// Fills pixels that have the picture's size, or that size divided by `parts`.
bool ReadJpeg(std::string_view coded, Pixels& into, int parts) {
    jpeg_decompress_struct codec{};
    JpegErrors errors;
    errors.Watch(reinterpret_cast<jpeg_common_struct&>(codec));
    if (setjmp(errors.escape)) {
        jpeg_destroy_decompress(&codec);
        return false;
    }
    jpeg_create_decompress(&codec);
    jpeg_mem_src(&codec, Bytes(coded), coded.size());
    errors.LimitPasses(codec);
    codec.mem->max_memory_to_use = MostKept;
    jpeg_read_header(&codec, TRUE);
    codec.out_color_space = JCS_EXT_RGBA;
    codec.scale_denom = unsigned(parts);
    jpeg_start_decompress(&codec);
    while (codec.output_scanline < codec.output_height && !errors.cutShort) {
        size_t row = size_t(into.height) - 1 - codec.output_scanline;
        JSAMPROW line = into.rgba.data() + row * RowBytes(into);
        jpeg_read_scanlines(&codec, &line, 1);
    }
    jpeg_destroy_decompress(&codec);
    return !errors.cutShort;
}

uint32_t PngNumber(std::string_view coded, size_t at) {
    const uint8_t* b = Bytes(coded) + at;
    return uint32_t{b[0]} << 24 | uint32_t{b[1]} << 16 | uint32_t{b[2]} << 8 | b[3];
}

// Only the header may come first: the library goes by its size, and would write beyond a picture of another one.
std::optional<Size> PngSize(std::string_view coded) {
    constexpr size_t kind = 12, width = 16, height = 20, end = 24;  // where the first part holds them
    if (coded.size() < end || coded.substr(kind, 4) != "IHDR") return {};
    return Size{int(PngNumber(coded, width)), int(PngNumber(coded, height))};
}

// The library unpacks every text and profile, and a small file can hold gigabytes of them: it gets only the parts
// that make the picture. Those that no picture can do without have a capital letter.
std::string WithoutTexts(std::string_view png) {
    constexpr size_t signature = 8, frame = 12;  // bytes; around what a part holds: its length, kind and sum
    std::string rest(png.substr(0, signature));
    for (size_t at = signature, size; at + frame <= png.size(); at += size) {
        size = frame + PngNumber(png, at);
        const auto kind = png.substr(at + 4, 4);
        if ((kind[0] & 0x20) == 0 || kind == "tRNS" || kind == "gAMA" || kind == "sRGB")
            rest += png.substr(at, size);
    }
    return rest;
}

bool ReadPng(std::string_view coded, Pixels& into) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const auto png = WithoutTexts(coded);
    if (!png_image_begin_read_from_memory(&image, png.data(), png.size())) return false;
    image.format = PNG_FORMAT_RGBA;
    // 16 bits are as bright as 8 unless the file says otherwise. By itself the library takes them for linear light.
    image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    // A negative distance between the rows writes the picture from the bottom up.
    return png_image_finish_read(&image, nullptr, into.rgba.data(), -int(RowBytes(into)), nullptr);
}

bool Opaque(const Pixels& p) {
    for (size_t i = 3; i < p.rgba.size(); i += 4)
        if (p.rgba[i] != 255) return false;
    return true;
}

// Colours count by their alpha, so that what is transparent leaves no trace of its colour.
struct Mix {
    float r = 0, g = 0, b = 0, a = 0;
    void Add(const uint8_t* p, float share) {
        float alpha = p[3] * share;
        r += p[0] * alpha, g += p[1] * alpha, b += p[2] * alpha, a += alpha;
    }
    void Put(uint8_t* p) const {
        float k = a > 0 ? 1 / a : 0;
        p[0] = uint8_t(r * k + 0.5f), p[1] = uint8_t(g * k + 0.5f), p[2] = uint8_t(b * k + 0.5f);
        p[3] = uint8_t(std::min(a + 0.5f, 255.0f));
    }
};

Pixels Blank(int width, int height) {
    return {width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
}

// Half as wide and/or half as high; an odd last row or column is left out.
Pixels Halve(const Pixels& from, bool across, bool down) {
    Pixels to = Blank(across ? from.width / 2 : from.width, down ? from.height / 2 : from.height);
    const size_t dx = across ? 4 : 0, dy = down ? RowBytes(from) : 0;
    uint8_t* out = to.rgba.data();
    for (int y = 0; y < to.height; y++) {
        const uint8_t* in = from.rgba.data() + size_t(down ? 2 * y : y) * RowBytes(from);
        for (int x = 0; x < to.width; x++, in += 4 + dx, out += 4) {
            Mix mix;
            for (const uint8_t* p : {in, in + dx, in + dy, in + dx + dy}) mix.Add(p, 0.25f);
            mix.Put(out);
        }
    }
    return to;
}

Pixels Resample(const Pixels& from, int width, int height) {
    struct Tap {
        size_t first, second;
        float share;  // of the second
    };
    auto taps = [](int old, int now) {
        std::vector<Tap> result(static_cast<size_t>(now));
        for (int i = 0; i < now; i++) {
            float at = std::clamp((float(i) + 0.5f) * float(old) / float(now) - 0.5f, 0.0f, float(old - 1));
            int first = int(at);
            result[size_t(i)] = {size_t(first), size_t(std::min(first + 1, old - 1)), at - float(first)};
        }
        return result;
    };
    auto columns = taps(from.width, width), rows = taps(from.height, height);
    Pixels to = Blank(width, height);
    uint8_t* out = to.rgba.data();
    for (const Tap& row : rows) {
        const uint8_t* low = from.rgba.data() + row.first * RowBytes(from);
        const uint8_t* high = from.rgba.data() + row.second * RowBytes(from);
        for (const Tap& column : columns) {
            Mix mix;
            mix.Add(low + column.first * 4, (1 - row.share) * (1 - column.share));
            mix.Add(low + column.second * 4, (1 - row.share) * column.share);
            mix.Add(high + column.first * 4, row.share * (1 - column.share));
            mix.Add(high + column.second * 4, row.share * column.share);
            mix.Put(out);
            out += 4;
        }
    }
    return to;
}

bool Fits(std::optional<Size> size) {
    return size && std::min(size->width, size->height) > 0 &&
           std::max(size->width, size->height) <= LargestSide;
}

std::optional<Pixels> Read(std::string_view coded, Size size, int parts) {
    Pixels pixels = Blank((size.width + parts - 1) / parts, (size.height + parts - 1) / parts);
    if (!(IsPng(coded) ? ReadPng(coded, pixels) : ReadJpeg(coded, pixels, parts))) return {};
    return pixels;
}

}  // namespace

std::optional<Size> SizeOf(std::string_view coded) {
    if (IsPng(coded)) return PngSize(coded);
    if (IsJpeg(coded)) return JpegSize(coded);
    return {};
}

std::optional<Pixels> Decode(std::string_view coded) {
    auto size = SizeOf(coded);
    return Fits(size) ? Read(coded, *size, 1) : std::nullopt;
}

std::optional<Pixels> DecodeReduced(std::string_view coded, int side) {
    auto size = SizeOf(coded);
    if (!size || std::min(size->width, size->height) < 1) return {};
    int parts = 1, longer = std::max(size->width, size->height);
    while (IsJpeg(coded) && parts < 8 && longer / (2 * parts) >= side) parts *= 2;
    if (int64_t{size->width} * size->height / (parts * parts) > MostPixels) return {};
    auto pixels = Read(coded, *size, parts);
    if (!pixels || longer / parts <= 2 * side) return pixels;
    auto scaled = [&](int old) { return std::max(1, int(int64_t{old} * side / longer)); };
    return Scale(*pixels, scaled(size->width), scaled(size->height));
}

bool LooksWhole(std::string_view coded) {
    return coded.ends_with(IsPng(coded) ? "IEND\xAE\x42\x60\x82" : "\xFF\xD9") && Fits(SizeOf(coded));
}

std::string EncodeJpeg(const Pixels& pixels, int quality) {
    if (pixels.Empty()) return {};
    jpeg_compress_struct codec{};
    JpegErrors errors;
    errors.Watch(reinterpret_cast<jpeg_common_struct&>(codec));
    unsigned char* coded = nullptr;
    unsigned long size = 0;
    if (setjmp(errors.escape)) {
        jpeg_destroy_compress(&codec);
        std::free(coded);
        return {};
    }
    jpeg_create_compress(&codec);
    jpeg_mem_dest(&codec, &coded, &size);
    codec.image_width = JDIMENSION(pixels.width);
    codec.image_height = JDIMENSION(pixels.height);
    codec.input_components = 4;
    codec.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&codec);
    jpeg_set_quality(&codec, std::clamp(quality, 1, 100), TRUE);
    jpeg_start_compress(&codec, TRUE);
    while (codec.next_scanline < codec.image_height) {
        size_t row = size_t(pixels.height) - 1 - codec.next_scanline;
        auto line = const_cast<JSAMPROW>(pixels.rgba.data() + row * RowBytes(pixels));
        jpeg_write_scanlines(&codec, &line, 1);
    }
    jpeg_finish_compress(&codec);
    jpeg_destroy_compress(&codec);
    std::string result(reinterpret_cast<char*>(coded), size);
    std::free(coded);
    return result;
}

std::string EncodePng(const Pixels& pixels) {
    if (pixels.Empty()) return {};
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(pixels.width);
    image.height = png_uint_32(pixels.height);
    image.format = PNG_FORMAT_RGBA;
    Pixels plain;  // without the alpha, when it says nothing
    const Pixels* source = &pixels;
    int step = 4;
    if (Opaque(pixels)) {
        plain.rgba.reserve(pixels.rgba.size() / 4 * 3);
        for (size_t i = 0; i < pixels.rgba.size(); i += 4)
            plain.rgba.insert(plain.rgba.end(), &pixels.rgba[i], &pixels.rgba[i] + 3);
        image.format = PNG_FORMAT_RGB;
        source = &plain;
        step = 3;
    }
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string coded(size, '\0');
    if (!png_image_write_to_memory(&image, coded.data(), &size, 0, source->rgba.data(), -pixels.width * step,
                                   nullptr))
        return {};
    coded.resize(size);
    return coded;
}

Pixels Scale(const Pixels& pixels, int width, int height) {
    if (pixels.Empty() || width < 1 || height < 1) return {};
    if (pixels.width == width && pixels.height == height) return pixels;
    // Halving first keeps the detail that a single wide step would jump over.
    Pixels halved;
    const Pixels* from = &pixels;
    while (from->width >= 2 * width || from->height >= 2 * height) {
        halved = Halve(*from, from->width >= 2 * width, from->height >= 2 * height);
        from = &halved;
    }
    if (from->width == width && from->height == height) return halved;
    return Resample(*from, width, height);
}

Pixels CutSquare(const Pixels& pixels, int side) {
    if (pixels.Empty()) return {};
    int old = std::min(pixels.width, pixels.height);
    Pixels square = Blank(old, old);
    size_t left = size_t(pixels.width - old) / 2, bottom = size_t(pixels.height - old) / 2;
    for (size_t y = 0; y < size_t(old); y++)
        std::memcpy(square.rgba.data() + y * RowBytes(square),
                    pixels.rgba.data() + (bottom + y) * RowBytes(pixels) + left * 4, RowBytes(square));
    return Scale(square, side, side);
}

void LayOn(Pixels& pixels, int grey) {
    for (size_t i = 0; i < pixels.rgba.size(); i += 4) {
        uint8_t* p = &pixels.rgba[i];
        for (int k = 0; k < 3; k++) p[k] = uint8_t((p[k] * p[3] + grey * (255 - p[3])) / 255);
        p[3] = 255;
    }
}

}  // namespace Engine::Pictures
