/*
 * Turns a glyph of a given size, style and fraction of a pixel into a picture in the atlas, and
 * remembers where it lies. `Get` looks the shape up by a packed key and has it drawn on the first
 * request, through FreeType or as a plain frame when the face has no FreeType font. If the atlas
 * has no room, `full` is set and the letter stays unseen until `Age`, called once a frame, throws
 * everything away and raises the age. Texts compare that age to know that they must be filled
 * again.
 */
#include "Engine/Drawing/Letters.h"

#include <ft2build.h>

#include <cmath>
#include <unordered_map>

#include "Engine/Drawing/Atlas.h"
#include "Engine/Log.h"
#include "Engine/Texture.h"

#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Engine::Letters {
namespace {

constexpr float LargestPixels = 400;  // larger letters are stretched ones of this size
constexpr int Margin = 1;             // clear pixels around each letter

// Failures and blank glyphs are kept too, as `empty`, so that they are not drawn anew at every
// request.
struct Entry {
    Letter letter;
    Atlas::Place place;
    bool empty = true;
};
// Get hands out pointers into this map. Adding entries does not move the existing ones, so the
// pointers hold until StartOver clears it.
std::unordered_map<uint64_t, Entry> entries;
int age = 1;
bool full = false;

// Coverage or colours, row 0 at the bottom.
struct Picture {
    Pixels pixels;  // multiplied by alpha
    Vec2 corner;
};

bool DrawOutline(FT_Face face, const Shape& shape, float pixels, Picture& picture) {
    // FreeType counts in 64ths of a pixel, and at 72 dpi a point is a pixel: a size of 20.5
    // becomes 1312.
    FT_Set_Char_Size(face, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
    if (FT_Load_Glyph(face, shape.glyph.id,
                      (pixels < 24 ? FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT : FT_LOAD_NO_HINTING) |
                          FT_LOAD_NO_BITMAP) != 0)
        return false;
    FT_GlyphSlot slot = face->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return false;
    // Emboldening, slanting and shifting change the outline, so they must all come before it is
    // rendered. The strength is again in 64ths of a pixel.
    if (shape.embolden) FT_Outline_Embolden(&slot->outline, FT_Pos(pixels * 64 * FontFace::BoldStep));
    if (shape.slant) {
        // In 16.16 fixed point, where 0x10000 is 1: x grows by Slant times y, so points on the
        // baseline stay where they are.
        const FT_Matrix slant{0x10000, FT_Fixed(FontFace::Slant * 0x10000), 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &slant);
    }
    // Moves the outline by its part of a pixel: step 1 of 4 is 16 of 64 units, a quarter of a
    // pixel to the right.
    FT_Outline_Translate(&slot->outline, FT_Pos(64 * shape.step / Steps(pixels)), 0);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return false;
    const FT_Bitmap& bitmap = slot->bitmap;
    const int width = int(bitmap.width), height = int(bitmap.rows);
    picture.pixels = {width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    // `bitmap_top` is the height of the upper edge above the baseline; less the number of rows it
    // gives the lower edge, which may be negative.
    picture.corner = {float(slot->bitmap_left), float(slot->bitmap_top - height)};
    uint8_t* out = picture.pixels.rgba.data();
    // FreeType's first row is the top one, while Picture starts at the bottom. Coverage in all
    // four channels is white already multiplied by alpha.
    for (int y = height - 1; y >= 0; y--)
        for (int x = 0; x < width; x++, out += 4)
            out[0] = out[1] = out[2] = out[3] = bitmap.buffer[y * bitmap.pitch + x];
    return width > 0 && height > 0;
}

// Colour fonts hold pictures of one size, which is scaled to the wanted one.
bool DrawColored(FT_Face face, const Shape& shape, float pixels, Picture& picture) {
    if (face->num_fixed_sizes < 1 || FT_Select_Size(face, 0) != 0) return false;
    if (FT_Load_Glyph(face, shape.glyph.id, FT_LOAD_COLOR) != 0) return false;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0 || bitmap.rows == 0) return false;
    Pixels own{int(bitmap.width), int(bitmap.rows),
               std::vector<uint8_t>(size_t(bitmap.width) * bitmap.rows * 4)};
    uint8_t* out = own.rgba.data();
    for (int y = own.height - 1; y >= 0; y--) {
        const uint8_t* in = bitmap.buffer + y * bitmap.pitch;
        for (int x = 0; x < own.width; x++, in += 4, out += 4) {  // straight alpha, as scaling wants it
            const int a = in[3];
            // FreeType delivers blue first and multiplied by alpha; `2 - c` swaps red and blue,
            // and the division undoes the multiplying. A value of 64 at alpha 128 becomes 127.
            // Alpha 0 would divide by zero and gives black instead.
            for (int c = 0; c < 3; c++) out[c] = uint8_t(a ? std::min(255, in[2 - c] * 255 / a) : 0);
            out[3] = uint8_t(a);
        }
    }
    // `y_ppem` is in 64ths of a pixel, hence the factor. For 32 wanted pixels and a strike of 128
    // (8192 in 64ths), k is 0.25.
    const float k = pixels / float(face->available_sizes[0].y_ppem) * 64;
    const int width = std::max(1, int(std::lround(float(own.width) * k)));
    const int height = std::max(1, int(std::lround(float(own.height) * k)));
    picture.pixels = Pictures::Scale(own, width, height);
    picture.corner = {std::round(float(face->glyph->bitmap_left) * k),
                      std::round(float(face->glyph->bitmap_top - own.height) * k)};
    auto& rgba = picture.pixels.rgba;
    for (size_t i = 0; i < rgba.size(); i += 4)
        for (size_t c = i; c < i + 3; c++) rgba[c] = uint8_t(rgba[c] * rgba[i + 3] / 255);
    return true;
}

// A plain font has no pictures: every character is a frame.
bool DrawFrame(float pixels, Picture& picture) {
    // At least 3 on each side, so that the frame keeps a hole: at 4 pixels both sides would come
    // out as 2.
    const int width = std::max(3, int(pixels * 0.5f)), height = std::max(3, int(pixels * 0.7f));
    picture.pixels = {width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            if (x == 0 || y == 0 || x == width - 1 || y == height - 1)
                for (size_t c = 0; c < 4; c++)
                    picture.pixels.rgba[(size_t(y) * size_t(width) + size_t(x)) * 4 + c] = 255;
    return true;
}

Pixels WithMargin(const Pixels& pixels) {
    Pixels wide{pixels.width + 2 * Margin, pixels.height + 2 * Margin, {}};
    wide.rgba.resize(size_t(wide.width) * size_t(wide.height) * 4);
    for (int y = 0; y < pixels.height; y++)
        std::copy_n(&pixels.rgba[size_t(y) * size_t(pixels.width) * 4], size_t(pixels.width) * 4,
                    &wide.rgba[(size_t(y + Margin) * size_t(wide.width) + Margin) * 4]);
    return wide;
}

// The places must be released before the map is cleared, since only its entries know them.
void StartOver() {
    Log::Info("[Text] the letters' pictures start over");
    for (auto& [key, entry] : entries) Atlas::Release(entry.place);
    entries.clear();
    full = false;
    age++;
}

Entry Draw(const Shape& shape) {
    Entry entry;
    const FontFace& face = FontFace::ByNumber(shape.glyph.face);
    const float pixels = std::min(shape.pixels, LargestPixels);
    Picture picture;
    const bool drawn = !face.ft       ? DrawFrame(pixels, picture)
                       : face.colored ? DrawColored(face.ft, shape, pixels, picture)
                                      : DrawOutline(face.ft, shape, pixels, picture);
    if (!drawn) return entry;
    Pixels wide = WithMargin(picture.pixels);
    auto place = Atlas::Reserve(wide.width, wide.height, Atlas::MostPages);
    if (!place) {
        full = true;
        return entry;
    }
    constexpr float k = 1.0f / Atlas::PageSize;
    // A letter of 800 pixels is drawn at 400 and gets a stretch of 2, which applies to its corner
    // and size on the screen but not to its part of the page.
    const float stretch = shape.pixels / pixels;
    const Vec2 size{float(picture.pixels.width), float(picture.pixels.height)};
    // The box leaves out the margin, which was only reserved and written along with the letter.
    entry.letter = {place->page,
                    {float(place->x + Margin) * k, float(place->y + Margin) * k, size.x * k, size.y * k},
                    picture.corner * stretch,
                    size * stretch,
                    face.colored};
    entry.place = *place;
    entry.empty = false;
    Atlas::Write(place->page, place->x, place->y, wide.width, wide.height, std::move(wide.rgba));
    return entry;
}

}  // namespace

// Never more than 4, because the key in Get has two bits for the step.
int Steps(float pixels) { return pixels < 20 ? 4 : pixels < 44 ? 2 : 1; }

const Letter* Get(const Shape& shape) {
    const auto size = uint64_t(std::lround(shape.pixels * 64)) & 0xFFFFF;
    // From the top: face, 24 bits of glyph id, 20 bits of size in 64ths of a pixel, two bits of
    // step, then one each for bold and slant. Sizes from 16384 pixels on would wrap round and
    // share keys with small ones.
    const uint64_t key = uint64_t(shape.glyph.face) << 48 | uint64_t(shape.glyph.id & 0xFFFFFF) << 24 |
                         size << 4 | uint64_t(shape.step) << 2 | uint64_t(shape.embolden) << 1 |
                         uint64_t(shape.slant);
    auto found = entries.find(key);
    if (found == entries.end()) found = entries.emplace(key, Draw(shape)).first;
    return found->second.empty ? nullptr : &found->second.letter;
}

float ScaleFor(float pixelsPerUnit, float natural, float present) {
    constexpr float step = 1.15f;
    if (std::abs(pixelsPerUnit - natural) < 0.005f * natural) return natural;
    const float kept = pixelsPerUnit / present;
    // Keeps the present scale while it is at most 2% too small or about 32% too large, so a slow
    // zoom does not flip between two steps.
    if (present != natural && kept <= 1.02f && kept > 1 / (step * step)) return present;
    // Rounds up to the next power of 1.15, so letters are shrunk rather than blown up: with a
    // natural scale of 1, a wish for 1.2 gives 1.3225.
    return natural * std::pow(step, std::ceil(std::log(pixelsPerUnit / natural) / std::log(step)));
}

int Age() {
    // Done here and not in Get, so that letters handed out earlier in a frame keep their places
    // until it is over.
    if (full) StartOver();
    return age;
}

}  // namespace Engine::Letters
