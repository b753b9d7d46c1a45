/*
 * Builds the buttons, icon badges, chips and table cells of a page as children of Root, in the
 * colours of the theme T. A plain button gets its Look from its style, and is then layered from
 * back to front: shadow or glow, face, light, border, label. Under a theme with lux, most styles
 * go to LuxButton instead, which works with a metal frame; both share AddLabel and MakeClickable.
 * The flexible and the small button are made by Button and then given another width in the layout.
 */
#include <cmath>

#include "Core/Art.h"
#include "Core/Icons.h"
#include "Engine/Canvas.h"
#include "UI/Kit/ChipFit.h"
#include "UI/Kit/LabelFit.h"
#include "UI/Lux.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Ui.h"

using namespace Engine;

namespace {

enum class Under { None, Shadow, Glow };

// How a plain button looks: a face of two colours, a label, and how strongly edge and light show.
struct Look {
    // The defaults draw nothing but a white label; styles without a face rely on that.
    Color top = Engine::Clear, bottom = Engine::Clear, label = White;
    float outline = 0, sheen = 0;
    Under under = Under::None;
};

// Turns a style into colours and strengths, leaving the enabled state to Disabled.
Look LookOf(Btn style, const Theme& t) {
    Color a = t.accent;
    // A quarter of the way to white, at the accent's own opacity.
    Color soft = Lerp(a, White.WithAlpha(a.a), 0.25f);
    switch (style) {
        case Btn::Primary:
            return {Lerp(a, White, 0.2f), Lerp(a, Black, 0.18f), t.onAccent, 0.32f, 0.55f, Under::Glow};
        case Btn::Secondary:
            return {soft.WithAlpha(0.3f), a.WithAlpha(0.14f), Lerp(t.accent2, White, 0.25f), 0.22f, 0.4f,
                    Under::Shadow};
        case Btn::Danger:
            return {Signal::Red.WithAlpha(0.32f),
                    U::Hex("#DC2626").WithAlpha(0.16f),
                    U::Hex("#FECACA"),
                    0.22f,
                    0.4f,
                    Under::Shadow};
        // Only the label is set: no face, edge, light or shadow.
        case Btn::Ghost:
            return {.label = t.accent2};
        case Btn::Success:
            return {Lerp(U::Hex("#22C55E"), White, 0.18f), U::Hex("#15803D"), White, 0.3f, 0.5f, Under::Glow};
        case Btn::Dark:
            return {{0.12f, 0.12f, 0.14f, 0.85f},
                    {0.03f, 0.03f, 0.04f, 0.85f},
                    White,
                    0.18f,
                    0.22f,
                    Under::Shadow};
        case Btn::Glass:
            return {White.WithAlpha(0.17f), White.WithAlpha(0.05f), White, 0.24f, 0.45f, Under::Shadow};
        case Btn::Outline:
            return {.label = t.text, .outline = 0.3f};
    }
    // Reached only by a value outside the enumeration.
    return {};
}

// Of the given look only the kind of underlay counts. A glow turns into a plain shadow, and a
// style without underlay stays without one, though it does get a faint face.
Look Disabled(const Look& look, const Theme& t) {
    return {White.WithAlpha(0.07f),
            White.WithAlpha(0.03f),
            t.sub2,
            0.08f,
            0.12f,
            look.under == Under::None ? Under::None : Under::Shadow};
}

// The sprite's corners are drawn at RoundPx, and the multiplier shrinks them to the wanted radius:
// half the radius needs twice the multiplier. Radii below 1 count as 1, which also keeps the
// division from zero.
Ref<Image> Rounded(ObjectArg p, SpritePtr sprite, float radius, std::string_view name) {
    auto image = U::Sprite(p, std::move(sprite), {}, name, false);
    image->SetMode(Image::Mode::Sliced);
    image->SetMultiplier(Art::RoundPx / std::max(radius, 1.0f));
    return image;
}

// Must be called before the face is added, so that the face covers its middle. The negative insets
// let the soft edge show around the button.
void AddUnder(ObjectArg button, const Look& look) {
    if (look.under == Under::None) return;
    bool glow = look.under == Under::Glow;
    // The glow takes the lower colour of the face, so it matches the style; a shadow is black
    // whatever the style.
    Color tint = glow ? look.bottom.WithAlpha(0.55f) : Black.WithAlpha(0.35f);
    auto soft = U::Sprite(button, glow ? Art::Halo() : Art::Shadow(), tint, glow ? "Glow" : "Shadow", false);
    soft->SetMode(Image::Mode::Sliced);
    soft->SetMultiplier(3);
    if (glow)
        U::Stretch(soft, -12, -6, -12, -16);
    else
        U::Stretch(soft, -8, -4, -8, -10);
}

// Light on the upper half, and a fine bright line just below the top edge.
void AddSheen(ObjectArg face, float radius, float sheen) {
    auto light = Rounded(face, Art::RoundGradient(White.WithAlpha(sheen * 0.28f), White.WithAlpha(0)),
                         radius - 1, "Sheen");
    // Anchored to the upper half and drawn in by one unit at the sides and the top; its radius is
    // one less than the face's to follow the same curve.
    light->object().rect.SetAnchors({0, 0.5f}, {1, 1});
    light->object().rect.SetOffsets({1, 0}, {-1, -1});
    auto line = U::Img(face, White.WithAlpha(sheen), 0, "Hi");
    line->object().rect.SetAnchors({0, 1}, {1, 1});
    line->object().rect.SetPivot({0.5f, 1});
    // 0.6 units thick. It stops short of both rounded corners: with a radius of 16, by 14.4 units
    // at either end.
    line->object().rect.SetOffsets({0.9f * radius, -1.2f}, {-0.9f * radius, -0.6f});
}

// Icon and label in the middle
Ref<Text> AddLabel(ObjectArg button, std::string_view s, int size, Color c, MaybeIcon icon) {
    auto inner = U::New("Inner", button);
    U::Stretch(inner, 12, 0, 12, 0);
    U::HL(inner, 8, 0, 0, 0, 0, Align::MiddleCenter);
    // The minimum width keeps a long label from squeezing the icon.
    if (icon) U::LE(U::Sprite(inner, Icons::Get(*icon), c), {.h = 18, .w = 18, .flexW = 0, .minW = 18});
    auto label = U::TxtW(inner, s, size, c, Align::MiddleCenter, U::Wt::SemiBold);
    FitLabel(label, s, size);
    U::LE(label, {.flexW = 0});
    return label;
}

// Whoever taps a button has typed enough: what it changes shows at once.
Ref<Button> MakeClickable(ObjectArg button, Action a, bool enabled) {
    // A disabled button still takes the tap, but plays the error sound and drops its own action.
    // The keyboard is closed first, then the action runs.
    return U::Clickable(button, [act = enabled ? std::move(a) : Action(Sfx::Error)] {
        if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();
        if (act) act();
    });
}

}  // namespace

