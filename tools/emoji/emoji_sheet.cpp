// emoji_sheet FOLDER INDEX FONT    writes emoji.png: the pictures of all emoji of the index, on one sheet
#include <ft2build.h>
#include FT_FREETYPE_H

#include <cstdio>
#include <cstring>

#include "Engine/Files.h"
#include "Engine/Strings.h"
#include "Engine/Texture.h"

using Engine::Pixels;

namespace {

// A picture of 105 with an inset of 4 on both sides fills the cell of 113, and 18 cells take 2034
// of the 2048 pixels. Change one number and the others must follow.
constexpr int Sheet = 2048, Cell = 113, Picture = 105, Inset = 4, Columns = 18;  // as the index says

// The font has its letters as small pictures, with premultiplied blue, green, red and alpha.
Pixels Draw(FT_Face font, char32_t letter) {
    // FreeType returns zero for success. An empty result tells main to report the letter and lay
    // nothing.
    if (FT_Load_Char(font, letter, FT_LOAD_COLOR)) return {};
    const FT_Bitmap& from = font->glyph->bitmap;
    if (from.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
    const int side = std::max(int(from.width), int(from.rows));
    Pixels square{side, side, std::vector<uint8_t>(size_t(side * side * 4))};
    // Centres the picture in a transparent square, so scaling keeps its shape: 136 by 128 gives
    // side 136, left 0 and below 4.
    const int left = (side - int(from.width)) / 2, below = (side - int(from.rows)) / 2;
    for (int y = 0; y < int(from.rows); y++)
        for (int x = 0; x < int(from.width); x++) {
            // FreeType's rows run from the top and those of Pixels from the bottom, so the source
            // is read from its last row up.
            const uint8_t* source = from.buffer + (int(from.rows) - 1 - y) * from.pitch + 4 * x;
            uint8_t* target = &square.rgba[size_t(((y + below) * side + x + left) * 4)];
            const int alpha = source[3];
            // Swaps blue and red and divides the alpha back out: 64 at alpha 128 becomes 127.
            // Alpha 0 would divide by zero, so it gives black.
            for (int c = 0; c < 3; c++)
                target[c] = uint8_t(alpha ? std::min(255, source[2 - c] * 255 / alpha) : 0);
            target[3] = uint8_t(alpha);
        }
    return Engine::Pictures::Scale(square, Picture, Picture);
}

// Cell 20 is column 2 of row 1, so left is 230 and top 117. Rows count from the bottom, so the
// copy starts at sheet row 2048 - 117 - 105 = 1826.
void Lay(Pixels& sheet, const Pixels& picture, int cell) {
    const int left = Inset + cell % Columns * Cell, top = Inset + cell / Columns * Cell;
    for (int y = 0; y < picture.height; y++)
        std::memcpy(&sheet.rgba[size_t(((Sheet - top - Picture + y) * Sheet + left) * 4)],
                    &picture.rgba[size_t(y * picture.width * 4)], size_t(picture.width * 4));
}

}  // namespace

int main(int count, char** words) {
    FT_Library library = nullptr;
    FT_Face font = nullptr;
    const auto index = count == 4 ? Engine::Files::Read(words[2]) : std::nullopt;
    if (!index || FT_Init_FreeType(&library) || FT_New_Face(library, words[3], 0, &font) ||
        FT_Select_Size(font, 0)) {
        std::fprintf(stderr, "emoji_sheet FOLDER INDEX FONT\n");
        return 1;
    }
    Pixels sheet{Sheet, Sheet, std::vector<uint8_t>(size_t(Sheet * Sheet * 4))};
    for (auto& line : Engine::Strings::Split(*index, "\n")) {
        const auto fields = Engine::Strings::Split(line, "\t");
        if (fields.size() < 2) continue;
        const Pixels picture = Draw(font, Engine::Strings::CodePoints(fields[0]).at(0));
        if (picture.Empty()) std::fprintf(stderr, "The font has no %s\n", fields[0].c_str());
        if (!picture.Empty()) Lay(sheet, picture, int(Engine::Strings::ToInt(fields[1]).value_or(0)));
    }
    Engine::Files::MakeFolder(words[1]);
    return Engine::Files::Write(std::string(words[1]) + "/emoji.png", Engine::Pictures::EncodePng(sheet)) ? 0
                                                                                                          : 1;
}
