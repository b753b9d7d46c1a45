#include "Engine/Text.h"

#include <cmath>

#include "Engine/Drawing/Letters.h"
#include "Engine/Lettering/Paragraph.h"
#include "Engine/Object.h"
#include "Engine/Strings.h"

namespace Engine {

// --- Measuring ---

float TextMeasure::Width(std::string_view text, const TextStyle& style) {
    return Paragraph(text, style).Break(0, style.size).width;
}

float TextMeasure::Height(std::string_view text, const TextStyle& style, float width) {
    return Paragraph(text, style).Break(style.wrap ? width : 0, style.size).height;
}

// --- Settings ---

void Text::Changed() {
    words_ = nullptr;
    MarkMesh();
    object().MarkLayout();
}

void Text::SetText(std::string_view text) {
    if (text == text_) return;
    text_ = text;
    Changed();
}

void Text::SetStyle(const TextStyle& style) {
    if (style == style_) return;
    style_ = style;
    Changed();
}

void Text::SetFont(FontPtr font) {
    TextStyle style = style_;
    style.font = std::move(font);
    SetStyle(style);
}
void Text::SetSize(int size) {
    TextStyle style = style_;
    style.size = size;
    SetStyle(style);
}
void Text::SetLineSpacing(float spacing) {
    TextStyle style = style_;
    style.lineSpacing = spacing;
    SetStyle(style);
}
void Text::SetWrap(bool wrap) {
    TextStyle style = style_;
    style.wrap = wrap;
    SetStyle(style);
}
void Text::SetTags(bool tags) {
    TextStyle style = style_;
    style.tags = tags;
    SetStyle(style);
}
void Text::SetBestFit(int min, int max) {
    TextStyle style = style_;
    style.fitMin = min;
    style.fitMax = max;
    SetStyle(style);
}
void Text::SetCutOff(bool cutOff) {
    TextStyle style = style_;
    style.cutOff = cutOff;
    SetStyle(style);
}
void Text::SetAlign(Align align) {
    TextStyle style = style_;
    style.align = align;
    SetStyle(style);
}

// --- Answers ---

const Paragraph& Text::Words() const {
    if (!words_) words_ = std::make_shared<Paragraph>(text_, style_);
    return *words_;
}

float Text::PreferredWidth() const { return Words().Break(0, style_.size).width; }
float Text::PreferredHeight() const {
    return Words().Break(style_.wrap ? object().rect.Width() : 0, style_.size).height;
}

SizeRequest Text::RequestSize(int axis) {
    return {.min = 0, .preferred = axis == 0 ? PreferredWidth() : PreferredHeight()};
}

namespace {

// Where the lines stand in the element's own rectangle.
struct Placement {
    Box rect;
    Align align;
    float blockHeight;
    float Left(const Paragraph::Line& line) const { return rect.x + (rect.w - line.width) * AlignX(align); }
    float Top() const { return rect.Top() - (rect.h - blockHeight) * AlignY(align); }
};

// Calls visit(token, glyph, look, size, x) for every glyph of a line, x being that of the pen.
template <class F>
void ForEachGlyph(const Paragraph& words, const Paragraph::Line& line, int fontSize, float x, F visit) {
    const auto& tokens = words.Tokens();
    const uint32_t end = line.to.token + (line.to.glyph > 0);
    for (uint32_t t = line.from.token; t < end; t++) {
        const Paragraph::Token& token = tokens[t];
        const float size = words.SizeOf(token, fontSize);
        if (token.kind != Paragraph::Kind::Word) {
            x += token.width * size;
            continue;
        }
        const Paragraph::Look& look = words.LookOf(token);
        const auto& glyphs = token.word->glyphs;
        const size_t first = t == line.from.token ? line.from.glyph : 0;
        const size_t last = t == line.to.token ? line.to.glyph : glyphs.size();
        for (size_t g = first; g < last; g++) {
            visit(token, glyphs[g], look, size, x);
            x += words.AdvanceOf(glyphs[g], look) * size;
        }
    }
}

}  // namespace

Text::Layout Text::GetLayout() const {
    const Paragraph& words = Words();
    const Box rect = object().rect.Local();
    const Paragraph::Lines lines = words.Fit({rect.w, rect.h});
    const Placement placement{rect, style_.align, lines.height};
    Layout layout;
    if (lines.lines.empty()) return layout;
    std::vector<int32_t> unitAt(text_.size() + 1);  // for every byte
    int32_t units = 0;
    for (size_t i = 0; i < text_.size(); i++) {
        const auto c = static_cast<unsigned char>(text_[i]);
        unitAt[i] = units;
        if ((c & 0xC0) != 0x80) units += c >= 0xF0 ? 2 : 1;
        if ((c & 0xC0) == 0x80) unitAt[i] = units;
    }
    unitAt[text_.size()] = units;
    const auto& tokens = words.Tokens();
    const auto byteOf = [&](Paragraph::Place at) {
        if (at.token >= tokens.size()) return text_.size();
        const auto& token = tokens[at.token];
        return size_t(token.byte) + (at.glyph ? token.word->glyphs[at.glyph].byte : 0);
    };

    // Every unit that has no glyph of its own stands where the one before it ended.
    constexpr float unknown = -1e9f;
    layout.units.assign(size_t(units), {unknown, 0, 0});
    size_t next = 0;
    for (const Paragraph::Line& line : lines.lines) {
        const float top = placement.Top() - line.top;
        const int32_t first = &line == &lines.lines[0] ? 0 : unitAt[byteOf(line.from)];
        layout.lines.push_back({first, line.height, top});
        float x = placement.Left(line), pen = x;
        const auto stand = [&](size_t byte, float at, float advance) {
            for (const auto unit = size_t(unitAt[byte]); next < unit; next++)
                layout.units[next] = {pen, top, 0};
            if (next == size_t(unitAt[byte]) && next < layout.units.size())
                layout.units[next++] = {at, top, advance};
            else if (next > 0)
                layout.units[next - 1].advance += advance;  // a mark on the character before
            pen = at + advance;
        };
        const uint32_t end = line.to.token + (line.to.glyph > 0);
        for (uint32_t t = line.from.token; t < end; t++) {
            const auto& token = tokens[t];
            const float size = words.SizeOf(token, lines.size);
            if (token.kind != Paragraph::Kind::Word) {
                stand(token.byte, pen, token.width * size);
                continue;
            }
            const auto& glyphs = token.word->glyphs;
            const size_t from = t == line.from.token ? line.from.glyph : 0;
            const size_t to = t == line.to.token ? line.to.glyph : glyphs.size();
            for (size_t g = from; g < to; g++)
                stand(token.byte + glyphs[g].byte, pen,
                      words.AdvanceOf(glyphs[g], words.LookOf(token)) * size);
        }
        const bool last = &line == &lines.lines.back();
        const bool all = last && line.to.token >= tokens.size();
        const size_t stop = all ? size_t(units) : size_t(unitAt[byteOf(line.to)]);
        for (; next < stop; next++) layout.units[next] = {pen, top, 0};
        if (last) layout.units.resize(next);
    }
    return layout;
}

// --- Drawing ---

void Text::Fill(VertexList& list) {
    const Paragraph& words = Words();
    const Box rect = object().rect.Local();
    const Paragraph::Lines lines = words.Fit({rect.w, rect.h});
    const Placement placement{rect, style_.align, lines.height};
    const float scale = pixelsPerUnit_, unit = 1 / scale;
    const Color8 own = ToColor8(color_);
    for (const Paragraph::Line& line : lines.lines) {
        const float baseline = std::round((placement.Top() - line.baseline) * scale);
        ForEachGlyph(
            words, line, lines.size, placement.Left(line),
            [&](const Paragraph::Token&, const Glyph& glyph, const Paragraph::Look& look, float size,
                float x) {
                const float pixels = size * scale;
                const int steps = Letters::Steps(pixels);
                const auto place = int(std::lround((x + glyph.x * size) * scale * float(steps)));
                const int step = ((place % steps) + steps) % steps;
                const Letters::Letter* letter =
                    Letters::Get({glyph, pixels, step, look.embolden, look.slant});
                if (!letter) return;
                Color8 color = look.colored ? look.color : own;
                if (letter->colored) color = {255, 255, 255, 255};
                color.a = look.colored || letter->colored ? uint8_t(color.a * own.a / 255) : own.a;
                const float left = float((place - step) / steps) + letter->corner.x;
                const float bottom = baseline + std::round(glyph.y * pixels) + letter->corner.y;
                const Box box{left * unit, bottom * unit, letter->size.x * unit, letter->size.y * unit};
                const Box& uv = letter->uv;
                const auto page = float(letter->page);
                list.AddQuad({{{box.x, box.y}, {uv.x, uv.y}, color, page},
                              {{box.x, box.Top()}, {uv.x, uv.Top()}, color, page},
                              {{box.Right(), box.Top()}, {uv.Right(), uv.Top()}, color, page},
                              {{box.Right(), box.y}, {uv.Right(), uv.y}, color, page}});
            });
    }
}

}  // namespace Engine