// Buttons

Ref<Button> Ui::Button(Text s, Action a, Btn style, ButtonArgs args) {
    // The three styles named here keep their plain look even in a lux theme.
    if (T.lux && style != Btn::Danger && style != Btn::Ghost && style != Btn::Success)
        return LuxButton(s, std::move(a), style == Btn::Primary, args);

    Look look = LookOf(style, T);
    if (!args.enabled) look = Disabled(look, T);
    // Half the height at most, which gives a full round end: a height of 24 gives 12, one of 52
    // stays at 16.
    float radius = std::min(args.h / 2, 16.0f);

    // An invisible holder that carries size and taps. The visible layers are its children, so the
    // underlay can reach past it.
    auto button = U::Img(Root, Engine::Clear, 0, "Button");
    U::LE(button, args.h);
    AddUnder(button, look);
    auto face = Rounded(button, Art::RoundGradient(look.top, look.bottom), radius, "Face");
    U::Stretch(face);
    if (look.sheen > 0) AddSheen(face, radius, look.sheen);
    if (look.outline > 0) Border(face, radius, look.outline);

    auto label = AddLabel(button, s, args.textSize, look.label, args.icon);
    if (style == Btn::Primary || style == Btn::Success)
        label->object().Add<Shadow>()->Set(Black.WithAlpha(0.18f), {0, -1});
    return MakeClickable(button, std::move(a), args.enabled);
}

