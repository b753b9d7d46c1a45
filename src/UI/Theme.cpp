/*
 * Works out a full set of colours from a few hex strings by mixing them toward black, white or
 * grey. Light and Dark fill in what was left out and go through Make; Luxe lays a metal skin over
 * a finished theme.
 */
#include "UI/Theme.h"

#include "Core/Painter.h"
#include "UI/Lux.h"

using namespace Engine;

namespace {

Color Toward(Color c, Color target, float part) { return Lerp(c, target, part); }
// Mixes the hue only; a see-through card keeps its own alpha.
Color TowardRgb(Color c, Color target, float part) { return Toward(c, target, part).WithAlpha(c.a); }

}  // namespace

Color Theme::H(std::string_view h) { return Painter::Hex(h); }

Theme Theme::Make(std::string_view accent, std::string_view heroA, std::string_view heroB,
                  std::string_view bg, std::string_view card) {
    Theme t;
    t.card = TowardRgb(H(card), H("#1C1C1E"), 0.3f);
    t.bg = Toward(H(bg), Black, 0.35f);
    t.card2 = Toward(t.card, White, 0.06f);
    t.text = White;
    t.sub = H("#8E8E93");
    t.sub2 = H("#636366");
    t.accent = H(accent);
    t.accent2 = Toward(t.accent, White, 0.25f);
    t.onAccent = White;
    t.sep = {0.33f, 0.33f, 0.35f, 0.5f};
    t.nav = t.bg;
    t.field = Toward(t.card, White, 0.07f);
    t.heroTop = H(heroA);
    t.heroBottom = H(heroB);
    return t;
}

static std::string_view Or(std::string_view text, std::string_view otherwise) {
    return text.empty() ? otherwise : text;
}

// Leaves page and card to Make's defaults; an empty hero colour becomes the accent.
Theme Theme::Light(std::string_view accent, std::string_view a, std::string_view b) {
    return Make(accent, Or(a, accent), Or(b, accent));
}

Theme Theme::Dark(std::string_view accent, std::string_view bg, std::string_view card, std::string_view a,
                  std::string_view b) {
    return Make(accent, Or(a, accent), Or(b, accent), bg, card);
}

// Made at the first call and kept, so the reference stays valid.
const Theme& Theme::Default() {
    static const Theme theme = Make("#3B82F6", "#3B82F6", "#1D4ED8");
    return theme;
}

// Works on a copy: text, accent and page colours stay as they were.
Theme Theme::Luxe(const LuxMetal* m, std::string_view cardTop, std::string_view cardBottom) const {
    Theme t = *this;
    t.lux = m;
    t.luxTop = H(cardTop);
    t.luxBottom = H(cardBottom);
    // Must come before card2, which is mixed from it.
    t.card = Toward(t.luxTop, t.luxBottom, 0.35f);
    t.card2 = Toward(t.card, White, 0.05f);
    t.field = Toward(t.luxTop, White, 0.05f);
    if (m) t.sep = m->hi.WithAlpha(0.12f);
    return t;
}
