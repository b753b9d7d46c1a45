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
        bool cutWord = false;  // some word was longer than its line
    };

    Lines Break(float width, int size) const;  // 0 = one endless line
    Lines Fit(Vec2 box) const;                 // by the style: wrapping, best fit, cutting off

    const std::vector<Token>& Tokens() const { return tokens_; }
    const Look& LookOf(const Token& token) const { return looks_[token.look]; }
    float SizeOf(const Token& token, int size) const {
        return float(looks_[token.look].size ? looks_[token.look].size : size);
    }
    float AdvanceOf(const Glyph& glyph, const Look& look) const {  // in parts of the font size
        return glyph.advance + (look.embolden && glyph.advance > 0 && !FontFace::ByNumber(glyph.face).colored
                                    ? FontFace::BoldStep
                                    : 0);
    }
    size_t TextBytes() const { return bytes_; }

  private:
    void AddSpan(std::string_view text, size_t from, size_t to, uint16_t look);
    void AddWord(std::string_view text, size_t from, size_t to, uint16_t look);
    Lines BestFit(Vec2 box) const;
    void PlaceLines(Lines& lines) const;

    TextStyle style_;
    std::vector<Look> looks_;
    std::vector<Token> tokens_;
    size_t bytes_ = 0;
    bool oneSize_ = true;
};

}  // namespace Engine
