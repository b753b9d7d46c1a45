/*
 * Turns a text into tokens once, then breaks them into lines for a given width and size. The
 * constructor reads the markup and shapes the words; as their widths are parts of the font size,
 * Break can try size after size without shaping again. Break fills the lines, leaves words too
 * long for one to CutWord, and has PlaceLines set heights and baselines. Fit is the way in for a
 * box: it picks the size, through BestFit if asked, and may drop the lines that stick out below.
 */
#include "Engine/Lettering/Paragraph.h"

#include <algorithm>
#include <cmath>

#include "Engine/Lettering/Markup.h"

namespace Engine {
namespace {

// Widths that were measured here come back through sums and differences of positions.
constexpr float Tolerance = 0.05f;

}  // namespace

// --- From text to words ---

Paragraph::Paragraph(std::string_view text, const TextStyle& style) : style_(style) {
    if (!style_.font) style_.font = Font::BuiltIn();
    for (const Markup::Span& span : ReadMarkup(text, style.tags).spans) {
        const bool bold = style.bold || span.look.bold, italic = style.italic || span.look.italic;
        Look look{
            &FontAccess::FaceOf(*style_.font), bold, italic, span.look.size, span.look.color.has_value(),
            span.look.color.value_or(Color8{})};
        if (bold || italic)
            if (const FontPtr& companion = look.face->Companion(bold, italic)) {
                look.face = &FontAccess::FaceOf(*companion);
                // The companion has the shapes drawn in, so nothing is added to them. Without a
                // companion both stay as asked and are made synthetically.
                look.embolden = look.slant = false;
            }
        // Spares PlaceLines the search for the largest size of a line while no tag changes it.
        if (look.size) oneSize_ = false;
        looks_.push_back(look);
        AddSpan(text, span.from, span.to, uint16_t(looks_.size() - 1));
    }
}

void Paragraph::AddSpan(std::string_view text, size_t from, size_t to, uint16_t look) {
    const float space = looks_[look].face->SpaceWidth();
    size_t start = from;
    // Closes the word that ran up to the separator, then adds the separator as a token without
    // glyphs. Two spaces in a row make two tokens and no empty word.
    const auto separate = [&](size_t at, size_t bytes, Kind kind, float width) {
        if (at > start) AddWord(text, start, at, look);
        tokens_.push_back({nullptr, width, uint32_t(at), look, kind});
        start = at + bytes;
    };
    // Single bytes can be compared, since in UTF-8 the bytes of longer characters are all 0x80 or
    // above. The no-break space takes two, C2 A0, hence the extra step of `i` there.
    for (size_t i = from; i < to; i++) {
        const char c = text[i];
        if (c == ' ')
            separate(i, 1, Kind::Space, space);
        else if (c == '\n')
            separate(i, 1, Kind::NewLine, 0);
        else if (c == '\t')
            separate(i, 1, Kind::Space, 4 * space);
        else if (c == '\r')
            separate(i, 1, Kind::Glue, 0);
        else if (c == '\xC2' && i + 1 < to && text[i + 1] == '\xA0')
            separate(i++, 2, Kind::Glue, space);
    }
    if (to > start) AddWord(text, start, to, look);
}

// Very long words are shaped in parts, so that their positions fit into a glyph.
void Paragraph::AddWord(std::string_view text, size_t from, size_t to, uint16_t look) {
    constexpr size_t longest = 2000;
    while (from < to) {
        size_t end = std::min(to, from + longest);
        // Landing inside a character, the cut steps back to its first byte, at most three bytes
        // away. The part stays far from empty, so the loop moves on.
        for (int i = 0; i < 3 && end < to && (text[end] & 0xC0) == 0x80; i++)
            end--;  // no character is halved
        WordPtr word = looks_[look].face->Shape(text.substr(from, end - from));
        const float width = word->width + (looks_[look].embolden ? word->emboldened : 0);
        tokens_.push_back({std::move(word), width, uint32_t(from), look, Kind::Word});
        from = end;
    }
}

// --- From words to lines ---

// A word longer than its line breaks after a hyphen, else between whole characters; the line is at least one
// wide. `x` is where the line ends: before, and then after that part of the word.
Paragraph::Place Paragraph::CutWord(Place at, bool lineIsEmpty, int size, float limit, float& x) const {
    const Token& token = tokens_[at.token];
    const auto& glyphs = token.word->glyphs;
    // Glyph 0 means that no hyphen has fitted yet; a place noted later is at least 1.
    Place hyphen;
    float hyphenEnds = 0;
    while (at.glyph < glyphs.size()) {
        uint32_t after = at.glyph;
        float wider = x;
        // Glyphs of the same byte belong together, such as a letter and its mark, and are measured
        // and moved as one.
        for (; after < glyphs.size() && glyphs[after].byte == glyphs[at.glyph].byte; after++)
            wider += AdvanceOf(glyphs[after], LookOf(token)) * SizeOf(token, size);
        // On an empty line the first character goes in even when it is too wide; otherwise Break
        // would never get past it.
        if (wider > limit && !lineIsEmpty) {
            if (hyphen.glyph == 0) return at;
            // Back to the last hyphen that fitted: if "Санкт-Пе" fits and the next letter does
            // not, the line ends after "Санкт-" with the width it had there.
            x = hyphenEnds;
            return hyphen;
        }
        x = wider;
        at.glyph = after;
        lineIsEmpty = false;
        if (!std::ranges::binary_search(token.word->parts, after)) continue;
        hyphen = at;
        hyphenEnds = x;
    }
    return {at.token + 1, 0};
}

Paragraph::Lines Paragraph::Break(float width, int size) const {
    Lines result;
    result.size = size;
    // A width of 0 or less means no limit, so only newlines end a line.
    const float limit = width > 0 ? width + Tolerance : 1e9f;
    Place at, start;  // of the next token, of the line
    float x = 0;
    Place afterSpace;  // where the line may end, and how wide it then is
    float beforeSpace = 0;
    bool canBreak = false, inSpaces = false;
    // Closes the line at `to` and starts the next one at `next`, which lies behind a newline and
    // otherwise is the same place.
    const auto end = [&](Place to, Place next, float lineWidth) {
        result.lines.push_back({start, to, lineWidth});
        at = start = next;
        x = 0;
        canBreak = inSpaces = false;
    };
    while (at.token < tokens_.size()) {
        const Token& token = tokens_[at.token];
        const float k = SizeOf(token, size);
        const Place next{at.token + 1, 0};
        if (token.kind == Kind::NewLine) {
            end(at, next, x);
            continue;
        }
        if (token.kind == Kind::Space) {
            // Only the first of several spaces sets this, so a line that ends there is as wide as
            // its words, without the spaces.
            if (!inSpaces) beforeSpace = x;
            inSpaces = canBreak = true;
            x += token.width * k;
            at = afterSpace = next;
            continue;
        }
        float rest = token.width;
        // The rest of a word that was cut: the glyphs on earlier lines no longer count.
        for (uint32_t g = 0; g < at.glyph; g++) rest -= AdvanceOf(token.word->glyphs[g], LookOf(token));
        if (x + rest * k <= limit) {
            x += rest * k;
            at = next;
            inSpaces = false;
        } else if (canBreak) {
            // Goes back to the last space, and what came after it is laid out again on the next
            // line. Tokens joined by glue thereby move together.
            end(afterSpace, afterSpace, beforeSpace);
        } else if (token.kind == Kind::Glue) {
            // Ending an empty line here would change nothing and loop forever, so the glue is
            // skipped.
            if (at == start)
                at = next;  // wider than the whole line
            else
                end(at, at, x);
        } else {
            const Place cut = CutWord(at, at == start, size, limit, x);
            // A cut after a hyphen is a fair end of a line. Any other one is marked, and BestFit
            // then rejects the size.
            if (!std::ranges::binary_search(token.word->parts, cut.glyph)) result.cutWord = true;
            end(cut, cut, x);
        }
    }
    // Closes the last line. An empty text still gets one line, and a final newline gets an empty
    // one after it. Without tokens there are no lines either, so back() is not reached.
    if (start.token < tokens_.size() || result.lines.empty() || tokens_.back().kind == Kind::NewLine)
        end(at, at, x);
    PlaceLines(result);
    return result;
}

void Paragraph::PlaceLines(Lines& result) const {
    const FontFace& face = FontAccess::FaceOf(*style_.font);
    const float above = face.ascent + face.gap / 2, below = face.descent + face.gap / 2;
    float bottom = 0;
    for (Line& line : result.lines) {
        float size = float(result.size);
        // `to` is exclusive, but a word cut within still stands partly on this line and counts for
        // its size.
        const uint32_t end = line.to.token + (line.to.glyph > 0);
        // A line without tokens, as between two newlines, keeps the size of the text.
        if (!oneSize_ && line.from.token < end) {
            size = 0;
            for (uint32_t i = line.from.token; i < end; i++)
                size = std::max(size, SizeOf(tokens_[i], result.size));
        }
        line.height = (above + below) * size;
        // Spacing moves every line but the first: at a height of 24 and a spacing of 1.5, the next
        // line starts 12 below the last one's bottom.
        line.top = &line == &result.lines[0] ? 0 : bottom + line.height * (style_.lineSpacing - 1);
        line.baseline = line.top + above * size;
        bottom = line.top + line.height;
        result.width = std::max(result.width, line.width);
    }
    result.height = bottom;
}

// The largest size at which all fits without a broken word, else the smallest.
Paragraph::Lines Paragraph::BestFit(Vec2 box) const {
    const float width = style_.wrap ? box.x : 0;
    const auto fits = [&](const Lines& lines) {
        return !lines.cutWord && lines.width <= box.x + Tolerance && lines.height <= box.y + Tolerance;
    };
    // Puts odd limits right: the smallest is at least 1 and the largest not below it.
    int low = std::max(1, style_.fitMin), high = std::max(low, style_.fitMax);
    Lines largest = Break(width, high);
    if (fits(largest)) return largest;
    for (high--; low < high;) {
        // Rounded up so that the loop ends: between 10 and 11 it tries 11, while rounding down
        // would try 10 again and again.
        const int middle = (low + high + 1) / 2;
        if (fits(Break(width, middle)))
            low = middle;
        else
            high = middle - 1;
    }
    return Break(width, low);
}

Paragraph::Lines Paragraph::Fit(Vec2 box) const {
    Lines result = style_.fitMax > 0 ? BestFit(box) : Break(style_.wrap ? box.x : 0, style_.size);
    if (!style_.cutOff) return result;
    auto& lines = result.lines;
    // The first line shows even if it is taller than the box. Break gives at least one line, so
    // back() below has something to return.
    size_t shown = 1;
    while (shown < lines.size() && lines[shown].top + lines[shown].height <= box.y + Tolerance) shown++;
    lines.resize(shown);
    result.height = lines.back().top + lines.back().height;
    return result;
}

}  // namespace Engine
