/*
 * Turns styled text into sizes for the layout and quads for the mesh. Both go through a Paragraph,
 * which Words builds on first need and Changed drops as soon as text or style differ, so that
 * measuring and drawing work on the same words. The setters end in SetText or SetStyle, where
 * equal values stop before anything is marked. Fill lets the Paragraph choose size and lines for
 * the rectangle, then places each letter in pixels and converts back to units.
 */
#include "Engine/Text.h"

#include <cmath>

#include "Engine/Drawing/Letters.h"
#include "Engine/Lettering/Paragraph.h"
#include "Engine/Object.h"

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
    // Words() builds only when this is null; left in place, the old text would still be measured
    // and drawn.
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
    // Changes a copy, as the setters below do: with style_ itself changed, SetStyle would find
    // both equal and mark nothing.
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
    // With wrapping the answer depends on the present width, so the width has to be settled before
    // the height is asked for.
    return Words().Break(style_.wrap ? object().rect.Width() : 0, style_.size).height;
}

SizeRequest Text::RequestSize(int axis) {
    return {.min = 0, .preferred = axis == 0 ? PreferredWidth() : PreferredHeight()};
}

// --- Drawing ---

namespace {

void AddLetter(VertexList& list, Box box, const Letters::Letter& letter, Color8 color) {
    const Box& uv = letter.uv;
    const auto page = float(letter.page);
    list.AddQuad({{{box.x, box.y}, {uv.x, uv.y}, color, page},
                  {{box.x, box.Top()}, {uv.x, uv.Top()}, color, page},
                  {{box.Right(), box.Top()}, {uv.Right(), uv.Top()}, color, page},
                  {{box.Right(), box.y}, {uv.Right(), uv.y}, color, page}});
}

}  // namespace

void Text::Fill(VertexList& list) {
    const Paragraph& words = Words();
    const Box rect = object().rect.Local();
    const Paragraph::Lines lines = words.Fit({rect.w, rect.h});
    const Block block{rect, style_.align, lines.height};
    const float scale = pixelsPerUnit_;
    const Color8 own = ToColor8(color_);
    // Set anew for each line by the loop below; draw sees it by reference.
    float baseline = 0;  // in pixels
    const auto draw = [&](const Paragraph::Token& token, const Glyph* glyph, float x, float) {
        if (!glyph) return;
        const Paragraph::Look& look = words.LookOf(token);
        const float size = words.SizeOf(token, lines.size), pixels = size * scale;
        const int steps = Letters::Steps(pixels);
        // Counted in fractions of a pixel: at 10.3 pixels and 4 steps, place is 41, so step is 1
        // and the quad starts from pixel 10.
        const auto place = int(std::lround((x + glyph->x * size) * scale * float(steps)));
        // The remainder of a negative place is negative in C++: -3 of 4 steps becomes step 1,
        // counted from pixel -1.
        const int step = (place % steps + steps) % steps;
        const Letters::Letter* letter = Letters::Get({*glyph, pixels, step, look.embolden, look.slant});
        if (!letter) return;
        Color8 color = letter->colored ? Color8{} : look.colored ? look.color : own;
        // The text's own colour already holds its alpha; the other two are faded by it here, 128
        // and 128 giving 64.
        if (letter->colored || look.colored) color.a = uint8_t(color.a * own.a / 255);
        const float left = float((place - step) / steps) + letter->corner.x;
        const float bottom = baseline + std::round(glyph->y * pixels) + letter->corner.y;
        AddLetter(list, {left / scale, bottom / scale, letter->size.x / scale, letter->size.y / scale},
                  *letter, color);
    };
    for (const Paragraph::Line& line : lines.lines) {
        // Rounded once for the whole line, so that its letters stand on the same row of pixels.
        baseline = std::round((block.Top() - line.baseline) * scale);
        words.Follow(line, lines.size, block.Left(line), draw);
    }
}

}  // namespace Engine
