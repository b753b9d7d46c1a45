/*
 * Builds the tappable pieces and small labels of the metal skin. Each begins as a Metal rectangle
 * that either stays bare or gets a dark face inside its edge, and the text ink follows that
 * choice: dark on metal, light on a dark face. Button takes the width its row offers, and
 * WideButton gives it such a row. Pill and Chip measure their finished label and size themselves
 * around it, so the label has to exist before their layout is set.
 */
#include <cmath>

#include "Core/Icons.h"
#include "UI/Kit/LabelFit.h"
#include "UI/Lux.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

namespace Lux {

static constexpr Color SmallTop = U::Hex("#17191E"), SmallBottom = U::Hex("#0A0B0E");

// A dark face that leaves an edge of the metal free.
static void Darken(ObjectArg metal, Color top, Color bottom, float radius, float edge) {
    // The radius shrinks with the edge, so the dark corners stay inside the metal's corners and
    // run alongside them.
    U::Stretch(Grad(metal, top, bottom, radius - 1, "In"), edge, edge, edge, edge);
}

static ObjectRef AddRow(ObjectArg p, float spacing) {
    auto row = U::Stretch(U::New("Row", p));
    U::HL(row, spacing, 12, 12, 0, 0, Align::MiddleCenter);
    return row;
}

static Ref<Text> AddLabel(ObjectArg row, string_view text, int size, Color c, U::Wt w) {
    auto label = T(row, text, size, c, Align::MiddleCenter, w);
    label->SetWrap(false);
    U::LE(label, {.flexW = 0});
    return label;
}

ObjectRef Button(ObjectArg p, string_view text, const LuxMetal& m, Action a, ButtonArgs args) {
    auto face = Metal(p, m, 14, "LuxBtn");
    U::LE(face, {.h = args.h, .w = 0, .flexW = 1});
    // The tint multiplies the gradient, so this halves the brightness. It must come before Polish,
    // which reads it to weaken the gloss by the same share.
    if (!args.enabled) face->SetColor({0.5f, 0.5f, 0.5f, 1});
    if (args.solid)
        Polish(face, 14);
    else
        Darken(face, U::Hex("#15171C"), SmallBottom, 14, 1.2f);

    Color ink = args.solid ? m.ink : m.hi;
    auto row = AddRow(face, 8);
    if (args.icon)
        U::LE(U::Sprite(row, Icons::Get(*args.icon), ink, "I"), {.h = 16, .w = 16, .flexW = 0, .minW = 16});
    FitLabel(AddLabel(row, text, args.textSize, ink, U::Wt::SemiBold), text, args.textSize);
    face->SetTouchable(true);
    // A disabled button drops its action here, and one without an action takes the same path.
    if (a && args.enabled)
        U::Clickable(face, [act = std::move(a)] {
            if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();
            act();
        });
    else
        face->object().Add<Engine::Button>();  // swallows taps that would reach what lies behind
    return &face->object();
}

ObjectRef WideButton(const Ui& ui, string_view text, const LuxMetal& m, Action a, ButtonArgs args) {
    auto row = U::New("BtnRow", ui.Root);
    U::HL(row, 0, 0, 0, 0, 0, Align::MiddleCenter, true);
    U::LE(row, args.h);
    return Button(row, text, m, std::move(a), args);
}

ObjectRef Pill(ObjectArg p, string_view text, const LuxMetal& m, bool solid, int size, MaybeColor fg) {
    auto pill = Metal(p, m, 9, "Pill");
    if (!solid) Darken(pill, SmallTop, SmallBottom, 9, 1);
    auto label = T(pill, text, size, fg.value_or(solid ? m.ink : m.hi), Align::MiddleCenter, U::Wt::Bold);
    label->SetWrap(false);
    U::Stretch(label, 9, 0, 9, 0);
    // Rounding up keeps the label from being narrower than its text: at size 10 a text 50.3 wide
    // gives a pill 71 by 22, and the insets of 9 leave the label 53.
    U::LE(pill,
          {.h = static_cast<float>(size) + 12, .w = std::ceil(label->PreferredWidth()) + 20, .flexW = 0});
    return &pill->object();
}

ObjectRef Chip(ObjectArg p, string_view text, const LuxMetal& m, bool on, Action a, int size,
               MaybeColor dot) {
    auto chip = Metal(p, m, 11, "Chip");
    if (!on) {
        chip->SetColor({0.62f, 0.62f, 0.66f, 1});
        Darken(chip, SmallTop, SmallBottom, 11, 1);
    }
    auto row = AddRow(chip, 6);
    if (dot) U::LE(U::Img(row, *dot, 4, "Dot"), {.h = 8, .w = 8, .flexW = 0});
    auto label = AddLabel(row, text, size, on ? m.ink : m.hi, on ? U::Wt::Bold : U::Wt::SemiBold);
    // The row pads 12 on both sides, which makes 24. A dot adds its own 8 and the row's spacing of
    // 6, which makes 38.
    float around = dot ? 38 : 24;
    U::LE(chip,
          {.h = static_cast<float>(size) + 16, .w = around + std::ceil(label->PreferredWidth()), .flexW = 0});
    if (a) U::Clickable(chip, std::move(a), false);
    return &chip->object();
}

}  // namespace Lux
