/*
 * Builds the parts that metal screens are put together from: faces, texts, ornaments, emblems,
 * frames and boxes. Metal and Grad are the base, white images that LuxGrad colours, and the larger
 * pieces nest dark faces in metal rims with radii that shrink on the way in. Box, List, Panel and
 * Hero return a Ui rooted in the inner face, so the caller's content lands inside the rim. Hero is
 * a Panel that already holds its first texts.
 */
#include "Core/Art.h"
#include "Core/Icons.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "UI/Lux.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Lux/LuxGrad.h"

using namespace Engine;

namespace Lux {

// Faces

Ref<Image> Grad(ObjectArg p, Color top, Color bottom, float radius, string_view name) {
    // White leaves the gradient unchanged, since the two are multiplied. Nested faces subtract
    // from their radius, so it is kept from falling below 1.
    auto face = U::Img(p, White, std::max(radius, 1.0f), name);
    // The bottom colour goes first because the gradient counts from the bottom.
    LuxGrad::On(face, false, std::array{bottom, top});
    return face;
}

Ref<Image> Metal(ObjectArg p, const LuxMetal& m, float radius, string_view name, bool horizontal) {
    auto metal = U::Img(p, White, radius, name);
    LuxGrad::On(metal, horizontal, m.stops, LuxMetal::At);
    return metal;
}

static Ref<Image> Darker(Ref<Image> metal, float dim) {
    if (dim < 1) metal->SetColor({dim, dim, dim, 1});
    return metal;
}

Ref<Image> Hairline(ObjectArg p, const LuxMetal& m, float radius, float inset, float alpha) {
    auto line = U::Sprite(p, Art::RoundBorder(), m.hi.WithAlpha(alpha), "Hair", false);
    line->SetMode(Image::Mode::Sliced);
    // A larger radius needs a smaller multiplier: twice the radius, half the value.
    line->SetMultiplier(Art::RoundPx / std::max(radius, 1.0f));
    U::Stretch(line, inset, inset, inset, inset);
    // Box lays out its children in a column, where the line would otherwise take a place of its
    // own.
    U::NoLayout(line);
    return line;
}

// Cut to the metal's own shape, so that no light falls beside its round corners. Darkened metal reflects
// less.
void Polish(Ref<Image> metal, float radius) {
    // Red stands for all three channels, as the metal is darkened in equal parts. At 0.5 the
    // sweep's alpha drops from 0.09 to 0.045. The metal must have its final tint before this runs.
    float shade = metal->GetColor().r;
    metal->object().Add<Mask>();
    auto light = Art::RoundGradient(White.WithAlpha(0.22f), White.WithAlpha(0));
    auto gloss = U::Sprite(metal, light, White.WithAlpha(shade), "Gloss", false);
    gloss->SetMode(Image::Mode::Sliced);
    gloss->SetMultiplier(Art::RoundPx / std::max(radius - 2, 1.0f));
    Abs(gloss, 0, 0.5f, 1, 1, 3, 0, -3, -2);
    auto sweep = U::Stretch(U::New("Sweep", metal))->Add<LuxShine>();
    sweep->period = 3.8f;
    sweep->tint.a *= shade;
}

// Texts and places

Ref<Text> T(ObjectArg p, string_view s, int size, Color c, Align a, U::Wt w) {
    return U::TxtW(p, s, size, c, a, w);
}

std::string Track(string_view s) {
    std::string spaced;
    // Goes by code points so that letters of several bytes stay whole. A space becomes two, with
    // one more on either side: "Ab c" turns into "A B", four spaces and "C".
    for (char32_t c : Strings::CodePoints(Strings::Upper(s))) {
        if (!spaced.empty()) spaced += ' ';
        spaced += c == ' ' ? "  " : Strings::FromCodePoint(c);
    }
    return spaced;
}

void Abs(ObjectArg rt, float ax0, float ay0, float ax1, float ay1, float l, float b, float r, float t) {
    rt->rect.SetAnchors({ax0, ay0}, {ax1, ay1});
    // Offsets count from the anchors, right and up being positive, so an inset needs a positive l
    // and b but a negative r and t.
    rt->rect.SetOffsets({l, b}, {r, t});
}

// Ornaments

void Ornament(ObjectArg p, const LuxMetal& m, float w) {
    auto ornament = U::New("Ornament", p);
    U::LE(ornament, 12);
    auto line = [&](string_view name, float from, float to) {
        auto metal = Metal(ornament, m, 0, name, true);
        Abs(metal, 0.5f, 0.5f, 0.5f, 0.5f, from, -0.5f, to, 0.5f);
        metal->SetColor(White.WithAlpha(0.6f));
    };
    // For a width of 180 the lines run from -90 to -9 and from 9 to 90. The turned square is about
    // 10 across and sits in the gap of 18.
    line("L", -w / 2, -9);
    line("R", 9, w / 2);
    U::Place(Metal(ornament, m, 1.5f, "Diamond"), 0.5f, 0.5f, 0, 0, 7, 7)->rect.SetRotation(45);
}

Ref<Image> Emblem(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim, MaybeColor iconColor) {
    // Half the size as radius gives a circle only if the emblem is laid out at that size, which is
    // left to the caller; EmblemLE does it.
    auto emblem = Darker(Metal(p, m, size / 2, "Emblem"), dim);
    auto core = Grad(emblem, Core, CoreLo, size / 2 - 1.5f, "Core");
    U::Stretch(core, 1.5f, 1.5f, 1.5f, 1.5f);
    auto picture = U::Sprite(emblem, Icons::Get(icon), iconColor.value_or(m.hi.WithAlpha(dim)), "I");
    U::Place(picture, 0.5f, 0.5f, 0, 0, 0.43f * size, 0.43f * size);
    return emblem;
}

Ref<Image> EmblemLE(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim, MaybeColor iconColor) {
    auto emblem = Emblem(p, m, icon, size, dim, iconColor);
    U::LE(emblem, {.h = size, .w = size, .flexW = 0});
    return emblem;
}

// Frames: a metal edge, and a fine ring of metal further in

Frame Framed(ObjectArg p, const LuxMetal& m, float radius, Color inTop, Color inBottom, float dim) {
    auto rim = Darker(Metal(p, m, radius, "Frame"), dim);
    auto outer = Grad(rim, inTop, inBottom, radius - 1.5f, "In");
    U::Stretch(outer, 1.5f, 1.5f, 1.5f, 1.5f);
    // Each radius loses what the inset takes, so the corners share a centre: a rim of 20 holds
    // faces and rings of 18.5, 15.5 and 14.5. The rim itself is not placed here; FramedBlock
    // stretches it.
    auto ring = Metal(outer, m, radius - 4.5f, "Hair");
    ring->SetColor(White.WithAlpha(0.32f * dim));
    U::Stretch(ring, 3, 3, 3, 3);
    auto face = Grad(ring, inTop, inBottom, radius - 5.5f, "In2");
    return {U::Stretch(face, 1, 1, 1, 1), rim};
}

Frame FramedBlock(ObjectArg parent, const LuxMetal& m, float h, float radius, Color inTop, Color inBottom,
                  float dim, string_view name) {
    auto block = U::New(name, parent);
    U::LE(block, h);
    auto frame = Framed(block, m, radius, inTop, inBottom, dim);
    U::Stretch(frame.rim);
    return frame;
}

// Boxes

RimUi Box(const Ui& ui, const LuxMetal& m, float radius, Color top, Color bottom, int pad, float spacing,
          float dim) {
    auto rim = Darker(Metal(ui.Root, m, radius, "BoxRim"), dim);
    // The padding of 1 leaves the metal edge visible, and the column lets the rim grow with its
    // content.
    U::VL(rim, 0, 1, 1, 1, 1);
    auto box = Grad(rim, top, bottom, radius - 1, "Box");
    auto p = static_cast<float>(pad);
    U::VL(box, spacing, p, p, p, p);
    Hairline(box, m, radius - 4, 4, 0.26f * dim);
    return {ui.In(box), rim};
}

ListUi List(const Ui& ui, const LuxMetal& m, Color top, Color bottom) {
    Ui box = Box(ui, m, 18, top, bottom, 0, 0, 0.85f);
    // Box knows one padding for all sides, so it gets 0 and the uneven one is set on its layout
    // afterwards.
    box.Root->Get<LayoutGroup>()->SetPadding({14, 14, 4, 4});
    return {box, box.Root};
}

DecoUi Panel(const Ui& ui, const LuxMetal& m, Color top, Color bottom, Color glow, int pad, float spacing) {
    auto rim = Metal(ui.Root, m, 26, "PanelRim");
    U::VL(rim, 0, 2, 2, 2, 2);
    auto panel = Grad(rim, top, bottom, 24, "Panel");
    auto p = static_cast<float>(pad);
    U::VL(panel, spacing, p, p, p, p);
    // Cuts the glow and the sweep to the round corners; the glow is centred 40 above the top edge.
    panel->object().Add<Mask>();

    auto deco = U::Stretch(U::New("Deco", panel));
    // Keeps the decoration from taking a row in the panel's column.
    U::NoLayout(deco);
    U::Place(U::Sprite(deco, Art::Glow(), glow, "Glow", false), 0.5f, 1, 0, 40, 520, 300);
    Hairline(deco, m, 20, 5, 0.4f);
    U::Stretch(U::New("Sweep", deco))->Add<LuxShine>()->period = 6.5f;
    return {ui.In(panel), deco};
}

DecoUi Hero(const Ui& ui, const LuxMetal& m, Color top, Color bottom, Color glow, string_view kicker,
            string_view title, string_view text, Color kickerColor, int titleSize) {
    DecoUi hero = Panel(ui, m, top, bottom, glow);
    T(hero.Root, Track(kicker), 9, kickerColor, Align::MiddleCenter, U::Wt::SemiBold);
    hero.W(title, titleSize, U::Wt::Bold, White, Align::MiddleCenter)->SetBestFit(16, titleSize);
    Ornament(hero.Root, m, 180);
    // An empty text adds nothing, so no extra spacing is left under the ornament.
    if (!text.empty()) hero.W(text, 13, U::Wt::Regular, Dim, Align::MiddleCenter);
    return hero;
}

}  // namespace Lux
