/*
 * Opens font files and shapes words into glyphs whose measures are parts of the font size. Shape
 * answers from two generations of remembered words, or has ShapeAnew split the word into stretches
 * by the face that Fallback picks; each of those faces appends its glyphs to the same Word in
 * ShapePart. Glyphs name their face by its number in one list for the whole process. That list,
 * the remembered words and the shaping buffer have no lock, so only one thread at a time may use
 * them.
 */
#include "Engine/Lettering/FontFace.h"

#include <ft2build.h>
#include <hb-ot.h>
#include <hb.h>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <array>

#include FT_FREETYPE_H

#include "Engine/Lettering/Fallback.h"

namespace Engine {
namespace {

// This is the size of one generation, so a face remembers up to 16000 words.
constexpr size_t MostYoungWords = 8000;

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library l = nullptr;
        FT_Init_FreeType(&l);
        return l;
    }();
    return library;
}

// Never destroyed: fonts with static life take themselves off it at the very end.
std::vector<FontFace*>& Faces() {
    static auto* faces = new std::vector<FontFace*>;
    return *faces;
}

hb_font_t* OpenForShaping(const std::string& path) {
    // HarfBuzz counts references: the font holds the face and the face holds the blob, so both can
    // be let go here. The caller owns the font.
    hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
    hb_face_t* face = hb_face_create(blob, 0);
    hb_font_t* font = hb_font_create(face);
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    return font;
}

}  // namespace

FontFace::FontFace() {
    // The number is the place in the list. Destroyed faces leave a null there instead of being
    // erased, because erasing would shift the numbers that glyphs already carry.
    number = uint16_t(Faces().size());
    Faces().push_back(this);
}

std::unique_ptr<FontFace> FontFace::Open(const std::string& path) {
    FT_Face ft = nullptr;
    if (FT_New_Face(Library(), path.c_str(), 0, &ft) != 0) return nullptr;
    // HarfBuzz reads SFNT tables, so other formats that FreeType can open are turned away.
    if (!FT_IS_SFNT(ft)) {
        FT_Done_Face(ft);
        return nullptr;
    }
    std::unique_ptr<FontFace> face(new FontFace);
    face->path_ = path;
    face->ft = ft;
    face->hb_ = OpenForShaping(path);
    face->colored = FT_HAS_COLOR(ft);
    // With 1000 units to the em, an advance of 600 becomes 0.6.
    face->unit_ = 1.0f / float(hb_face_get_upem(hb_font_get_face(face->hb_)));
    hb_font_extents_t extents;
    // A font without these extents keeps the defaults of the class.
    if (hb_font_get_h_extents(face->hb_, &extents)) {
        face->ascent = float(extents.ascender) * face->unit_;
        // HarfBuzz gives the descender as negative below the baseline, while descent counts
        // downwards: -240 of 1000 becomes 0.24.
        face->descent = -float(extents.descender) * face->unit_;
        face->gap = std::max(0.0f, float(extents.line_gap) * face->unit_);
    }
    hb_codepoint_t space = 0;
    if (hb_font_get_nominal_glyph(face->hb_, ' ', &space))
        face->spaceWidth_ = float(hb_font_get_glyph_h_advance(face->hb_, space)) * face->unit_;
    return face;
}

std::unique_ptr<FontFace> FontFace::Plain() { return std::unique_ptr<FontFace>(new FontFace); }

FontFace::~FontFace() {
    Faces()[number] = nullptr;
    if (hb_) hb_font_destroy(hb_);
    if (ft) FT_Done_Face(ft);
}

// The face must still be alive, since the place of a destroyed one holds null.
FontFace& FontFace::ByNumber(uint16_t number) { return *Faces()[number]; }

bool FontFace::Has(char32_t c) const {
    // The plain font has no hb_ and so has no character at all, which sends its texts through the
    // fallbacks first.
    hb_codepoint_t glyph = 0;
    return hb_ && hb_font_get_nominal_glyph(hb_, c, &glyph);
}

// --- Companions ---

