/*
 * Chooses a face for each character, so that one the wanted font lacks still shows. FaceFor tries
 * the wanted face, then emoji, symbols and East Asian signs, and comes back to the wanted one if
 * none has it. The fallback faces are opened at first need and kept from then on.
 */
#include "Engine/Lettering/Fallback.h"

#include <unicode/uchar.h>

namespace Engine::Fallback {
namespace {

constexpr char32_t EmojiSelector = 0xFE0F, Joiner = 0x200D;

FontFace* FaceOf(const char* family) {
    // Callers keep bare pointers in statics, so a reference must stay here or the face would go
    // with its font.
    static std::vector<FontPtr> kept;
    FontPtr font = Font::FromSystem(family);
    if (!font) return nullptr;
    kept.push_back(font);
    return &FontAccess::FaceOf(*font);
}

FontFace* Emoji() {
    // A missing font is remembered as null, so the search runs once and users must test for null.
    static FontFace* face = FaceOf("Noto Color Emoji");
    return face;
}

FontFace* EastAsian() {
    static FontFace* face = FaceOf("Droid Sans Fallback Full");
    return face;
}

const std::vector<FontFace*>& Symbols() {
    static const std::vector<FontFace*> faces = [] {
        std::vector<FontFace*> found;
        for (const char* family : {"DejaVu Sans", "Noto Sans Symbols2", "Noto Sans", "Roboto"})
            if (FontFace* face = FaceOf(family)) found.push_back(face);
        return found;
    }();
    return faces;
}

// By itself, or with its neighbours: "✌🏻" has a skin tone, and a joiner ties "🤷‍♂" together.
bool IsEmoji(char32_t last, char32_t c, char32_t next) {
    return next == EmojiSelector || next == Joiner || last == Joiner ||
           u_hasBinaryProperty(UChar32(next), UCHAR_EMOJI_MODIFIER) ||
           u_hasBinaryProperty(UChar32(c), UCHAR_EMOJI_PRESENTATION);
}

}  // namespace

bool StaysWithLast(char32_t c) {
    const auto code = UChar32(c);
    return u_hasBinaryProperty(code, UCHAR_GRAPHEME_EXTEND) ||
           u_hasBinaryProperty(code, UCHAR_EMOJI_MODIFIER) ||
           u_hasBinaryProperty(code, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

FontFace& FaceFor(FontFace& wanted, char32_t last, char32_t c, char32_t next) {
    // A digit before the emoji selector must not end here: "1" with FE0F goes on to the emoji
    // face.
    if (next != EmojiSelector && c < 0x2000 && wanted.Has(c)) return wanted;  // nearly always
    if (IsEmoji(last, c, next) && Emoji() && Emoji()->Has(c)) return *Emoji();
    // A mark that the wanted face lacks stays there, too: in another font it would lose its base.
    if (wanted.Has(c) || StaysWithLast(c)) return wanted;
    for (FontFace* face : Symbols())
        if (face->Has(c)) return *face;
    if (Emoji() && Emoji()->Has(c)) return *Emoji();
    if (EastAsian() && EastAsian()->Has(c)) return *EastAsian();
    return wanted;
}

}  // namespace Engine::Fallback
