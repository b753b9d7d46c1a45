// FontFace: a font file as the text engine sees it, and the shaped words it remembers. Engine-internal.
//
// All measures here are parts of the font size, so one shaped word serves every size.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Font.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace Engine {

struct Glyph {
    uint16_t face;  // FontFace::ByNumber
    uint16_t byte;  // of the word where its character begins
    uint32_t id;
    float x, y;  // offset from the pen
    float advance;
};

// A word: no spaces, one font (and its fallbacks).
struct Word {
    std::vector<Glyph> glyphs;
    float width = 0;
    float emboldened = 0;         // how much wider synthetic boldness makes it
    std::vector<uint32_t> parts;  // numbers of the glyphs that follow a hyphen: "Санкт-|Петербург"
};
using WordPtr = std::shared_ptr<const Word>;

class FontFace {
  public:
    static std::unique_ptr<FontFace> Open(const std::string& path);
    static std::unique_ptr<FontFace> Plain();  // needs no file
    static FontFace& ByNumber(uint16_t number);
    ~FontFace();

    WordPtr Shape(std::string_view word);
    bool Has(char32_t c) const;
    float SpaceWidth() const { return spaceWidth_; }

    // A bolder or slanting companion from the same family, when its file lies beside this one's.
    const FontPtr& Companion(bool bold, bool italic);

    uint16_t number = 0;
    float ascent = 0.97f, descent = 0.24f, gap = 0;
    bool colored = false;
    FT_FaceRec_* ft = nullptr;  // none = the plain font

    static constexpr float BoldStep = 1.0f / 30;  // how much synthetic boldness adds to a glyph
    static constexpr float Slant = 0.2f;

  private:
    FontFace();
    WordPtr ShapeAnew(std::string_view word);
    void ShapePart(std::string_view word, size_t from, size_t to, Word& into);

    struct Hash {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    using Words = std::unordered_map<std::string, WordPtr, Hash, std::equal_to<>>;
    Words young_, old_;  // what is not asked for again falls out with the old ones

    std::string path_;
    hb_font_t* hb_ = nullptr;
    float unit_ = 1;  // of the font's own measure
    float spaceWidth_ = 0.28f;
    FontPtr companions_[4];
    bool companionsSought_[4] = {};
};

struct Font::Impl {
    std::unique_ptr<FontFace> face;
};

struct FontAccess {
    static FontPtr Make(std::unique_ptr<FontFace> face);
    static FontFace& FaceOf(const Font& font) { return *font.impl_->face; }
};

}  // namespace Engine