// A solid button shows the metal itself; any other has a dark plate over it, so that the metal
// remains as a rim. Of the styles that Button sends here, Primary alone is solid.
Ref<Button> Ui::LuxButton(Text s, Action a, bool solid, const ButtonArgs& args) {
    float radius = std::min(args.h / 2, 14.0f);
    auto frame = Lux::Metal(Root, *T.lux, radius, "Button");
    U::LE(frame, {.h = args.h, .w = 0});

    Color label = solid ? T.lux->ink : T.lux->hi;
    if (!args.enabled) {
        // Greys the metal; the label is chosen again to suit, as neither lux colour is meant for
        // this state.
        frame->SetColor({0.42f, 0.42f, 0.45f, 1});
        label = solid ? White.WithAlpha(0.62f) : T.sub2;
    } else if (!solid) {
        frame->SetColor({0.8f, 0.8f, 0.83f, 1});
    }
    if (!solid) {
        // The insets of 1.2 units are the width of the rim, and the radius is smaller to keep it
        // even around the corners.
        auto inside = Lux::Grad(frame, U::Hex("#15171C"), U::Hex("#0A0B0E"), radius - 1, "In");
        U::Stretch(inside, 1.2f, 1.2f, 1.2f, 1.2f);
    } else if (args.enabled) {
        Lux::Polish(frame, radius);
    }
    auto text = AddLabel(frame, s, args.textSize, label, args.icon);
    if (solid && args.enabled) {  // engraved: stays readable on a metal of nearly its own shade
        // The edge is picked against the label: a label whose red is above one half gets lo, a
        // darker one gets top.
        const Color edge = label.r > 0.5f ? T.lux->lo : T.lux->top;
        text->object().Add<Shadow>()->Set(edge.WithAlpha(0.45f), {0, -0.8f});
    }
    return MakeClickable(frame, std::move(a), args.enabled);
}

Ref<Button> Ui::FlexButton(Text s, Action a, Btn style, ButtonArgs args) {
    auto button = Button(s, std::move(a), style, args);
    // Button has already set the height; this second call adds the share of free width in a row.
    U::LE(button, {.h = args.h, .flexW = 1});
    return button;
}

Ref<Button> Ui::SmallButton(Text s, Action a, Btn style, SmallButtonArgs args) {
    // Passes on just the enabled state and the height, with a fixed text size and no icon.
    auto button = Button(s, std::move(a), style, {.enabled = args.enabled, .h = args.h, .textSize = 14});
    U::LE(button, {.w = args.w, .flexW = 0});
    return button;
}

// Icons

void Ui::IconButton(Ic ic, Text label, Color color, Action a, float size) {
    auto column = U::New("IconBtn", Root);
    U::VL(column, 6, 0, 0, 0, 0, Align::UpperCenter)->SetExpand(false, false);
    // The 26 units under the circle hold the gap of 6 and leave 20 for the label.
    U::LE(column, {.h = size + 26, .flexW = 1});
    auto circle = U::Img(column, color, size / 2, "Circle");
    U::LE(circle, {.h = size, .w = size, .flexW = 0});
    // Leaves the icon 44% of the circle: at a size of 50, insets of 14 and an icon of 22.
    float inset = size * 0.28f;
    U::Stretch(U::Sprite(circle, Icons::Get(ic)), inset, inset, inset, inset);
    U::TxtW(column, label, 12, T.text, Align::UpperCenter, U::Wt::Medium);
    U::Clickable(column, std::move(a));
}

