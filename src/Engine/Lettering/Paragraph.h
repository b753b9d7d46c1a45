// Paragraph: a text cut into shaped words, ready to be broken into lines at any size. Engine-internal.
//
// Drawing and every answer about a text come from here, so they always agree.
#pragma once
#include <string_view>
#include <vector>

#include "Engine/Lettering/FontFace.h"
#include "Engine/Text.h"

namespace Engine {

class Paragraph {
  public:
    Paragraph(std::string_view text, const TextStyle& style);

    struct Look {
        FontFace* face;
        bool embolden, slant;  // where the family has no such face
        int size;              // 0 = that of the text
        bool colored;
        Color8 color;
    };
    enum class Kind : uint8_t { Word, Glue, Space, NewLine };  // glue is a space that never breaks
    struct Token {
        WordPtr word;   // of a Word
        float width;    // in parts of the font size
        uint32_t byte;  // of the text where it begins
        uint16_t look;
        Kind kind;
    };
    struct Place {
        uint32_t token = 0, glyph = 0;
        bool operator==(const Place&) const = default;
    };
    struct Line {
        Place from, to;
        float width = 0;     // without the spaces at which it was broken
        float baseline = 0;  // below the top of the text
        float top = 0, height = 0;
    };
    struct Lines {
        std::vector<Line> lines;
        float width = 0, height = 0;
        int size = 0;          // of the font
        bool cutWord = false;  // some word was longer than its line, and had no hyphen to break at
    };

    Lines Break(float width, int size) const;  // 0 = one endless line
    Lines Fit(Vec2 box) const;                 // by the style: wrapping, best fit, cutting off

    // Calls visit(token, glyph, x, advance) along a line; a space has no glyph. x is where the pen stands.
    template <class F>
    void Follow(const Line& line, int size, float x, F visit) const;

    const std::vector<Token>& Tokens() const { return tokens_; }
    const Look& LookOf(const Token& token) const { return looks_[token.look]; }
    float SizeOf(const Token& token, int size) const {
        return float(looks_[token.look].size ? looks_[token.look].size : size);
    }
    static float AdvanceOf(const Glyph& glyph, const Look& look) {  // in parts of the font size
        const bool wider = look.embolden && glyph.advance > 0 && !FontFace::ByNumber(glyph.face).colored;
        return glyph.advance + (wider ? FontFace::BoldStep : 0);
    }

  private:
    void AddSpan(std::string_view text, size_t from, size_t to, uint16_t look);
    void AddWord(std::string_view text, size_t from, size_t to, uint16_t look);
    Lines BestFit(Vec2 box) const;
    Place CutWord(Place at, bool lineIsEmpty, int size, float limit, float& x) const;
    void PlaceLines(Lines& lines) const;

    TextStyle style_;
    std::vector<Look> looks_;
    std::vector<Token> tokens_;
    bool oneSize_ = true;
};

// Where the lines of a text stand in its rectangle.
struct Block {
    Box rect;
    Align align;
    float height;  // of all lines together
    float Left(const Paragraph::Line& line) const { return rect.x + (rect.w - line.width) * AlignX(align); }
    float Top() const { return rect.Top() - (rect.h - height) * AlignY(align); }
};

template <class F>
void Paragraph::Follow(const Line& line, int fontSize, float x, F visit) const {
    const uint32_t end = line.to.token + (line.to.glyph > 0);
    for (uint32_t t = line.from.token; t < end; t++) {
        const Token& token = tokens_[t];
        const float size = SizeOf(token, fontSize);
        if (token.kind != Kind::Word) {
            visit(token, static_cast<const Glyph*>(nullptr), x, token.width * size);
            x += token.width * size;
            continue;
        }
        const auto& glyphs = token.word->glyphs;
        const size_t last = t == line.to.token ? line.to.glyph : glyphs.size();
        for (size_t g = t == line.from.token ? line.from.glyph : 0; g < last; g++) {
            const float advance = AdvanceOf(glyphs[g], LookOf(token)) * size;
            visit(token, &glyphs[g], x, advance);
            x += advance;
        }
    }
}

}  // namespace Engine
