/*
 * Builds the blocks of dashboard pages: a hero card, headings, key figures, pills, cards and bars.
 * Most blocks choose between two looks by the theme: with ui.T.lux set they pass the work to Lux
 * or adapt to it, otherwise they draw flat tiles tinted with the accent. Decoration such as glows
 * is taken out of the layout, so that it neither takes up room nor moves the texts. Hero and Card
 * return a Ui for the inside of the new block, to which the caller adds its own content.
 */
#include "UI/Dashboard.h"

#include "Core/Art.h"
#include "Core/Icons.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "UI/Motion/Motion.h"

using namespace Engine;

namespace Kit {

static Color Lighter(Color c, float part) { return Lerp(c, White, part); }

static Ref<Image> Glow(ObjectArg p, string_view name, Color c, float ax, float ay, float x, float y, float w,
                       float h) {
    auto glow = U::Sprite(p, Art::Glow(), c, name, false);
    U::Place(glow, ax, ay, x, y, w, h);
    return glow;
}

static void Breathe(Ref<Image> glow, float speed, float amount) {
    auto pulse = glow->object().Add<Pulse>();
    pulse->speed = speed;
    pulse->amount = amount;
}

// Makes a layer that covers its parent without taking a place in its layout. The index among the
// siblings decides what it is drawn over.
static ObjectRef Layer(ObjectArg p, string_view name, size_t index) {
    auto layer = U::Stretch(U::New(name, p));
    U::NoLayout(layer);
    layer->MoveTo(index);
    return layer;
}

// Hero

static void AddOrb(const Ui& row, Ic icon, Color accent) {
    auto orb = U::New("Orb", row.Root);
    U::LE(orb, {.h = 58, .w = 58, .flexW = 0});
    // The outer object keeps its place in the row while this inner one floats; moving the outer
    // one would clash with the layout.
    auto in = U::Stretch(U::New("In", orb));
    Glow(in, "Glow", accent.WithAlpha(0.7f), 0.5f, 0.5f, 0, 0, 120, 120);
    if (row.T.lux) {
        U::Stretch(Lux::Emblem(in, *row.T.lux, icon, 58, 1, Lighter(accent, 0.35f)));
    } else {
        U::Stretch(U::Sprite(in, Art::Circle(), White.WithAlpha(0.1f), "Glass", false));
        U::Stretch(U::Sprite(in, Art::CircleBorder(), White.WithAlpha(0.22f), "Ring", false));
        U::Stretch(U::Sprite(in, Icons::Get(icon)), 16, 16, 16, 16);
    }
    in->Add<Float>();
}

Ui Hero(Ui ui, string_view kicker, string_view title, string_view sub, Ic icon, Color accent,
        const std::vector<string_view>& palette) {
    Ui hero = ui.In(ui.Hero(Lerp(U::Hex("#1C1C1E"), accent, 0.1f), U::Hex("#121214"), 20, 6, 26, false));
    auto lights = Layer(hero.Root, "Lights", 1);
    Breathe(Glow(lights, "L1", accent.WithAlpha(0.42f), 1, 1, 90, 110, 340, 300), 0.25f, 0.08f);
    // With fewer than two colours in the palette both lights use the accent.
    Color second = palette.size() > 1 ? U::Hex(palette[1]) : accent;
    // A slower pulse than the first light's, so the two don't swell in step.
    Breathe(Glow(lights, "L2", second.WithAlpha(0.22f), 0, 0, -120, -140, 360, 300), 0.18f, 0.1f);

    Ui row = hero.In(hero.Row(-1, 12, Align::UpperLeft));
    auto column = U::New("Col", row.Root);
    U::VL(column, 4);
    // Width 0 with a flexible share gives the texts what the orb leaves, however long they are.
    U::LE(column, {.w = 0, .flexW = 1});
    auto add = [&](string_view s, int size, U::Wt w, Color c) {
        U::TxtW(column, s, size, c, Align::UpperLeft, w);
    };
    if (!kicker.empty()) add(Spaced(Strings::Upper(kicker)), 11, U::Wt::Bold, Lighter(accent, 0.45f));
    add(title, 26, U::Wt::Bold, White);
    if (!sub.empty()) add(sub, 13, U::Wt::Regular, White.WithAlpha(0.72f));
    AddOrb(row, icon, accent);
    return hero;
}

// Goes by code points, since Cyrillic letters take two bytes in UTF-8. A hair space comes before
// each character unless the one before was a space; starting from ' ' keeps the first letter free
// of one. So "AB" gets one and "A" none.
std::string Spaced(string_view s) {
    std::string spaced;
    for (char32_t previous = ' '; char32_t c : Strings::CodePoints(s)) {
        if (previous != ' ') spaced += "\u200A";
        spaced += Strings::FromCodePoint(c);
        previous = c;
    }
    return spaced;
}

// Heads and figures

void Head(Ui ui, string_view title, Color accent, string_view action, Action onAction) {
    // The metal theme has its own heading, so the accent isn't used there.
    if (ui.T.lux) {
        ui.Section(title, action, std::move(onAction));
        return;
    }
    auto row = ui.Row(30, 8);
    row->Get<LayoutGroup>()->SetPadding({2, 2, 10, 0});
    U::LE(U::Img(row, accent, 2, "Bar"), {.h = 16, .w = 4, .flexW = 0});
    // The title takes all spare width and so pushes the action to the right edge.
    U::LE(U::TxtW(row, title, 18, ui.T.text, Align::MiddleLeft, U::Wt::Bold), {.flexW = 1});
    if (action.empty()) return;
    auto link = U::TxtW(row, action, 14, accent, Align::MiddleRight, U::Wt::SemiBold);
    U::LE(link, {.flexW = 0});
    U::Link(link, std::move(onAction));
}

static void AddKpi(ObjectArg row, const Theme& theme, const Lux::Stat& item) {
    auto tile = U::Img(row, Lerp(theme.card, item.color, 0.08f), 16, "Kpi");
    U::LE(tile, {.h = 74, .flexW = 1});
    U::VL(tile, 2, 12, 10, 12, 10, Align::MiddleLeft);
    // Cuts off the glow, which is larger than the tile and reaches over its corner.
    tile->object().Add<Mask>();
    U::NoLayout(Glow(tile, "G", item.color.WithAlpha(0.22f), 1, 1, 40, 40, 120, 120));
    Ui::Border(tile, 16, 0.07f);
    U::TxtW(tile, item.value, 19, theme.text, Align::MiddleLeft, U::Wt::Bold)->SetWrap(false);
    U::TxtW(tile, item.caption, 11, item.color, Align::MiddleLeft, U::Wt::SemiBold);
}

void Kpis(Ui ui, const std::vector<Lux::Stat>& items) {
    // The row is as high as the tiles of either look, 66 for metal and 74 for flat ones; change
    // them together.
    auto row = ui.Row(ui.T.lux ? 66 : 74, 8, Align::MiddleLeft, true);
    for (auto& item : items)
        if (ui.T.lux)
            Lux::StatTile(row, *ui.T.lux, item.caption, item.value, Lighter(item.color, 0.3f), 66);
        else
            AddKpi(row, ui.T, item);
}

// Small parts

Ref<Image> Pill(ObjectArg p, string_view text, Color c, bool solid, int size) {
    auto pill = U::Img(p, solid ? c : c.WithAlpha(0.16f), 10, "Pill");
    U::HL(pill, 4, 9, 9, 3, 3, Align::MiddleCenter);
    // The pill takes its size from the text and the padding, so callers needn't set a width.
    pill->object().Add<SizeFitter>()->SetFit(true, true);
    U::TxtW(pill, text, size, solid ? White : Lighter(c, 0.25f), Align::MiddleCenter, U::Wt::SemiBold);
    return pill;
}

Ui Card(Ui ui, Color accent, int pad, float spacing) {
    auto card = ui.Card(pad, spacing);
    auto deco = Layer(card, "Deco", ui.T.lux ? 1 : 0);  // above the face of a metal card
    Glow(deco, "G", accent.WithAlpha(0.16f), 1, 1, 60, 60, 200, 200);
    auto line =
        U::Sprite(deco, Art::HGradient(accent.WithAlpha(0), accent.WithAlpha(0.9f)), {}, "Line", false);
    line->object().rect.SetPivot({0.5f, 1});
    // The line spans 8% to 92% of the card's width along the upper edge, and its colour fades in
    // from the left.
    Lux::Abs(line, 0.08f, 1, 0.92f, 1, 0, -1.5f, 0, 0);
    return ui.In(card);
}

void Bar(const Ui& u, float k, Color c, float h) {
    auto track = U::Img(u.Root, White.WithAlpha(0.08f), h / 2, "Bar");
    U::LE(track, h);
    // The fill is anchored to a share of the track, so it follows a change of width: 0.3 covers
    // 30%. Values beyond 0 to 1 are clamped and can't run over the track.
    Lux::Abs(U::Img(track, c, h / 2, "Fill"), 0, 0, Clamp01(k), 1, 0, 0, 0, 0);
}

}  // namespace Kit
