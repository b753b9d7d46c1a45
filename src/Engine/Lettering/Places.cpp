// Where every 16-bit unit of a text stands.
#include "Engine/Lettering/Paragraph.h"
#include "Engine/Object.h"
#include "Engine/Text.h"

namespace Engine {
namespace {

// For every byte of the text, and for its end, the number of the 16-bit unit that begins there.
std::vector<int32_t> UnitsOf(std::string_view text) {
    std::vector<int32_t> units(text.size() + 1);
    int32_t count = 0;
    for (size_t i = 0; i < text.size(); i++) {
        const auto c = static_cast<unsigned char>(text[i]);
        const bool begins = (c & 0xC0) != 0x80;
        units[i] = count;
        if (begins) count += c >= 0xF0 ? 2 : 1;
    }
    units[text.size()] = count;
    return units;
}

// Units come one after the other. One without a glyph of its own stands where the one before it ended.
class UnitWriter {
  public:
    UnitWriter(std::vector<Text::UnitPlace>& units) : units_(units) {}
    void BeginLine(float x, float top) { pen_ = x, top_ = top; }
    void SkipTo(int32_t unit) {
        while (int32_t(units_.size()) < unit) units_.push_back({pen_, top_, 0});
    }
    void Put(int32_t unit, float advance) {
        SkipTo(unit);
        if (int32_t(units_.size()) == unit)
            units_.push_back({pen_, top_, advance});
        else if (!units_.empty())
            units_.back().advance += advance;  // a mark on the character before
        pen_ += advance;
    }

  private:
    std::vector<Text::UnitPlace>& units_;
    float pen_ = 0, top_ = 0;
};

}  // namespace

Text::Layout Text::GetLayout() const {
    const Paragraph& words = Words();
    const Box rect = object().rect.Local();
    const Paragraph::Lines found = words.Fit({rect.w, rect.h});
    const Block block{rect, style_.align, found.height};
    const std::vector<int32_t> units = UnitsOf(text_);
    const auto& tokens = words.Tokens();
    const auto unitAt = [&](Paragraph::Place at) {
        if (at.token >= tokens.size()) return units.back();
        const Paragraph::Token& token = tokens[at.token];
        return units[token.byte + (at.glyph ? token.word->glyphs[at.glyph].byte : 0)];
    };

    Layout layout;
    UnitWriter writer(layout.units);
    for (size_t i = 0; i < found.lines.size(); i++) {
        const Paragraph::Line& line = found.lines[i];
        const float top = block.Top() - line.top;
        layout.lines.push_back({i == 0 ? 0 : unitAt(line.from), line.height, top});
        writer.BeginLine(block.Left(line), top);
        words.Follow(line, found.size, 0,
                     [&](const Paragraph::Token& token, const Glyph* glyph, float, float advance) {
                         writer.Put(units[token.byte + (glyph ? glyph->byte : 0)], advance);
                     });
        writer.SkipTo(i + 1 < found.lines.size() ? unitAt(found.lines[i + 1].from) : unitAt(line.to));
    }
    return layout;
}

}  // namespace Engine
