/*
 * Builds the containers of a page: cards, groups, rows, grids, flows, spacers, separators and
 * section headers. The builders hang their object under Root, and those that return a container
 * leave it to the caller to wrap it with In and fill it. The theme picks the look: with T.lux set,
 * Card may pass the work to LuxCard, and Section makes a header of another build. Decorations that
 * lie over or under the content are taken out of the layout with U::NoLayout, or the column would
 * give them a place of their own.
 */
#include "Core/Art.h"
#include "Core/Icons.h"
#include "UI/Kit/FlowLayout.h"
#include "UI/Kit/GridAutoWidth.h"
#include "UI/Kit/Sheen.h"
#include "UI/Lux.h"
#include "UI/Ui.h"

using namespace Engine;

// Works on a copy: theme and PushPage carry over, and the outer Ui keeps its Root, so both can be
// used in turn.
Ui Ui::In(ObjectArg container) const {
    Ui inner = *this;
    inner.Root = container.Get();
    return inner;
}

void Ui::Push(const std::string& title, Build build) const {
    // Without a PushPage the call does nothing and the build is dropped.
    if (PushPage) PushPage(title, std::move(build));
}

// Cards

ObjectRef Ui::Card(int pad, float spacing, MaybeColor bg, float radius, bool border) {
    // Small, borderless or almost clear cards stay plain even in a lux theme: a background with an
    // alpha of 0.04 doesn't get the metal frame.
    if (T.lux && radius >= 6 && border && (!bg || bg->a >= 0.05f)) return LuxCard(pad, spacing, bg, radius);
    auto card = U::Img(Root, bg.value_or(T.card), radius, "Card");
    if (card->GetColor().a > 0.5f) card->object().Add<Sheen>();
    float p = static_cast<float>(pad);
    U::VL(card, spacing, p, p, p, p);
    if (border) Border(card, radius, 0.06f);
    return &card->object();
}

ObjectRef Ui::LuxCard(int pad, float spacing, MaybeColor bg, float radius) {
    auto frame = Lux::Metal(Root, *T.lux, radius, "Card");
    frame->SetColor({0.8f, 0.8f, 0.83f, 1});

    Color top = T.luxTop, bottom = T.luxBottom;
    if (bg) {  // a coloured card tints its dark face, most at the top
        // An alpha of 0.2 gives 0.5 * 0.55 = 0.275 at the top and half of that at the bottom. From
        // 0.4 on the tint stays at 0.55, so the dark face always shows through.
        float k = Clamp01(bg->a * 2.5f) * 0.55f;
        top = Lerp(top, bg->WithAlpha(1), k);
        bottom = Lerp(bottom, bg->WithAlpha(1), k / 2);
    }
    // Inset by 1.2 on all sides, which leaves the metal visible as a rim. The radius shrinks by
    // the same 1.2 to keep the corners parallel.
    auto fill = Lux::Grad(frame, top, bottom, radius - 1.2f, "Fill");
    U::Stretch(fill, 1.2f, 1.2f, 1.2f, 1.2f);
    U::NoLayout(fill);
    Lux::Hairline(frame, *T.lux, std::max(radius - 4, 2.0f), 4, 0.15f);

    // At least 2, so that the content stays clear of the rim.
    float p = static_cast<float>(std::max(pad, 2));
    U::VL(frame, spacing, p, p, p, p);
    return &frame->object();
}

void Ui::Border(ObjectArg rt, float radius, float alpha) {
    auto border = U::Sprite(rt, Art::RoundBorder(), White.WithAlpha(alpha), "Border", false);
    border->SetMode(Image::Mode::Sliced);
    // A smaller radius needs a larger multiplier. It counts as 1 at least, so square corners don't
    // divide by zero.
    border->SetMultiplier(Art::RoundPx / std::max(radius, 1.0f));
    U::Stretch(border);
    U::NoLayout(border);
}

void Ui::Empty(Ic icon, Text title, Text sub) {
    Ui card = In(Card(26, 8));
    // Relies on both kinds of card having got their layout group from U::VL.
    card.Root->Get<LayoutGroup>()->SetAlign(Align::UpperCenter);
    card.In(card.Row(56, 0, Align::MiddleCenter)).IconBadge(icon, T.accent, 52, {.radius = 26});
    card.W(title, 17, U::Wt::SemiBold, T.text, Align::MiddleCenter);
    card.W(sub, 14, U::Wt::Regular, T.sub, Align::MiddleCenter);
}