ObjectRef Ui::IconBadge(Ic ic, Color color, float size, BadgeArgs args) {
    const bool solid = args.solid;
    // A solid badge keeps its plain colours even in a lux theme; any other becomes an emblem
    // there, and args.radius plays no part.
    if (T.lux && !solid) return &Lux::EmblemLE(Root, *T.lux, ic, size, 1, Lerp(color, White, 0.3f))->object();
    // A negative radius asks for the default of 0.3 of the size.
    const float radius = args.radius < 0 ? 0.3f * size : args.radius;
    auto badge = U::Img(Root, color.WithAlpha(solid ? color.a : 0.2f), radius, "IconBadge");
    U::LE(badge, {.h = size, .w = size, .flexW = 0});
    Border(badge, radius, solid ? 0.18f : 0.08f);
    float inset = size * 0.24f;
    // White on a solid badge; on a faint one, the badge's colour mixed with white, since its
    // ground is that same colour at a fifth of the opacity.
    U::Stretch(U::Sprite(badge, Icons::Get(ic), solid ? White : Lerp(color, White, 0.4f)), inset, inset,
               inset, inset);
    return &badge->object();
}

// Chips and cells

ObjectRef Ui::Chip(Text s, Color color, ChipArgs args) {
    auto chip = U::Img(Root, color.WithAlpha(args.solid ? color.a : 0.16f), 9, "Chip");
    U::HL(chip, 4, 9, 9, 3, 3, Align::MiddleCenter);
    const Color ink = args.ink.value_or(args.solid ? White : Lerp(color, White, 0.3f));
    auto text = U::TxtW(chip, s, args.textSize, ink, Align::MiddleCenter, U::Wt::SemiBold);
    text->SetWrap(false);
    if (!args.solid) Border(chip, 9, 0.08f);
    // Height follows the text: size 12 gives 22. Without flexible size the chip is not stretched
    // by its row.
    U::LE(chip, {.h = static_cast<float>(args.textSize) + 10, .flexW = 0, .flexH = 0});
    chip->object().Add<ChipFit>()->text = text;
    return &chip->object();
}

// How wide a cell's value may be. A longer one shrinks, and leaves the words at the left their room.
static float RoomBeside(ObjectRef words, bool icon, bool arrow) {
    constexpr float cell = 370, withIcon = 52, withArrow = 26, gap = 16;
    constexpr float least = 150;
    // With a second line beside it the value gets the least room, and the title is not measured.
    if (words->ChildCount() > 1) return least;
    const float title = words->Child(0)->Get<Engine::Text>()->PreferredWidth();
    // A title of 100 with icon and arrow leaves 370 - 52 - 26 - 16 - 100 = 176. One of 200 would
    // leave 76, so the floor of 150 applies.
    return std::max(least, cell - (icon ? withIcon : 0) - (arrow ? withArrow : 0) - gap - title);
}

// Fills a row from left to right: icon, title with its second line, value, arrow. Icon, value and
// arrow are left out when there is nothing for them.
ObjectRef Ui::Cell(MaybeIcon icon, Color iconColor, Text title, Text sub, Text right, Action onClick,
                   MaybeColor rightColor) {
    auto row = Row(-1, 12);
    row->Get<LineGroup>()->SetPadding({0, 0, 8, 8});
    U::LE(row, {.minH = 56});
    Ui cell = In(row);
    if (icon) cell.IconBadge(*icon, iconColor);
    auto words = cell.TwoLine(title, sub);
    if (!right.empty()) {
        auto text = U::TxtW(row, right, 15, rightColor.value_or(T.sub), Align::MiddleRight, U::Wt::Medium);
        // onClick is tested here to reserve room for the arrow, so it must not be moved away
        // before this.
        const float most = RoomBeside(words, icon.has_value(), static_cast<bool>(onClick));
        // A value that fits keeps its natural width and size 15. A wider one is held to one line
        // of the allowed width and shrinks down to size 9.
        if (const float width = text->PreferredWidth(); width > most) {
            text->SetWrap(false);
            text->SetBestFit(9, 15);
            U::LE(text, {.w = most});
        }
        U::LE(text, {.flexW = 0});
    }
    // The arrow appears exactly on the rows that react to a tap.
    if (onClick) {
        cell.Icon(Icons::Get(Ic::ChevronR), 14, T.sub2);
        U::Pressable(row, std::move(onClick), 0.985f);
    }
    return row;
}