namespace {

// Weights in which a file's name may end, and the next clearly bolder ones to look for.
struct Bolder {
    std::string_view weight;
    std::array<std::string_view, 2> next;
};
// The order counts: a name ending in "SemiBold" also ends in "Bold", so the longer weights must be
// compared first.
constexpr Bolder bolder[] = {
    {"SemiBold", {"ExtraBold", "Black"}}, {"ExtraBold", {"Black", ""}}, {"Bold", {"Black", "ExtraBold"}},
    {"Regular", {"Bold", "SemiBold"}},    {"Medium", {"Bold", ""}},
};

std::vector<std::string> CompanionNames(const std::string& path, bool bold, bool italic) {
    const size_t dot = path.rfind('.');
    if (dot == std::string::npos) return {};
    const std::string stem = path.substr(0, dot), ending = path.substr(dot), slant = italic ? "Italic" : "";
    for (const Bolder& entry : bolder) {
        // "Inter-SemiBold.ttf" in bold gives "Inter-ExtraBold.ttf" and "Inter-Black.ttf".
        // "Inter-Regular.ttf" in italic alone gives "Inter-Italic.ttf", as "Regular" is dropped
        // there. A name without a known weight gives none.
        if (!stem.ends_with(entry.weight)) continue;
        const std::string base = stem.substr(0, stem.size() - entry.weight.size());
        if (!bold)
            return {base + (entry.weight == "Regular" ? "" : std::string(entry.weight)) + slant + ending};
        std::vector<std::string> names;
        for (std::string_view next : entry.next)
            if (!next.empty()) names.push_back(base + std::string(next) + slant + ending);
        return names;
    }
    return {};
}

}  // namespace

const FontPtr& FontFace::Companion(bool bold, bool italic) {
    // 1 is bold, 2 is italic and 3 is both.
    const int which = (bold ? 1 : 0) + (italic ? 2 : 0);
    if (!companionsSought_[which]) {
        // Set before the search, so that a companion that is not there is not looked for on disk
        // again.
        companionsSought_[which] = true;
        for (const std::string& name : CompanionNames(path_, bold, italic))
            if (!companions_[which]) companions_[which] = Font::Load(name);
    }
    return companions_[which];
}

// --- Shaping ---

WordPtr FontFace::Shape(std::string_view word) {
    if (auto found = young_.find(word); found != young_.end()) return found->second;
    // A full young generation replaces the old one. A word found among the old is put back with
    // the young, so words in use survive. Those dropped live on wherever a WordPtr still holds
    // them.
    if (young_.size() >= MostYoungWords) {
        old_ = std::move(young_);
        young_.clear();
    }
    WordPtr shaped;
    if (auto found = old_.find(word); found != old_.end())
        shaped = found->second;
    else
        shaped = ShapeAnew(word);
    young_.emplace(word, shaped);
    return shaped;
}

// Whether a hyphen between letters stands right before this byte.
static bool AfterHyphen(std::string_view word, size_t at) {
    if (at < 2 || at >= word.size() || word[at - 1] != '-') return false;
    // U8_PREV_OR_FFFD steps back from the place it is given, so this starts on the hyphen to read
    // the letter before it. In "Санкт-Петербург" the hyphen is byte 10 and `at` is 11. "2-3" does
    // not count, as digits are no letters.
    auto before = int32_t(at) - 1;
    UChar32 left, right;
    U8_PREV_OR_FFFD(word.data(), 0, before, left);
    U8_NEXT_OR_FFFD(word.data(), at, word.size(), right);
    return u_isalpha(left) && u_isalpha(right);
}