// Rows, columns and grids

ObjectRef Ui::Group(float spacing) {
    auto group = U::New("Group", Root);
    U::VL(group, spacing);
    return group;
}

ObjectRef Ui::Row(float h, float spacing, Align align, bool expand) {
    auto row = U::New("Row", Root);
    U::HL(row, spacing, 0, 0, 0, 0, align, expand);
    // A height of 0 or less sets none and leaves it to the content; Condition passes -1 for this.
    if (h > 0) U::LE(row, h);
    return row;
}

ObjectRef Ui::Grid(int cols, float cellH, float spacing) {
    auto grid = U::New("Grid", Root);
    // The cells start with a width of 0. GridAutoWidth and the layout must be told the same
    // columns and spacing, so change them together.
    auto fit = grid->Add<GridAutoWidth>();
    fit->cols = cols;
    fit->spacing = spacing;
    auto layout = grid->Add<GridGroup>();
    layout->SetColumns(cols);
    layout->SetSpacing({spacing, spacing});
    layout->SetCell({0, cellH});
    U::LE(grid, {.w = 0, .flexW = 1, .minW = 0});
    return grid;
}

ObjectRef Ui::Flow(float spacing) {
    auto flow = U::New("Flow", Root);
    flow->Add<FlowLayout>()->SetSpacing({spacing, spacing});
    return flow;
}

void Ui::Space(float h) { U::LE(U::New("Space", Root), h); }

ObjectRef Ui::Flex() {
    auto flex = U::New("Flex", Root);
    // Wants no width itself but takes what is spare, which pushes its neighbours in a row apart.
    U::LE(flex, {.w = 0, .flexW = 1, .minW = 0});
    return flex;
}

void Ui::Sep(float inset) {
    auto sep = U::Img(Root, T.sep, 0, "Sep");
    U::LE(sep, 1);
    if (inset <= 0) return;
    // The line itself is a child: the column decides about the width of its own children.
    sep->SetColor(Engine::Clear);
    U::Stretch(U::Img(sep, T.sep, 0, "Line"), inset);
}

// Section headers

static Ref<Engine::Text> ActionLink(ObjectArg row, std::string_view s, int size, Color c, Align a, U::Wt w,
                                    Action onAction) {
    auto link = U::TxtW(row, s, size, c, a, w);
    // Keeps the link at its own width, while the title's flexW of 1 takes the rest of the row.
    U::LE(link, {.flexW = 0});
    U::Link(link, std::move(onAction));
    return link;
}

static Ref<Engine::Text> SectionTitle(ObjectArg row, std::string_view s, Color c, Align a) {
    auto title = U::TxtW(row, s, 19, c, a, U::Wt::Bold);
    U::LE(title, {.w = 0, .flexW = 1});
    return title;
}

// Gives back the title in both looks, so the caller can change it later. With an empty action no
// link is made and onAction is dropped.
Ui::Str Ui::Section(Text s, Text action, Action onAction) {
    auto section = U::New("Section", Root);
    if (!T.lux) {
        U::HL(section, 8, 4, 4, 14, 0, Align::LowerLeft);
        auto title = SectionTitle(section, s, T.text, Align::LowerLeft);
        if (!action.empty())
            ActionLink(section, action, 14, T.accent, Align::LowerRight, U::Wt::Medium, std::move(onAction));
        return title;
    }

    U::VL(section, 6, 4, 4, 14, 0);
    auto row = U::New("Row", section);
    U::HL(row, 9);
    auto holder = U::New("D", row);
    // Room for the turned square: a side of 7 has a diagonal of 9.9, which just fits into 10.
    U::LE(holder, {.h = 10, .w = 10, .flexW = 0, .minH = 10});
    auto diamond = Lux::Metal(holder, *T.lux, 1.5f, "Diamond");
    U::Place(diamond, 0.5f, 0.5f, 0, 0, 7, 7)->rect.SetRotation(45);
    auto title = SectionTitle(row, s, T.text, Align::MiddleLeft);
    if (!action.empty())
        ActionLink(row, action, 13, T.lux->hi, Align::MiddleRight, U::Wt::SemiBold, std::move(onAction));

    Color line = T.lux->hi;
    auto rule =
        U::Sprite(section, Art::HGradient(line.WithAlpha(0.42f), line.WithAlpha(0)), {}, "Rule", false);
    U::LE(rule, 1);
    return title;
}