// Each stretch of characters goes to the first font that has them.
WordPtr FontFace::ShapeAnew(std::string_view text) {
    auto word = std::make_shared<Word>();
    FontFace* current = nullptr;
    size_t start = 0;
    UChar32 c = 0;
    for (size_t at = 0; at < text.size();) {
        const size_t before = at;
        // Zero stands for no neighbour: `last` at the start of the word, `next` at its end.
        const UChar32 last = c;
        U8_NEXT_OR_FFFD(text.data(), at, text.size(), c);
        UChar32 next = 0;
        for (size_t peek = at; peek < text.size() && !next;)
            U8_NEXT_OR_FFFD(text.data(), peek, text.size(), next);
        // A mark or joiner goes on in the current stretch without asking for a face, because a
        // base and its mark can only be combined when they are shaped together.
        FontFace* face = current && Fallback::StaysWithLast(char32_t(c))
                             ? current
                             : &Fallback::FaceFor(*this, char32_t(last), char32_t(c), char32_t(next));
        if (face == current) continue;
        if (current) current->ShapePart(text, start, before, *word);
        current = face;
        start = before;
    }
    if (current) current->ShapePart(text, start, text.size(), *word);
    // Glyph numbers are added in rising order, and Paragraph relies on that when it searches
    // `parts` by halves.
    for (const Glyph& glyph : word->glyphs) {
        word->width += glyph.advance;
        // Marks without an advance and colored glyphs get no synthetic boldness, so they add no
        // width.
        if (glyph.advance > 0 && !ByNumber(glyph.face).colored) word->emboldened += BoldStep;
        if (AfterHyphen(text, glyph.byte)) word->parts.push_back(uint32_t(&glyph - word->glyphs.data()));
    }
    return word;
}

// Inter 4.1 makes the hyphen as wide as a digit, too: it gets its own form back.
static void Narrow(hb_font_t* font, hb_glyph_info_t& hyphen, hb_glyph_position_t& place) {
    hb_codepoint_t own = 0;
    if (!place.x_advance || !hb_font_get_nominal_glyph(font, '-', &own)) return;  // a mark on it
    // Adding the difference keeps any kerning that is already in the advance: 600 placed, with 620
    // for the wide hyphen and 400 for its own form, gives 380.
    place.x_advance += hb_font_get_glyph_h_advance(font, own);
    place.x_advance -= hb_font_get_glyph_h_advance(font, hyphen.codepoint);
    hyphen.codepoint = own;
}

void FontFace::ShapePart(std::string_view word, size_t from, size_t to, Word& into) {
    if (!hb_) {  // the plain font: every character as wide as the next
        for (size_t at = from; at < to;) {
            // A glyph holds its byte in 16 bits, so a word must stay below 65536 bytes.
            const auto byte = uint16_t(at);
            UChar32 c;
            U8_NEXT_OR_FFFD(word.data(), at, to, c);
            into.glyphs.push_back({number, byte, uint32_t(c), 0, 0, 0.6f});
        }
        return;
    }
    static hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    // The whole word goes along as context, so letters at the edge of a stretch can still take
    // their joining forms. Clusters count from the start of the word, not of the stretch, which is
    // what Glyph::byte needs.
    hb_buffer_add_utf8(buffer, word.data(), int(word.size()), unsigned(from), int(to - from));
    hb_buffer_guess_segment_properties(buffer);
    // Texts show what was typed: "->" stays two characters. Digits are of one width, so that amounts stand in
    // columns and running numbers do not tremble. Emoji are put together from several characters.
    static const hb_feature_t letters[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
                                           {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u},
                                           {HB_TAG('c', 'a', 'l', 't'), 0, 0, ~0u},
                                           {HB_TAG('t', 'n', 'u', 'm'), 1, 0, ~0u}};
    hb_shape(hb_, buffer, letters, colored ? 0 : unsigned(std::size(letters)));
    unsigned count = 0;
    hb_glyph_info_t* info = hb_buffer_get_glyph_infos(buffer, &count);
    hb_glyph_position_t* place = hb_buffer_get_glyph_positions(buffer, &count);
    for (unsigned i = 0; i < count; i++) {
        if (word[info[i].cluster] == '-') Narrow(hb_, info[i], place[i]);
        into.glyphs.push_back({number, uint16_t(info[i].cluster), info[i].codepoint,
                               float(place[i].x_offset) * unit_, float(place[i].y_offset) * unit_,
                               float(place[i].x_advance) * unit_});
    }
}

}  // namespace Engine
